/*
 * Plays the monitoring pages in a browser against a sandbox whose `world` holds the server's
 * records. Most tests open a page with `openApp`, act on it as a finger would, and then poll
 * either the page or `world`, so that what is shown and what is stored are checked apart. `answer`
 * bends what a service replies, and `reopenApp` shows what outlives a reload. The last two tests
 * call the plain helpers directly.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, DeviceError, open, topPage, transport } from '@/host'
import { find, openApp, reopenApp, see } from '@/testing'
import { usePhone } from '@/testing/device'
import { clockText } from './clock'
import { streamAddress } from './fields'
import { dayLabel, weatherPicture, type WeatherDay } from './weather'

const detail = '/monitoring/pages/detail/detail?id=65001&name=三号稻田'
const slider = (name: string) => page.getByRole('slider', { name, exact: true })

/** Draws a handle to a place on its line, in percent, and lets go, or has the phone break off the touch. */
async function draw(name: string, percent: number, end = 'pointerup') {
  const handle = await find(slider(name))
  const line = handle.parentElement!.getBoundingClientRect()
  const touch = (type: string, clientX = 0) =>
    handle.dispatchEvent(new PointerEvent(type, { clientX, pointerId: 1, bubbles: true }))
  // The browser knows no active pointer 1, since these events are made by hand, so the real method
  // would throw.
  handle.setPointerCapture = () => {}
  touch('pointerdown', handle.getBoundingClientRect().x)
  // The place counts from the line's left edge: on a line from 100 to 300, 35 percent is 170. More
  // than 100 percent lies beyond the end.
  touch('pointermove', line.left + (line.width * percent) / 100)
  // This last event carries clientX 0, so the value has to come from the move before it.
  touch(end)
  // The order must be over before the caller looks at the handle or draws again.
  await expect.element(slider(name)).toHaveAttribute('aria-busy', 'false')
}

it('moves gates and the band only when a handle is let go, and believes the server alone', async () => {
  const { world, answer } = openApp(detail, { as: 'farmer' })
  const device = (id: number) => world.fieldDevices.find(({ device_id }) => device_id === id)!
  await expect.element(slider('水闸')).toHaveAttribute('aria-valuenow', '4')
  await expect.element(slider('水位下限')).toHaveAttribute('aria-disabled', 'false')

  await draw('水位下限', 35)
  // 35 percent of 0 to 10 is 3.5, which becomes 4. `order` fills values that are left out with 0,
  // so a max that is still 7 shows that both ends of the band were sent.
  await expect.poll(() => device(66_001)).toMatchObject({ min: 4, max: 7 })
  await expect.element(slider('水位下限')).toHaveAttribute('aria-valuenow', '4')
  // 95 percent would be past the upper end at 7, so the lower end stops at 6.
  await draw('水位下限', 95) // a tenth short of the other
  await expect.poll(() => device(66_001)).toMatchObject({ min: 6, max: 7 })

  // A touch that the phone breaks off orders nothing: 9 would have been the new value, yet page
  // and server both keep 4.
  await draw('水闸', 90, 'pointercancel')
  await expect.element(slider('水闸')).toHaveAttribute('aria-valuenow', '4')
  expect(device(66_003).max).toBe(4)

  // The server carries out this order but its reply is lost, so the page can learn of the 10 only
  // by reading the devices anew. 140 percent also checks that the value ends at 10.
  answer('/api/deviceOrder', { lost: 'answer' }, { times: 1 })
  await draw('水闸', 140)
  await expect.element(slider('水闸')).toHaveAttribute('aria-valuenow', '10') // done all the same
  expect(device(66_003).max).toBe(10)

  // An order that the server refuses leaves the record alone, so the handle goes back to 0.
  await page.getByRole('button', { name: '水闸2' }).click()
  await draw('水闸', 50)
  await see('设备离线')
  await expect.element(slider('水闸')).toHaveAttribute('aria-valuenow', '0')

  await draw('水位下限', 0)
  await reopenApp()
  await expect.element(slider('水位下限')).toHaveAttribute('aria-valuenow', '0')
})

it('shows nothing of one area under the name of another', async () => {
  const { answer } = openApp(detail, { as: 'farmer' })
  await expect.element(page.getByRole('button', { name: '感应器2' })).toBeVisible()
  // Holds back the devices of the next area, so that the page can be seen while it knows none of
  // them.
  answer('/api/deviceList', { delay: 300 })
  await page.getByRole('button', { name: '三号稻田' }).click()
  await page.getByRole('button', { name: '新开的坡地' }).click()
  await expect.element(page.getByRole('button', { name: '感应器2' })).not.toBeInTheDocument()
  // Without a known gate there is nothing to order, so its handle must not react.
  await expect.element(slider('水闸')).toHaveAttribute('aria-disabled', 'true')
})

it('adds an area at a point of the map, also when the app was closed there', async () => {
  usePhone('android', { position: async () => ({ latitude: 30.6594, longitude: 103.7 }) })
  const { world } = openApp('/monitoring/pages/areaSet/areaSet', { as: 'farmer' })
  await page.getByLabelText('区域名称').fill('河边菜地')
  await page.getByRole('button', { name: '获取经纬度' }).click()
  await expect.element(page.getByRole('button', { name: '确认' })).toBeVisible()
  await page.elementLocator(document.querySelector('.map')!).click({ position: { x: 60, y: 60 } })
  // Both the name typed before and the point just tapped have to outlive this reload, which comes
  // before the point is confirmed.
  await reopenApp()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.element(page.getByLabelText('区域名称')).toHaveValue('河边菜地')
  await page.getByRole('button', { name: '确定' }).click()
  await expect.poll(() => world.fieldAreas.at(-1)!.name).toBe('河边菜地')
  expect(world.fieldAreas.at(-1)!.location, 'the point that was tapped, near the phone').toMatch(/^103\.699\d+,30\.6/)
})

it.each(['android', 'ios'] as const)('takes a refused place for an answer on %s', async (platform) => {
  // One mock stands for both the position and the permission, so its count covers the two calls
  // together.
  const refused = vi.fn(() => Promise.reject(new DeviceError('getLocation:fail auth deny', 1)))
  usePhone(platform, { position: refused, requestPermissions: refused, locationStatus: async () => 'denied' })
  openApp('/monitoring/pages/map/map', { as: 'farmer' })
  await expect.poll(() => document.querySelector('.pin')).toBeTruthy()
  // On Android both are asked once, on iOS only the position.
  await expect.poll(() => refused.mock.calls.length).toBe(platform === 'android' ? 2 : 1)
  await new Promise((resolve) => setTimeout(resolve, 300)) // a question would have come up
  expect(page.getByRole('dialog').query()).toBeNull()
})

it('shows what has become of an area when the answer to its change got lost', async () => {
  const { answer } = openApp('/monitoring/pages/area/area', { as: 'farmer' })
  await page.getByRole('button', { name: '编辑' }).first().click()
  await page.getByLabelText('区域名称').fill('河边菜地')
  // The change is made on the server, but the form hears nothing of it. The list behind the form
  // must show the new name all the same.
  answer('/api/groupEdit', { lost: 'answer' }, { times: 1 })
  await page.getByRole('button', { name: '确定' }).click()
  await see(/网络开小差了/)
  await back()
  await see('河边菜地')
})

it('shows the first camera when the one before a reload has gone', async () => {
  const { world } = openApp('/package3/pages/monitor/monitor?id=201')
  await see('稻田全景')
  // Moves on from the first camera, so that the one remembered for the reload is one that the
  // filter below removes.
  await page.getByRole('button', { name: '下一个' }).click()
  await expect.element(page.getByText('稻田全景')).not.toBeInTheDocument()
  // Keeps all devices that are no cameras, and of the cameras (type 3) just the first.
  world.fieldDevices = world.fieldDevices.filter(({ type, name }) => type !== 3 || name === '稻田全景')
  await reopenApp()
  await see('稻田全景')
})

it('stops the camera that turns, however the touch ends', async () => {
  openApp('/package3/pages/monitor/monitor?id=201')
  const sent: string[] = []
  const { send } = transport
  // Notes each command on its way to the sandbox. The request is cloned because a body can be read
  // only once, and `send` still needs it.
  transport.send = async (request) => {
    if (request.url.endsWith('ptzcontrol')) sent.push((await request.clone().json()).command)
    return send(request)
  }
  const up = await find(page.getByRole('button', { name: '向上' }))
  up.setPointerCapture = () => {}
  await expect.element(page.getByText('稻田全景')).toBeVisible()
  const touch = (type: string) => up.dispatchEvent(new PointerEvent(type, { pointerId: 1, bubbles: true }))
  touch('pointerdown')
  touch('pointerup')
  // Browsers fire this after a pointerup, too, so one touch ends twice but may send a single
  // "stop".
  touch('lostpointercapture')
  await expect.poll(() => sent).toEqual(['up', 'stop'])
  // This touch never ends by itself: leaving the page has to stop the camera.
  touch('pointerdown')
  await open('/agreement/pages/question/question')
  await expect.poll(() => sent).toEqual(['up', 'stop', 'up', 'stop'])
})

it('shows a camera that its area has opened, also after a reload, and none that a link names', async () => {
  openApp(detail, { as: 'farmer' })
  const picture = page.getByTitle('监控画面')
  await page.getByRole('button', { name: '实时监控' }).click()
  await page.getByRole('button', { name: '稻田全景' }).click()
  await expect.element(picture).toBeInTheDocument()
  await reopenApp()
  await expect.element(picture).toBeInTheDocument()
  // Taken while the camera's page is still on top, because `back` puts another page there.
  const { query } = topPage.value!
  await back()
  // The same query without the area having opened it: the address alone must not bring the
  // picture.
  await open('/monitoring/pages/monitor/monitor', query)
  await see('这里看不到这个摄像头的画面')
  expect(picture.query()).toBeNull()
})

it('shows only pages of known cameras', () => {
  const own = `${location.origin}/api/cameraPicture/1`
  // The script's address contains the own one, but its origin is "null". `undefined` becomes the
  // text "undefined", which is no address, so `URL` throws and the result is empty.
  const asked = [own, 'https://elsewhere.example/', `javascript:alert('${own}')`, undefined]
  expect(asked.map(streamAddress)).toEqual([own, '', '', ''])
})

it('tells the weather and the time', () => {
  // 104 takes 101, the nearest of its kind. 501 is as far from 500 as from 502, and the sort keeps
  // the earlier one first. 999 has no kind among the pictures and falls back to 101.
  const pictures = { '104': 101, '153': 151, '305': 306, '501': 500, '999': 101 }
  for (const [code, picture] of Object.entries(pictures))
    expect(weatherPicture(code)).toBe(`/static/icon/${picture}.png`)
  // The first three labels go by place alone, which is why the repeated date still gives 后天. From
  // the fourth on the date decides: 2027-01-03 is a Sunday.
  const labels = ['2027-01-01', '2027-01-02', '2027-01-02', '2027-01-03'].map((fxDate, i) =>
    dayLabel({ fxDate } as WeatherDay, i),
  )
  expect(labels).toEqual(['今天', '明天', '后天', '周天'])
  // Months count from 0 here, so 2 is March.
  expect(clockText(new Date(2023, 2, 5, 9, 10, 7))).toBe('2023年03月05日 星期天 09:10:07')
})
