/*
 * Lets a test pose as an Android or iOS phone, and undoes that when it finishes.
 */
import { onTestFinished, vi } from 'vitest'
import { device } from '@/host'

/** Gives the phone other answers until the test ends. */
export function usePhone(platform: 'android' | 'ios', answers: Partial<typeof device> = {}) {
  const agent = platform === 'ios' ? 'iPhone' : 'Linux; Android 14; Pixel 8'
  const userAgent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(agent)
  // Copied first, as `device` is changed in place for all who import it.
  const before = { ...device }
  Object.assign(device, answers)
  onTestFinished(() => {
    userAgent.mockRestore()
    Object.assign(device, before)
  })
}
