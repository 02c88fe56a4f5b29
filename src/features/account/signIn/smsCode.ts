import { onUnmounted, ref } from 'vue'
import { remember, toast } from '@/host'
import { apiRequest } from '@/utils/api'
import { HandledError, mayBeDone } from '@/utils/failures'

declare module '@/utils/api' {
  interface Services {
    '/api/getSms': (sent: { mobile: string; scene: SmsScene }) => void
  }
}

/** What a code is for. */
export const SmsScene = { newPassword: 2, signIn: 3 } as const
export type SmsScene = (typeof SmsScene)[keyof typeof SmsScene]

/** What is typed of a code by text message. Once one is sent, 60 seconds are counted down. To be called in a setup. */
export function useSmsCode(scene: SmsScene) {
  const code = ref('')
  const secondsLeft = ref(0)
  let timer: ReturnType<typeof setInterval>
  const nextAt = ref(0)

  function countDown() {
    const count = () => {
      // By the clock: a phone halts the timers while its user reads the message, or closes the app.
      secondsLeft.value = Math.max(0, Math.round((nextAt.value - Date.now()) / 1000))
      if (!secondsLeft.value) clearInterval(timer)
    }
    clearInterval(timer)
    timer = setInterval(count, 1000)
    count()
  }
  function stopCounting() {
    clearInterval(timer)
    secondsLeft.value = 0
  }
  onUnmounted(stopCounting)
  if (remember('nextCode', nextAt)) countDown()

  /** The caller says what came of it. */
  async function sendCode(mobile: string) {
    const reply = await apiRequest('/api/getSms', { mobile, scene }, { tell: 'never' })
    if (reply.code === 200) {
      nextAt.value = Date.now() + 60_000
      countDown()
    }
    return reply
  }

  /** For work that needs the code, which serves once: without an answer it may be used up, and another can be had at once. */
  async function spendCode<Answer>(work: Promise<Answer>, doubt = '网络中断，请重新获取验证码') {
    try {
      return await work
    } catch (error) {
      if (!mayBeDone(error)) throw error
      code.value = ''
      stopCounting()
      toast(doubt, { mask: true })
      throw new HandledError('the code may be used up')
    }
  }

  return { code, secondsLeft, sendCode, spendCode }
}
export type SmsCode = ReturnType<typeof useSmsCode>
