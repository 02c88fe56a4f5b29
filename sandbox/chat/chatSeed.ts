/*
 * Fills the private chat rooms with past talk when `pastChats` is seeded. A room comes from
 * `roomOf`, its talk is a list of `Line` tuples, and `write` passes them one by one to `say`
 * before moving their send times into the past and setting who has read what. The lines on orders,
 * bookings and goods use rows that are already in the world, so those must be there first, as must
 * `world.chatRooms`. `quote` searches a room by text and therefore runs after that room is
 * written.
 */
import type { ChatContent } from '../../src/components/chat/messages.ts'
import { day, find, now, type Domain, type World } from '../domain.ts'
import { markRead, roomOf, say, type ChatRoom } from './rooms.ts'

const minute = 60
const hour = 60 * minute

/** What a buyer and a farm talk about over the months: question and answer in turn. */
const smallTalk = [
  ['新米什么时候下来？', '再有半个月，田里已经黄了。'],
  ['鸭蛋能放多久？', '放冰箱一个月没问题，平时半个月内吃完。'],
  ['糙米要泡多久才好煮？', '泡两个小时，水比白米多一点。'],
  ['上次的玉米孩子很喜欢', '那我给您留几根嫩的。'],
  ['周末能带老人来看看吗？', '能来，路上平，轮椅也好走。'],
  ['下雨天还发货吗？', '发的，多包一层，放心。'],
  ['米粉煮多久？', '水开下锅，五分钟，别煮烂了。'],
  ['可以少放点盐吗？', '可以，下单的时候写一句就行。'],
]

/**
 * A missing `wait` counts as 40 seconds. The wait of a list's first line has no effect, since
 * there is no line before it.
 */
type Line = [
  side: 'person' | 'farm',
  content: string | ChatContent,
  /** Seconds after the line before. */ wait?: number,
]

const picture = (address: string): ChatContent => ({ type: 2, text: `/images/${address}.svg` })
const card = (card_type: number, text: string, path: string, params: object): ChatContent => ({
  type: 5,
  card_type,
  text,
  path,
  params,
})

/** Writes what was said, the last line `ago` seconds ago; the person has yet to read the last ones. */
function write(world: World, room: ChatRoom, lines: Line[], ago: number, unread = 0) {
  // Works back from the end: `ago` and the waits of all lines but the first are taken off now.
  // With waits of 300 and 3600 after the first line and an `ago` of 3600, the talk starts 7500
  // seconds ago and its last line lands 3600 seconds ago.
  let time = now() - ago - lines.slice(1).reduce((sum, [, , wait = 40]) => sum + wait, 0)
  lines.forEach(([side, content, wait = 40], i) => {
    if (i) time += wait
    const message = say(world, room, side, typeof content === 'string' ? { type: 1, text: content } : content)
    message.send_time = i % 3 ? time * 1000 : time // the chat server sends both
  })
  markRead(room, 'farm', room.messages.at(-1)!.id)
  // Steps back over the last `unread` lines: with 2, the person has read up to the third from the
  // end. When there are no more lines than that, the id is undefined and `markRead` marks nothing,
  // as for the farmer's single line in room 212.
  markRead(room, 'person', room.messages.at(-1 - unread)?.id)
}

/** The buyer's longest talk, with a line of every kind. */
function longTalk(world: World): Line[] {
  const [buyer] = world.users
  const ofFarm = <Row extends { farm_id: number; user_id: number }>(rows: Row[]) =>
    find(
      rows.filter(({ user_id }) => user_id === buyer.user_id),
      'farm_id',
      201,
    )
  const rice = find(world.goods, 'name', '崇禾稻鸭香米')
  // Seven rounds of the eight pairs make 112 lines, enough to page through. A round opens 20 -
  // `round` days after the last one ended, so round 1 waits 19 days and round 6 waits 14; round 0
  // opens the talk, so its wait is ignored.
  const past = Array.from({ length: 7 }).flatMap((_, round) =>
    smallTalk.flatMap(([question, answer], i): Line[] => [
      ['person', question, i ? 3 * hour : (20 - round) * day],
      ['farm', answer, 5 * minute],
    ]),
  )
  return [
    ...past,
    ['farm', { type: 4, text: '崇禾生态农场已开通会员，入会享会员价' }, 9 * day],
    ['person', '这个米煮粥好还是煮饭好？', 2 * day],
    ['farm', card(1, '[商品]', '/api/ma/goods/detail', { goods_id: rice.goods_id })],
    ['farm', '都好，这一袋是今年的'],
    ['farm', picture('scene/farm-201'), hour],
    ['farm', picture('upright/field-201')],
    ['person', '稻子长得真好'],
    ['person', picture('1f35a')],
    [
      'person',
      card(2, '[订单]', '/api/ma/goodsOrder/group/card/details', { group_id: ofFarm(world.orders).group_id }),
      day,
    ],
    ['person', '这一单能一起发吗？'],
    ['farm', '可以，一起发更省'],
    ['person', card(4, '[预订]', '/api/cateringOrderDetail', { order_id: ofFarm(world.bookings).order_id }), 5 * hour],
    ['person', '我们会带一个婴儿，有没有安静一点的位置？门口风大不大？老人腿脚不太好，最好不用上楼。'],
    ['farm', '给您留靠里的那张，在一楼，旁边就是院子'],
  ]
}

/** Some lines quote another one, which may be gone by now. */
function quote({ messages }: ChatRoom) {
  // The text must match exactly, so changing one of these sentences in `longTalk` means changing
  // it here too.
  const said = (text: string) => find(messages, 'text', text)
  messages.at(-1)!.reply_id = messages.at(-2)!.id
  said('稻子长得真好').reply_id = said('/images/scene/farm-201.svg').id
  said('可以，一起发更省').reply_id = 'm0'
}

// Farm, how long ago in hours, how many messages are unread, the farm's last words.
const others: [farm_id: number, hours: number, unread: number, words: string][] = [
  [202, 1, 2, '青菜明早六点摘，您八点前能收到'],
  [203, 5, 0, '茶叶要避光放，别放冰箱里和菜一起'],
  [204, 20, 1, '老母鸡炖两个小时，汤才浓'],
  [205, 27, 120, '今天的桃子软一点，先吃这几个'],
  [207, 52, 0, '黑土地的米，水少放一指'],
  [208, 75, 3, '榛蘑泡发以后要换两次水'],
  [209, 100, 0, '周末来摘番茄，带个篮子就行'],
  [210, 190, 0, '结晶了是正常的，温水化开就好'],
  [211, 400, 0, '豆瓣酱开封以后记得放冰箱'],
  [212, 700, 0, '辣椒苗隔一天浇一次水'],
  [213, 1100, 0, '藕要选两头带节的'],
  [214, 1700, 0, '猕猴桃放软了再吃，别急'],
  [215, 2600, 0, '豆花当天吃，隔夜换水'],
  [216, 5200, 0, '川芎切片泡水，一次两三片'],
]

export const pastChats: Domain = {
  seed(world) {
    const [buyer, farmer] = world.users
    const room = (farm_id: number, user = buyer) => roomOf(world, user.user_id, farm_id)

    write(world, room(201), longTalk(world), 20 * minute)
    quote(room(201))
    room(201).is_top = true
    for (const [farm_id, hours, unread, words] of others) {
      const [question, answer] = smallTalk[farm_id % smallTalk.length]
      // The farm's last words are unread as well, so one line fewer is made here: 120 unread are
      // 119 price updates and the closing line. With 0 or 1 unread there are none.
      const news = Array.from({ length: Math.max(0, unread - 1) }, (_, i): Line => [
        'farm',
        `今天第${i + 1}次更新报价`,
        300,
      ])
      const lines: Line[] = [['person', question], ['farm', answer], ...news, ['farm', words, hour]]
      write(world, room(farm_id), lines, hours * hour, unread)
    }
    const fish: Line[] = [
      ['person', '鱼能处理好再寄吗？'],
      ['farm', '能，都是现杀现包'],
      ['farm', picture('upright/pond-206')],
    ]
    write(world, room(206), fish, 3 * hour)
    room(217) // opened, but nothing was said
    write(world, room(212, farmer), [['farm', '今年的秧盘到货了，给您留了五十张']], 2 * hour, 1)
    return {}
  },
}
