/*
 * Walks through joining a farm by clicking through the app in a browser, then checks the pure
 * functions that these pages calculate with. `openApp` starts the app as a given user with a given
 * store and returns `world`, the records behind the server's answers, which tests both read and
 * change, and `answer`, which replaces the reply of one path. A replaced reply has to be set
 * before the click that asks for it. Text on the page shows what the user is told, and `world`
 * shows what has really been recorded.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, getStore, open, openPages } from '@/host'
import { openApp, reopenApp, see, tick } from '@/testing'
import { growthDays, isOver, passedShare, stepProgress, timeLeft } from './investments'
import { statusOf } from './league'

const types = '/league/pages/audit/audit'
const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * Type 4 and farm 202 differ from the business application to farm 201 in the first test, which
 * expects both to be replaced. Tests that open the investment page directly set the farm to 201
 * themselves, since that address names none.
 */
const draft = {
  name: '李小满',
  mobile: '13800001003',
  id_card: '11010519491231002X',
  address: '510000,510100,510184',
  address_detail: '荷花池路12号',
  type: '4',
  farm_id: '' as const,
  join_farm_id: '202',
  user_id: 1003,
}
/**
 * A locator looks its element up anew on each use, so one constant serves all tests and survives
 * reloads.
 */
const way = page.getByRole('radio', { name: /投资农场子项目/ })
/** From the ways to join a farm to the sum for one of its projects. */
async function beginInvestment() {
  // Needs the ways to join a farm on screen and a stored draft, because nothing is typed into the
  // applicant's form here. It ends with the sum still empty.
  await button('投资加盟').click()
  await button('申请加盟').click()
  await way.click()
  await tick()
  await button('提交申请').click()
  await button('投资项目').first().click()
}

it('joins a farm as a business partner, starting from what was told before', async () => {
  const { world } = openApp(`${types}?id=201`, {
    as: 'newcomer',
    stored: { applyForm: draft, joinFarmName: '别家农场' },
  })
  await button('业务加盟').click()
  await expect.element(page.getByLabelText('盟友姓名')).toHaveValue('李小满')
  await expect.element(button('四川省 成都市 崇州市')).toBeVisible()
  await button('申请加盟').click()
  await see('崇禾生态农场')
  // What was told about the person is kept, while the way and the farm now follow the page that
  // was opened.
  expect(getStore('applyForm')).toMatchObject({ type: '1', join_farm_id: '201' })

  // The refusals come one at a time: the agreement first, and the period only once that is ticked.
  await button('提交申请').click()
  await see('请先阅读并同意《加盟协议》')
  await tick()
  await button('提交申请').click()
  await see('请选择合作期限')
  await page.getByRole('button', { name: /开始时间/ }).click()
  const day = page.getByRole('gridcell', { name: /^15/ }).first()
  await expect.element(day).toBeVisible()
  // Going back closes the calendar alone; the form below has to stay, as its button is clicked
  // again next.
  history.back()
  await expect.element(day).not.toBeInTheDocument()
  await page.getByRole('button', { name: /开始时间/ }).click()
  await day.click()
  // The first click on the day sets the start, which must outlive the reload. The second click on
  // the same day then sets the end, so the period sent starts and ends at the same time.
  await reopenApp()
  await day.click()
  await button('确认').click()
  await reopenApp()
  await button('提交申请').click()
  await see('申请成功')
  const sent = world.allyApplications.at(-1)!
  expect(sent).toMatchObject({ user_id: 1003, join_farm_id: 201, type: 1, status: 3 })
  expect(sent.end_time).toBe(sent.start_time)
  await expect.poll(() => openPages()).toHaveLength(1)
  await see('农主审核中')
})

it('says when a farm offers no way to join', async () => {
  const { answer } = openApp(`${types}?id=201`, { as: 'newcomer' })
  answer('/api/ally/applyList', { code: 200, data: null })
  await see('这个农场还没有开放加盟')
})

it('begins anew after a refusal', async () => {
  const { world } = openApp(`${types}?id=203`, { as: 'buyer' })
  await button('业务加盟').click()
  await see('农主审核拒绝，业务加盟失败')
  await button('重新申请').click()
  await button('确认').click()
  await expect.poll(() => openPages()).toHaveLength(1)
  // The record stays and its status becomes 0, which `statusOf` treats like no application, so the
  // way is open to the user again.
  expect(world.allyApplications.find(({ join_farm_id }) => join_farm_id === 203)!.status).toBe(0)
})

it('joins a farm with money, and counts a payment that the phone called failed', async () => {
  const { world, answer } = openApp('/league/pages/investmentApply/investmentApply?applyId=', {
    as: 'newcomer',
    stored: { applyForm: { ...draft, join_farm_id: '201' } },
  })
  await way.click()
  await tick()
  await button('提交申请').click()
  await button('投资项目').first().click()
  const amount = page.getByLabelText(/投资金额/)
  await amount.fill('999999')
  await see('超出最大投资额度')
  await amount.fill('500.005')
  await button('确认').click()
  await see('请输入正确的金额，最多两位小数')
  await amount.fill('500')
  // 500 yuan are 50,000 fen; a share of 0.25 percent puts the whole at about 20,000,000 fen.
  await see('0.25')
  await button('确认').click()
  await button('取消').click()
  await see('支付失败')
  // Cancelling must also give up the unpaid investment. This is polled because the message can
  // appear before the record is gone.
  await expect.poll(() => world.investments.filter(({ user_id }) => user_id === 1003)).toHaveLength(0)

  // The money arrives after all, although the phone reported a failure and the investment was
  // given up. It has to count again.
  world.payments.at(-1)!.onPaid()
  await button('关闭').click()
  await button('返回').click()
  await see('个人已投资金：500.00')
  // The application reaches the farm and only the reply is lost, so the user is led to the
  // progress list, which tells that it is under review.
  answer('/api/ally/allyApplyInvest', { lost: 'answer' }, { times: 1 })
  await button('完成投资').click()
  await button('确认').click()
  await button('查看加盟进度').click()
  await see('农主审核中')
  expect(world.allyApplications.at(-1)).toMatchObject({ user_id: 1003, type: 4, item_type: 2, status: 3 })
})

it('offers the ways to invest again when a saved application tells nothing of its own', async () => {
  const { answer } = openApp('/agreement/pages/question/question', {
    as: 'newcomer',
    stored: { applyForm: { ...draft, join_farm_id: '201' } },
  })
  // Status 0 with an id is an application that was saved but not handed in. Its null contract
  // becomes an empty object in `loadContract`, unlike the undefined of a failed request, and so
  // the ways to invest are offered.
  const apply = { status: 0, apply_id: 7 }
  answer('/api/ally/applyList', { code: 200, data: [{ type: 4, name: '投资加盟', legal_apply: true, apply }] })
  answer('/api/ally/applyDetail', { code: 200, data: { contract: null } })
  await open('/league/pages/investmentApply/investmentApply', { applyId: 7 })
  await expect.element(way).toBeVisible()
})

it('tells who is too late how much is left, and finds what was paid when it was left half-way', async () => {
  const { world } = openApp(`${types}?id=201`, { as: 'newcomer', stored: { applyForm: draft } })
  await beginInvestment()
  const { project_id, count, others } = world.investmentProjects.find(
    ({ farm_id, type }) => farm_id === 201 && type > 1,
  )!
  // A `held_until` of 0 marks an investment as paid, as the last check of this test also expects.
  const neighbour = { item_id: 1, apply_id: 1, user_id: 1001, project_id, held_until: 0 }
  // Leaves exactly 30,000 fen, or 300 yuan, open. The form was loaded before this, so it still
  // lets 500 pass, and the refusal comes only when the sum is sent.
  world.investments.push({ ...neighbour, money: count - others - 30_000 })

  const amount = page.getByLabelText(/投资金额/)
  await amount.fill('500')
  await button('确认').click()
  await see('现在最多还能投资300.00元')
  await expect.element(amount).toHaveAttribute('placeholder', '最大投资金额为300.00元')
  await amount.fill('300')
  await button('确认').click()
  await button('支付').click()
  await see('个人已投资金：300.00')
  await back(2)
  await button('投资加盟').click()
  await button('申请加盟').click()
  await see('个人已投资金：300.00')
  // The arrays must have equal length, so this also proves that the refused attempt left no second
  // investment.
  expect(world.investments.filter(({ user_id }) => user_id === 1003)).toMatchObject([{ money: 30_000, held_until: 0 }])
})

it('lets nobody invest again while it can’t be read what has become of the last time', async () => {
  const { answer } = openApp(`${types}?id=201`, { as: 'newcomer', stored: { applyForm: draft } })
  await beginInvestment()
  await page.getByLabelText(/投资金额/).fill('300')
  answer('/api/ally/allyApplyInvestAddProject', { lost: 'answer' }, { times: 1 })
  // Stays lost on each try, so the page can't learn whether the investment was made. Offering the
  // ways again could make somebody pay twice; only another try at reading is allowed.
  answer('/api/ally/applyDetail', { lost: true })
  await button('确认').click()
  await button('查看加盟申请').click()
  await expect.element(button('再试一次')).toBeVisible()
  await expect.element(way).not.toBeInTheDocument()
})

it('offers no way to invest again while a payment is on its way to the farm', async () => {
  const { world } = openApp(`${types}?id=201`, { as: 'newcomer', stored: { applyForm: draft } })
  world.payLate = 60
  await beginInvestment()
  await page.getByLabelText(/投资金额/).fill('300')
  await button('确认').click()
  await button('支付').click()
  await see('加载中…')
  await expect.element(way).not.toBeInTheDocument()
  await expect.element(button('提交申请')).not.toBeInTheDocument()
  // Lets the farm hear of the payment. Nothing is clicked afterwards, so the waiting page has to
  // ask again by itself.
  world.payments.at(-1)!.heard_at = 1
  await see('个人已投资金：300.00')
})

it('keeps an investment over a reload, and shows it when it was paid meanwhile', async () => {
  const { world } = openApp(`${types}?id=201`, { as: 'newcomer', stored: { applyForm: draft } })
  await button('投资加盟').click()
  await page.getByLabelText('盟友姓名').fill('李大满')
  await reopenApp()
  await expect.element(page.getByLabelText('盟友姓名')).toHaveValue('李大满')
  await button('申请加盟').click()
  await way.click()
  await tick()
  // Both the chosen way and the ticked agreement must survive, because the form is submitted next
  // without touching either.
  await reopenApp()
  await button('提交申请').click()
  await button('投资项目').first().click()
  await page.getByLabelText(/投资金额/).fill('500')
  await reopenApp()
  await see('0.25')
  await button('确认').click()
  await see('微信支付')
  // The payment succeeds just before the reload, so the page that was waiting for it never gets to
  // react. The result has to come from the records.
  world.payments.at(-1)!.onPaid()
  await reopenApp()
  await button('查看加盟申请').click()
  await see('个人已投资金：500.00')
  expect(openPages()).toHaveLength(3)
})

it.each(['投资农场', '投资农场子项目'])('invests from the page of what the money goes to: %s', async (name) => {
  const { world } = openApp(`${types}?id=201`, { as: 'newcomer', stored: { applyForm: draft } })
  await button('投资加盟').click()
  await button('申请加盟').click()
  // The first name is also the beginning of the second. Requiring 投资 right after it keeps 投资农场
  // from matching the option for projects.
  await page.getByRole('radio', { name: new RegExp(`^${name} ?投资`) }).click()
  await tick()
  await button('提交申请').click()
  const isProject = name === '投资农场子项目'
  if (isProject) await button('稻鸭共养示范田').first().click()
  await see(/^\s*0%/)
  await button('投资项目').last().click()
  await page.getByLabelText(/投资金额/).fill('0.05')
  await button('确认').click()
  await button('支付').click()
  await see('个人已投资金：0.05')
  // Paying and applying are separate steps: the money is recorded here, but the farm has no
  // application until the last button is clicked.
  await see('钱已付。请再点“完成投资”，农场才会收到申请。')
  const paid = world.investments.at(-1)!
  const { type } = world.investmentProjects.find(({ project_id }) => project_id === paid.project_id)!
  expect([paid.user_id, type > 1]).toEqual([1003, isProject])
})

it('goes on after a sign-in that had ended', async () => {
  const { answer } = openApp('/league/pages/investmentApply/investmentApply?applyId=', {
    as: 'newcomer',
    stored: { applyForm: { ...draft, join_farm_id: '201' } },
  })
  await page.getByRole('radio').first().click()
  await tick()
  // Only the first try is refused. After signing in, the test expects the next page without a
  // second click on 提交申请.
  answer('/api/ally/allyApplyInvestSave', { code: 401 }, { times: 1 })
  await button('提交申请').click()
  await button('本机号码一键登录').click()
  await button('同意').click()
  await page.getByPlaceholder('请输入这台手机的号码').fill(draft.mobile)
  await button('一键登录').click()
  await see('投资加盟整个农场的项目和发展')
})

it('says why a detail is refused, offers one again that did not load, and keeps what was typed', async () => {
  const { answer } = openApp(`${types}?id=201`, { as: 'newcomer' })
  answer('/api/ally/projectInvestmentDetail', { code: 403, message: '项目还没有公开' }, { times: 1 })
  await open('/league/pages/farmDetail/farmDetail', { id: 5513 })
  await see('项目还没有公开')
  answer('/api/ally/projectInvestmentDetail', { lost: true }, { times: 1 })
  await open('/league/pages/projectDetail/projectDetail', { id: 5513, applyId: 1 })
  await button('再试一次').click()
  await button('投资项目').click()
  await page.getByLabelText(/投资金额/).fill('50')
  await button('关闭').click()
  await button('投资项目').click()
  await expect.element(page.getByLabelText(/投资金额/)).toHaveValue('50')
  // 50 yuan are 5,000 fen, and 1.00 percent makes the whole 500,000 fen. The share is worked out
  // again from the kept sum.
  await see('1.00')
})

it('sends nothing without a name, as after a new sign-in', async () => {
  openApp(`${types}?id=201`, { as: 'newcomer' })
  await open('/league/pages/businessApply/businessApply')
  await see('这里的内容已经不在了')
})

// A status above 0 wins even where the farm has closed, as with 3. Status 0 is falsy, so the last
// row falls through to the closed farm's 4.
it.each([
  [true, {}, 0],
  [true, { status: 2 }, 2],
  [false, { status: 3 }, 3],
  [false, { status: 0 }, 4],
])('where a farm is open: %s, with %j, the status is %i', (legal_apply, apply, status) => {
  expect(statusOf({ type: 1, name: '', legal_apply, apply })).toBe(status)
})

it('takes investments until the last day is over, and always where there is none', () => {
  // Midnight today, in seconds. As a last day it runs until the next midnight and is not over; one
  // second earlier belongs to yesterday, whose end has passed.
  const lastDay = new Date().setHours(0, 0, 0, 0) / 1000
  expect([0, lastDay, lastDay - 1].map((invest_time_end) => isOver({ invest_time_end }))).toEqual([false, false, true])
})

it('tells how far a plan has come', () => {
  const step = { name: '', start_time: 100, end_time: 200 }
  expect([99, 100, 199, 200, 201].map((now) => stepProgress(step, now))).toEqual([
    { state: 'ahead', percent: 0 },
    { state: 'running', percent: 0 },
    { state: 'running', percent: 99 },
    { state: 'running', percent: 100 },
    { state: 'done', percent: 100 },
  ])
  // A step without length divides 0 by 0, and the resulting NaN counts as complete.
  expect(stepProgress({ ...step, end_time: 100 }, 100).percent).toBe(100)
  expect([0, 129, 300].map((now) => passedShare(now, 100, 200))).toEqual([0, 0.29, 1])
  // With start and end equal, 99 gives minus infinity, which is clamped to 0, while 100 gives NaN,
  // which becomes 1.
  expect([99, 100].map((now) => passedShare(now, 100, 100))).toEqual([0, 1])
  // 999 milliseconds round down to zero seconds but are not finished yet. Hours don't wrap at 24:
  // 360,061 seconds are 100 hours, 1 minute and 1 second.
  expect([0, 999, 360_061_000].map(timeLeft)).toEqual(['已完成', '00:00:00', '100:01:01'])
  // From 100 to 86,600 are 86,500 seconds, just over one day, rounded down to 1.
  expect([growthDays(), growthDays([step, { ...step, end_time: 86_600 }])]).toEqual([undefined, 1])
})
