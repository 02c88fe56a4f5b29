/*
 * Tries out the page of an activity: signing up, paying, what happens when answers get lost or the
 * activity changes meanwhile, and what its organizer can do. Most tests open the app as a buyer or
 * farmer, act through the page and then compare it with `world`, the simulated server's state.
 * `fillIn` has to come before `signUp`, since it opens the form that holds that button. The last
 * tests call the pure helpers of the activity module directly.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { topPage } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { activityDays, closedBecause, expenseNotes, type ActivityRecord } from './activity'

const free = '/package3/pages/activity/activity?id=41005'
const paid = '/package3/pages/activity/activity?id=41001'

/**
 * Opens the form and fills it in without sending it. The number has a country code and hyphens, so
 * the sign-ups below also show that a number written like this is accepted.
 */
async function fillIn() {
  await page.getByRole('button', { name: '参与活动' }).click()
  await page.getByLabelText('中文姓名').fill('林晓雨')
  await page.getByLabelText('手机号码').fill('+86 138-0000-1001')
}
const signUp = () => page.getByRole('button', { name: '立即报名' })
/**
 * The buyer's sign-ups for one activity at the moment of the call, so waiting for a change means
 * calling it again within a poll.
 */
const peopleOf = (world: ReturnType<typeof openApp>['world'], activity: number) =>
  world.signUps.filter(({ activity_id, user_id }) => activity_id === activity && user_id === 1001)

it('signs up once, however often one taps, and leads to what one has joined', async () => {
  const { world } = openApp(free, { as: 'buyer' })
  await fillIn()
  // The second tap comes before the first can be answered; the single entry at the end shows that
  // it added nothing.
  await userEvent.dblClick(signUp())
  await see('报名成功！')
  await expect.poll(() => topPage.value?.address).toContain('activitytxt?id=3&customer=1')
  await expect.element(page.getByText('桃园开放日').last()).toBeVisible()
  expect(peopleOf(world, 41_005)).toHaveLength(1)
})

it('keeps a place while somebody pays, and frees it when they don’t', async () => {
  const { world } = openApp(paid, { as: 'buyer' })
  await see('16人')
  await fillIn()
  await signUp().click()
  // The entry exists before any money is paid, with a time in `held_until`. Cancelling removes it
  // altogether, and paying sets that time to 0.
  await expect.poll(() => peopleOf(world, 41_001)).toMatchObject([{ held_until: expect.any(Number) }])
  await page.getByRole('button', { name: '取消' }).click()
  await see('支付失败')
  await expect.poll(() => peopleOf(world, 41_001)).toEqual([])

  await fillIn()
  await signUp().click()
  await page.getByRole('button', { name: /支付/ }).click()
  await see('报名成功！')
  expect(peopleOf(world, 41_001)).toMatchObject([{ held_until: 0 }])
  // The fee of 68 yuan, in fen, is credited to the farm that runs the activity.
  expect(world.earnings.at(-1)).toMatchObject({ farm_id: 201, source: 'activities', money: 6800 })
})

it('goes on after a reload, and tells who has paid meanwhile that they come along', async () => {
  const { world } = openApp(paid, { as: 'buyer' })
  await fillIn()
  await reopenApp()
  await signUp().click()
  await see('微信支付')
  // Settles the payment on the server's side without the page's pay button, so the page can only
  // learn of it after the reload.
  world.payments.at(-1)!.onPaid()
  await reopenApp()
  await expect.element(page.getByRole('button', { name: '已参加' })).toBeDisabled()
  await expect.element(signUp()).not.toBeInTheDocument()
})

it('finds out by itself whether a lost answer was a yes', async () => {
  const { answer } = openApp(free, { as: 'buyer' })
  await fillIn()
  // The sign-up is made but its reply is lost, so success has to show after this one tap, without
  // a second.
  answer('/api/joinActivity', { lost: 'answer' }, { times: 1 })
  await signUp().click()
  await see('报名成功！')
})

it('looks what has become of it when the answer names no payment', async () => {
  const { answer } = openApp(paid, { as: 'buyer' })
  await fillIn()
  // For an activity with a fee, success without payment data is not enough to go on. It happens
  // once, so the next tap gets a normal answer and reaches the payment.
  answer('/api/joinActivity', { code: 200, data: null }, { times: 1 })
  await signUp().click()
  await see('网络中断，请再试一次')
  await signUp().click()
  await see('微信支付')
})

it('shows a new fee before anybody pays it, and closes when the last place has gone', async () => {
  const { world } = openApp(free, { as: 'buyer' })
  await fillIn()
  const activity = world.activities.find(({ activity_id }) => activity_id === 41_005)!
  // The page still shows the activity as free. The tap must bring up the new 15 yuan and leave no
  // sign-up behind, since nobody has agreed to that fee.
  activity.reality = 1500
  await signUp().click()
  await see(/活动费用有变化/)
  await see('¥15/人')
  expect(peopleOf(world, 41_005)).toEqual([])

  // A limit of one is already reached by those who signed up before; 0 would mean no limit.
  activity.number = 1
  await signUp().click()
  await see('名额已经满了')
  await expect.element(page.getByRole('button', { name: '已满人' })).toBeDisabled()
})

it('shows an activity for which nobody has signed up, so that the server leaves out the list', async () => {
  openApp('/package3/pages/activity/activity?id=41014', { as: 'buyer' })
  await page.getByRole('button', { name: /0人已报名/ }).click()
  await see('还没有人报名')
})

it('lets only its organizer manage an activity', async () => {
  openApp(`${paid}&isOwner=1`, { as: 'buyer' })
  // Waits for the title, so that the missing button is not merely that of a page still loading.
  await see('丰收节农耕体验')
  await expect.element(page.getByRole('button', { name: '编辑' })).not.toBeInTheDocument()
})

it('lets the organizer write to the one participant that was tapped, whom nobody else can call', async () => {
  const { world, answer } = openApp('/package3/pages/activity/activity?id=41002&isOwner=1', { as: 'farmer' })
  answer('/api/ally/isFarmMaster', { code: 200, data: { farmIds: ['201'] } }) // some services write ids as texts
  await expect.element(page.getByRole('button', { name: '编辑' })).toBeVisible()
  await page.getByRole('button', { name: /参与人数/ }).click()
  await see('报名人数(6)')
  await reopenApp()
  await page.getByRole('button', { name: '打电话给林晓雨' }).click()
  await expect.element(page.getByText('13800001001').last()).toBeVisible()
  await page.getByRole('button', { name: '关闭' }).click()
  await page.getByRole('button', { name: '给林晓雨发消息' }).click()
  await page.getByRole('textbox', { name: '想说点什么' }).fill('带把伞')
  await page.getByRole('button', { name: '返回', exact: true }).last().click()
  // The lookahead skips 林晓雨 and takes the first other participant, whose message box must not show
  // the text begun for her.
  await page
    .getByRole('button', { name: /给(?!林晓雨).+发消息/ })
    .first()
    .click()
  await expect.element(page.getByRole('textbox', { name: '想说点什么' })).toHaveValue('')
  await page.getByRole('button', { name: '返回', exact: true }).last().click()
  await page.getByRole('button', { name: '给林晓雨发消息' }).click()
  // What was begun for her is still there after visiting another participant and reloading. The
  // match below compares the array's length too, so exactly one message went out, to user 1001.
  await reopenApp()
  await page.getByRole('button', { name: '发送', exact: true }).click()
  await see('发送成功')
  expect(world.messages.filter(({ content }) => content === '带把伞')).toMatchObject([{ user_id: 1001, type: 5 }])
})

it('deletes an activity, which then leaves the organizer’s list', async () => {
  openApp('/package2/pages/activity/activitytxt/activitytxt?id=2', { as: 'farmer' })
  await page.getByText('跟着老匠人编竹篮').click()
  await page.getByRole('button', { name: '编辑' }).click()
  await page.getByRole('button', { name: '删除' }).click()
  await page.getByRole('button', { name: '删除' }).click()
  await see('暂无相关活动')
})

/**
 * Ends in a day with 3 of 10 places taken, so nothing closes it until a case below changes
 * something.
 */
const activity = { end_time: Date.now() / 1000 + 86_400, number: 10, already: 3, has_join: 0 } as ActivityRecord
// The cases with several reasons fix their order: being over comes before being full, and being
// full before having joined. With 0 places, even 500 participants don't fill it.
it.each([
  [{}, undefined],
  [{ number: 0, already: 500 }, undefined],
  [{ has_join: 1 }, '已参加'],
  [{ has_join: 1, already: 10 }, '已满人'],
  [{ end_time: 1, has_join: 1, already: 10 }, '已截止'],
])('tells why nobody can sign up: %j', (change, reason) =>
  expect(closedBecause({ ...activity, ...change })).toBe(reason),
)

it('counts every day that an activity touches', () => {
  // Local time, because `activityDays` goes by local midnights; month 4 is May.
  const at = (day: number, hour: number) => new Date(2024, 4, day, hour).getTime() / 1000
  expect(activityDays(at(1, 9))).toBe('1天')
  expect(activityDays(at(1, 9), at(1, 18))).toBe('1天')
  // Only 26 hours, but the midnights of the 1st and the 3rd are two days apart, and one is added
  // for the first day.
  expect(activityDays(at(1, 23), at(3, 1))).toBe('3天')
})

it('finds no notes in nonsense', () => {
  // Missing and empty text are read as "0", "{" makes the parser throw, "{}" is no array, and the
  // last is an array whose only group has no entries.
  for (const explain_json of [undefined, '', '0', '{', '{}', '[{"title":"费用包含","arr":[]}]'])
    expect(expenseNotes({ explain_json })).toEqual([])
})
