import { jsonList } from '@/utils/jsonList'
import { perUnit, plainYuan, yuan } from '@/utils/money'
import type { PageRequest } from '@/utils/pager'

/** What a farm hands in for the platform's review: 1 land to rent, 2 goods. */
export type Kind = 1 | 2

declare module '@/utils/api' {
  interface Services {
    '/api/goodsAllyList': (sent: PageRequest) => SubmittedGoods[]
    '/api/projectAllyList': (sent: PageRequest) => SubmittedProject[]
    '/api/goodsAllyEdit': (sent: { apply_id: number }) => void
    '/api/projectAllyEdit': (sent: { apply_id: number }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** The application whose details are shown. */
    recorddetails: Submission
  }
}

/** An application as the server tells it. Prices are fen. */
export interface Submission {
  apply_id: number
  /** Of goods it may come as `goods_name`. */
  name?: string
  goods_name?: string
  /** 1 approved, 3 under review, 4 refused, 5 revoked. */
  status: number
  images: string
  cate_name: string
  create_time: number
  price: number
  delivery?: string
  /** 0 when nobody else may sell it. */
  agent: number
  info_string: string
}
interface SubmittedGoods extends Submission {
  /** JSON of its sizes. */
  sizeList: string
  freight: number
}
interface SubmittedProject extends Submission {
  plant_unit?: string
  number: number
  delivery_detail?: string
}

export const kinds = {
  1: {
    name: '云耕',
    type: '云耕项目',
    icon: '/static/recordlist2.png',
    form: '/package2/pages/project/cultivateproject/cultivateproject',
    list: '/api/projectAllyList',
    revoke: '/api/projectAllyEdit',
  },
  2: {
    name: '商品',
    type: '平台商品',
    icon: '/static/recordlist1.png',
    form: '/package2/pages/project/publishproduct/publishproduct',
    list: '/api/goodsAllyList',
    revoke: '/api/goodsAllyEdit',
  },
} as const

/** What lies over an application, by its status. */
export const stamps: Record<number, { src: string; alt: string }> = {
  1: { src: '/static/record2.png', alt: '已通过' },
  3: { src: '/static/record1.png', alt: '审核中' },
  4: { src: '/static/record3.png', alt: '已拒绝' },
  5: { src: '/static/record4.png', alt: '已撤销' },
}

export const titleOf = ({ name, goods_name }: Submission) => name || goods_name || ''

interface Size {
  name: string
  num: number | string
  price: number
}

/** What an application says, line by line. */
export function factsOf(kind: Kind, application: Submission): [name: string, value: string | number][] {
  if (kind === 1) {
    const land = application as SubmittedProject
    const { price, plant_unit, number, cate_name, delivery = '', delivery_detail = '', agent } = land
    return [
      ['耘耕名称', titleOf(application)],
      ['认购价格', `${plainYuan(price)}元${perUnit(plant_unit)}`],
      ['地块数量', number],
      ['耘耕类型', cate_name],
      ['耘耕项目', '耘耕商品'],
      ['所在地', delivery + delivery_detail],
      ['允许跟投', agent === 1 ? '允许' : '不允许'],
    ]
  }
  const { price, sizeList, freight, cate_name, delivery = '', agent } = application as SubmittedGoods
  const sizes = jsonList<Size>(sizeList).map((size) => `名称:${size.name}\n库存:${size.num} 价格:${yuan(size.price)}`)
  return [
    ['商品名称', titleOf(application)],
    ['价格', `${plainYuan(price)}元`],
    ['规格', sizes.join('\n')],
    ['运费', `${yuan(freight)}元`],
    ['商品分类', cate_name],
    ['发货地', delivery],
    ['允许代理', agent === 0 ? '不允许' : '允许'],
  ]
}
