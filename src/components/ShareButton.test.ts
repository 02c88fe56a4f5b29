/*
 * Opens three pages as a buyer, taps the share button and compares the link in the sheet with an
 * expected address. Each row pairs the opened address with the shared one: `isLook` and `farmName`
 * are dropped, while the ids stay.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp } from '@/testing'
import { usePhone } from '@/testing/device'

it.each([
  ['/package1/pages/goodsDetail/goodsDetail?id=3001&isLook=1', '/package1/pages/goodsDetail/goodsDetail?id=3001'],
  ['/package_country/pages/ruralColumn/index?id=301', '/package_country/pages/ruralColumn/index?id=301'],
  ['/package1/pages/bookingBox/bookingBox?farmId=201&farmName=x', '/package1/pages/bookingBox/bookingBox?farmId=201'],
] as const)('a tap shares %s', async (address, shared) => {
  usePhone('android', { position: async () => ({ latitude: 30.66, longitude: 103.7 }) })
  openApp(address, { as: 'buyer' })
  await page.getByRole('button', { name: '分享' }).click()
  const sheet = page.getByRole('dialog', { name: '发送给微信好友' })
  await expect.element(sheet.getByRole('link')).toHaveAttribute('href', `#${shared}`)
  await page.getByRole('button', { name: '取消' }).click()
})
