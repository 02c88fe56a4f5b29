/*
 * Runs the album permission functions against a phone whose answers each case sets through
 * `usePhone`. Every case in the table is asked once without a dialog, for the result and the
 * callbacks; refused ones are asked again with it, and followed to the settings.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { device } from '@/host'
import { usePhone } from '@/testing/device'
import { hasAlbumPermission, requestAlbumPermission } from './permissions'

const images = 'android.permission.READ_MEDIA_IMAGES'
const storage = 'android.permission.READ_EXTERNAL_STORAGE'
const answer =
  (granted: string[], deniedAlways: string[] = []) =>
  async () => ({ granted, deniedPresent: [], deniedAlways })
/**
 * A function, so that the rejected promise comes into being only when the device is asked.
 */
const fails = () => Promise.reject(new Error('no'))
const content = '需要相册权限才能发布动态'

// The last column is the question shown after a refusal, and is left out where access is granted.
// The caller's own `content` appears after a fresh refusal, other texts after a failure or an
// earlier refusal.
it.each<[string, 'android' | 'ios', Partial<typeof device>, boolean, string?]>([
  ['granted', 'android', { requestPermissions: answer([images]) }, true],
  ['granted before Android 13', 'android', { apiLevel: 32, requestPermissions: answer([storage]) }, true],
  ['refused', 'android', { requestPermissions: answer([], [images]) }, false, content],
  ['question fails', 'android', { requestPermissions: fails }, false, '相册权限申请失败，是否前往设置开启？'],
  ['limited', 'ios', { photoStatus: async () => 4 }, true],
  ['granted now', 'ios', { photoStatus: async () => 0, requestPhotos: async () => 3 }, true],
  ['refused now', 'ios', { photoStatus: async () => 0, requestPhotos: async () => 2 }, false, content],
  ['refused before', 'ios', { photoStatus: async () => 2 }, false, '需要相册权限才能继续，是否前往设置开启？'],
])('asks for the album: %s on %s', async (_, platform, answers, allowed, question) => {
  const openSettings = vi.fn(async () => {})
  usePhone(platform, { ...answers, openSettings })
  const [success, fail] = [vi.fn(), vi.fn()]
  expect(await requestAlbumPermission({ success, fail, showModal: false })).toBe(allowed)
  expect([success.mock.calls.length, fail.mock.calls.length]).toEqual(allowed ? [1, 0] : [0, 1])
  if (!question) return
  // Not awaited yet: the answer comes only after the button in the dialog has been clicked.
  const asked = requestAlbumPermission({ content })
  await expect.element(page.getByText(question)).toBeVisible()
  await page.getByRole('button', { name: '去设置' }).click()
  // Going to the settings still counts as not allowed.
  expect(await asked).toBe(false)
  expect(openSettings).toHaveBeenCalledOnce()
})

it('knows whether photos may be read', async () => {
  usePhone('android', { apiLevel: 32, hasPermission: async (permission) => permission === storage })
  expect(await hasAlbumPermission()).toBe(true)
  // A status that can't be read means no permission, not a rejection.
  usePhone('ios', { photoStatus: fails })
  expect(await hasAlbumPermission()).toBe(false)
})
