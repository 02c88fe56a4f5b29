/*
 * Pairs each condition that makes a typed phone number or text-message code wrong with the message
 * to show for it, as checks for forms.
 */
import type { Check } from '@/utils/forms'
import { isPhone } from '@/utils/validate'

export const phoneChecks = (mobile: string): Check[] => [
  [mobile.includes(' '), '手机号不能包含空格'],
  [!mobile.trim(), '手机号不能为空'],
  [!isPhone(mobile), '请输入正确手机号格式', { label: '手机号' }],
]

export const codeCheck = (code: string): Check => [!/^\d{6}$/.test(code), '验证码格式错误', { mask: true }]

/** The password page takes no numbers that begin with 16. */
export const checkMobile = (mobile: string) => /^1[345789]\d{9}$/.test(mobile)
