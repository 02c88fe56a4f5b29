/*
 * Keeps the projects that farms offer to investors and the money put into them, and answers the
 * list and detail requests. What is open in a project is derived each time from its fixed figures
 * and world.investments, so holds lapse by the clock alone, without a clean-up step. The
 * applications side reads openSum, wholeFarm, hasProjects and paidWith before it takes money,
 * while acceptInvestments and returnInvestments settle what was paid. Sums are in fen, except in
 * the seed table, the assets and the ledger.
 */
import type {
  FarmAsset,
  FarmLedgerItem,
  InvestmentProject,
  PlantingStep,
  Told,
} from '../../src/features/league/investments.ts'
import { changeWallet } from '../account/wallet.ts'
import {
  ageOf,
  day,
  find,
  lacking,
  now,
  onePage,
  picture,
  signedIn,
  startOfDay,
  type Domain,
  type World,
} from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import type { Farm } from '../farm/farms.ts'
import { regionName } from '../places/regions.ts'

declare module '../domain.ts' {
  interface World {
    investmentProjects: Project[]
    investments: Investment[]
  }
}

interface Project {
  /**
   * Seeded ids run from 5501 in table order, and whole farms get 5400 plus their farm_id, such as
   * 5601 for farm 201.
   */
  project_id: number
  farm_id: number
  /** 1 the whole farm, 2 planting, 3 breeding. */
  type: number
  name: string
  seed: string
  sign: string
  area: [amount: number, unit: string]
  yields: [amount: number, unit: string]
  /** Fen: what the project earns, what it needs, and what others have put into it before. */
  profit: number
  /**
   * The full sum sought. The fixed figure in others and the entries in world.investments are both
   * taken off it.
   */
  count: number
  others: number
  plan: PlantingStep[]
  /** The period in which people can invest. */
  invest_time_start: number
  invest_time_end: number
}

/** Money that an applicant puts into a project of the farm to be joined. */
export interface Investment {
  item_id: number
  apply_id: number
  user_id: number
  project_id: number
  /** Fen. */
  money: number
  /** Until when the sum is kept for somebody who has yet to pay; 0 once it is paid. */
  held_until: number
}

/**
 * The keys must match the fifth column of the table, because seedProject looks the steps up by
 * that text.
 */
const planSteps = {
  种植: ['备耕整地', '育苗', '移栽', '田间管理', '收获', '加工包装'],
  养殖: ['圈舍消毒', '引种', '育雏', '放养', '出栏'],
  制茶: ['修剪', '施肥', '采摘', '萎凋', '杀青', '揉捻', '烘干'],
}

// Farm, name, what is raised, sign, plan, area, yield, yuan earned, yuan needed, percent of others, days until it starts and that it lasts.
const table = `
201|稻鸭共养示范田|稻花香大米|🌾|种植|120亩|54000斤|86000|200000|35|-70|160
201|甜糯玉米连片种植|甜糯玉米|🌽|种植|45亩|90000根|32000|60000|100|-40|95
201|荷风村油菜花田|双低油菜|🌼|种植|80亩|24000斤|28500|75000|12.5|20|190
201|红皮蒜标准化种植|红皮大蒜|🧄|种植|30亩|36000斤|41000|68000|48|-100|210
201|富硒红薯基地|蜜薯|🍠|种植|26亩|78000斤|30200|52000|60|-25|140
201|大棚小番茄|樱桃番茄|🍅|种植|12亩|60000斤|55000|120000|20|-55|150
201|露天青菜轮作|上海青|🥬|种植|18亩|43000斤|12600|24000|75|-10|60
201|川西老品种黄豆|黄豆|🫘|种植|35亩|10500斤|15800|30000|0|-5|120
201|高山小土豆|黄心土豆|🥔|种植|40亩|96000斤|26000|58000|40|-130|125
201|桤泉草莓采摘园|红颜草莓|🍓|种植|8亩|16000斤|72000|150000|55|30|200
201|有机胡萝卜|胡萝卜|🥕|种植|15亩|52000斤|19000|36000|10|-30|110
201|荷风村老茶树|川茶|🍵|制茶|22亩|1800斤|64000|110000|30|-60|90
201|来年新品种试种|待定||种植|5亩|0斤|0|5000|0|60|0
201|稻田鸭|麻鸭|🦆|养殖|120亩|3000只|38000|72000|45|-45|110
201|散养土鸡|土鸡|🐔|养殖|25亩|5000只|66000|140000|22|-80|180
201|稻田养鱼|禾花鲤|🐟|养殖|60亩|9000斤|29000|48000|88|-20|130
201|林下养蜂|中蜂|🐝|养殖|50亩|1200斤|34000|45000|5|15|170
203|明前茶新茶园|川茶|🍵|制茶|60亩|4800斤|150000|400000|30|-20|80
204|竹林跑山鸡扩群|跑山鸡|🐔|养殖|90亩|12000只|128000|260000|33|-35|180
204|竹荪套种|竹荪|🍄|种植|20亩|1600斤|48000|80000|15|10|120`

/**
 * A function rather than a constant, so the period is reckoned from the moment of seeding: open
 * since 30 days, with 60 more to go.
 */
const investPeriod = () => ({ invest_time_start: now() - 30 * day, invest_time_end: now() + 60 * day })

/** Both a number and its unit, as in "120亩". */
const amount = (text: string): [number, string] => [parseInt(text), text.replace(/^\d+/, '')]

/**
 * Columns are read by position, and the row index becomes part of the id. A row inserted higher up
 * shifts the ids after it, including 5519, which the seeded investment refers to. Yuan times 100
 * gives fen, and yuan times a percentage gives fen as well: 200000 yuan at 35 percent is 7,000,000
 * fen of 20,000,000.
 */
function seedProject(line: string, i: number): Project {
  const [farm, name, seed, sign, kind, area, yields, profit, count, others, start, days] = line.split('|')
  // A project that lasts 0 days gets no steps, and its empty plan later marks it as not yet
  // planned.
  const names = Number(days) ? planSteps[kind as keyof typeof planSteps] : []
  const begin = now() + Number(start) * day
  // The days are shared out evenly: 160 days over six steps make about 26.7 days each. A step's
  // end and the next one's start come from the same expression, so rounding leaves no gap. Without
  // steps this is NaN, but nothing then uses it.
  const step = (Number(days) * day) / names.length
  return {
    project_id: 5501 + i,
    farm_id: Number(farm),
    type: kind === '养殖' ? 3 : 2,
    name,
    seed,
    sign,
    area: amount(area),
    yields: amount(yields),
    profit: Number(profit) * 100,
    count: Number(count) * 100,
    others: Number(count) * Number(others),
    plan: names.map((name, n) => ({
      name,
      start_time: Math.round(begin + n * step),
      end_time: Math.round(begin + (n + 1) * step),
    })),
    ...investPeriod(),
  }
}

/** Two farms can be invested in as a whole. */
const seedWholeFarm = ({ farm_id, name }: Farm): Project => ({
  project_id: 5400 + farm_id,
  farm_id,
  type: 1,
  name,
  seed: '',
  sign: '🏡',
  area: [0, ''],
  yields: [0, ''],
  profit: 36_000_000,
  count: 200_000_000,
  others: 57_000_000,
  plan: [],
  ...investPeriod(),
})

const assets: [name: string, yuan: number, sign: string][] = [
  ['土地经营权', 1_860_000, '🌾'],
  ['农机设备', 640_000, '🚜'],
  ['仓库与烘干房', 520_000, '🏚️'],
  ['灌溉系统', 280_000, '💧'],
  ['大棚', 360_000, '🏕️'],
  ['牲畜家禽', 150_000, '🐔'],
  ['运输车辆', 210_000, '🚚'],
]
/** In thousand yuan. */
const ledger: FarmLedgerItem[] = [
  { name: '种子种苗', value: 18, budget: 12 },
  { name: '肥料', value: 26, budget: 9 },
  { name: '人工', value: 41, budget: 24 },
  { name: '农机', value: 15, budget: 30 },
  { name: '水电', value: 8, budget: 5 },
]

/** What counts against the open sum: it is paid, or kept for somebody else who is paying. */
const counts =
  (viewer: number) =>
  ({ held_until, user_id }: Investment) =>
    !held_until || (held_until > now() && user_id !== viewer)
/**
 * Gives 0 for an empty list, so a project without investments needs no special case.
 */
const total = (investments: Investment[]) => investments.reduce((sum, { money }) => sum + money, 0)

/** How much somebody can still invest. */
export function openSum(world: World, { project_id, count, others }: Project, viewer: number) {
  // The viewer's own holds are not subtracted, so somebody who starts a payment again can still
  // ask for the full sum. For project 5519 the seed gives 26,000,000 - 8,580,000 - 500,000 =
  // 16,920,000 fen.
  const invested = world.investments.filter((one) => one.project_id === project_id)
  return count - others - total(invested.filter(counts(viewer)))
}
/** Until the last day is over, or for ever where there is none. */
export const isInvestable = ({ invest_time_end: end }: Project) => !end || startOfDay(end) + day > now()
/**
 * Number() lets a farm_id from a request body match whether it comes as text or as a number.
 */
const openProjects = (world: World, farm_id: unknown) =>
  world.investmentProjects.filter((project) => project.farm_id === Number(farm_id) && isInvestable(project))

/**
 * Undefined when the farm offers no such project or its period is over, so callers must expect
 * both.
 */
export const wholeFarm = (world: World, farm_id: number) => openProjects(world, farm_id).find(({ type }) => type === 1)
export const hasProjects = (world: World, farm_id: number) =>
  openProjects(world, farm_id).some(({ type }) => type !== 1)

/** What somebody has invested with an application. */
export const paidWith = (world: World, apply_id: number) =>
  world.investments.filter((one) => one.apply_id === apply_id && !one.held_until)

/** The farm takes the money that came with an application. */
export function acceptInvestments(world: World, apply_id: number) {
  // Nothing here marks the investments as settled: they go on counting against the open sum, and a
  // second call for the same application would pay the farm again.
  for (const { project_id, money } of paidWith(world, apply_id)) {
    const { farm_id, name } = find(world.investmentProjects, 'project_id', project_id)
    payFarm(world, farm_id, 'investments', money, `投资${name}`)
  }
}

/** The money goes back to the investor, and others can invest in its place. */
export function returnInvestments(world: World, apply_id: number) {
  // The wallets are credited before the entries go, since paidWith finds the sums in that same
  // list. Afterwards a second call finds nothing to return.
  for (const { user_id, money } of paidWith(world, apply_id))
    changeWallet(world, find(world.users, 'user_id', user_id), '投资退回', { money })
  // This also clears holds of the application that were never paid; they were not refunded above
  // because paidWith passes over them.
  world.investments = world.investments.filter((one) => one.apply_id !== apply_id)
}

/**
 * Splits the project's full sum into the viewer's paid part, what is still open, and the rest.
 * Holds of the viewer appear as open, not as theirs.
 */
function investorPlan(world: World, project: Project, viewer: number) {
  const mine = total(
    world.investments.filter(
      (one) => one.project_id === project.project_id && one.user_id === viewer && !one.held_until,
    ),
  )
  const need = openSum(world, project, viewer)
  // Taken as the remainder, so the three sums add up to count. It covers the fixed others figure
  // plus what different people have paid or currently hold.
  const other = project.count - need - mine
  // Rounds to one decimal: 500,000 of 26,000,000 fen is 19.23 per mille, which becomes 19 and then
  // 1.9 percent.
  const percent = (money: number) => Math.round((money / project.count) * 1000) / 10
  return {
    // A 0 is left out.
    my_investor: percent(mine) || undefined,
    other_investor: percent(other) || undefined,
    need_investor: percent(need) || undefined,
    my_investor_money: mine || undefined,
    other_investor_money: other || undefined,
    need_investor_money: need || undefined,
    count: project.count,
  }
}

const levels = ['职业', '大师', '专家', '学士', '学徒']

/**
 * Builds the full record that both services hand out. The viewer matters only for investor_plan;
 * the other fields follow from the project, its farm and the farm's owner.
 */
function projectRecord(world: World, project: Project, viewer: number) {
  const { project_id, farm_id, type, name, seed, sign, profit, plan, count, invest_time_start, invest_time_end } =
    project
  const farm = find(world.farms, 'farm_id', farm_id)
  const owner = find(world.users, 'user_id', farm.farm_user_id)
  const region = [farm.province_id, farm.city_id, farm.district_id].map(regionName).join('-')
  const scene = (n: number) => `/images/scene/invest-${project_id}-${n}.svg`
  // Whole farms have an empty plan by design, so their type has to be tested as well.
  const isPlanned = type === 1 || plan.length > 0
  // Only whole farms list assets. Their prices add up to 402,000,000 fen in farm_value, while
  // other projects get an empty list and 0.
  const farm_asset_json: FarmAsset[] =
    type === 1 ? assets.map(([name, yuan, sign]) => ({ name, price: yuan * 100, image: picture(sign) })) : []
  const record: Told<InvestmentProject> = {
    project_id,
    name,
    images: [1, 2, 3].map(scene),
    seed,
    seed_image: sign && picture(sign),
    plant_number: project.area[0],
    plant_unit: project.area[1],
    yield_number: project.yields[0],
    yield_unit: project.yields[1],
    profit,
    planting_plan_json: plan,
    invest_time_start,
    invest_time_end,
    delivery: region,
    delivery_detail: farm.address,
    farmer: {
      head: owner.header,
      name: owner.user_name,
      sex: owner.sex === 1 ? '女' : '男',
      age: ageOf(owner.birthday),
      level: levels[farm_id % levels.length],
      introduce: owner.info,
    },
    investor_plan: investorPlan(world, project, viewer),
    overview: `<p>${farm.name}在${farm.address}，${farm.tips}。</p><p>每一笔投入都记在账上，投资人随时可以来地里看。</p>`,
    investment_cost: count,
    expected_income: count + profit,
    expected_profit: profit,
    investment_return: Math.round((profit / count) * 100),
    accountList: isPlanned ? ledger : [],
    farm_address_text: region,
    farm_address_detail: farm.address,
    operate_start: plan[0]?.start_time ?? 0,
    operate_end: plan.at(-1)?.end_time ?? 0,
    project_info_json: plan.length
      ? [
          { image: picture('🌱'), name: '种苗', value: 120, num: project.area[0], unit_name: '份' },
          { image: picture('🧺'), name: '有机肥', value: 85, num: project.area[0] * 2, unit_name: '袋' },
          { image: picture('👩🏻‍🌾'), name: '人工', value: 160, num: 90, unit_name: '天' },
        ]
      : [],
    product: plan.length ? [picture('📦'), picture('🧺')] : [],
    info_string: plan.length
      ? `${name}由${owner.user_name}带着村里人一起做。投入的钱用来买种苗、肥料和请人工，收成卖出后按份额分红。`
      : '',
    info_images: plan.length ? [scene(4), scene(5)] : [],
    farm_value: farm_asset_json.reduce((sum, { price }) => sum + price, 0),
    farm_asset_json,
    create_time: now() - (farm_id % 7) * 365 * day - 1000 * day,
  }
  // Of the seeded rows, only the one lasting 0 days takes the second branch.
  return isPlanned
    ? record
    : lacking(record, 'farmer', 'images', 'delivery', 'farm_address_text', 'farm_address_detail')
}

/** What farms offer to investors, and what has been invested. */
export const allyInvestments: Domain = {
  // The seeded investment is already paid, so its 500,000 fen lower the open sum of project 5519
  // from the start.
  seed: ({ farms }) => ({
    investmentProjects: [
      ...farms.filter(({ farm_id }) => farm_id === 201 || farm_id === 203).map(seedWholeFarm),
      ...table.trim().split('\n').map(seedProject),
    ],
    investments: [
      { item_id: 79_501, apply_id: 79_004, user_id: 1001, project_id: 5519, money: 500_000, held_until: 0 },
    ],
  }),

  services: {
    '/api/ally/projectInvestmentList': signedIn(({ world, me, body }) => {
      // An empty search matches everything, because each string includes the empty one. The text
      // is looked for in name and seed joined together.
      const search = String(body.search ?? '').trim()
      const found = openProjects(world, body.farm_id).filter(
        ({ type, name, seed }) => type === Number(body.type) && (name + seed).includes(search),
      )
      return onePage(found, body).map((project) => projectRecord(world, project, me.user_id))
    }),
    '/api/ally/projectInvestmentDetail': signedIn(({ world, me, body }) =>
      lacking(
        projectRecord(world, find(world.investmentProjects, 'project_id', body.project_id), me.user_id),
        'project_id',
      ),
    ),
  },
}
