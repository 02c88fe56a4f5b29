/*
 * Drives signing up for plots in a browser, from a project's page through the choice and the
 * payment to the buyer's assets. A purchase passes two buttons: the one in the dialog sends the
 * order, and the wallet's own then pays it. The tests break off, repeat or reload between these
 * steps and check in `world` that plots and money still agree. The last test calls the functions
 * that read a project's data.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { back, leave, listen, openPages, topPage } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { splitPlot } from '../../../sandbox/plots/plots'
import { cellLabel, toCells } from './grid'
import { growthDays, growthMonths, readFarmer, type CloudProject, type PlotItem } from './project'

const signUpPage = '/package1/pages/subscribe/subscribe?id=5101'
const plot = (label: string) => page.getByRole('button', { name: label, exact: true })
/**
 * Looks inside the dialog, because the page has a button with 支付 and the sum as well.
 */
const payButton = () => page.getByRole('dialog').getByRole('button', { name: /支付/ })
/**
 * The wallet's button says 支付 and nothing else; the exact name tells it from those with a sum.
 */
const payHere = () => page.getByRole('button', { name: '支付', exact: true })
const plotsOf = (world: ReturnType<typeof openApp>['world'], user_id: number) =>
  world.holdings.filter((one) => one.user_id === user_id)
/** What farms have been paid for plots since the test began. */
const earned = (world: ReturnType<typeof openApp>['world']) =>
  world.earnings.filter(({ source, create_time }) => source === 'plots' && create_time >= began)
/**
 * Taken once when the tests are loaded, in whole seconds. Rounding down keeps a payment from the
 * same second in the count.
 */
const began = Math.floor(Date.now() / 1000)

it('tells about a project, and leads from it to its plots', async () => {
  openApp('/package1/pages/landDetail/landDetail?id=5101', { as: 'buyer' })
  const gone: unknown[] = []
  const stop = listen('delete_id', (id) => gone.push(id))
  await see('2.4亩')
  // The project starts as a favourite, and this click removes it.
  await page.getByRole('button', { name: '收藏', pressed: true }).click()
  await expect.element(page.getByRole('button', { name: '收藏', pressed: false })).toBeVisible()
  await page.getByRole('button', { name: '签约项目' }).click()
  await see('剩余数量：28块')
  await back()
  await leave()
  // The id arrives as a number although the address has it as text. It is awaited after the
  // project's page is left.
  await expect.poll(() => gone).toEqual([5101])
  stop()
})

it.each(['/package1/pages/landDetail/landDetail', '/package1/pages/subscribe/subscribe'] as const)(
  'says that a project is gone at %s',
  async (address) => {
    openApp(`${address}?id=1`)
    await see('这个项目已经不在了')
  },
)

it('rents plots at different prices, for their sum and once', async () => {
  const { world } = openApp(signUpPage, { as: 'buyer' })
  const before = plotsOf(world, 1001).length
  await plot('01').click()
  await plot('02').click()
  // 680.00 and 710.50 make 1390.50; below, each plot keeps its own price in fen.
  await page.getByRole('button', { name: '支付¥1390.50' }).click()
  await payButton().click()
  await page.getByRole('button', { name: '取消' }).click()
  await see('支付取消')
  // Cancelling must free the plots again, or the second attempt would find them reserved.
  await expect.poll(() => world.reservations).toEqual([])

  // Both buttons are clicked twice. The lists below must match in length too, so a second order or
  // payment would fail the test.
  await userEvent.dblClick(payButton())
  await userEvent.dblClick(payHere())
  await see('支付成功')
  await reopenApp()
  await expect.poll(() => topPage.value?.address).toBe('/package3/pages/property/property')
  expect(plotsOf(world, 1001).slice(before)).toMatchObject([{ money: 68_000 }, { money: 71_050 }])
  expect(earned(world)).toMatchObject([{ farm_id: 201, money: 68_000 }, { money: 71_050 }])
  await reopenApp()
  await back()
  // The sign-up page must be gone from the way back, even after two reloads.
  await expect.poll(() => topPage.value?.route).toBe('pages/home/home')
})

it('knows what was paid on a line that broke', async () => {
  const { world, answer } = openApp(signUpPage, { as: 'buyer' })
  const before = plotsOf(world, 1001).length
  await plot('01').click()
  await page.getByRole('button', { name: '支付¥680.00' }).click()
  await payButton().click()
  await see('微信支付')
  // The button has to be ready before the answers are changed, so that the first lost answer is
  // the one to the payment.
  await expect.element(payHere()).toBeEnabled()
  // The payment is made but its answer is lost, and so is the first attempt to look it up. The
  // wallet therefore reports it as unfinished, and the truth comes out after 取消.
  answer('/payments', { lost: 'answer' }, { times: 1 })
  answer('/payments/*', { lost: true }, { times: 1 })
  await payHere().click()
  await see('支付没有完成')
  await page.getByRole('button', { name: '取消' }).click()
  await see('支付成功')
  // Exactly one plot more: the broken line has neither lost the purchase nor doubled it.
  expect(plotsOf(world, 1001)).toHaveLength(before + 1)
})

it('leads to what one owns when the answer names no payment', async () => {
  const { answer } = openApp(signUpPage, { as: 'buyer' })
  // The answer reports success but has no payment in it, so the page can't tell how things stand
  // and sends the buyer to look at their assets.
  answer('/api/signAdd', { code: 200, data: null })
  await plot('01').click()
  await page.getByRole('button', { name: '支付¥680.00' }).click()
  await payButton().click()
  await see(/签约可能已经提交/)
  await page.getByRole('button', { name: '查看我的资产' }).click()
  await see('持有数量')
})

it('keeps the choice over a reload, and shows what was paid when the app was closed meanwhile', async () => {
  const { world } = openApp('/package1/pages/landDetail/landDetail?id=5101', { as: 'buyer' })
  await page.getByRole('button', { name: '签约项目' }).click()
  // The plots are chosen in reverse order, which must not matter for the sum.
  await plot('02').click()
  await plot('01').click()
  await page.getByRole('button', { name: '支付¥1390.50' }).click()
  await see('签约明细')
  // The reload happens with the dialog open; it must come back with both plots, as the next step
  // pays from it.
  await reopenApp()
  await payButton().click()
  await see('微信支付')
  // Paid just before the reload, so the page that asked never gets the result.
  world.payments.at(-1)!.onPaid()
  await reopenApp()
  await see(/签约可能已经提交/)
  await page.getByRole('button', { name: '查看我的资产' }).click()
  await see('持有数量')
  // The assets have taken the place of the sign-up page, so going back leads to the project and
  // not to a finished purchase.
  expect(openPages().map(({ route }) => route)).toEqual([
    'package1/pages/landDetail/landDetail',
    'package3/pages/property/property',
  ])
})

it('names the plot that somebody else was quicker to rent, and goes on without it', async () => {
  const { world } = openApp(signUpPage, { as: 'buyer' })
  await plot('01').click()
  await plot('02').click()
  const [first] = world.plots
  // A copied holding with another user and the first plot's id makes plot 01 taken after the buyer
  // has chosen it.
  world.holdings.push({ ...world.holdings[0]!, user_id: 1004, item_id: first!.item_id })
  await page.getByRole('button', { name: '支付¥1390.50' }).click()
  await payButton().click()
  await see('01号地块已被别人选走')
  await expect.element(page.getByRole('listitem').filter({ hasText: '已被选走' })).toHaveTextContent('01号')
  await page.getByRole('button', { name: '关闭' }).click()
  // This tap takes 01 out of the choice, which leaves the 710.50 of plot 02.
  await plot('01').click()
  await page.getByRole('button', { name: '支付¥710.50' }).click()
  await payButton().click()
  await payHere().click()
  await see('支付成功')
})

it('asks for no payment once the farm has split the only plot that was chosen', async () => {
  const { world } = openApp(signUpPage, { as: 'buyer' })
  await plot('01').click()
  await page.getByRole('button', { name: '支付¥680.00' }).click()
  // The farm splits the plot while the dialog is open, so the choice is outdated when the buyer
  // pays.
  splitPlot(
    world,
    world.users.find(({ user_id }) => user_id === 1002)!,
    world.plots[0]!.item_id,
    2,
  )
  await payButton().click()
  await see('刚被拆分')
  // Nothing is left to pay for, so the dialog with its button must close.
  await expect.poll(() => payButton().query()).toBeNull()
})

it('rents a share of a split plot from whoever has invested in it, and never shares with whole plots', async () => {
  const { world } = openApp('/package1/pages/subscribe/subscribe?id=5105', { as: 'newcomer' })
  const plots = world.plots.filter(({ project_id }) => project_id === 5105)
  // With equal ids, a share and a whole plot can be told apart only by their kind.
  plots.find(({ shares }) => shares.length)!.shares[0]!.slicing_id = plots[0]!.item_id // ids of two kinds may be the same
  await plot('04').click()
  await plot('02').click()
  // The second tap is refused and the first choice stays, which is why a single share is rented in
  // the end.
  await see('不支持混合选择')
  await page.getByRole('button', { name: /支付¥/ }).click()
  await see('预产量：10.00斤')
  await payButton().click()
  await payHere().click()
  await see('支付成功')
  expect(plotsOf(world, 1003)).toMatchObject([{ type: 1, name: '一棵水蜜桃树A4' }])
  expect(earned(world)).toMatchObject([{ farm_id: 201 }]) // the investor's, not that of the peaches
})

it('only shows the plots to somebody who just looks', async () => {
  openApp(`${signUpPage}&look=1`)
  await expect.element(plot('01')).toBeDisabled()
  // `query()` looks once without waiting, so it comes after the plot has been found on the page.
  expect(page.getByText('未选择').query()).toBeNull()
})

it('reads what a project tells', () => {
  // Months count from 0 in `Date.UTC`, so 4 is May and 8 is September.
  const cycle = { cycle_start: Date.UTC(2024, 4) / 1000, cycle_end: Date.UTC(2024, 8) / 1000 } as CloudProject
  expect(growthMonths(cycle)).toBe('2024年05月-2024年09月')
  // The cycle starts at 1 day and ends at 91.5 days, which makes 90.5; half days are kept.
  expect(growthDays({ cycle_start: 86_400, cycle_end: 91.5 * 86_400 })).toBe(90.5)
  // Broken JSON and a valid `null` both count as no farmer.
  expect([readFarmer({ farmer: '{' }), readFarmer({ farmer: 'null' })]).toEqual([undefined, undefined])
  // A split plot becomes one cell for each part, and its yield of 10 is divided by three into
  // 3.33. A part with status 1 comes out as 2, while 3 and 2 stay as they are.
  const split = { yield_number: 10, break_info: [{ status: 1 }, { status: 3 }, { status: 2 }] } as PlotItem
  expect(toCells([split])).toMatchObject([{ status: 2, yield_number: '3.33' }, { status: 3 }, { status: 2 }])
  // A cell with share counts shows them as 2/5. The others show their position from 1 in two
  // digits, even one of type 1 that has no counts.
  const cells = toCells([{ type: 1, spell_num: 2, spell_max: 5 }, { type: 0 }, { type: 1 }] as PlotItem[])
  expect(cells.map(cellLabel)).toEqual(['2/5', '02', '03'])
})
