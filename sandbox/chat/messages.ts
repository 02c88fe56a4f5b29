import { chance, day, newId, now, signedIn, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    messages: Message[]
  }
}

export interface Message {
  read_id: number
  user_id: number
  /** 2 farm, 3 project, 4 delivery, 5 activity, 8 after-sales, 9 withdrawal, 11 returned dish. */
  type: number
  is_read: 0 | 1
  /** What the message is about. */
  object_id: number
  tittle: string
  content: string
  create_time: number
}

/** The kinds of messages in each group that the app shows a count of. */
const groups: [type: number, kinds: number[]][] = [
  [1, [8, 9, 11]],
  [2, [2]],
  [6, []],
  [3, [3]],
  [4, [4]],
  [5, [5]],
]

const first: [type: number, tittle: string, content: string][] = [
  [2, '崇禾生态农场', '今年的新米开始收割了，会员可以先预订'],
  [2, '西江河果园', '周六开放采摘，停车位有限，请提前说一声'],
  [3, '三号田稻鸭共生', '鸭苗已经下田，现场照片更新了'],
  [4, '物流更新', '您购买的稻花香大米已到达崇州市集散点'],
  [4, '物流更新', '您购买的土鸡蛋正在派送，请留意电话'],
  [5, '丰收节农耕体验', '您报名的活动后天上午九点开始，记得带雨鞋'],
  [9, '提现提醒', '您的提现申请已受理'],
]

/** Leaves a message for somebody, unread. */
export function notify(world: World, message: Pick<Message, 'user_id' | 'type' | 'object_id' | 'tittle' | 'content'>) {
  world.messages.push({ ...message, read_id: newId(world), is_read: 0, create_time: now() })
}

export const messages: Domain = {
  seed({ users: [buyer] }) {
    const luck = chance('messages')
    return {
      messages: first.map(([type, tittle, content], i) => ({
        read_id: 9001 + i,
        user_id: buyer.user_id,
        type,
        is_read: i === 1 ? 1 : 0,
        object_id: 0,
        tittle,
        content,
        create_time: now() - i * day - luck(day),
      })),
    }
  },

  services: {
    '/api/messageIndex': signedIn(({ world, me }) => {
      const mine = world.messages.filter(({ user_id }) => user_id === me.user_id)
      return groups.map(([type, kinds]) => {
        const group = mine.filter((message) => kinds.includes(message.type))
        return { type, count: group.filter(({ is_read }) => !is_read).length }
      })
    }),
  },
}
