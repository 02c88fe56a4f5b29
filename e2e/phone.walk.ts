import { expect, test } from './walk'

test.describe('an iPhone', () => {
  test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148' })

  test('does not zoom into fields', async ({ page, open }) => {
    await open('/pages/home/home')
    await expect(page.locator('[name=viewport]')).toHaveAttribute('content', /maximum-scale=1$/)
  })
})

test('a bank card reaches the form also when the app was loaded anew meanwhile', async ({ page, open }) => {
  await open('/package3/pages/bankCard/withdrawal/withdrawal')
  await page.getByRole('button', { name: '请选择银行卡' }).click()
  await expect(page.getByRole('button', { name: /中国建设银行/ })).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: /中国建设银行/ }).click()
  await expect(page.getByRole('button', { name: /6707/ })).toBeVisible()
})
