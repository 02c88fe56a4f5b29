/*
 * Follows a farm's money through two pages: the balance, which is read again when the app is told
 * of a change, and the monthly record with its sums and paging.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { tellAll } from '@/host'
import { countRows, openApp, scrollTo, see } from '@/testing'
import { hero } from '../../../sandbox/account/people'
import { changeWallet } from '../../../sandbox/account/wallet'
import { seed } from '../../../sandbox/world'

it('shows the money of the farm, anew once some was withdrawn', async () => {
  const { world, answer } = openApp('/manager/pages/myFarm/myFarm', { as: 'farmer' })
  answer('/api/ally/isFarmMaster', { code: 400, message: '系统繁忙' }, { times: 1 })
  await page.getByRole('button', { name: '再试一次' }).click()
  const { wallet } = hero(world, 'farmer')
  await see(`¥${(wallet.balance / 100).toFixed(2)}`)
  // Changed behind the page's back, so the new sum can show only after `updateBalance` makes it
  // ask again.
  wallet.balance = 12_345
  tellAll('updateBalance')
  await see('¥123.45')
  await page.getByRole('button', { name: '提现' }).click()
  await expect.poll(() => location.hash).toContain('withdrawal?balance=12345')
})

it('lists the money of one month with its sums; a late answer for another one changes nothing', async () => {
  const world = seed()
  const farmer = hero(world, 'farmer')
  world.walletChanges = []
  changeWallet(world, farmer, '去年的退款', { money: -500 })
  const lastYear = new Date()
  // The 15th exists in every month; 29 February a year back would otherwise roll into March and
  // miss the month chosen below.
  lastYear.setFullYear(lastYear.getFullYear() - 1, lastYear.getMonth(), 15)
  world.walletChanges[0].create_time = lastYear.getTime() / 1000
  for (let i = 0; i < 45; i++) changeWallet(world, farmer, '商品销售', { money: 1234 })

  const { answer } = openApp('/manager/pages/record/record', { as: 'farmer', world })
  // 45 entries of 1234 fen make 55530, which is more than the 30 rows of the first page, yet the
  // sum covers the whole month.
  await see('收入：555.30')
  await expect.poll(countRows).toBe(30)
  await scrollTo('暂无更多')
  expect(countRows()).toBe(45)

  const choose = async (year: number) => {
    await page.getByRole('button', { name: /年\d\d月/ }).click()
    await page.getByRole('button', { name: `${year}年`, exact: true }).click()
    await page.getByRole('button', { name: '确定' }).click()
  }
  const year = new Date().getFullYear()
  await choose(year - 1)
  await see('支出：5.00')
  await expect.element(page.getByRole('listitem')).toHaveTextContent(/去年的退款-5\.00.*余额/)

  // Delays the answer for this year, so last year's overtakes it. The wait of 700 ms outlasts the
  // 600, so the late answer has come by the time the sums and the single row are checked.
  answer('/api/farmWalletList', { delay: 600 }, { times: 1 })
  await choose(year)
  await choose(year - 1)
  await new Promise((resolve) => setTimeout(resolve, 700))
  await see('支出：5.00')
  expect(countRows()).toBe(1)
})
