/*
 * Covers what depends on the phone, the network or a second tab rather than on a single page.
 * Several walks bend requests with page.route; where the app is to recover, the route is lifted
 * before the files are needed again. The browser reports such forced failures too, so these walks
 * empty faults before they end.
 */
import { expect, test } from './walk'

test.describe('an iPhone', () => {
  test.use({ userAgent: 'Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148' })

  test('does not zoom into fields', async ({ page, open }) => {
    await open('/pages/home/home')
    // Safari on iPhones zooms into fields with small letters unless the viewport forbids it.
    await expect(page.locator('[name=viewport]')).toHaveAttribute('content', /maximum-scale=1$/)
  })
})

test('a bank card reaches the form also when the app was loaded anew meanwhile', async ({ page, open }) => {
  await open('/package3/pages/bankCard/withdrawal/withdrawal')
  await page.getByRole('button', { name: '请选择银行卡' }).click()
  await expect(page.getByRole('button', { name: /中国建设银行/ })).toBeVisible()
  // The reload drops what was in memory, so the card picked afterwards has to reach a form that is
  // built anew.
  await page.reload()
  await page.getByRole('button', { name: /中国建设银行/ }).click()
  await expect(page.getByRole('button', { name: /6707/ })).toBeVisible()
})

test('a page whose files do not come leads elsewhere, and shows once they do', async ({ page, open, faults }) => {
  await open('/pages/home/home')
  await page.route('**/assets/Mine*', (route) => route.abort('aborted'))
  // Pages underneath are inert but may hold the same tabs, so only the page in front is searched.
  const tab = (name: string) => page.locator('.page:not([inert])').getByRole('button', { name })
  await tab('我的').click()
  await expect(page.getByText('页面没有加载出来')).toBeVisible()
  await expect(page.getByText('出了点问题')).toBeHidden()
  await tab('消息').click()
  await expect(page.getByRole('heading', { name: '消息' })).toBeVisible()
  await tab('我的').click()
  await page.unroute('**/assets/Mine*')
  await tab('再试一次').click()
  await expect(page.getByText('我的订单')).toBeVisible()
  faults.length = 0 // the browser has told what was missing
})

test('a page whose files a release has replaced comes with the next tap', async ({ page, open, faults }) => {
  await open('/pages/home/home')
  // The request succeeds, but browsers refuse to run HTML as a module, so the import fails in
  // another way than in the walk above.
  const replaced = { contentType: 'text/html', body: '<!doctype html>' } // as servers of single pages answer
  await page.route('**/assets/Mine*', (route) => route.fulfill(replaced))
  await page.getByRole('button', { name: '我的' }).click()
  // Set up before the tap, or the load event could pass unnoticed.
  const loadedAnew = page.waitForEvent('load')
  await page.getByRole('button', { name: '再试一次' }).click()
  await loadedAnew
  await page.unroute('**/assets/Mine*')
  faults.length = 0
})

test('a link to the document viewer shows only what lies beside it; the app also shows a village’s other files', async ({
  page,
  open,
  origin,
}) => {
  const folder = `${origin}images/applet_image/image`
  const elsewhere = 'https://elsewhere.example/notice.pdf'
  const file = await fetch(`${folder}/agreement/settled.pdf`).then((answer) => answer.arrayBuffer())
  // The foreign address gets a real PDF that other origins may read, so a refusal below comes from
  // the viewer and not from the network.
  await page.route(elsewhere, (route) =>
    route.fulfill({ body: Buffer.from(file), headers: { 'Access-Control-Allow-Origin': '*' } }),
  )
  const viewer = `${folder}/pdf-viewer.html?url=`
  for (const address of [elsewhere, 'data:application/pdf,a']) {
    await page.goto(viewer + encodeURIComponent(address))
    await expect(page.getByText('没有找到这份文件')).toBeVisible()
  }
  await page.goto(`${viewer}${folder}/agreement/settled.pdf`)
  await expect(page.getByText(/^1 \/ \d+$/)).toBeVisible()

  const notice = { url: elsewhere, title: '修路' }
  // The address refused above is now opened through the app, with openedNotice on the device
  // naming it, and has to show inside the frame.
  await open(`/package_country/pages/noticePreview/index?${new URLSearchParams(notice)}`, {
    stored: { openedNotice: elsewhere },
  })
  await expect(page.frameLocator('iframe').getByText(/^1 \/ \d+$/)).toBeVisible()
})

test('a picture that lies in a text itself doesn’t show: a small one could freeze every reader’s phone', async ({
  page,
  open,
  faults,
}) => {
  await open('/pages/home/home')
  await page.evaluate(() => Object.assign(new Image(), { src: 'data:image/svg+xml,<svg/>' }))
  // splice empties faults with each look, so the expected complaint doesn't stay behind as a
  // failure.
  await expect.poll(() => faults.splice(0).join()).toContain('Content Security Policy')
})

// Another person's sign-in sends the first tab to the home page; the author's own leaves the draft
// where it was.
for (const [who, mobile] of [
  ['somebody else', '13800001003'],
  ['the same person', '13800001001'],
])
  test(`half a post waits for its author when ${who} signs in in another tab`, async ({ page, open, origin }) => {
    await open('/package3/pages/community/postEssay')
    const title = page.getByRole('textbox', { name: '标题' })
    await title.fill('晓雨的')

    const tab = await page.context().newPage()
    // A bare picture of the same origin shares localStorage but runs no app, so the token can be
    // changed before the app reads it.
    await tab.goto(`${origin}images/1f33e.svg`)
    await tab.evaluate(() => {
      const user = JSON.parse(localStorage['hechuan:user_Info'])
      localStorage['hechuan:user_Info'] = JSON.stringify({ ...user, token: 'expired' })
    })
    await tab.goto(`${origin}#/package3/pages/mimelist/balance/balance`)
    await expect(tab).toHaveURL(/loginOption/)
    await expect(title).toHaveValue('晓雨的')
    await tab.goto(`${origin}#/pages/login/loginname`)
    await tab.getByPlaceholder('请输入手机号').fill(mobile)
    await tab.getByPlaceholder('请输入密码').fill('hechuan2024')
    await tab.getByRole('button', { name: '登录', exact: true }).click()

    if (mobile === '13800001003') await expect(page).toHaveURL(/home/)
    else {
      await expect(tab.getByText('账户余额(元)')).toBeVisible()
      // Shows that the title outlives the page and isn't just still standing in its field.
      await page.reload()
      await expect(title).toHaveValue('晓雨的')
    }
  })
