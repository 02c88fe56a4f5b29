import type { GoodsSpecLine, GoodsTemplate } from '@/features/farmGoods/application'
import { jsonList } from '@/utils/jsonList'
import { sum, yuan } from '@/utils/money'
import type { PageRequest } from '@/utils/pager'
import type { ProjectTemplate } from './application'

declare module '@/utils/api' {
  interface Services {
    '/api/goodsModelList': (sent: PageRequest) => { list: GoodsTemplate[] }
    '/api/goodsModelDel': (sent: { model_id: number }) => void
    '/api/projectModelList': (sent: PageRequest) => { list: ProjectTemplate[] }
    '/api/projectModelDel': (sent: { model_id: number }) => void
  }
}

/** What a card says of goods that are sold in several sizes: the prices from the lowest to the highest, and all that is in stock. */
export function sizesOf({ sizeList }: Pick<GoodsTemplate, 'sizeList'>) {
  const lines = jsonList<GoodsSpecLine>(sizeList)
  const prices = lines.map(({ price }) => price).sort((one, other) => one - other)
  const ends = prices.length > 1 ? [prices[0], prices.at(-1)] : prices
  return { prices: ends.map(yuan).join('~'), total: sum(lines.map(({ num }) => Number(num) || 0)) }
}
