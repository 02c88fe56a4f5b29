import { onUnmounted, ref } from 'vue'
import { apiRequest } from './api'

declare module './api' {
  interface Answers {
    '/api/getSms': void
  }
}

/** What a code is for. */
export const SmsScene = { newPassword: 2, signIn: 3 } as const
export type SmsScene = (typeof SmsScene)[keyof typeof SmsScene]

/** Codes by text message; once one is sent, 60 seconds are counted down. To be called in a setup. */
export function useSmsCode(scene: SmsScene) {
  const secondsLeft = ref(0)
  let timer: ReturnType<typeof setInterval>

  function countDown() {
    const end = Date.now() + 60_000 // by the clock: a phone halts the timers while its user reads the message
    const count = () => {
      secondsLeft.value = Math.max(0, Math.round((end - Date.now()) / 1000))
      if (!secondsLeft.value) clearInterval(timer)
    }
    clearInterval(timer)
    timer = setInterval(count, 1000)
    count()
  }
  onUnmounted(() => clearInterval(timer))

  /** The caller says what came of it. */
  async function sendCode(mobile: string) {
    const reply = await apiRequest('/api/getSms', { mobile, scene }, { mute: true })
    if (reply.code === 200) countDown()
    return reply
  }

  return { secondsLeft, sendCode }
}
