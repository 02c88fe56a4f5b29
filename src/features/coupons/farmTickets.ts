import type { PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** Type 1: those that hold; 2: those that have ended. */
    '/api/farmCoupon': (sent: PageRequest & { farm_id?: number; type: number }) => { list: FarmCouponRecord[] }
    '/api/couponAdd': (sent: NewTicket) => void
    '/api/couponDel': (sent: { coupon_id: number }) => void
  }
}
declare module '@/host/events' {
  interface Events {
    /** The farm has issued a coupon. */
    ticketAdd: undefined
  }
}

/** A coupon as its farm issues it. Money is in fen, times are in seconds. */
export interface FarmCouponRecord {
  coupon_id: number
  type: 1 | 2 | 3
  /** What it takes off; buyers' records call their threshold so. */
  limit: number
  /** From which amount on. */
  quota: number
  total: number
  create_time: number
  end: number
}

/** A coupon to be issued. */
interface NewTicket extends Pick<FarmCouponRecord, 'limit' | 'quota' | 'end'> {
  /** The place in `ticketKinds`, from 1. */
  type: number
  /** As it was typed. */
  total: string
}

export const ticketKinds = [
  { name: '满减优惠券', kind: '满减', hint: '仅限农场商品可用、全体用户可领取' },
  { name: '无门槛优惠券', kind: '无门槛', hint: '农场商品、云耕均可使用、全体用户可领取' },
  { name: '签约优惠券', kind: '满减', hint: '仅限农场云耕可用、全体用户可领取' },
]
