/*
 * Wording that agreements share: complaints is put together once as the module loads, while
 * lawAndCourt puts a given name into each clause.
 */
import { settings } from '@/utils/settings'

/** What several agreements say alike. */
export const complaints = `如果您有疑问、意见、投诉或者举报，请通过平台客服联系我们，或者发送邮件至 ${settings.OPERATOR_EMAIL}。我们会先核实您的用户身份，并在核实后的七个工作日内回复您。`

export const lawAndCourt = (paper: string) =>
  `【法律适用】${paper}的订立、生效、履行、解释和争议的解决，适用中华人民共和国大陆地区法律。
【争议管辖】因${paper}产生的争议，双方应当友好协商；协商不成的，任何一方都可以向被告住所地有管辖权的人民法院提起诉讼。
【条款独立】${paper}的部分条款被认定为无效或者不可执行的，不影响其他条款的效力。`
