import { computed } from 'vue'
import type { PaySignParams } from '@/host'
import { ask, type Lacking } from '@/utils/api'
import { formatTime, padTwo } from '@/utils/format'
import { askList, type PageRequest } from '@/utils/pager'
import { useRecord } from '@/utils/record'

declare module '@/utils/api' {
  interface Services {
    '/api/ally/projectInvestmentList': (sent: InvestmentFilter) => Told<ListedInvestment>[]
    '/api/ally/projectInvestmentDetail': (sent: { project_id: number }) => ToldProject
    '/api/ally/allyApplyInvestAddProject': (sent: {
      openid: string
      apply_id?: string
      project_id: number
      investor_money: number
      shares: string
    }) => { payInfo: PaySignParams; itemId: number }
    /** Gives up what has not been paid. */
    '/api/ally/allyInvestSubProjectPayDel': (sent: { apply_id?: string; item_id?: number }) => void
  }
}

interface InvestmentFilter extends PageRequest {
  farm_id?: string
  /** 2 plants, 3 animals. */
  type: 2 | 3
  search: string
}

/** Shares are percent, sums are fen. */
export interface InvestorPlan {
  my_investor: number
  other_investor: number
  need_investor: number
  my_investor_money: number
  other_investor_money: number
  /** What is still open: the most that somebody can invest. */
  need_investor_money: number
  /** The whole. */
  count: number
}

export interface Farmer {
  head: string
  name: string
  /** "男", or a woman. */
  sex: string
  age?: number
  level: string
  introduce: string
}

export interface PlantingStep {
  name: string
  start_time: number
  end_time: number
}

/** What a farm spent on something, and what it means to spend. */
export interface FarmLedgerItem {
  name: string
  value: number
  budget: number
}

/** What the market tells about a project. */
export interface ListedInvestment {
  project_id: number
  name: string
  images?: string[]
  /** What is raised. */
  seed: string
  seed_image: string
  plant_number: number
  plant_unit: string
  yield_number: number
  yield_unit: string
  /** Fen. */
  profit: number
  planting_plan_json?: PlantingStep[]
  invest_time_start: number
  invest_time_end: number
  /** The names of the regions, joined by "-". */
  delivery: string
  delivery_detail: string
  /** Some farms don't tell who works there. */
  farmer?: Farmer
  investor_plan: InvestorPlan
}

/** A project of a farm, or the whole farm, in which people invest; money is fen. */
export interface InvestmentProject extends ListedInvestment {
  /** HTML. */
  overview: string
  investment_cost: number
  expected_income: number
  expected_profit: number
  /** Percent. */
  investment_return: number
  accountList?: FarmLedgerItem[]
  farm_address_text: string
  farm_address_detail: string

  // Of a project alone.
  operate_start: number
  operate_end: number
  project_info_json?: { image: string; name: string; value: number; num: number; unit_name: string }[]
  product?: string[]
  info_string: string
  info_images?: string[]

  // Of a whole farm alone.
  farm_value: number
  farm_asset_json?: FarmAsset[]
  create_time: number
}

export interface FarmAsset {
  name: string
  /** Fen. */
  price: number
  image: string
}

/** What a farm need not have told. */
const untold = {
  name: '',
  delivery: '',
  delivery_detail: '',
  farm_address_text: '',
  farm_address_detail: '',
  investment_return: 0,
  farm_value: 0,
}
const noPlan: InvestorPlan = {
  my_investor: 0,
  other_investor: 0,
  need_investor: 0,
  my_investor_money: 0,
  other_investor_money: 0,
  need_investor_money: 0,
  count: 0,
}
export type Told<Project extends ListedInvestment> = Lacking<Omit<Project, 'investor_plan'>, keyof typeof untold> & {
  investor_plan?: Partial<InvestorPlan>
}
type ToldProject = Lacking<Told<InvestmentProject>, 'project_id'>
/** A step without its times is none. */
const wholeSteps = (steps: Partial<PlantingStep>[] = []) =>
  steps.filter((step): step is PlantingStep => Boolean(step.start_time && step.end_time))
const fillIn = <
  Project extends { planting_plan_json?: Partial<PlantingStep>[]; investor_plan?: Partial<InvestorPlan> },
>(
  project: Project,
) => ({
  ...untold,
  ...project,
  investor_plan: { ...noPlan, ...project.investor_plan },
  planting_plan_json: wholeSteps(project.planting_plan_json),
})

export async function loadInvestments(wanted: InvestmentFilter): Promise<ListedInvestment[] | undefined> {
  return (await askList('/api/ally/projectInvestmentList', wanted))?.map(fillIn)
}

/** A project, or a whole farm, as a page about it needs it. */
export function useInvestment(id?: string) {
  const project_id = Number(id)
  const record = useRecord(async (): Promise<InvestmentProject | null | undefined> => {
    const found = await ask('/api/ally/projectInvestmentDetail', { project_id })
    return found && { ...fillIn(found), project_id } // the answer doesn't name it
  })
  void record.load()
  const address = computed(() => {
    const { farm_address_text = '', farm_address_detail = '' } = record.found.value ?? {}
    return farm_address_text.replaceAll('-', '') + farm_address_detail
  })
  return { record, address }
}

/** Nobody can invest any more. The last day counts to its end; one without a last day goes on. */
export const isOver = ({ invest_time_end: end }: Pick<ListedInvestment, 'invest_time_end'>) =>
  Boolean(end) && new Date(end * 1000).setHours(24, 0, 0, 0) <= Date.now()

export const dottedDate = (seconds: number) => formatTime(seconds, 'Y.M.D')
export const daysBetween = (start: number, end: number) => Math.floor(Math.abs(end - start) / 86_400)

/** From the start of a plan's first step to the end of its last; nothing without a plan. */
export function growthDays(plan: PlantingStep[] = []) {
  const [first, last] = [plan[0], plan.at(-1)]
  return first && last && daysBetween(first.start_time, last.end_time)
}

/** How far a step of a plan has come, in whole percent. */
export function stepProgress({ start_time, end_time }: PlantingStep, now = Math.floor(Date.now() / 1000)) {
  if (now < start_time) return { state: 'ahead', percent: 0 } as const
  if (now > end_time) return { state: 'done', percent: 100 } as const
  const percent = Math.floor(((now - start_time) / (end_time - start_time)) * 100)
  return { state: 'running', percent: Number.isNaN(percent) ? 100 : percent } as const
}

/** The percent that a sum buys. */
export const shareOf = (money: number, { count }: Pick<InvestorPlan, 'count'>) =>
  (count ? (money / count) * 100 : 0).toFixed(2)

/** How much of a plan's time has passed, from 0 to 1 with two decimals. All are milliseconds. */
export function passedShare(now: number, start: number, end: number) {
  const share = Math.round(((now - start) / (end - start)) * 100) / 100
  return Number.isNaN(share) ? 1 : Math.min(1, Math.max(0, share))
}

/** Until the end of something, as "26:03:09". */
export function timeLeft(milliseconds: number) {
  if (milliseconds <= 0) return '已完成'
  const seconds = Math.floor(milliseconds / 1000)
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map(padTwo).join(':')
}
