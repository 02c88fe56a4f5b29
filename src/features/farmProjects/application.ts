import { picturesOf } from '@/records/posts'
import type { Draft } from '@/utils/drafts'
import { toFen, yuan } from '@/utils/money'
import { dateToSeconds, secondsToDate } from '@/utils/months'
import { addressesOf, storedImage, type MediaResource } from '@/utils/upload'
import { noFarmer, type ProjectFarmer } from './farmer'

declare module '@/utils/api' {
  interface Services {
    '/api/projectApply': (sent: ProjectApplication) => void
    '/api/projectModelDetail': (sent: { model_id: string }) => { model?: ProjectTemplate }
    '/api/projectModelEdit': (sent: ProjectApplication & { model_id: number }) => void
  }
}
declare module '@/host/events' {
  interface Events {
    /** The farm has one more project. */
    projectPublished: undefined
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** With the template that it was begun from. */
    projectDraft: Draft<ProjectForm & { model_id?: string }>
    /** The project templates have to be loaded again. */
    projectUpdate: 1
  }
}

/**
 * What a farm publishes a project with. Money is in fen, times in seconds, pictures and region ids are joined by commas,
 * names of regions by "-".
 */
export interface ProjectApplication {
  images: string
  /** 1 plants, 2 animals. */
  cate_id: 1 | 2
  /** A `ProjectFarmer` as JSON. */
  farmer: string
  name: string
  seed: string
  seed_image: string
  /** Months, as their first day at 00:00 UTC. */
  cycle_start: number
  cycle_end: number
  plant_number: string
  plant_unit: string
  yield_number: string
  yield_unit: string
  profit: number
  operate_start: number
  operate_end: number
  delivery: string
  delivery_id: string
  delivery_detail: string
  price: number
  /** How many plots. */
  number: string
  /** Pictures of the packaging. */
  product: string
  info_string: string
  info_images: string
  /** What an agent gets, in percent; 0 without agents. */
  agent: number
  /** 1 when other farms may invest. */
  invest: 0 | 1
  /** Kept as a template too. */
  model: 0 | 1
  /** Of a template: goes back as it came. */
  producer_detail?: string
}

/** What its farm left open may be missing. */
export interface ProjectTemplate extends Partial<ProjectApplication> {
  model_id: number
  name: string
}

/** The form as it is typed. */
export interface ProjectForm {
  coverList: MediaResource[]
  cate_id: 1 | 2
  farmer: ProjectFarmer
  name: string
  seed: string
  seed_image: string
  plant_number: string
  plant_unit: string
  yield_number: string
  yield_unit: string
  profit: string
  /** Seconds; 0 while there is none. */
  period: [start: number, end: number]
  /** The ids from the province down, joined by "-", and the names. */
  classes: string
  address: string[]
  delivery_detail: string
  /** Such as "2024-05". */
  cycle_start: string
  cycle_end: string
  price: string
  number: string
  productList: MediaResource[]
  info_string: string
  infoImgList: MediaResource[]
  agent: 0 | 1
  commission: string
  invest: 0 | 1
  model: 0 | 1
  producer_detail?: string
}

export const emptyForm = (): ProjectForm => ({
  coverList: [],
  cate_id: 1,
  farmer: noFarmer,
  name: '',
  seed: '',
  seed_image: '',
  plant_number: '',
  plant_unit: '',
  yield_number: '',
  yield_unit: '',
  profit: '',
  period: [0, 0],
  classes: '',
  address: [],
  delivery_detail: '',
  cycle_start: '',
  cycle_end: '',
  price: '',
  number: '',
  productList: [],
  info_string: '',
  infoImgList: [],
  agent: 0,
  commission: '1',
  invest: 0,
  model: 0,
})

function readFarmer(text: string): ProjectFarmer {
  try {
    return { ...noFarmer, ...JSON.parse(text) }
  } catch {
    return noFarmer
  }
}

export function fromTemplate(template: ProjectTemplate): ProjectForm {
  const whole = { ...toApplication(emptyForm()), ...template }
  const { name, cate_id, seed, seed_image, plant_number, plant_unit, yield_number, yield_unit } = whole
  const { delivery_detail, number, info_string, invest, model, producer_detail } = whole
  return {
    ...{ name, cate_id, seed, seed_image, plant_number, plant_unit, yield_number, yield_unit },
    ...{ delivery_detail, number, info_string, invest, model, producer_detail },
    coverList: picturesOf(whole.images).slice(0, 5).map(storedImage),
    farmer: readFarmer(whole.farmer),
    profit: yuan(whole.profit),
    price: yuan(whole.price),
    period: [whole.operate_start, whole.operate_end],
    cycle_start: secondsToDate(whole.cycle_start, 'month'),
    cycle_end: secondsToDate(whole.cycle_end, 'month'),
    classes: whole.delivery_id.replaceAll(',', '-'),
    address: whole.delivery ? whole.delivery.split('-') : [],
    productList: picturesOf(whole.product).map(storedImage),
    infoImgList: picturesOf(whole.info_images).map(storedImage),
    agent: whole.agent ? 1 : 0,
    commission: String(whole.agent || 1),
  }
}

export function toApplication(form: ProjectForm): ProjectApplication {
  const { cate_id, name, seed, seed_image, plant_number, plant_unit, yield_number, yield_unit, period } = form
  const { delivery_detail, number, info_string, invest, model, producer_detail } = form
  return {
    images: addressesOf(form.coverList),
    cate_id,
    farmer: JSON.stringify(form.farmer),
    ...{ name, seed, seed_image },
    cycle_start: dateToSeconds(form.cycle_start) ?? 0,
    cycle_end: dateToSeconds(form.cycle_end) ?? 0,
    ...{ plant_number, plant_unit, yield_number, yield_unit },
    profit: toFen(form.profit) ?? 0,
    operate_start: period[0],
    operate_end: period[1],
    delivery: form.address.join('-'),
    delivery_id: form.classes.replaceAll('-', ','),
    delivery_detail,
    price: toFen(form.price) ?? 0,
    number,
    product: addressesOf(form.productList),
    info_string,
    info_images: addressesOf(form.infoImgList),
    agent: form.agent ? Number(form.commission) : 0,
    ...{ invest, model, producer_detail },
  }
}
