/*
 * Sends produce from a holding's stock to one of the owner's addresses, lists such orders and
 * cancels them. An order without a fee takes effect at once; otherwise retrieve runs in the onPaid
 * callback, and only then is the stock taken and the farm credited. Apart from the cancelled flag
 * no state is stored: it follows from the age of the record. A retrieval names no user, so whoever
 * has the holding it points to counts as its owner.
 */
import type { RetrieveRecord } from '../../src/features/plots/retrieval.ts'
import { prepay } from '../account/payments.ts'
import { changeWallet } from '../account/wallet.ts'
import { addressLine } from '../addresses/addresses.ts'
import { find, newId, now, onePage, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import type { Holding } from './holdings.ts'

declare module '../domain.ts' {
  interface World {
    retrievals: Retrieval[]
  }
}

/** Produce that its owner has sent for. */
export interface Retrieval {
  retrieve_id: number
  detail_id: number
  number: number
  after: number
  address: string
  /** Fen for packing and sending. */
  fee: number
  create_time: number
  is_cancelled: boolean
}

/** Seconds until it leaves the farm, and until it arrives. */
const [leaves, arrives] = [300, 600]
/**
 * For a record made at 1000, the time 1299 still gives 1, 1300 gives 2 and 1600 gives 3.
 * Cancelling wins over age, so a cancelled record stays at 4.
 */
function stateOf({ is_cancelled, create_time }: Retrieval) {
  const age = now() - create_time
  if (is_cancelled) return 4
  return age < leaves ? 1 : age < arrives ? 2 : 3
}

export function retrieve(world: World, holding: Holding, order: Pick<Retrieval, 'number' | 'address' | 'fee'>) {
  const stock = holding.stock
  // Tested again because other orders may have used up the stock while this one was being paid.
  // The refusal comes before any change; afterwards `after` keeps the remainder, so 3 out of 10
  // leaves 7.
  if (!stock || stock.surplus < order.number) throw refuse(400, '库存不足，请重新填写数量')
  stock.surplus -= order.number
  const { detail_id, farm_id } = holding
  payFarm(world, farm_id, 'plots', order.fee, '取回运费')
  const made: Retrieval = {
    ...order,
    retrieve_id: newId(world),
    detail_id,
    after: stock.surplus,
    create_time: now(),
    is_cancelled: false,
  }
  world.retrievals.push(made)
  return made
}

const holdingOf = (world: World, { detail_id }: Retrieval) => find(world.holdings, 'detail_id', detail_id)

function retrievalRecord(world: World, retrieval: Retrieval): RetrieveRecord {
  const { retrieve_id, number, after, address, create_time } = retrieval
  const { image, product, unit } = holdingOf(world, retrieval)
  const status = stateOf(retrieval)
  const [picture] = image.split(',')
  return { retrieve_id, image: picture, product, unit, status, number, after, address: { address }, create_time }
}

export const retrievals: Domain = {
  seed: () => ({ retrievals: [] }),

  services: {
    '/api/retrieve': signedIn(({ world, me, body }) => {
      const holding = world.holdings.find(
        ({ user_id, stock }) => user_id === me.user_id && stock && stock.assets_id === Number(body.assets_id),
      )
      if (!holding?.stock) throw refuse(400, '这块地没有库存')
      if (holding.passon === 1) throw refuse(400, '地块正在转赠，撤销后才能取回')
      const { surplus, transport, packing } = holding.stock
      const number = Number(body.number)
      if (!Number.isInteger(number) || number < 1 || number > surplus) throw refuse(400, '库存不足，请重新填写数量')
      const own = world.addresses.filter(({ user_id }) => user_id === me.user_id)
      const address = addressLine(find(own, 'address_id', body.address_id, '请选择收货地址'))
      // Both parts are rounded down separately and must match what the buyer saw: 3 pieces at
      // 150.5 and 50.5 cost 451 and 151, so 602, where rounding the sum would give 603.
      const [sending, boxes] = [Math.floor(number * transport), body.packing ? Math.floor(number * packing) : 0]
      if (Number(body.transport) !== sending || Number(body.packing ?? 0) !== boxes)
        throw refuse(400, '费用有变化，请返回后重新填写')
      const order = { number, address, fee: sending + boxes }
      if (!order.fee) {
        retrieve(world, holding, order)
        return {}
      }
      const onPaid = () => void retrieve(world, holding, order)
      return { payment: prepay(world, { amount: order.fee, title: `取回${holding.product}`, onPaid }).web }
    }),

    '/api/retrieveList': signedIn(({ world, me, body }) => {
      // The filter makes a new array, so reverse leaves world.retrievals as it is; records are
      // pushed as they are made, which puts the latest first here.
      const mine = world.retrievals.filter((one) => holdingOf(world, one).user_id === me.user_id).reverse()
      return { list: onePage(mine, body).map((one) => retrievalRecord(world, one)) }
    }),

    '/api/retrieveDel': signedIn(({ world, me, body }) => {
      const mine = world.retrievals.filter((one) => holdingOf(world, one).user_id === me.user_id)
      const retrieval = find(mine, 'retrieve_id', body.retrieve_id)
      // A cancelled order is in state 4 and stops here too, so its fee can't be refunded twice.
      if (stateOf(retrieval) !== 1) throw refuse(400, retrieval.is_cancelled ? '已经撤销过了' : '已经发货，不能撤销')
      const { stock, farm_id } = holdingOf(world, retrieval)
      // Undoes what retrieve did: for 3 pieces and a fee of 602, the stock gains 3, the farm is
      // booked -602 and the wallet gets 602.
      retrieval.is_cancelled = true
      stock!.surplus += retrieval.number
      payFarm(world, farm_id, 'plots', -retrieval.fee, '取回运费退款')
      changeWallet(world, me, '取回运费退款', { money: retrieval.fee })
    }),
  },
}
