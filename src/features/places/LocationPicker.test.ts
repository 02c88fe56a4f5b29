/*
 * Drives the map page in a browser, from finding the phone's position to handing a place back to
 * the page below. `openPicker` replaces the phone's positioning with a promise that the test
 * settles itself, so a position can come early, late, never or as a failure. The results are read
 * from the map's callout, the `addressInfo` record and the stack of open pages.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { DeviceError, getStore, listen, open, openPages, type Position } from '@/host'
import { openApp, reopenApp } from '@/testing'
import { usePhone } from '@/testing/device'

const home = { latitude: 30.6301, longitude: 103.6731 }
const callout = (text: string) => page.getByRole('application').getByText(text, { exact: true })

/** Opens the map from another page; the phone finds out where it is when `arrive` is called. */
async function openPicker() {
  // Both are filled when the page asks for the position, which is why they are declared without a
  // value.
  let arrive!: (position: Position) => void
  let fail!: (error: DeviceError) => void
  let asked = 0
  const position = () => {
    asked++
    // The promise stays open until the test calls one of its two functions. A second request makes
    // a new pair, which the functions already returned to the test don't reach.
    return new Promise<Position>((found, failed) => ([arrive, fail] = [found, failed]))
  }
  usePhone('android', { position })
  const sandbox = openApp('/pages/home/home')
  await open('/manager/pages/map/map')
  // Without this wait `arrive` and `fail` could still be undefined when they are returned.
  await expect.poll(() => asked).toBe(1)
  return { ...sandbox, arrive, fail, asked: () => asked }
}

async function searchFor(name: string) {
  await page.getByPlaceholder('请输入地址名称').fill(name)
  await page.getByRole('button', { name: '搜索' }).click()
}

it('finds the user, then hands a searched place to the page that asked', async () => {
  const { arrive } = await openPicker()
  arrive(home)
  await expect.element(callout('崇州市人民医院')).toBeVisible()

  await searchFor('菜市场')
  await expect.poll(() => page.getByRole('listitem').first().element().textContent).toContain('桤泉镇菜市场') // the nearest
  await page.getByRole('button', { name: /玉林菜市场/ }).click()
  await expect.element(callout('玉林菜市场')).toBeVisible()
  // The chosen place has to outlast a reload, with no position being sent again by the test.
  await reopenApp()
  await expect.element(callout('玉林菜市场')).toBeVisible()

  const told: unknown[] = []
  // Listening starts before the click, since the event is told while the picker hands over the
  // place. The event and the store must carry the same record.
  const stop = listen('getAddressInfo', (place) => told.push(place))
  await page.getByRole('button', { name: '确定选择' }).click()
  await expect.poll(() => openPages()).toMatchObject([{ route: 'pages/home/home' }])
  const place = getStore('addressInfo')
  expect(place).toMatchObject({
    latitude: 30.6218,
    address_component: { province: '四川省', city: '成都市', district: '武侯区' },
    callout: { content: '玉林菜市场' },
  })
  expect(told).toEqual([place])
  stop()
})

it('keeps the chosen place when the position arrives late, until the user asks for the position', async () => {
  const { arrive, asked } = await openPicker()
  await searchFor('王府井')
  await page.getByRole('button', { name: /王府井百货/ }).click()
  // The second search is left without a choice, so 王府井百货 is still the chosen place when the
  // position comes.
  await searchFor('菜市场')
  arrive(home)
  // Waiting for the button first keeps the next check from passing merely because the position has
  // not been handled yet.
  await expect.element(page.getByRole('button', { name: '我的位置' })).toBeEnabled()
  await expect.element(callout('王府井百货')).toBeVisible()

  await page.getByRole('button', { name: '我的位置' }).click()
  // A second request proves that the button asks the phone again; its promise is left open.
  await expect.poll(asked).toBe(2)
})

// The position never arrives here, so what is handed over is `startPlace`, which has coordinates
// but no callout.
it('gives the start of the map when nothing is known yet', async () => {
  await openPicker()
  await page.getByRole('button', { name: '确定选择' }).click()
  await expect.poll(() => getStore('addressInfo')).toMatchObject({ latitude: 39.909, longitude: 116.39742 })
  expect(getStore('addressInfo')).not.toHaveProperty('callout')
})

it('says when a place can not be found, named or asked for', async () => {
  const { answer, arrive } = await openPicker()
  // The phone knows its position in this case, but the service that names it fails.
  answer('/map/ws/geocoder/v1/', { status: 502 })
  arrive(home)
  await expect.element(page.getByText('没能查到这里的地址，请搜索地名')).toBeVisible()

  await searchFor('火星')
  await expect.element(page.getByText('没有找到“火星”，请换个名称试试')).toBeVisible()

  answer('/map/ws/place/v1/suggestion', { lost: true })
  await searchFor('王府井')
  await expect.element(page.getByText('网络开小差了，请稍后再试')).toBeVisible()
})

it('closes when the user does not want to be located', async () => {
  const { fail } = await openPicker()
  // The failed position brings up a question, and 取消 closes the picker, leaving just the page that
  // opened it.
  fail(new DeviceError('getLocation:fail timeout'))
  await page.getByRole('button', { name: '取消' }).click()
  await expect.poll(() => openPages()).toHaveLength(1)
})
