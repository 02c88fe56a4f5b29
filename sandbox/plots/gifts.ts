/*
 * Hands a rented plot from one user to another. `givePlot` marks the holding and opens a gift with
 * a code, then either `acceptGift` or `revokeGift` closes it. The gift's `status` (1 open, 2
 * accepted, 3 revoked) and the holding's `passon` (0 free, 1 on its way, 2 given away) must change
 * together.
 */
import type { PassonRecord } from '../../src/features/plots/gifts.ts'
import { find, newId, now, onePage, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import type { Holding } from './holdings.ts'

declare module '../domain.ts' {
  interface World {
    gifts: Gift[]
  }
}

/** A plot on its way from one person to another. */
interface Gift extends Pick<PassonRecord, 'passon_id' | 'code' | 'status'> {
  /**
   * The giver's holding, even after acceptance, when the receiver has a copy under another id.
   */
  detail_id: number
  giver: number
  /** Whose mobile number may receive it. */
  mobile: string
  /** Who no longer wants to see it. */
  hidden_by: number[]
}

const holdingOf = (world: World, { detail_id }: Pick<Gift, 'detail_id'>) =>
  find(world.holdings, 'detail_id', detail_id, '地块不存在')

/** Its lease is over, and nothing will come of it any more. */
function isSpent(world: World, { end_time, item_id }: Holding) {
  // A lease that is over still counts while the project's cycle runs. With now at 1000 and
  // `end_time` at 900, a `cycle_end` of 1200 means not spent, 950 means spent. An `end_time` of 0
  // never runs out.
  const plot = world.plots.find((one) => one.item_id === item_id)
  const project = world.projects.find((one) => one.project_id === plot?.project_id)
  return end_time > 0 && end_time <= now() && !(project && project.cycle_end > now())
}

export function givePlot(world: World, giver: User, holding: Holding, mobile: string) {
  if (mobile === giver.mobile) throw refuse(400, '不能转赠给自己')
  // Shares, group plots, investments and harvested plots stay with their holder. Refusing any
  // `passon` but 0 also keeps a holding from having two open gifts.
  if (holding.type || holding.is_investment || holding.stock || holding.passon) throw refuse(400, '这块地不能转赠')
  if (isSpent(world, holding)) throw refuse(400, '租期已经结束，不能转赠')
  holding.passon = 1
  const gift: Gift = {
    passon_id: newId(world),
    code: crypto.randomUUID().slice(0, 8).toUpperCase(),
    detail_id: holding.detail_id,
    giver: giver.user_id,
    mobile,
    status: 1,
    hidden_by: [],
  }
  world.gifts.push(gift)
  return gift
}

/** The receiver gets a plot of their own; the giver keeps a card that says so. */
export function acceptGift(world: World, receiver: User, gift: Gift) {
  if (gift.mobile !== receiver.mobile) throw refuse(403, '这块地是送给别人的，请用接收人的手机号登录')
  if (gift.status !== 1) throw refuse(400, gift.status === 2 ? '这块地已经接收过了' : '赠送人已撤销转赠')
  const holding = holdingOf(world, gift)
  // Checked again because the lease can run out while the gift is open.
  if (isSpent(world, holding)) throw refuse(400, '租期已经结束，不能接收')
  // The copy must come before the giver's holding is changed: a harvest may have come in while the
  // gift was open, and its stock moves to the receiver this way. `passon` 0 lets the receiver give
  // the plot on.
  world.holdings.push({
    ...holding,
    detail_id: newId(world),
    user_id: receiver.user_id,
    passon: 0,
    create_time: now(),
  })
  Object.assign(holding, { passon: 2, stock: undefined })
  gift.status = 2
}

export function revokeGift(world: World, giver: User, gift: Gift) {
  if (gift.giver !== giver.user_id) throw refuse(403, '只有赠送人可以撤销')
  if (gift.status !== 1) throw refuse(400, '对方已经接收，不能撤销')
  gift.status = 3
  // The holding is free again and can be given anew, under a new code.
  holdingOf(world, gift).passon = 0
}

/**
 * The filter makes a new array, so `passonList` can reverse it without disturbing `world.gifts`.
 */
const giftsOf = (world: World, { user_id, mobile }: User) =>
  world.gifts.filter((gift) => (gift.giver === user_id || gift.mobile === mobile) && !gift.hidden_by.includes(user_id))
const findGift = (world: World, me: User, passon_id: unknown) =>
  find(giftsOf(world, me), 'passon_id', passon_id, '转赠记录不存在')

function giftRecord(world: World, { user_id }: User, gift: Gift): PassonRecord {
  const { name, image, product } = holdingOf(world, gift)
  const { passon_id, code, status, giver } = gift
  return { passon_id, code, status, name, image, product, type: giver === user_id ? 1 : 2 }
}

export const gifts: Domain = {
  seed: () => ({ gifts: [] }),

  services: {
    '/api/passonAdd': signedIn(({ world, me, body }) => {
      const mine = world.holdings.filter(({ user_id }) => user_id === me.user_id)
      if (!/^1[3-9]\d{9}$/.test(body.mobile)) throw refuse(400, '手机号格式错误')
      givePlot(world, me, find(mine, 'detail_id', body.detail_id, '地块不存在'), String(body.mobile))
    }),
    '/api/passonList': signedIn(({ world, me, body }) => ({
      list: onePage(giftsOf(world, me).reverse(), body).map((gift) => giftRecord(world, me, gift)),
    })),
    '/api/getPasson': signedIn(({ world, body }) => {
      // Codes are stored in capitals, so "3f2a9c01" finds "3F2A9C01".
      const code = String(body.code ?? '').toUpperCase()
      return { passon: { passon_id: find(world.gifts, 'code', code, '兑换码无效').passon_id } }
    }),
    '/api/passonAccept': signedIn(({ world, me, body }) =>
      acceptGift(world, me, find(world.gifts, 'passon_id', body.passon_id, '兑换码无效')),
    ),
    '/api/passonEdit': signedIn(({ world, me, body }) => revokeGift(world, me, findGift(world, me, body.passon_id))),
    '/api/passonDel': signedIn(({ world, me, body }) => {
      const gift = findGift(world, me, body.passon_id)
      if (gift.status === 1) throw refuse(400, '转赠还没有结束，不能删除')
      // Hides the gift from this user only; the other party still sees it.
      gift.hidden_by.push(me.user_id)
    }),
  },
}
