/*
 * Runs the message pages in a browser against a sandbox world, and checks the short texts made for
 * their rows. Most tests open a page, change the world or the answers behind the app's back, and
 * wait until the page shows the result. Failures are staged either with `answer` or by wrapping
 * `transport.send`, which hands on the requests that a test doesn't care about. Tests of the timed
 * refresh install fake timers before they open the app and then move the clock themselves.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, topPage, transport } from '@/host'
import { openApp, scrollTo, see } from '@/testing'
import { notify } from '../../../sandbox/chat/messages'
import { roomOf, say } from '../../../sandbox/chat/rooms'
import { formatChatListTime } from './conversations'
import { deliveryTexts, returnedDishes, stepMarks, type ReturnedLine } from './systemMessages'

const button = (name: string | RegExp) => page.getByRole('button', { name })
/**
 * Buttons without a name in bold yield an empty array, which flatMap drops, so menus and tabs
 * don't count as rows.
 */
const rowNames = () =>
  page
    .getByRole('button')
    .elements()
    .flatMap((row) => row.querySelector('b.one-line')?.textContent ?? [])
const route = () => topPage.value?.route

it('lists the conversations, pins and removes them, and gets them back with the next message', async () => {
  const { world } = openApp('/pages/msg/msg', { as: 'buyer' })
  await expect.poll(() => rowNames().length).toBe(15)
  expect(rowNames()[0]).toBe('崇禾生态农场')
  await expect.element(button(/三江鱼塘/)).toHaveTextContent('[图片]')
  await expect.element(button(/西江河果园/)).toHaveTextContent('99+')
  await expect.element(button('3 通知')).toBeVisible()

  const choose = async (row: RegExp, choice: string) => {
    await button(row).click({ button: 'right' })
    await page.getByRole('menuitem', { name: choice }).click()
  }
  await choose(/三江鱼塘/, '置顶')
  await see('置顶成功')
  await expect.poll(() => rowNames()[1]).toBe('三江鱼塘')
  await choose(/阿婆的菜园子/, '移除消息')
  await see('移除成功')
  await expect.element(button(/阿婆的菜园子/)).not.toBeInTheDocument()

  vi.useFakeTimers()
  say(world, roomOf(world, 1001, 202), 'farm', { type: 1, text: '明天有豌豆尖' })
  await open('/pages/msg/msgDetail')
  await back()
  await expect.element(button(/阿婆的菜园子/)).toHaveTextContent('明天有豌豆尖')
})

it.each(['a page alone', 'all until there'])(
  'keeps the first conversations when a fourth page comes, as %s',
  async (way) => {
    const { world } = openApp('/pages/msg/msg', { as: 'buyer' })
    const [first] = world.chatRooms
    // Each copy needs ids of its own to count as another conversation, and a new set of phones,
    // since the spread would share the first room's. Unpinned, the copies leave the pinned room at
    // the head.
    for (let i = 0; i < 50; i++)
      world.chatRooms.push({ ...first!, item_id: 5000 + i, room_id: 6000 + i, is_top: false, phones: new Set() })
    // A server may send the asked page alone or all conversations up to it. This imitates the
    // second way by asking for one long first page: pages=3 with 15 a page becomes pages=0 with
    // limit 15 × 4 = 60.
    if (way !== 'a page alone') {
      const { send } = transport
      transport.send = async (request) => {
        const url = new URL(request.url)
        if (!url.pathname.endsWith('/room/chats/items')) return send(request)
        url.searchParams.set('limit', String(15 * (Number(url.searchParams.get('pages')) + 1)))
        url.searchParams.set('pages', '0')
        return send(new Request(url, request))
      }
    }
    const area = document.querySelector('.chats')!
    // Polled below, so it scrolls to the new end at every try and calls for page after page, until
    // enough rows are there.
    const scroll = () => {
      area.scrollTo(0, area.scrollHeight)
      return rowNames().length
    }
    // Three pages of 15 make 45 rows, so more than 45 needs the fourth.
    await expect.poll(scroll).toBeGreaterThan(45)
    expect(rowNames()[0]).toBe('崇禾生态农场')
  },
)

it('goes on telling what is new where the page after the last one is refused', async () => {
  vi.useFakeTimers()
  const { world } = openApp('/pages/msg/msg', { as: 'buyer' })
  const { send } = transport
  let refusals = 0
  transport.send = async (request) => {
    // The first page, pages=0, still gets through; requests for later pages are refused.
    if (!/items\?pages=[1-9]/.test(request.url)) return send(request)
    refusals++
    return Response.json({ code: 400, message: '没有更多了' })
  }
  await expect.poll(() => rowNames().length).toBe(15)
  const area = document.querySelector('.chats')!
  const scroll = () => {
    area.scrollTo(0, area.scrollHeight)
    return refusals
  }
  // Waits for a refusal to have happened, as the test is about what the list does after it.
  await expect.poll(scroll).toBeGreaterThan(0)
  say(world, roomOf(world, 1001, 216), 'farm', { type: 1, text: '新药材' })
  await vi.advanceTimersByTimeAsync(8000)
  await expect.element(button(/新药材/)).toBeVisible()
  // The refused page has neither added rows nor cost the list those it had.
  expect(rowNames()).toHaveLength(15)
})

it('brings the next conversations with the refresh after the one that lost them', async () => {
  vi.useFakeTimers()
  openApp('/pages/msg/msg', { as: 'buyer' })
  const { send } = transport
  let isLost = false
  transport.send = async (request) => {
    // Loses the first request for page 1 alone. The flag is set before the error is thrown, so the
    // next try goes through.
    if (isLost || !request.url.includes('items?pages=1')) return send(request)
    isLost = true
    // A TypeError is what fetch rejects with when the network fails.
    throw new TypeError('Failed to fetch')
  }
  await expect.poll(() => rowNames().length).toBe(15)
  const area = document.querySelector('.chats')!
  area.scrollTo(0, area.scrollHeight)
  await expect.poll(() => isLost).toBe(true)
  // Nothing scrolls again from here on, so the missing rows have to come with the timed refresh.
  await vi.advanceTimersByTimeAsync(8000)
  await expect.poll(() => rowNames().length).toBeGreaterThan(15)
})

it('drops an answer that a later one has overtaken, but not one that is only late', async () => {
  vi.useFakeTimers()
  const { answer, world } = openApp('/pages/msg/msg', { as: 'buyer' })
  await expect.poll(() => rowNames().length).toBe(15)
  const before = { code: 200, data: [] }
  // The refresh at about 8 seconds gets this empty answer 12 seconds late, at about 20. The one at
  // about 16 seconds is answered at once and shows the new message. By 21 seconds the late answer
  // has come in, and the 15 rows must have outlived it.
  answer('/im/room/chats/items', { delay: 12_000, ...before }, { times: 1 })
  await vi.advanceTimersByTimeAsync(8000) // asks, and waits
  say(world, roomOf(world, 1001, 216), 'farm', { type: 1, text: '新药材' })
  await vi.advanceTimersByTimeAsync(8000)
  await expect.element(button(/新药材/)).toBeVisible()
  await vi.advanceTimersByTimeAsync(5000)
  expect(rowNames()).toHaveLength(15)
})

it('shows visitors no conversations, and leads them to the sign-in', async () => {
  openApp('/pages/msg/msg')
  await expect.element(button('10 通知')).toBeVisible()
  await button(/物流/).click()
  await see('请先登录!')
})

it('reads the groups of messages in either form', async () => {
  const { answer } = openApp('/pages/msg/msgDetail', { as: 'buyer' })
  const message = { time_text: '今天', content: '插秧节开始了' }
  const list = [
    { message_id: 9, type: 1, unread: 0, message },
    { message_id: 8, type: 5, unread: 150, message },
  ]
  answer('/api/messageIndex', { code: 200, data: { list } })
  // The row's text runs together: the message, then its unread count of 150.
  await expect.element(button(/活动消息/)).toHaveTextContent('插秧节开始了150')
  // Group 1 has a message as well, but no unread one, and says that there is none.
  await expect.element(button(/通知消息/)).toHaveTextContent('暂无消息')
})

it('clears all notices after asking', async () => {
  const { world } = openApp('/pages/msg/msgDetail', { as: 'buyer' })
  await expect.element(button(/活动消息/)).toBeVisible()
  await expect.element(page.getByText('项目消息')).not.toBeInTheDocument()
  await button('清空系统通知').click()
  await button('确定').click()
  await see('清除成功')
  await expect.element(button(/活动消息/)).toHaveTextContent('暂无消息')
  // Looks into the world too, because the page could show empty groups without the server having
  // marked anything. Other users' messages are left out of the check.
  expect(world.messages.filter(({ user_id, is_read }) => user_id === 1001 && !is_read)).toEqual([])
})

it('leads from each notice to what it is about, and shows it read', async () => {
  const { world } = openApp('/package3/pages/news/noticenews/noticenews', { as: 'buyer' })
  // A locator is looked up anew at each use, so `mark` still finds its place in the first such
  // article after the page has been left and reopened.
  const first = page
    .getByRole('article')
    .filter({ has: button('售后详情') })
    .first()
  const mark = first.getByRole('img', { name: '未读' })
  await expect.element(mark).toBeVisible()
  await button('售后详情').first().click()
  await expect.poll(route).toBe('package3/pages/order/saleDetail/saleDetail')
  await back()
  await expect.element(mark).not.toBeInTheDocument()
  await button(/提现金额/)
    .first()
    .click()
  await expect.poll(() => topPage.value?.address).toMatch(/withdrawalDetail\?id=\d+/)
  await back()
  // Messages are marked as read in the background, so the world may change a little after the page
  // does.
  await expect.poll(() => world.messages.filter(({ type, is_read }) => type === 9 && !is_read)).toEqual([])
})

it('keeps the pages that are shown when a message has been read', async () => {
  const { world } = openApp('/package3/pages/news/farmnews/farmnews', { as: 'buyer' })
  // The list comes newest first, so this message sits at the far end of the loaded pages, where
  // reloading the first page alone would lose it.
  const oldest = world.messages.find(({ type }) => type === 2)!
  oldest.is_read = 0
  await scrollTo('查看更多')
  await see('暂无更多')
  // The new message moves the others back by one place while the pages are open, so an old page
  // boundary no longer fits.
  notify(world, { user_id: 1001, type: 2, object_id: 201, tittle: '新消息', content: '刚到' })
  await page.getByText(oldest.content).last().click()
  await expect.poll(() => oldest.is_read).toBe(1)
  await scrollTo('暂无更多')
  await expect.element(page.getByText(oldest.content).last()).toBeInTheDocument()
})

it('tells times, deliveries and returned dishes in few words', () => {
  // Months count from 0 here: now is noon on 20 June 2027, and the 2 further down means March.
  vi.useFakeTimers({ now: new Date(2027, 5, 20, 12) })
  const at = (...date: [number, number, number, number, number]) => new Date(...date).getTime()
  // The first three are in milliseconds and the next two in seconds, as both are accepted.
  // Midnight on the 18th still counts as the day before yesterday, because the limits include
  // their first moment.
  const times = [
    at(2027, 5, 20, 8, 5),
    at(2027, 5, 19, 23, 0),
    at(2027, 5, 18, 0, 0),
    at(2027, 2, 7, 14, 30) / 1000,
    at(2023, 11, 31, 23, 59) / 1000,
    undefined,
  ]
  expect(times.map(formatChatListTime)).toEqual(['08:05', '昨天', '前天', '03-07 14:30', '2023-12-31 23:59', ''])

  const goods = ['大米', '鸭蛋', '米粉'].map((goods_name) => ({ goods_name, goods_sku_image: '' }))
  const byCourier = { delivery_type: 1, logistics: { name: '顺丰' } }
  expect(deliveryTexts({ group_id: 1, goods_order_item: goods, goods_order_logistics: byCourier })).toEqual({
    goods: '大米等3件商品',
    carrier: '顺丰',
  })
  // One article gets no count, and without logistics the seller is named as the one who delivers.
  expect(deliveryTexts({ group_id: 1, goods_order_item: goods.slice(0, 1) })).toEqual({
    goods: '大米',
    carrier: '商家自送',
  })

  const catering = { name: '一家三口套餐', images: ['a.png'] }
  const detail_list: ReturnedLine[] = [
    { cate: 1, number: 2, catering },
    { cate: 2, number: 1, material_log: { name: '加辣加麻加香菜', catering: { images: ['b.png'] } } },
  ]
  // The cast lets a message consist of the two fields that returnedDishes reads.
  const told = (status: number) => returnedDishes({ json: { status }, object: { detail_list } } as never)
  // The joined names are cut after 10 characters: 6 of the set meal, the separator and 3 of the
  // addition. The dishes add up to 2 + 1 = 3, and the picture is that of the first line.
  expect(told(0)).toMatchObject({ picture: 'a.png', text: '您已对【一家三口套餐、加辣加...】等3道菜品申请退菜服务。' })
  // No reason for the refusal is given, so the text falls back to the timeout.
  expect(told(3)).toMatchObject({ mark: stepMarks.error, text: expect.stringContaining('10分钟内超时未处理') })
})
