/*
 * Exports a ledger book and checks the name of the file that reaches a mocked phone, then that a
 * failed download is reported.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openAgain } from '@/host'
import { openApp, see } from '@/testing'
import { usePhone } from '@/testing/device'

const monday = Date.parse('2026-03-02T00:00+08:00') / 1000

// A server path without an ending yields a .csv name.
it.each([
  ['api/files/1.xlsx', /2026-03-02至2026-03-08\.xlsx$/],
  ['api/files/1', /\.csv$/],
])('hands over the book that the server keeps under %s', async (filename, name) => {
  const handOver = vi.fn(async (_file: File) => {})
  usePhone('android', { handOver })
  const { answer } = openApp('/pages/home/home', { as: 'farmer' })
  // Six days after Monday 2 March is Sunday the 8th, the second date in the name.
  await openAgain('/accountBook/pages/export/export', { days: [monday, monday + 6 * 86_400] })
  answer('/api/accountPutOut', { code: 200, data: { filename } })
  answer(`/${filename}`, { code: 200 })
  const send = () => page.getByRole('button', { name: '导出' }).click()
  await send()
  await expect.poll(() => handOver.mock.lastCall?.[0].name).toMatch(name)

  answer(`/${filename}`, { status: 500 })
  await send()
  await see('下载文件失败')
})
