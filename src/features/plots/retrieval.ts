import type { PaySignParams } from '@/host'
import type { PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    /** Without a payment where nothing is to be paid. */
    '/api/retrieve': (sent: RetrievalOrder) => { payment?: PaySignParams }
    '/api/retrieveList': (sent: PageRequest) => { list: RetrieveRecord[] }
    '/api/retrieveDel': (sent: { retrieve_id: number }) => void
  }
}

export interface RetrievalOrder {
  assets_id: number
  /** How many units. */
  number: number
  /** Missing where somebody has no address: the server asks for one. */
  address_id?: number
  /** Fen for sending and for gift boxes. */
  transport: number
  packing: number
  openid: string
}

/** Produce that somebody has sent for. */
export interface RetrieveRecord {
  retrieve_id: number
  image: string
  product?: string
  /** 1 waits, 2 on its way, 3 there, 4 cancelled. */
  status: 1 | 2 | 3 | 4
  number: number
  /** What was left afterwards. */
  after: number
  unit: string
  address?: { address: string }
  create_time: number
}

export const retrievalStates = { 1: '待审核', 2: '运输中', 3: '已送达', 4: '已取消' }

/** What somebody typed as a quantity: a whole number, no more than there is, or nothing. */
export function cleanQuantity(typed: string, surplus: number) {
  if (/\D|^00/.test(typed)) return ''
  const number = typed.replace(/^0(?=\d)/, '')
  return Number(number) > surplus ? String(surplus) : number
}

/** Fen for some units, of which one may cost a fraction. */
export const feeFor = (quantity: number, perUnit: number) => Math.floor(quantity * perUnit)
/** Yuan for one unit. */
export const unitFee = (fen: number) => Math.trunc(fen * 10) / 1000
