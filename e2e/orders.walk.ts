/*
 * Leads the first order of the seed from payment to deletion in one long walk, each step building
 * on the state the last one left. The buyer's part goes through the page; the farm's part, sending
 * the goods, is posted from the same page straight to the API.
 */
import type { Page } from 'playwright/test'
import { seed } from '../sandbox/world'
import { expect, test } from './walk'

/**
 * Its ids fit the sandbox only as long as seed() gives the same orders each time.
 */
const [order] = seed().orders

/** The farm sends one line of the order. */
const send = (page: Page, item: number) =>
  page.evaluate(
    (parcel) =>
      fetch('/api/orderLogistics', {
        method: 'POST',
        body: JSON.stringify({ ...parcel, token: 'token-of-the-farmer' }),
      }).then(() => {}),
    {
      detail_id: order!.farm.goods_list[item]!.item_id,
      logistics_name: '顺丰速运',
      logistics_code: 'shunfeng',
      logistics_sn: `SF${item}`,
    },
  )

test('an open order is paid, moved, sent, followed, received, reviewed, bought again and deleted', async ({
  page,
  open,
}) => {
  // A locator is looked up anew at each use, so this is whichever order comes first at that
  // moment.
  const row = page.getByRole('article').first()
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const back = () => tap('返回')
  await open('/package3/pages/order/order')

  await row.getByRole('button', { name: '立即支付' }).click()
  await page.getByLabel(/余额支付/).click()
  await tap('确认支付')
  await expect(row).toContainText('待发货')

  await row.getByRole('button', { name: '修改地址' }).click()
  await page.getByRole('button', { name: /人民南路/ }).click()
  await tap('确定')
  await expect(row).toContainText('人民南路四段27号')

  // Two calls make two parcels, SF0 and SF1, which is why a second tab is expected below.
  await send(page, 0)
  await send(page, 1)
  await row.getByRole('button', { name: /共3件/ }).click()
  await tap('查看物流')
  await expect(page.getByText('顺丰速运 SF0')).toBeVisible()
  await page.getByRole('tab', { name: '包裹2' }).click()
  await expect(page.getByText('顺丰速运 SF1')).toBeVisible()
  await tap('关闭')

  await tap('确认收货')
  await tap('确认')
  await expect(page.getByRole('heading', { name: '订单待评价' })).toBeVisible()
  await back()
  await expect(row).toContainText('待评价')

  await row.getByRole('button', { name: '立即评价' }).click()
  await page
    .getByPlaceholder(/真实描述/)
    .first()
    .fill('蛋黄真红')
  // The wait begins before the tap; begun after it, it could miss the event.
  const picking = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '添加图片' }).first().click()
  await (await picking).setFiles('public/static/logo.png')
  await tap('确定')
  await expect(page.getByText('可再加5张')).toBeVisible()
  // Publishing waits until no upload shows a percentage any more.
  await expect(page.getByText(/^\d+%$/)).toHaveCount(0)
  await tap('确认发布')
  await expect(row).toContainText('已完成')

  await row.getByRole('button', { name: '再次购买' }).click()
  await expect(page).toHaveURL(/shopCar\?skuIds=\d+/)
  await back()
  await row.getByRole('button', { name: '删除订单' }).click()
  await tap('确认')
  await expect(row).toContainText('阿婆的菜园子')

  // The review was written in the first field, so it is looked for at the goods of the order's
  // first line.
  await open(`/package1/pages/goodsDetail/goodsDetail?id=${order!.farm.goods_list[0]!.goods_id}`)
  await expect(page.getByText('蛋黄真红')).toBeVisible()
})
