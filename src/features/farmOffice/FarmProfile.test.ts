/*
 * Runs the page on which a farmer edits the farm's profile, and compares the farm and its
 * restaurant in the seeded world before and after saving. One save writes to both records, so the
 * tests look at each. The place picker hands its choice over through the stored `addressInfo`,
 * which is why a leftover value, a closed app and the way back from the picker are all played
 * through.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import type { PickedPlace } from '@/features/places/places'
import { setStore } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { usePhone } from '@/testing/device'
import { seed } from '../../../sandbox/world'

const address = '/manager/pages/edit/edit'
const save = page.getByRole('button', { name: '确认' })

it('changes the own farm, and when its restaurant is open', async () => {
  const world = seed()
  const farm = world.farms.find(({ farm_id }) => farm_id === 201)!
  const restaurant = world.restaurants.find(({ farm_id }) => farm_id === 201)!
  const before = { ...farm }
  const periods = restaurant.trade_time.period
  // A place left in the store by an earlier pick must not move the farm: the `toEqual` below would
  // fail if its coordinates became 1 and 1.
  const leftBehind = { latitude: 1, longitude: 1 } as PickedPlace
  openApp(`${address}?farmId=201`, { as: 'farmer', world, stored: { addressInfo: leftBehind } })
  await page.getByPlaceholder('请输入农场标语').fill('今年的新米到了')
  await page.getByRole('switch', { name: '是否营业' }).click()
  await save.click()
  await see('成功')
  expect(farm).toEqual({ ...before, tips: '今年的新米到了' })
  expect(restaurant).toMatchObject({ trade: 0, seting_reservation: { status: 1 } })
  expect(restaurant.trade_time.period).toEqual(periods)
})

it('still has what was typed, and takes the chosen place, when the app was closed meanwhile', async () => {
  const world = seed()
  const restaurant = world.restaurants.find(({ farm_id }) => farm_id === 201)!
  // Closes after midnight, so the end is earlier than the start; that has to stay valid when it is
  // edited.
  restaurant.trade_time.period = [{ start: '17:00', end: '01:30' }]
  usePhone('android', { position: async () => ({ latitude: 30.6, longitude: 103.6 }) }) // or a question has a "确认", too
  openApp(address, { as: 'farmer', world })
  await page.getByPlaceholder('请输入6字以内的名称').fill('崇禾夜市')
  await page.getByRole('button', { name: '经度' }).click()
  // The picker has to cover the form before the app is closed, so that the typed name can't
  // survive just by staying on screen.
  await expect.element(save).not.toBeInTheDocument()
  await reopenApp()
  // Stands for a choice in the picker, which the form takes up once it is shown again.
  setStore('addressInfo', { latitude: 30.7, longitude: 103.5 } as PickedPlace)
  history.back()
  await expect.element(page.getByRole('button', { name: '经度' })).toHaveTextContent('103.5')
  await page.getByRole('button', { name: '01:30' }).click()
  // The name "02" may occur among hours and minutes alike; the first is the hour, so 01:30 becomes
  // 02:30 with its minutes kept.
  await page.getByRole('button', { name: '02', exact: true }).first().click()
  await page.getByRole('button', { name: '确定' }).click()
  await save.click()
  await see('成功')
  expect(restaurant.trade_time.period).toEqual([{ start: '17:00', end: '02:30' }])
  expect(world.farms.find(({ farm_id }) => farm_id === 201)).toMatchObject({
    name: '崇禾夜市',
    coordinate: { lat: 30.7, lng: 103.5 },
  })
})

it('asks again for a profile that did not load, and saves none with a gap', async () => {
  const { answer } = openApp(address, { as: 'farmer' })
  // Fails one request, so the retry gets the real profile.
  answer('/api/bodyContent', { lost: true }, { times: 1 })
  await page.getByRole('button', { name: '再试一次' }).click()
  await expect.element(save).toBeEnabled()
  await page.getByRole('button', { name: '清除' }).click()
  await expect.element(save).toBeDisabled()
})

it('leaves the farms of others alone', async () => {
  openApp(`${address}?farmId=202`, { as: 'farmer' })
  await see('这里只能编辑自己的农场')
})
