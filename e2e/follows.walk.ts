/*
 * Unfollows the first account of a list, then reloads to see that its name is gone.
 */
import { expect, test } from './walk'

test('who is unfollowed has left the list when it opens again', async ({ page, open }) => {
  await open('/package3/pages/mimelist/fans/fans?type=1')
  const account = page.getByRole('article').first()
  const name = await account.locator('b').innerText()
  await account.getByRole('button', { name: /^(互相|取消)关注$/ }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect(account.getByRole('button', { name: '关注', exact: true })).toBeVisible()

  await page.reload()
  // A list that is still loading holds no names either, so the count below waits for a row.
  await expect(page.getByRole('article').first()).toBeVisible()
  await expect(page.getByText(name, { exact: true })).toHaveCount(0)
})
