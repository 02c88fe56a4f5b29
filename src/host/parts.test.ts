/*
 * Checks how loadPart ends after a failed import: with a second try, or with a DeviceError once
 * the user declines.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { DeviceError } from './deviceError'
import { loadPart } from './parts'

const missing = new TypeError('Failed to fetch dynamically imported module')

it('tries once more by itself, then offers to open the app anew', async () => {
  let tries = 0
  // The first call sees 0 and rejects, the second sees 1 and delivers.
  expect(await loadPart(async () => (tries++ ? 'part' : Promise.reject(missing)))).toBe('part')

  const lost = loadPart(() => Promise.reject(missing)).catch((error) => error)
  await expect.element(page.getByRole('button', { name: '重新打开' })).toBeVisible()
  await page.getByRole('button', { name: '取消' }).click()
  expect(await lost).toBeInstanceOf(DeviceError)
})
