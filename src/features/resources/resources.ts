import type { CloudProject } from '@/features/plots/project'
import type { PlotPayment } from '@/features/plots/signUp'
import { confirm } from '@/host'
import { change, type Lacking } from '@/utils/api'
import { jsonList } from '@/utils/jsonList'
import { sum } from '@/utils/money'
import { askList, type PageRequest } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/resourcesList type=1': (sent: PageRequest & { cate_id: number; key_word: string }) => {
      list?: OfferedGoods[]
    }
    '/api/resourcesList type=2': (sent: PageRequest & { key_word: string }) => {
      list?: Lacking<OfferedProject, keyof typeof untold>[]
    }
    '/api/outResources type=1': (sent: { type_id: number }) => void
    '/api/projectAgentAdd': (sent: { project_id: number }) => void
    '/api/projectAgentDel': (sent: { project_id: number }) => void
    '/api/projectSubscribeDel': (sent: { project_id: number }) => void
    '/api/goodsResourcesIn': (sent: { resources_id: number; type_id: number }) => void
    '/api/goodsResourcesOut': (sent: { goods_id: number }) => void
    '/api/projectInvest': (sent: Investment) => PlotPayment
  }
}
declare module '@/host/events' {
  interface Events {
    /** A farm has begun or ended to sell a project for its owner. */
    agentChange: 1
  }
}

/** Plots that a farm rents to let them in shares. */
interface Investment {
  resources_id: string
  /** The ids of the plots, joined by commas. */
  item_list: string
  openid: string
  pay_type: 2
  /** Fen, the same sum in both. */
  wallet: number
  cash: number
}

/** An entry of the pool in which farms offer each other what they have. */
interface Offer {
  resources_id: number
  /** The user's own farm offers it. */
  is_self: boolean
  /** The user's farm sells it for its owner. */
  is_agent: boolean
}
export interface OfferedProject extends Offer, CloudProject {
  /** 0 when nobody else may sell it. */
  agent: number
  /** 0 when nobody else may invest in it. */
  invest: number
  /** The user has invested in it. */
  is_subscribe: boolean
}
export interface OfferedGoods extends Offer {
  goods_id: number
  type_id: number
  header: string
  name: string
  /** HTML. */
  info?: string
  /** JSON of their sizes. */
  agent_sizeList?: string
}

/** What a farm need not have told of a project. */
const untold = { delivery: '', delivery_detail: '' }

export async function loadProjects(wanted: PageRequest & { key_word: string }) {
  const found = await askList('/api/resourcesList type=2', wanted)
  return found?.map((project): OfferedProject => ({ ...untold, ...project }))
}

interface Size {
  price: number
  sale: number | string
  stock: number | string
}

/** The lowest price of some goods, how many were sold and how many there are; no price where there are no sizes. */
export function stockOf({ agent_sizeList }: OfferedGoods) {
  const sizes = jsonList<Size>(agent_sizeList)
  return {
    price: sizes.length ? Math.min(...sizes.map(({ price }) => price)) : undefined,
    sale: sum(sizes.map(({ sale }) => Number(sale))),
    surplus: sum(sizes.map(({ stock }) => Number(stock))),
  }
}

type Reload = Parameters<typeof change>[2]
/** What can be done with an entry. Without `change` its details tell more. */
export interface Action {
  label: string
  question?: string
  change?: (reload: Reload) => Promise<boolean>
}

export const agencyAction = (project_id: number, isAgent: boolean): Required<Action> => {
  const label = isAgent ? '取消代理' : '申请代理'
  const address = isAgent ? '/api/projectAgentDel' : '/api/projectAgentAdd'
  return { label, question: `是否${label}该项目?`, change: (reload) => change(address, { project_id }, reload) }
}

export function projectActions(project: OfferedProject, hasInvesting: boolean): Action[] {
  const { project_id, is_self, agent, is_agent, invest, is_subscribe } = project
  if (is_self) {
    const takeOff = (reload: Reload) => change('/api/outResources type=2', { type_id: project_id }, reload)
    return [{ label: '下架资源', question: '是否下架该项目?', change: takeOff }]
  }
  const ending: Action = {
    label: '取消跟投',
    question: '是否取消跟投该项目?',
    change: (reload) => change('/api/projectSubscribeDel', { project_id }, reload),
  }
  return [
    ...(agent ? [agencyAction(project_id, is_agent)] : []),
    ...(hasInvesting && invest ? [is_subscribe ? ending : { label: '跟投地块' }] : []),
  ]
}

export function goodsAction({ is_self, is_agent, goods_id, type_id, resources_id }: OfferedGoods): Action {
  if (is_self) {
    const takeOff = (reload: Reload) => change('/api/outResources type=1', { type_id: goods_id }, reload)
    return { label: '下架商品', question: '是否下架该商品?', change: takeOff }
  }
  if (is_agent) {
    const giveUp = (reload: Reload) => change('/api/goodsResourcesOut', { goods_id }, reload)
    return { label: '取消代理', question: '是否取消代理?', change: giveUp }
  }
  const add = (reload: Reload) => change('/api/goodsResourcesIn', { resources_id, type_id }, reload)
  return { label: '加入商店', question: '是否加入商店?', change: add }
}

/** Asks first, then does it; the list tells what has come of it. */
export async function runAction({ question, change }: Action, { reload }: { reload(): unknown }) {
  if (change && (await confirm('提示', question!)) && (await change(reload))) reload()
}
