/*
 * Shows the same popup twice against a stubbed installed version, then tries to open a store
 * twice.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { device } from '@/host'
import { mount } from '@/testing/mount'
import UpdatePopup from './UpdatePopup.vue'

it('offers what is newer than the installed version, and stays until a store opens', async () => {
  // Only the first opening fails: it brings a dialog to confirm and leaves the upgrade button in
  // place. The second one, set further down, succeeds and takes the popup away.
  const openUrl = vi.spyOn(device, 'openUrl').mockRejectedValueOnce(new Error('no such app'))
  const installedVersion = vi.spyOn(device, 'installedVersion').mockResolvedValue('2.0.110')
  onTestFinished(() => [openUrl, installedVersion].forEach((spy) => spy.mockRestore()))
  const popup = mount(UpdatePopup, {
    versionInfo: { version: '2.0.110', value: '打开更快', update: 1 },
    showToast: true,
  })
  popup.showPopup()
  await expect.element(page.getByText('暂无更新')).toBeVisible()

  // The installed version is now one lower in its last part than the offered 2.0.110.
  installedVersion.mockResolvedValue('2.0.109')
  popup.showPopup()
  await expect.element(page.getByText('打开更快')).toBeVisible()
  // With `update: 1`, as given above, there is no button to put it off.
  expect(page.getByText('稍后再说').query()).toBeNull()

  const upgrade = page.getByRole('button', { name: '立即升级' })
  await upgrade.click()
  await page.getByRole('button', { name: '确认' }).click()
  openUrl.mockResolvedValueOnce()
  await upgrade.click()
  await expect.element(upgrade).not.toBeInTheDocument()
})
