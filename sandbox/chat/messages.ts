import type { SystemMessage } from '../../src/features/messages/systemMessages.ts'
import { dateTime, find, newId, now, onePage, signedIn, type Domain, type World } from '../domain.ts'
import { afterSaleParts, deliveryParts, returnParts, withdrawalParts } from './messageParts.ts'

declare module '../domain.ts' {
  interface World {
    /** The oldest first. */
    messages: Message[]
  }
}

export interface Message {
  read_id: number
  user_id: number
  /** 2 farm, 3 project, 4 delivery, 5 activity, 8 after-sales, 9 withdrawal, 11 returned dishes. */
  type: number
  is_read: 0 | 1
  /** What the message is about. */
  object_id: number
  tittle: string
  content: string
  /** How far the thing was then, by its own statuses. */
  step: number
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

type News = Pick<Message, 'user_id' | 'type' | 'object_id' | 'tittle' | 'content'> & Partial<Message>

/** Leaves a message for somebody, unread. It keeps its words and its step; the rest is read from the thing that it is about. */
export function notify(world: World, message: News) {
  world.messages.push({ read_id: newId(world), is_read: 0, step: 0, create_time: now(), ...message })
}

function timeText(seconds: number) {
  const [date, time] = dateTime(seconds).split(' ')
  const isToday = date === dateTime(now()).split(' ')[0]
  return isToday ? time.slice(0, 5) : date.slice(5)
}

/** What each kind shows of the thing that it is about, as it is now; a thing that is gone shows nothing. */
const partsOf: Record<number, (world: World, message: Message) => Partial<SystemMessage>> = {
  2: ({ farms }, { object_id }) => {
    const farm = farms.find(({ farm_id }) => farm_id === object_id)
    return { image: farm?.image, top_tittle: farm?.name }
  },
  3: ({ projects }, { object_id, step }) => {
    const project = projects.find(({ project_id }) => project_id === object_id)
    return { image: project?.header, top_tittle: project?.name, top_status: step }
  },
  4: deliveryParts,
  5: ({ activities, goneActivities }, { object_id }) => {
    const activity = [...activities, ...goneActivities].find(({ activity_id }) => activity_id === object_id)
    return { top_tittle: activity?.tittle, object: { header: activity?.header } }
  },
  8: afterSaleParts,
  9: withdrawalParts,
  11: returnParts,
}

const record = (world: World, message: Message): SystemMessage => {
  const { user_id: _, step: __, ...known } = message
  return { ...known, time_text: timeText(message.create_time), ...partsOf[message.type](world, message) }
}

export const messages: Domain = {
  seed: () => ({ messages: [] }),

  services: {
    '/api/messageIndex': signedIn(({ world, me }) => {
      const mine = world.messages.filter(({ user_id }) => user_id === me.user_id)
      return groups.map(([type, kinds]) => {
        const group = mine.filter((message) => kinds.includes(message.type))
        const latest = group.at(-1)
        return {
          message_id: type,
          type,
          count: group.filter(({ is_read }) => !is_read).length,
          message: latest && { time_text: timeText(latest.create_time), content: latest.content },
        }
      })
    }),
    '/api/messageList': signedIn(({ world, me, body }) => {
      const kinds = String(body.type).split(',').map(Number)
      const found = world.messages.filter(({ user_id, type }) => user_id === me.user_id && kinds.includes(type))
      return { list: onePage(found.reverse(), body).map((message) => record(world, message)) }
    }),
    '/api/messageRead': signedIn(({ world, me, body }) => {
      const mine = world.messages.filter(({ user_id }) => user_id === me.user_id)
      const read = Number(body.read_id) ? [find(mine, 'read_id', body.read_id, '消息不存在')] : mine
      for (const message of read) message.is_read = 1
    }),
  },
}
