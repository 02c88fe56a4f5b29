/*
 * Gives the first user a history of system messages about farms, projects, activities, orders,
 * after-sales requests, withdrawals and returned dishes that the world already holds. They are
 * gathered in `news` as read, sorted by time, and a few of the newest are set to unread. `notify`
 * stores them last, in that order, because the message services take the end of the list for the
 * latest.
 */
import { day, newId, now, type Domain, type World } from '../domain.ts'
import { isGood, stages } from '../orders/afterSales.ts'
import { notify, type Message } from './messages.ts'

const hour = 3600
const farmNews = [
  '今年的新米开始收割了，会员可以先预订',
  '周六开放采摘，停车位有限，请提前说一声',
  '头茬茶炒好了，喝茶的老朋友来拿',
  '下雨路滑，这两天发货会晚半天',
  '新来的小鸡已经下地，欢迎来看',
  '端午有粽叶，不单卖，买米就送',
]

/** What the buyer has been told so far, all about things that are there. */
function seedMessages(world: World) {
  const [{ user_id }] = world.users
  const news: Message[] = []
  const tell = (type: number, object_id: number, create_time: number, tittle: string, content: string, step = 0) =>
    news.push({ read_id: newId(world), user_id, type, object_id, tittle, content, step, create_time, is_read: 1 })

  // Farms repeat after 7 and texts after 6, so the pairs vary: message 12 has farm 5 with text 0,
  // 49 days ago.
  for (let i = 0; i < 13; i++) {
    const farm = world.farms[i % 7]
    tell(2, farm.farm_id, now() - (i * 4 + 1) * day, farm.name, farmNews[i % farmNews.length])
  }
  for (const [i, { project_id, name }] of world.projects.slice(0, 6).entries()) {
    const words = ['秧苗已经备好，等您来选地', '现场照片更新了', '收成已经称好装袋', '今年雨水太多，款项原路退回'][
      i % 4
    ]
    // The step moves along with the words: the fourth text, on money paid back, goes with step 4.
    tell(3, project_id, now() - (i * 9 + 2) * day, name, words, 1 + (i % 4))
  }
  for (const [i, { activity_id, tittle }] of world.activities.slice(0, 4).entries())
    tell(5, activity_id, now() - (i * 3 + 0.5) * day, '活动提醒', `您报名的“${tittle}”快开始了，记得带雨鞋`)

  for (const { user_id: buyer, group_id, parcels, farm } of world.orders) {
    if (buyer !== user_id) continue
    for (const { item_ids, sent_at, arrives_at } of parcels) {
      // A parcel with several goods is named after the first one found. The `!` needs at least one
      // of its ids to be in the order.
      const goods = farm.goods_list.find(({ item_id }) => item_ids.includes(item_id))!.goods_name
      tell(4, group_id, sent_at, '包裹已发出', `您购买的${goods}已发货`)
      if (arrives_at < now()) tell(4, group_id, arrives_at, '包裹已签收', `您购买的${goods}已签收`)
    }
  }
  for (const [i, { aftersale_id, step }] of world.afterSales.entries())
    tell(8, aftersale_id, now() - (i + 1) * day, '售后提醒', stages[step].name, isGood(step))

  for (const { user_id: owner, cash_id, status, add_time, arrive } of world.withdrawals) {
    if (owner !== user_id) continue
    tell(9, cash_id, add_time, '提现提醒', '您的提现申请已受理')
    const ends = ['', '提现申请已通过，正在打款', '提现已到账', '提现申请未通过']
    // Status 0 is still waiting and has no second message. Otherwise the outcome is dated by
    // `arrive`, or five hours after the request if that is not set.
    if (status) tell(9, cash_id, arrive || add_time + 5 * hour, '提现提醒', ends[status], status)
  }

  for (const { withdraw_id, status, create_time } of world.dishReturns)
    tell(11, withdraw_id, create_time, '退菜提醒', '您的退菜申请有新进展', status)

  news.sort((one, other) => one.create_time - other.create_time)
  // The filter skips what is already unread, so listing 4 twice makes the two newest delivery
  // messages unread. A type without messages is passed over.
  for (const type of [2, 3, 4, 4, 5, 8, 9, 11]) {
    const latest = news.filter((message) => message.type === type && message.is_read).at(-1)
    if (latest) latest.is_read = 0
  }
  for (const message of news) notify(world, message)
  return {}
}

export const pastMessages: Domain = { seed: seedMessages }
