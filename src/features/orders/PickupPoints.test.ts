/*
 * Checks the choice of a pickup point with a phone that tells its position and with one that
 * refuses, and the wording of distances. The phone is set up before the app opens, so that the
 * page's first question already meets it.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { distanceText } from '@/features/purchase/pickupPoints'
import { DeviceError, open, openPages } from '@/host'
import { countRows, openApp, scrollTo } from '@/testing'
import { usePhone } from '@/testing/device'

const home = { longitude: 103.6731, latitude: 30.6301 }
/**
 * A function, so that the rejection arises only when the position is asked for; a promise rejected
 * beforehand would count as unhandled.
 */
const refused = () => Promise.reject(new DeviceError('getLocation:fail auth deny', 1))

it('lists the nearest points, and the others in the search', async () => {
  usePhone('android', { position: async () => home })
  openApp('/package3/pages/order/pickUp/pickUp?farmId=202', { as: 'buyer' })
  await expect.poll(countRows).toBe(10)
  await expect.element(page.getByText(/^距离最近 \| 约\d+\.\d\dkm$/)).toBeVisible()
  await expect.element(page.getByText('崇州市人民医院')).toBeVisible()

  await page.getByRole('button', { name: '搜索更多自提点' }).click()
  await expect.element(page.getByRole('searchbox')).toBeVisible()
  await scrollTo('上拉显示更多')
  await expect.poll(countRows).toBe(12)
})

it('asks where the buyer is, and goes back when they don’t say', async () => {
  usePhone('android', { position: refused })
  // Home lies underneath, so going back from the pickup page leaves one page open.
  openApp('/pages/home/home', { as: 'buyer' })
  await open('/package3/pages/order/pickUp/pickUp', { farmId: 202 })
  await page.getByRole('button', { name: '取消' }).click()
  await expect.poll(() => openPages().length).toBe(1)
})

it('searches without a position too, once the typing has stopped', async () => {
  usePhone('android', { position: refused })
  openApp('/package3/pages/order/pickUp/searchPickUp?farmId=202', { as: 'buyer' })
  await expect.poll(countRows).toBe(10)
  await expect.element(page.getByText(/距离最近|约\d/)).not.toBeInTheDocument() // nobody knows where from
  await page.getByRole('searchbox').fill('驿站')
  // Polling bridges the pause between the last key and the search.
  await expect.poll(countRows).toBeLessThan(10)
  await page.getByRole('button', { name: '清空' }).click()
  await expect.poll(countRows).toBe(10)
})

it('writes distances as people say them', () => {
  // The limit is compared before rounding: 1000.4 is above 1000 and turns into 1.00km, while 999.6
  // stays in metres and rounds up to 1000m.
  expect([1000, 1000.4, 999.6].map(distanceText)).toEqual(['1000m', '1.00km', '1000m'])
})
