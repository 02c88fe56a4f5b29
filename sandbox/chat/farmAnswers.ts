import { bookingRecord } from '../bookings/bookingRecords.ts'
import { find, type World } from '../domain.ts'
import { bookingStatusText } from './cards.ts'
import type { ChatRoom, SentMessage } from './rooms.ts'

/** What a farm says about what it is asked for, by a word in the question. */
const answers: [words: RegExp, answer: string][] = [
  [/多久|几天|什么时候|发货/, '今天下午统一发货，一般两天就到，到了给您留言。'],
  [/新鲜|现摘|现杀/, '都是下单以后才摘的，放心。'],
  [/便宜|优惠|打折/, '关注农场可以领券，会员还有会员价。'],
  [/地址|怎么走|在哪/, '导航搜我们农场的名字就能到，门口可以停车。'],
  [/谢谢|好的|收到/, '不客气，有事随时说。'],
]

const aboutOrder = ['您还没有付款，付了我们马上准备。', '已经在备货了，今天会发出。', '已经发出，请留意电话。']

/** What the farm answers; to a card with a sentence about the thing on it. */
export function answerTo(world: World, { farm_id }: ChatRoom, { type, text, card_type, params }: SentMessage) {
  if (type === 2) return '照片收到了，我看一下，马上回复您。'
  const order = card_type === 2 && world.orders.find(({ group_id }) => group_id === Number(params?.group_id))
  if (order) {
    const [{ goods_name }] = order.farm.goods_list
    return `您订的${goods_name}：${aboutOrder[order.status] ?? '这一单已经完成，有什么不满意请告诉我们。'}`
  }
  const booking = card_type === 4 && world.bookings.find(({ order_id }) => order_id === Number(params?.order_id))
  if (booking)
    return `您订的${bookingRecord(world, booking).table_name}（${bookingStatusText(booking)}），我们给您留着。`
  const { name } = find(world.farms, 'farm_id', farm_id)
  return answers.find(([words]) => words.test(text))?.[1] ?? `您好，这里是${name}，您说的我记下了。`
}
