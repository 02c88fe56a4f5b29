import { getStore, type PaySignParams } from '@/host'
import { sum } from '@/utils/money'
import type { Cell } from './grid'

declare module '@/utils/api' {
  interface Services {
    /** For whole plots; `price` is that of the first one. */
    '/api/signAdd': (sent: SignUpTerms & { items: number[]; price: number }) => PlotPayment
    /** For shares of split plots: their ids, joined by commas. */
    '/api/signChildAdd': (sent: SignUpTerms & { slicing_id: string }) => PlotPayment
  }
}

interface SignUpTerms {
  project_id: number
  farm_id: string | number
  openid: string
  /** Fen for all that is rented. */
  money: number
}

export interface PlotPayment {
  appId: string
  payment: PaySignParams
}

/** What asks for some plots, or for some shares of split ones. */
export function signUpRequest(cells: Cell[], farm_id: string | number) {
  const [first] = cells
  const terms = {
    project_id: first!.project_id,
    farm_id,
    openid: getStore('openid') || '',
    money: sum(cells.map(({ price }) => price)),
  }
  if (first!.slicing_id) {
    const slicing_id = cells.map((cell) => cell.slicing_id).join(',')
    return { address: '/api/signChildAdd', body: { ...terms, slicing_id } } as const
  }
  const items = cells.map(({ item_id }) => item_id)
  return { address: '/api/signAdd', body: { ...terms, items, price: first!.price } } as const
}
