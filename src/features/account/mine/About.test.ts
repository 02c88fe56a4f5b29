/*
 * Checks the about page's version line and its update button, on a simulated Android phone and in
 * a plain browser. `usePhone` supplies the installed version, `answer` the versions that the
 * server offers.
 */
import { expect, it, onTestFinished } from 'vitest'
import { page } from 'vitest/browser'
import { configureHost, open } from '@/host'
import { openApp } from '@/testing'
import { usePhone } from '@/testing/device'
import { forgetUser } from '@/utils/session'

it('tells the version, also after a sign-out', async () => {
  usePhone('android', { installedVersion: async () => '2.0.1' })
  openApp('/pages/login/loginOption')
  forgetUser()
  await open('/pages/mimelist/morelist/aboutus/aboutus')
  await expect.element(page.getByText('V2.0.1')).toBeVisible()
})

// The installed version is 2.0.5. On "vivo" the channel's own 2.0.9 wins over the general 2.0.1;
// without a channel the general number counts. "huawei" has no number of its own, and the general
// 2.0.9 does not stand in for it.
it.each([
  ['vivo', { version: '2.0.1', vivo: '2.0.9' }, '地图更清楚了'],
  ['', { version: '2.0.9', vivo: '2.0.1' }, '地图更清楚了'],
  ['huawei', { version: '2.0.9' }, '暂无更新'],
])('looks for an update on the channel "%s"', async (installChannel, versions, said) => {
  usePhone('android', { installedVersion: async () => '2.0.5' })
  const { answer } = openApp('/pages/mimelist/morelist/aboutus/aboutus')
  configureHost({ installChannel })
  // The host's settings outlive a test, so the channel is put back even when an expectation fails.
  onTestFinished(() => configureHost({ installChannel: '' }))
  answer('/api/getVersion1', { code: 200, data: { ...versions, value: '地图更清楚了', update: 0 } })
  await page.getByRole('button', { name: '检查更新' }).click()
  await expect.element(page.getByText(said)).toBeVisible()
})

it('has nothing to update in a browser, not even where the phone’s app must be', async () => {
  const { answer } = openApp('/pages/home/home')
  answer('/api/getVersion1', { code: 200, data: { version: '2.0.9', value: '地图更清楚了', update: 1 } })
  await open('/pages/mimelist/morelist/aboutus/aboutus')
  await page.getByRole('button', { name: '检查更新' }).click()
  await expect.element(page.getByText('暂无更新')).toBeVisible()
  expect(page.getByText('地图更清楚了').query()).toBeNull()
  // Without `usePhone` there is no installed version to show.
  expect(page.getByText(/^V/).query()).toBeNull()
})
