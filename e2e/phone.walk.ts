import { expect, test } from './walk'

test.describe('an iPhone', () => {
  test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148' })

  test('does not zoom into fields', async ({ page, open }) => {
    await open('/pages/home/home')
    await expect(page.locator('[name=viewport]')).toHaveAttribute('content', /maximum-scale=1$/)
  })
})
