/*
 * Runs the chat rooms of the villages: a socket passes lines on as they come, and a paged list
 * gives back what was said, newest first. A login frame puts a phone into a room through
 * villagePhones, which decides who receives a line and how many people are in. Only lines of type
 * say are kept; the others reach the phones present and are gone.
 */
import type { VillageChatFrame, VillageChatLine } from '../../src/features/villages/chatRoom.ts'
import { onePage, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    /** What was said in the villages' rooms, the oldest first. */
    villageLines: (VillageChatLine & { village_id: number })[]
    /** The phones that are in a room, and in which. */
    villagePhones: Map<Peer, number>
  }
}

/**
 * Counts phones, so somebody with two connections counts twice.
 */
export const peopleIn = (world: World, village_id: number) =>
  [...world.villagePhones.values()].filter((id) => id === village_id).length

const times = ['今天', '明天', '后天', '周一', '周二', '周三', '周四', '周五', '周六', '周日']
const talk = [
  '谁去赶集，村口见',
  '有豆花饭，给我留一碗',
  '河边的路滑，走慢点',
  '竹棚里教编筲箕，都来',
  '茶馆有人下棋吗',
  '我开车进城，还能坐两个人',
  '坝子上放电影，带板凳',
  '挖笋子，谁有空搭把手',
  '客人来看竹编，各家收拾一下',
  '我家杀年猪，过来吃饭',
]

function seedLines({ users }: World) {
  return Array.from({ length: 100 }, (_, i) => {
    // The village itself speaks in every ninth line, from the fifth on.
    const is_village = i % 9 === 4
    return {
      village_id: 301,
      type: 'say' as const,
      client_name: is_village ? '竹艺村' : users[(i * 5) % 30].user_name,
      content: `${times[i % 10]}${talk[(i + Math.floor(i / 10)) % 10]}`, // each line once
      is_village: Number(is_village),
    }
  })
}

export const villageChat: Domain = {
  seed: (world) => ({ villageLines: seedLines(world), villagePhones: new Map() }),

  services: {
    '/api/ma/village/chatList': ({ world, body }) =>
      onePage(world.villageLines.filter(({ village_id }) => village_id === Number(body.village_id)).reverse(), body),
  },

  sockets: {
    // Whoever speaks says so in the frame: the address carries no token.
    '/village-chat': ({ world, peer }) => ({
      message(text) {
        const { type, village_id, client_name, ...frame } = JSON.parse(text) as VillageChatFrame
        const id = Number(village_id)
        // Comes before the sending below, so a newcomer gets their own login line too. A phone has
        // one entry, so another login moves it to the new room.
        if (type === 'login') world.villagePhones.set(peer, id)
        const line: VillageChatLine = { type, client_name, ...('text' in frame && { content: frame.text }) }
        if (type === 'say') world.villageLines.push({ ...line, village_id: id })
        for (const [phone, room] of world.villagePhones) if (room === id) phone.send(JSON.stringify(line))
      },
      close: () => void world.villagePhones.delete(peer),
    }),
  },
}
