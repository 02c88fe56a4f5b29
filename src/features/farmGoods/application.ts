import { picturesOf } from '@/records/posts'
import type { Draft } from '@/utils/drafts'
import { jsonList } from '@/utils/jsonList'
import { toFen, yuan } from '@/utils/money'
import { dateToSeconds, secondsToDate } from '@/utils/months'
import { addressesOf, storedImage, type MediaResource } from '@/utils/upload'

declare module '@/utils/api' {
  interface Services {
    '/api/goodsApply': (sent: GoodsApplication) => void
    '/api/goodsModelDetail': (sent: { model_id: string }) => { model?: GoodsTemplate }
    '/api/goodsModelEdit': (sent: GoodsApplication & { model_id: number }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** With the template that it was begun from. */
    shopDraft: Draft<GoodsForm & { model_id?: string }>
    /** The goods templates have to be loaded again. */
    shopUpdate: 1
  }
}

/**
 * What a farm puts on sale. Money is in fen, times in seconds, pictures and region ids are joined by commas, names of
 * regions by "-".
 */
export interface GoodsApplication {
  images: string
  name: string
  cate_id: number
  tag: string
  /** `GoodsSpecLine`s as JSON. */
  sizeList: string
  delivery: string
  delivery_id: string
  producer: string
  producer_id: string
  producer_detail: string
  invoice: 0 | 1
  quality: 0 | 1
  returned: 0 | 1
  info_string: string
  info_images: string
  attestations: string
  /** The day of production. */
  dfm: number | null
  /** Days that it keeps. */
  qgp: number | string
  price: number
  stock: number | string
  freight: number
  /** What an agent gets, in percent. */
  agent: number
  /** The price of one piece for whoever buys at least `threshold` of them. */
  wholesale: number
  threshold: number
  /** Kept as a template too. */
  model: 0 | 1
  contrast: string
  cycle_start: number | null
  cycle_end: number | null
}

/** What its farm left open may be missing. */
export interface GoodsTemplate extends Partial<GoodsApplication> {
  model_id: number
  name: string
}

/** A size or packing; in the form its price is the yuan as typed. */
export interface GoodsSpecLine<Price = number> {
  name: string
  price: Price
  num: number | string
  header: string
}

/** A line while somebody changes it, and its place. */
export type EditedLine = GoodsSpecLine<string> & { num: string; place: number }

/** The form as it is typed. */
export interface GoodsForm {
  coverList: MediaResource[]
  name: string
  cate_id: number | ''
  tags: string[]
  specificationList: GoodsSpecLine<string>[]
  isCompared: boolean
  contrast: string
  /** Where it is sent from, and where it grows: the ids from the province down, joined by "-", and the names. */
  classes: string
  address: string[]
  classes1: string
  address1: string[]
  producer_detail: string
  invoice: 0 | 1
  quality: 0 | 1
  returned: 0 | 1
  info_string: string
  infoImgList: MediaResource[]
  /** Up to two certificates, joined by commas. */
  attestations: string
  /** Such as "2024-05-31". */
  dfm: string
  qgp: string
  freight: string
  agent: 0 | 1
  commission: string
  wholesale: 0 | 1
  tradePrice: string
  tradeNum: string
  model: 0 | 1
  /** Such as "2024-05". */
  cycle_start: string
  cycle_end: string
}

export const emptyForm = (): GoodsForm => ({
  coverList: [],
  name: '',
  cate_id: '',
  tags: [],
  specificationList: [],
  isCompared: false,
  contrast: '',
  classes: '',
  address: [],
  classes1: '',
  address1: [],
  producer_detail: '',
  invoice: 0,
  quality: 0,
  returned: 0,
  info_string: '',
  infoImgList: [],
  attestations: '',
  dfm: '',
  qgp: '',
  freight: '',
  agent: 0,
  commission: '1',
  wholesale: 0,
  tradePrice: '1',
  tradeNum: '1',
  model: 0,
  cycle_start: '',
  cycle_end: '',
})

const parts = (text: string, sign: string) => (text ? text.split(sign) : [])

export function fromTemplate(template: GoodsTemplate): GoodsForm {
  const whole = { ...toApplication(emptyForm()), ...template }
  const { name, cate_id, producer_detail, invoice, quality, returned, info_string, attestations, contrast, model } =
    whole
  return {
    ...{ name, cate_id, producer_detail, invoice, quality, returned, info_string, attestations, contrast, model },
    coverList: picturesOf(whole.images).slice(0, 5).map(storedImage),
    tags: parts(whole.tag, ','),
    specificationList: jsonList<GoodsSpecLine>(whole.sizeList).map((line) => ({ ...line, price: yuan(line.price) })),
    isCompared: Boolean(contrast),
    classes: whole.delivery_id.replaceAll(',', '-'),
    address: parts(whole.delivery, '-'),
    classes1: whole.producer_id.replaceAll(',', '-'),
    address1: parts(whole.producer, '-'),
    infoImgList: picturesOf(whole.info_images).map(storedImage),
    dfm: secondsToDate(whole.dfm, 'day'),
    qgp: String(whole.qgp),
    cycle_start: secondsToDate(whole.cycle_start, 'month'),
    cycle_end: secondsToDate(whole.cycle_end, 'month'),
    freight: yuan(whole.freight),
    agent: whole.agent ? 1 : 0,
    commission: String(whole.agent || 1),
    wholesale: whole.wholesale ? 1 : 0,
    tradePrice: whole.wholesale ? yuan(whole.wholesale) : '1',
    tradeNum: String(whole.threshold || 1),
  }
}

/** A line that was added and never filled in is not on sale. */
export const namedLines = ({ specificationList }: GoodsForm) => specificationList.filter(({ name }) => name)

export function toApplication(form: GoodsForm): GoodsApplication {
  const { name, cate_id, tags, contrast, isCompared, classes, address, classes1, address1, qgp, model } = form
  const { producer_detail, invoice, quality, returned, info_string, attestations } = form
  const lines = namedLines(form).map((line) => ({ ...line, price: toFen(line.price) ?? 0, num: Number(line.num) }))
  return {
    images: addressesOf(form.coverList),
    name: name.trim(),
    cate_id: Number(cate_id),
    tag: tags.join(','),
    sizeList: JSON.stringify(lines),
    delivery: address.join('-'),
    delivery_id: classes.replaceAll('-', ','),
    producer: address1.join('-'),
    producer_id: classes1.replaceAll('-', ','),
    ...{ producer_detail, invoice, quality, returned, info_string, attestations },
    info_images: addressesOf(form.infoImgList),
    dfm: dateToSeconds(form.dfm),
    qgp: qgp || 0,
    price: lines[0]?.price ?? 0,
    stock: lines[0]?.num ?? 0,
    freight: toFen(form.freight) ?? 0,
    agent: form.agent ? Number(form.commission) : 0,
    wholesale: (form.wholesale && toFen(form.tradePrice)) || 0,
    threshold: form.wholesale ? Number(form.tradeNum) : 0,
    model,
    contrast: isCompared ? contrast : '',
    cycle_start: dateToSeconds(form.cycle_start),
    cycle_end: dateToSeconds(form.cycle_end),
  }
}
