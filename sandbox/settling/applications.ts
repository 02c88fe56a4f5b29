import { addFarm } from '../farm/farms.ts'
import { day, newId, now, picture, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { locate } from '../places/places.ts'

declare module '../domain.ts' {
  interface World {
    settleIns: SettleIn[]
  }
}

interface SettleIn {
  id: number
  user_id: number
  /** 0 a farm, 1 a village. */
  type: 0 | 1
  /** Of the farm or the village. */
  title: string
  /** 1 approved, 3 under review, 4 refused. */
  status: 1 | 3 | 4
  reject_remark: string
  create_time: number
  /** When the platform approves it by itself. */
  answer_at?: number
  /** What was sent; only the platform reads it. */
  papers?: Record<string, any>
}

const latestOf = (world: World, user_id: number) => world.settleIns.filter((one) => one.user_id === user_id).at(-1)

/** How far somebody has come with settling in, as their own record tells it. */
export function settlingState(world: World, user_id: number) {
  const latest = latestOf(world, user_id)
  const cooperate = latest && { type: latest.type, reject_remark: latest.reject_remark }
  return { cooperate_status: latest?.status ?? 0, cooperate }
}

const isTaken = ({ farms, settleIns }: World, name: string) =>
  farms.some((farm) => farm.name === name) ||
  settleIns.some(({ type, title, status }) => type === 0 && status === 3 && title === name)

/** The platform approves an application, or refuses it for a reason. */
function review(world: World, application: SettleIn, reason = '') {
  if (application.status !== 3) return
  Object.assign(application, { status: reason ? 4 : 1, reject_remark: reason })
  const { type, user_id, title, papers } = application
  if (reason || type !== 0 || !papers) return
  const [province_id = 0, city_id = 0, district_id = 0] = String(papers.address_ids).split(',').map(Number)
  const [lng, lat] = papers.coordinate
  addFarm(world, {
    farm_user_id: user_id,
    name: title,
    header: papers.header,
    province_id,
    city_id,
    district_id,
    address: papers.address_detail,
    coordinate: { lat, lng },
  })
}

const texts = ['name', 'mobile', 'idcard', 'address', 'address_detail']
const ofKind = [
  ['farm_name', 'header'],
  ['village_name', 'union', 'village'],
]

/** An application without a type is a farm, which is called after its farmer and lies where the address does. */
function completed(world: World, me: User, papers: Record<string, any>) {
  if (papers.type !== undefined) return papers
  const { lat, lng } = locate(String(papers.address)) ?? world.farms[0].coordinate
  return { ...papers, farm_name: `${papers.name}的农场`, header: me.header || picture('🌱'), coordinate: [lng, lat] }
}

export const settleIns: Domain = {
  seed: () => ({
    settleIns: [
      [1002, '崇禾生态农场', 1, ''] as const,
      [1001, '晓雨的阳台菜园', 4, '阳台不算农场，请提供土地承包合同上的地址'] as const,
    ].map(([user_id, title, status, reject_remark], i) => ({
      id: 78_001 + i,
      user_id,
      type: 0,
      title,
      status,
      reject_remark,
      create_time: now() - 40 * day,
    })),
  }),

  due: (world) =>
    world.settleIns
      .filter(({ status }) => status === 3)
      .map((application) => ({ at: application.answer_at ?? Infinity, happen: () => review(world, application) })),

  services: {
    '/api/cooperateCheck': signedIn(({ world, body }) => {
      if (isTaken(world, String(body.name).trim())) throw refuse(409, '名称已占用')
    }),

    '/api/cooperateAdd': signedIn(({ world, me, body: sent }) => {
      const body = completed(world, me, sent)
      const status = latestOf(world, me.user_id)?.status
      if (status === 3) throw refuse(400, '您的申请正在审核中，请耐心等待')
      if (status === 1) throw refuse(400, '您已经入驻')
      const type = body.type === 1 ? 1 : 0
      if ([...texts, ...ofKind[type]].some((field) => !String(body[field] ?? '').trim()) || !body.coordinate?.length)
        throw refuse(400, '请填写完整')
      const title = String(type ? body.village_name : body.farm_name).trim()
      if (!type && isTaken(world, title)) throw refuse(400, '名称已占用')
      const application: SettleIn = {
        id: newId(world),
        user_id: me.user_id,
        type,
        title,
        status: 3,
        reject_remark: '',
        create_time: now(),
        answer_at: now() + 60,
        papers: body,
      }
      world.settleIns.push(application)
    }),

    /** By hand, the platform's answer: `{ user_id }`, or `{ user_id, refuse: '…' }` with the reason. */
    '/sandbox/settleInAnswer': ({ world, body }) => {
      const application = latestOf(world, Number(body.user_id))
      if (application?.status !== 3) throw refuse(400, '没有待审核的申请')
      review(world, application, body.refuse)
    },
  },
}
