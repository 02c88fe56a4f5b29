/*
 * Plays a phone to `location.ts`: `usePhone` sets the platform and what the device answers, and
 * `fails` makes an answer that rejects with a `DeviceError`. The tests tap the dialogs that come
 * up, then compare what the callbacks got and which settings page or map address was opened.
 */
import { h } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { configureHost, DeviceError, type device } from '@/host'
import { usePhone } from '@/testing/device'
import { checkLocationPermission, navigateToPlace, requestLocation, type MapPlace } from './location'

const here = { latitude: 30.57, longitude: 103.92 }
const fails = (errMsg = 'no') => vi.fn().mockRejectedValue(new DeviceError(errMsg))
type Answers = Partial<typeof device>
const fine = 'ACCESS_FINE_LOCATION'

// Only a missing Android permission and the iOS state "notDetermined" bring a notice; a check that
// fails counts as not allowed and says nothing.
it.each<[string, 'android' | 'ios', Answers, boolean, string?]>([
  ['both granted', 'android', { hasPermission: async () => true }, true],
  ['only the rough one', 'android', { hasPermission: async (name) => !name.endsWith(fine) }, false, fine],
  ['the check fails', 'android', { hasPermission: fails() }, false],
  ['when in use', 'ios', { locationStatus: async () => 'authorizedWhenInUse' }, true],
  ['not asked yet', 'ios', { locationStatus: async () => 'notDetermined' }, false, '未确定'],
  ['refused', 'ios', { locationStatus: async () => 'denied' }, false],
])('looks at the permission: %s', async (_, platform, answers, allowed, notice) => {
  usePhone(platform, answers)
  const notify = vi.fn()
  expect(await checkLocationPermission(notify)).toBe(allowed)
  if (notice) expect(JSON.stringify(notify.mock.calls)).toContain(notice)
  else expect(notify).not.toHaveBeenCalled()
})

it('leaves the question for the place to Safari, which says "prompt" also when it is allowed', async () => {
  usePhone('ios')
  const query = vi.spyOn(navigator.permissions, 'query').mockResolvedValue({ state: 'prompt' } as PermissionStatus)
  // The spy sits on the browser's own `navigator.permissions`, which later tests share, so it has
  // to go again.
  onTestFinished(() => query.mockRestore())
  const notify = vi.fn()
  expect(await checkLocationPermission(notify)).toBe(true)
  expect(notify).not.toHaveBeenCalled()
})

const iosPage = 'App-Prefs:Privacy&path=LOCATION'

// `opened` holds, in order, parts of the settings pages that were asked for. Where the first can't
// open, `offerSettings` tries the app's own page too, and still fails. A refused question opens
// none: it resolves, so `allowOnAndroid` goes straight on to the position.
it.each<{ phone: 'android' | 'ios'; when: string; answers?: Answers; tap?: string; error?: string; opened?: string[] }>(
  [
    {
      phone: 'android',
      when: 'the user refuses the question',
      answers: { requestPermissions: async () => ({ granted: [], deniedPresent: [fine], deniedAlways: [] }) },
    },
    {
      phone: 'android',
      when: 'the question fails',
      answers: { requestPermissions: fails() },
      tap: '取消',
      error: '用户拒绝位置权限',
    },
    {
      phone: 'android',
      when: 'the question fails',
      answers: { requestPermissions: fails() },
      tap: '去设置',
      opened: ['permissions'],
    },
    {
      phone: 'android',
      when: 'settings are missing',
      answers: { requestPermissions: fails(), openSettings: fails() },
      tap: '去设置',
      error: '跳转设置页面失败',
      opened: ['permissions', 'package:'],
    },
    { phone: 'ios', when: 'it was never asked', answers: { locationStatus: async () => 'notDetermined' } },
    {
      phone: 'ios',
      when: 'location is off',
      answers: { isLocationOn: async () => false },
      tap: '取消',
      error: '用户拒绝开启位置服务',
    },
    {
      phone: 'ios',
      when: 'location is off',
      answers: { isLocationOn: async () => false },
      tap: '去设置',
      opened: [iosPage],
    },
    {
      phone: 'ios',
      when: 'it was refused, settings are missing',
      answers: { locationStatus: async () => 'denied', openSettings: fails() },
      tap: '去设置',
      error: '跳转系统设置失败',
      opened: [iosPage, 'app-settings:'],
    },
  ],
)('asks for the position on $phone: $when, $tap', async ({ phone, answers, tap, error, opened = [] }) => {
  const openSettings = vi.fn(answers?.openSettings ?? (async () => {}))
  // A row's answers replace those of a phone that allows the position. `openSettings` comes last,
  // so that the mock, which wraps the row's own answer, isn't replaced by it.
  usePhone(phone, {
    locationStatus: async () => 'authorizedAlways',
    position: async () => here,
    ...answers,
    openSettings,
  })
  // Both callbacks settle the same promise, so a position and an `errMsg` can be compared alike.
  // It isn't awaited yet, because a dialog may have to be answered first.
  const outcome = new Promise<unknown>((settle) => requestLocation(settle, ({ errMsg }) => settle(errMsg)))
  if (tap) await page.getByRole('button', { name: tap }).click()
  expect(await outcome).toEqual(error ?? here)
  expect(openSettings.mock.calls.flat()).toEqual(opened.map((name) => expect.stringContaining(name)))
})

it('offers the settings when the position itself is refused', async () => {
  const openSettings = vi.fn(async () => {})
  // `locate` offers the settings only where `errMsg` contains "auth".
  usePhone('android', { position: fails('getLocation:fail auth deny'), openSettings })
  const failed = vi.fn()
  requestLocation(() => {}, failed)
  await expect.element(page.getByText('检测到您没打开获取信息功能权限，是否去设置打开？')).toBeVisible()
  await page.getByRole('button', { name: '确认' }).click()
  // The error goes on without waiting for the tap, so `failed` is called although the user agreed.
  expect(failed).toHaveBeenCalledOnce()
  // `openAppSettings` is started without being awaited, hence the poll.
  await expect.poll(() => openSettings.mock.calls).toHaveLength(1)
})

it('waits half a minute for the answer to the system’s question', async () => {
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  // The permission step passes without a dialog and the position never comes, so only the time
  // limit of `currentPosition` can end this.
  usePhone('ios', { locationStatus: async () => 'notDetermined', position: () => new Promise(() => {}) })
  const failed = vi.fn()
  requestLocation(() => {}, failed)
  await vi.advanceTimersByTimeAsync(29_000)
  expect(failed).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1000)
  expect(failed).toHaveBeenCalledOnce()
})

// A name goes before the coordinates, once hyphens and control characters are out of it: "青禾-农场\n"
// is sought as "青禾农场". `address_text` and `address` are joined before the ends are trimmed, so the
// space between them stays.
it.each<['android' | 'ios', MapPlace, string]>([
  ['android', { lat: '30.5', lng: 103, title: '青禾-农场\n' }, 'geo:0,0?q=' + encodeURIComponent('青禾农场')],
  ['android', { coordinate_point: { lat: 30.5, lng: 103 } }, 'geo:30.5,103'],
  [
    'ios',
    { lat: 30.5, lng: 103, address_text: '四川省', address: ' 三岔镇 ' },
    'maps://?q=' + encodeURIComponent('四川省 三岔镇'),
  ],
  ['ios', { lat: 30.5, lng: 103 }, 'maps://?ll=30.5,103'],
])('opens a place in the map app of %s', async (platform, place, address) => {
  const openUrl = vi.fn(async () => {})
  // On Android the question for the permission fails here, which must not keep the map from
  // opening.
  usePhone(platform, { openUrl, requestPermissions: fails() })
  const success = vi.fn()
  await navigateToPlace(place, success)
  expect(openUrl).toHaveBeenCalledExactlyOnceWith(address)
  expect(success).toHaveBeenCalledOnce()
})

it('shows the place on a map of its own when no app takes it', async () => {
  usePhone('android', { openUrl: fails() })
  const [success, failed] = [vi.fn(), vi.fn()]
  configureHost({ map: async () => () => h('p', '田野') })
  await navigateToPlace({ lat: 30.5, lng: 103, title: '青禾农场' }, success)
  await expect.element(page.getByText('田野')).toBeVisible()
  // `navigateToPlace` awaits `showMap` before it calls `success`, so the map is closed first.
  await page.getByRole('button', { name: '关闭' }).click()
  expect(success).toHaveBeenCalledOnce()

  configureHost({ map: fails() })
  // Awaiting this at once would hang, as it can't end before its dialog is answered below.
  const going = navigateToPlace({ lat: 30.5, lng: 103, title: '青禾农场' }, success, failed)
  await page.getByRole('button', { name: '取消' }).click() // the app could be opened anew
  await going
  await expect.element(page.getByText('打开地图失败')).toBeVisible()
  expect(failed).toHaveBeenCalledOnce()
})

it('does not lead to a place without a position', async () => {
  const openUrl = vi.fn(async () => {})
  usePhone('android', { openUrl })
  const failed = vi.fn()
  // An empty `lat` isn't nullish, so `coordinate_point` isn't looked at, and `parseFloat` makes
  // NaN of it.
  await navigateToPlace({ lat: '', lng: 103, title: '青禾农场' }, undefined, failed)
  expect(failed).toHaveBeenCalledWith(expect.objectContaining({ errMsg: '位置信息无效' }))
  expect(openUrl).not.toHaveBeenCalled()
})
