import { computed, ref } from 'vue'
import { refill, removeStore, replace, toast, toastThen, whileSent, withLoading } from '@/host'
import { managedFarm } from '@/records/managedFarm'
import { ask, type AskOptions } from '@/utils/api'
import { useDraft, whenChanged, type Draft } from '@/utils/drafts'
import { passes } from '@/utils/forms'
import { plainAmount } from '@/utils/money'
import { oneAtATime } from '@/utils/oneAtATime'
import { findIn, sendOnce, unlessFound } from '@/utils/sendOnce'
import { isSignedIn, promptLogin } from '@/utils/session'
import { addressesOf, pictureChecks, type MediaResource } from '@/utils/upload'
import { kinds, type Kind, type Submission } from './submissions'

declare module '@/utils/api' {
  interface Services {
    '/api/goodsAlly': (sent: GoodsSubmission) => void
    '/api/projectAlly': (sent: ProjectSubmission) => void
    '/api/projectCate': () => { cate_id: number; name: string }[]
  }
}
declare module '@/host/storage' {
  interface Stored {
    goodsAlly: Draft<GoodsFields>
    projectAlly: Draft<ProjectFields>
    /** The project that the goods of the open form belong to. */
    project_id: ChosenProject
  }
}

/** What both kinds of application tell the server. */
interface CommonSubmission {
  /** Missing where the user manages none: the server says so. */
  farm_id?: number
  /** Addresses joined by commas, the cover first. */
  images: string
  cate_id: number
  info: string
  /** 1 when others may sell it as agents. */
  agent: 0 | 1
}
/** Money is in fen; the unit and the stock go as they were typed. */
interface GoodsSubmission extends CommonSubmission {
  goods_name: string
  price: number
  unit: string
  sale: string
  transport: number
  /** 0 for goods that belong to no project. */
  project_id: number
  province_id: string
  /** Missing below the last region that was chosen. */
  city_id?: string
  district_id?: string
}
/** The price is in fen, the last day in seconds; the other figures go as they were typed. */
interface ProjectSubmission extends CommonSubmission {
  name: string
  price: number
  /** How many plots. */
  count: string
  /** How many of them others may invest in. */
  contract: string
  address: string
  end_date: number
  /** What an agent gets, in percent: 0 while nobody has typed it, empty without agents. */
  commission: string | 0
}

export interface ChosenProject {
  project_id: number
  name: string
  header: string
  create_time: number
}

/** What both forms ask for. Amounts are yuan, as typed. */
interface CommonFields {
  arrimg: MediaResource[]
  price: string
  /** Place in the list of categories. */
  index?: number
  /** Others may sell it as agents. */
  checked: boolean
  content: string
}
export interface GoodsFields extends CommonFields {
  goods_name: string
  unit: string
  sale: string
  transport: string
  isRelevancy: boolean
  /** The region's ids, joined by "-". */
  classes: string
}
export interface ProjectFields extends CommonFields {
  name: string
  countip: string
  /** The last day, such as "2025-10-31". */
  datetimerange: string
  inputadd: string
  contract: string
  cominput: string | 0
}

/** An amount in yuan as far as it may be typed: 05 becomes 5, and 1.234 becomes 1.23. */
export const cutAmount = (typed: string) => /^[\d,]*\.?\d{0,2}/.exec(plainAmount(typed).replace(/^0+(?=\d)/, ''))![0]

const services = {
  1: { draft: 'projectAlly', categories: '/api/projectCate', label: '云耕类型' },
  2: { draft: 'goodsAlly', categories: '/api/goodsCate', label: '商品分类' },
} as const
const records = '/package2/pages/project/record/record'

/** Goes on with the form's draft without a word. `add` sends the application: its own fields, with the common ones. */
export function useSubmissionForm<Fields extends CommonFields>(
  kind: Kind,
  form: Fields,
  add: (common: CommonSubmission, options: AskOptions) => Promise<boolean>,
) {
  if (!isSignedIn()) promptLogin()
  else managedFarm().then((farm) => farm || toast('您还没有农场，入驻后才能发布'))
  const service = services[kind]

  const draft = useDraft(
    service.draft,
    whenChanged(() => form),
  )
  refill<object>(form, draft.take())

  const categories = ref<{ cate_id: number; name: string }[]>([])
  const loadCategories = async () =>
    void (categories.value = (await ask(service.categories, {}, { tell: 'always' })) ?? [])
  loadCategories()
  const category = computed(() => categories.value[form.index ?? -1])

  async function send() {
    const images = addressesOf(form.arrimg)
    const common: CommonSubmission = {
      farm_id: await managedFarm(),
      images,
      cate_id: category.value!.cate_id,
      info: form.content.trim(),
      agent: form.checked ? 1 : 0,
    }
    const deed = {
      name: `${kinds[kind].name}申请`,
      records: '申请记录',
      address: records,
      query: { id: kind },
    } as const
    const find = async () => {
      const latest = await ask(kinds[kind].list, { current_page: 0, page_size: 10 })
      return findIn<Partial<Submission>>(latest, { images, info_string: common.info, status: 3 })
    }
    return sendOnce(deed, () => add(common, { failure: '发布失败' }).catch(unlessFound(find)))
  }

  /** Hands it in for the farm that the user manages, then shows where the application stands. */
  const handIn = oneAtATime(async () => {
    if (!categories.value.length) await withLoading(whileSent(loadCategories()))
    const mayGo = passes([
      [!category.value, '请重新选择分类', { label: service.label }],
      [!form.arrimg.length, '图片未添加', { icon: 'error', duration: 2000, label: '商品图片' }],
      ...pictureChecks(form.arrimg),
    ])
    if (!mayGo || !(await withLoading(whileSent(send())))) return
    draft.discard()
    removeStore('project_id')
    await toastThen('发布成功', () => replace(records, { id: kind }), { icon: 'success', duration: 2000 })
  })

  return { draft, categories, loadCategories, handIn }
}
