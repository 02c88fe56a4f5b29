/*
 * Plays the membership pages through in the browser, from following a farm and opening its card to
 * badges, points and the badge wall. Each test opens the app as one of the sandbox's users and
 * then checks both what the page shows and, where something is saved, what the sandbox world
 * holds. Answers set up beforehand make a service refuse, lag or get lost, so that the tests also
 * cover what a page does until the next try.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, openPages } from '@/host'
import { openApp, reopenApp, scrollTo, see } from '@/testing'
import { seed } from '../../../sandbox/world'

/**
 * A text has to match the whole name, so a short one can't hit a longer button; a pattern may
 * match a part, for names that vary.
 */
const button = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' })
const top = () => openPages().at(-1)!.fullPath
const menu = () => page.getByRole('dialog', { name: '农场欢迎您' })

it('leads from a follower to a member, and from the member centre to the shop', async () => {
  const { world, answer } = openApp('/package3/pages/farm/farm?id=203', { as: 'newcomer' })
  await expect.element(menu()).toBeVisible()
  await button('关闭').click()
  await button('成为禾友').click()
  await button('去关注').click()
  await expect.element(button('我知道了 1/4')).toBeVisible()
  await new Promise((done) => setTimeout(done, 400)) // an earlier tap may still be the one that opened the guide
  for (const step of [1, 2, 3, 4]) await button(`我知道了 ${step}/4`).click()

  await button('0元开通会员').click()
  await button('0元授权并成为农场会员').click()
  await see('请先同意相关协议及须知')
  await page.getByRole('checkbox').click()
  await button('0元授权并成为农场会员').click()
  await see('请先选择生日')
  await button(/生日/).click()
  await button('确认').click()
  const join = button('0元授权并成为农场会员').element() as HTMLElement
  // The first answer is lost, and two taps follow at once. Called on the element itself, both
  // clicks run before the page can render again, which the locator's own click would allow. Still,
  // just one further page may open and the member must end at level 1.
  answer('/api/ma/farmMember/user/openMemberCard', { lost: 'answer' }, { times: 1 })
  join.click()
  join.click()
  await expect.poll(top).toContain('farmPrivilege/membership?id=203')
  await expect.element(page.getByRole('heading', { name: '街子山茶坊会员卡' })).toBeVisible()
  expect(openPages()).toHaveLength(2)
  expect(world.farmMembers.find((one) => one.user_id === 1003)).toMatchObject({ farm_id: 203, level: 1 })
  await back()
  await button('进入会员中心').click() // the badges that lay open know of the card

  await page.getByRole('article').filter({ hasText: '商店任务' }).getByRole('button', { name: '去完成' }).click()
  await expect.poll(top).toContain('farm?id=203')
  await expect.element(page.getByRole('tab', { name: '农场商品' })).toBeVisible()

  await open('/package2/pages/farmPrivilege/membership', { id: 203 })
  await see('完成晋升任务，享更多特权')
  await reopenApp() // no living farm page lies below
  await page.getByRole('article').filter({ hasText: '商店任务' }).getByRole('button', { name: '去完成' }).click()
  // With the farm page gone, the way to the shop has to be in the address: its 1 is the value
  // placeOf gives for shop tasks.
  await expect.poll(top).toBe('/package3/pages/farm/farm?id=203&open=1')
  await expect.element(page.getByRole('tab', { name: '农场商品' })).toBeVisible()
})

it('closes the form of somebody who has the card already, and keeps that of others who are refused', async () => {
  const world = seed()
  const member = world.farmMembers.find((one) => one.user_id === 1001 && one.farm_id === 203)!
  // At level 0 the buyer belongs to the farm but has no card yet, so the form can be reached.
  member.level = 0
  const { answer } = openApp('/package3/pages/farm/farm?id=203', { as: 'buyer', world })
  await expect.element(menu()).toBeVisible()
  await button('关闭').click()
  await button('我的禾友徽章').click()
  await button('0元开通会员').click()
  await page.getByRole('checkbox').click()
  const refuse = (message: string) => answer('/api/ma/farmMember/user/openMemberCard', { code: 400, message })
  refuse('今天不能开卡')
  await button('0元授权并成为农场会员').click()
  await see('今天不能开卡')
  await expect.element(button('0元授权并成为农场会员')).toBeEnabled()
  refuse('您已经是会员')
  // The card now exists in the world although the form is still open. Both refusals come with code
  // 400, yet this one has to close the form, while the one before left it usable.
  member.level = 1
  await button('0元授权并成为农场会员').click()
  await see('您已经是会员')
  await expect.element(button('进入会员中心')).toBeVisible()
  expect(button('0元授权并成为农场会员').query()).toBeNull()
})

it('wears another badge, which the mine tab then shows, and tells the tasks of the badge that was tapped last', async () => {
  const { answer, world } = openApp('/pages/mine/mine', { as: 'buyer' })
  await button('抽穗').click()
  const cards = page.getByRole('radio')
  await expect.poll(() => cards.all().length).toBe(10)
  const crown = page.getByRole('radio', { name: '佩戴鸡冠山药材园的徽章' })
  await crown.click({ position: { x: 20, y: 10 } })
  await expect.element(crown).toBeChecked()

  // Only the first request lags, so the tasks of the badge tapped first arrive after those of the
  // one tapped last.
  answer('/api/ma/farmMember/user/getMemberTasksList', { delay: 300 }, { times: 1 })
  const tasks = button(/晋级任务/)
    .all()
    .map((one) => one.element() as HTMLElement)
  tasks[1]!.click()
  tasks[2]!.click()
  const sheet = page.getByRole('dialog', { name: '晋级任务' })
  // Sorted by level from the top, like the badges on the page, so index 2 here is the badge behind
  // tasks[2]. The filter has made a new array, so the sort leaves the world's own order alone.
  const third = world.farmMembers
    .filter((one) => one.user_id === 1001)
    .sort((one, other) => other.level - one.level)[2]!
  const name = world.farms.find((one) => one.farm_id === third.farm_id)!.name
  await expect.element(sheet.getByText(name)).toBeVisible()
  // Longer than the delay of 300 ms: by now the late answer is in, and it must not have replaced
  // the farm in the sheet.
  await new Promise((resolve) => setTimeout(resolve, 400))
  await expect.element(sheet.getByText(name)).toBeVisible()
  await sheet.getByRole('button', { name: '去完成' }).nth(2).click()
  await expect.poll(top).toBe(`/package3/pages/farm/farm?id=${third.farm_id}&open=1`)
  await back(2)
  await expect.element(button('金穗')).toBeVisible()
})

it('asks again for the page of points that did not arrive', async () => {
  const { answer } = openApp('/package2/pages/farmPrivilege/integral?id=201', { as: 'buyer' })
  await expect.poll(() => page.getByRole('article').all().length).toBe(10)
  // Set up once the first 10 rows are there, so the loss hits the next page.
  answer('/api/ma/farmMember/user/transactionList/201', { lost: true }, { times: 1 })
  await scrollTo('查看更多')
  await button('没有加载出来，点这里再试').click()
  // The repeated request adds the 5 rows that were lacking and doesn't repeat the first 10.
  await expect.poll(() => page.getByRole('article').all().length).toBe(15)
})

it('turns the display of the badge over once the server agrees', async () => {
  const { answer, world } = openApp('/package2/pages/farmPrivilege/badgeDisplaySet', { as: 'buyer' })
  const display = page.getByRole('switch')
  answer('/api/ma/farmMember/user/setBadgeDisplayConfig', { code: 400, message: '稍后再试' }, { times: 1 })
  await display.click()
  await see('稍后再试')
  // A refused change leaves the switch on. The refusal holds for one call, so the next tap gets
  // through.
  await expect.element(display).toBeChecked()
  await display.click()
  await expect.element(display).not.toBeChecked()
  expect(world.hiddenBadges.has(1001)).toBe(true)
})

it('counts a badge wall as far as it has come', async () => {
  const { world } = openApp('/package2/pages/farmPrivilege/badgeWall?targetId=1004', { as: 'buyer' })
  const count = page.getByText('共拥有')
  await expect.element(count).toHaveTextContent('共拥有20枚禾友徽章')
  await scrollTo('查看更多')
  // The number follows the rows loaded so far, 20 at first, and reaches the number of farms only
  // at the end of the list.
  await expect.element(count).toHaveTextContent(`共拥有${world.farms.length}枚禾友徽章`)
  // Both % and & have a meaning of their own in an address, so the name arrives whole only if it
  // is encoded on the way.
  open('/package2/pages/farmPrivilege/badgeRules', { farmName: '50%的&农场' })
  await scrollTo('2. 本协议适用于【50%的&农场】向会员提供的各项服务。')
})
