/*
 * Plays through the life of coupons in the whole app: receiving them by a link or from a farm's
 * page, finding them among one's own, and issuing or deleting them as the farmer. The tests act on
 * the screen and then compare with the records in `world`, which some of them seed and change
 * before the app opens. Records hold money in fen and times in seconds, while the screen shows
 * yuan and dates, so expected values are converted. `answer` makes a service slow or loses its
 * reply, for the cases where the network decides.
 */
import { describe, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, openPages } from '@/host'
import { find, openApp, reopenApp, scrollTo, see } from '@/testing'
import { seed, type World } from '../../../sandbox/world'
import { validityText } from './coupons'

/**
 * The address of the uppermost page with its query; the pages below stay open in the same list.
 */
const top = () => openPages().at(-1)!.fullPath
const couponOf = ({ coupons }: World, title: string) => coupons.find((coupon) => coupon.title === title)!
/**
 * Looks at user 1001, the buyer of these tests, and gives all holdings, so that a coupon received
 * twice shows up as two.
 */
const heldOf = ({ couponUsers }: World, coupon_id: number) =>
  couponUsers.filter((held) => held.user_id === 1001 && held.coupon_id === coupon_id)

describe('the coupon of a link', () => {
  // `prepare` runs before the app opens, so the page already starts with the changed world.
  const openLink = (title: string, prepare: (world: World) => void = () => {}) => {
    const world = seed()
    prepare(world)
    const coupon = couponOf(world, title)
    // The whole link travels as one parameter. Unencoded, its `&from=poster` would be read as a
    // parameter of the page and not as part of `q`.
    const q = encodeURIComponent(`https://example.com/?id=${coupon.coupon_id}&from=poster`)
    return { coupon, ...openApp(`/package3/pages/couponsAll/couponsPick?q=${q}`, { as: 'buyer', world }) }
  }

  it('is received in one tap, its farm followed with it', async () => {
    // With no follows left the farm must be followed first, and the single follow expected below
    // can only stem from this tap.
    const { world, coupon } = openLink('春茶上新券', (world) => (world.follows = []))
    await page.getByRole('button', { name: '关注农场并领取' }).click()
    await expect.element(page.getByText('领取成功！正在前往农场')).toBeVisible()
    expect(heldOf(world, coupon.coupon_id)).toHaveLength(1)
    expect(world.follows).toHaveLength(1)
    await expect.poll(top).toBe(`/package3/pages/farm/farm?id=${coupon.farm_id}&open=1`)
  })

  it('says when it is no longer valid, and then leads to the farm', async () => {
    const { coupon } = openLink('初生蛋券')
    await expect.element(page.getByText('道明竹林鸡场')).toBeVisible()
    await page.getByRole('button', { name: '立即领取' }).click()
    await expect.element(page.getByText('该优惠券已失效')).toBeVisible()
    await page.getByRole('button', { name: '前往农场' }).click()
    await expect.poll(top).toBe(`/package3/pages/farm/farm?id=${coupon.farm_id}&open=1`)
  })

  it('is not asked for with anything but its number', async () => {
    // `q` decodes to "id=../list", an id that is not a number; the page must say so instead of
    // offering a coupon.
    openApp('/package3/pages/couponsAll/couponsPick?q=id%3D..%2Flist', { as: 'buyer' })
    await expect.element(page.getByText('这个领券链接无效', { exact: false })).toBeVisible()
  })
})

it('gives out the coupons of a farm', async () => {
  const world = seed()
  const { coupon_id, farm_id } = couponOf(world, '稻田鸭蛋券')
  openApp(`/package1/pages/ticket/ticket?id=${farm_id}`, { as: 'buyer', world })
  await expect.element(page.getByText('13', { exact: true })).toBeVisible()
  const offer = page.getByRole('button', { name: '立即领取' })
  await offer.click()
  await expect.element(page.getByText('领取成功！祝您购物愉快~')).toBeVisible()
  await expect.element(page.getByText('14', { exact: true })).toBeVisible()
  await expect.element(offer).not.toBeInTheDocument()
  // Taking the rest apart proves that the one tap made exactly one holding.
  const [mine, ...others] = heldOf(world, coupon_id)
  expect(others).toEqual([])
  // The dates come from the holding, whose time is its own, and not from the coupon.
  await see(`有效期 ${validityText(mine!.start_time, mine!.end_time)}`) // the offer itself lasts longer

  await page.getByRole('tab', { name: '农旅活动' }).click()
  await expect.element(page.getByRole('article')).not.toBeInTheDocument()
})

it('lists what the user has by scene, and leads to the farm that takes it', async () => {
  const { world } = openApp('/package3/pages/mimelist/equity/equity', { as: 'buyer' })
  // Counts what the tab should count: holdings of status 1 that have not ended. `end_time` is in
  // seconds, hence the division.
  const held = world.couponUsers.filter(({ user_id, status, end_time }) => {
    return user_id === 1001 && status === 1 && end_time > Date.now() / 1000
  })
  await expect.element(page.getByRole('tab', { name: `农场商店(${held.length})` })).toBeVisible()
  await see(`有效期 ${validityText(held.at(-1)!.start_time, held.at(-1)!.end_time)}`)
  await page.getByRole('button', { name: '折扣券' }).click()
  await expect.element(page.getByText('一张优惠券也没有~')).toBeVisible()
  await page.getByRole('button', { name: '全部场景' }).click()
  await page.getByRole('button', { name: '农场商店' }).click()
  await page.getByRole('button', { name: '立即使用' }).first().click()
  // `open=1` brings up the farm's shop, where the coupon can be spent.
  await expect.poll(top).toMatch(/farm\/farm\?id=212&open=1$/)
})

describe('a farm’s own coupons', () => {
  const list = '/package1/pages/ticketManage/ticketManage'

  it('are issued once, though the answer got lost, and a buyer then has one', async () => {
    const { world, answer, fetch } = openApp(list, { as: 'farmer' })
    const before = world.coupons.length
    await page.getByRole('button', { name: '发放优惠券' }).click()
    const quota = page.getByLabelText('满多少元')
    const choose = async (kind: RegExp) => {
      await page.getByRole('button', { name: /优惠券类型/ }).click()
      await page.getByRole('button', { name: kind }).click()
      await page.getByRole('button', { name: '确认', exact: true }).click()
    }
    // The kind governs the threshold: 1 for this one, 0 for the one without a threshold. The 20
    // typed in between must come back with the first kind that lets it stand.
    await choose(/^签约优惠券/)
    await expect.element(quota).toHaveValue('1')
    await quota.fill('20')
    await choose(/^无门槛优惠券/)
    await expect.element(quota).toHaveValue('0')
    await choose(/^满减优惠券/)
    await expect.element(quota).toHaveValue('20')
    await page.getByLabelText('减多少元').fill('3.50')
    await page.getByLabelText('发放数量').fill('10')
    await page.getByRole('button', { name: /截止时间/ }).click()
    // Reopens the app while the time is being chosen. The tap on "确定" that follows works only if
    // the picker is back, and the record checked below only if the typed values are too.
    await reopenApp()
    await page.getByRole('button', { name: '确定', exact: true }).click()
    // Only the reply is lost, once, so the coupon may exist although the form heard nothing.
    answer('/api/couponAdd', { lost: 'answer' }, { times: 1 })
    await page.getByRole('button', { name: '发放', exact: true }).click()
    await page.getByRole('button', { name: '查看优惠券管理' }).click()
    await expect.element(page.getByText('¥3.50').last()).toBeVisible()
    expect(openPages()).toHaveLength(3) // the form stays below
    // The picker is confirmed as it opens, which means today at 23:59:00. `setHours` returns
    // milliseconds, the record wants seconds.
    const end_time = new Date().setHours(23, 59, 0, 0) / 1000
    // The array must match in length too, so a second coupon from a repeated request would fail
    // here. The typed 3.50 becomes 350 fen and 20 becomes 2000.
    expect(world.coupons.slice(before)).toMatchObject([
      { farm_id: 201, discount: 350, limit: 2000, stock: 10, end_time },
    ])

    const { coupon_id } = world.coupons.at(-1)!
    const headers = { Authorization: 'Bearer token-of-the-buyer' }
    // Asks as the buyer through the token alone, as the app on the screen still belongs to the
    // farmer.
    await fetch(new Request(`${location.origin}/api/ma/coupon/receive/${coupon_id}`, { method: 'POST', headers }))
    expect(heldOf(world, coupon_id)).toHaveLength(1)
    expect(world.coupons.at(-1)!.stock).toBe(9)
  })

  it('are issued also for whoever has gone back meanwhile, and closes no other page', async () => {
    const { world, answer } = openApp('/manager/pages/myFarm/myFarm', { as: 'farmer' })
    const before = world.coupons.length
    await open(list)
    await open('/package1/pages/ticketIssue/ticketIssue')
    await page.getByRole('button', { name: /优惠券类型/ }).click()
    await page.getByRole('button', { name: /^无门槛优惠券/ }).click()
    await page.getByRole('button', { name: '确认', exact: true }).click()
    await page.getByLabelText('减多少元').fill('5')
    await page.getByLabelText('发放数量').fill('1')
    await page.getByRole('button', { name: /截止时间/ }).click()
    await page.getByRole('button', { name: '确定', exact: true }).click()
    // Half a second leaves room for `back()` while the request is still under way.
    answer('/api/couponAdd', { delay: 500 }, { times: 1 })
    await page.getByRole('button', { name: '发放', exact: true }).click()
    await back()
    await see('发放成功!')
    await see('¥5.00')
    // After `back()` the farm and the list are left. A form that closed the top page on success
    // would now take the list with it and leave 1.
    expect(openPages()).toHaveLength(2)
    expect(world.coupons).toHaveLength(before + 1)
  })

  it('are all there to be deleted, however many', async () => {
    const world = seed()
    const own = world.coupons.find(({ farm_id, end_time }) => farm_id === 201 && end_time > Date.now() / 1000)!
    // Twelve copies of a coupon that still holds, with ids of their own and prices from ¥12.34 to
    // ¥12.45, so that each can be found by its text.
    const added = Array.from({ length: 12 }, (_, i) => ({ ...own, coupon_id: 79001 + i, discount: 1234 + i }))
    world.coupons.push(...added)
    openApp(list, { as: 'farmer', world })
    await scrollTo('¥12.34')
    const remove = page.getByRole('listitem').filter({ hasText: '¥12.34' }).getByText('删除')
    ;(await find(remove)).click() // a swipe shows it
    await page.getByRole('button', { name: '确认' }).click()
    await see('删除成功!')
    await expect.element(page.getByText('¥12.34')).not.toBeInTheDocument()
    // The neighbour must still be in view: deleting may not throw the list back to its start.
    await expect.element(page.getByText('¥12.35')).toBeInViewport()
    // The very objects of `added` were pushed into the world, so the mark of the deletion can be
    // read from them; the first must carry it.
    expect(added.map(({ is_withdrawn }) => is_withdrawn).indexOf(true)).toBe(0)
  })

  it('are only for people with a farm', async () => {
    openApp(list, { as: 'newcomer' })
    await see('这一页只给农场主使用')
    // Opens the form directly, past the list, because it has to hold back its button by itself.
    await open('/package1/pages/ticketIssue/ticketIssue')
    await expect.element(page.getByRole('button', { name: '发放' })).not.toBeInTheDocument()
  })
})
