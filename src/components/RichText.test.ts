/*
 * Clicks a word nested inside a link of the given HTML and checks which address reaches
 * `device.openUrl`, stubbed here so that nothing opens.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { device } from '@/host'
import { mount } from '@/testing/mount'
import RichText from './RichText.vue'

it('opens links outside the app', async () => {
  const openUrl = vi.spyOn(device, 'openUrl').mockResolvedValueOnce()
  mount(RichText, { html: '更多见<a href="https://example.com/a"><b>我们的网站</b></a>' })
  await page.getByText('我们的网站').click()
  expect(openUrl).toHaveBeenCalledWith('https://example.com/a')
})
