/*
 * Sends one question from a product page and expects the sent line, its read mark and the farm's
 * answer in two open pages, then in the message list.
 */
import { expect, test } from './walk'

test('a question about goods reaches the farm and every phone of its buyer', async ({ page, open, context }) => {
  await open('/package1/pages/goodsDetail/goodsDetail?id=3001')
  await page.getByRole('button', { name: '客服' }).click()
  await expect(page.getByRole('heading', { name: '崇禾生态农场' })).toBeVisible()
  const other = await context.newPage()
  await other.goto(page.url())
  await expect(other.getByRole('article').first()).toBeVisible()

  await page.getByPlaceholder('输入些什么...').fill('今天能发货吗？')
  await page.getByRole('button', { name: '发送', exact: true }).click()
  for (const phone of [page, other]) {
    const line = phone.getByRole('article').filter({ hasText: '今天能发货吗？' })
    await expect(line).toContainText('已读')
    await expect(phone.getByRole('article').last()).toContainText('今天下午统一发货')
  }
  // Only the part after # changes, so the app moves by its own routing, without loading anew.
  await other.goto(page.url().replace(/#.*/, '#/pages/msg/msg'))
  await expect(other.getByRole('button', { name: /崇禾生态农场.*今天下午统一发货/ })).toBeVisible()
})
