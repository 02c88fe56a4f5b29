import { day, find, newId, now, refuse, signedIn, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    allyApplications: AllyApplication[]
  }
}

interface AllyApplication {
  apply_id: number
  user_id: number
  join_farm_id: number
  type: number
  /** 0 begun, 1 approved, 2 refused, 3 under review. */
  status: 0 | 1 | 2 | 3
  start_time: number
  end_time: number
  /** What the applicant told about themselves; no reply holds it. */
  papers?: object
}

const joinTypes = ['业务加盟', '项目合作', '技术支持', '投资加盟']
/** One farm takes business partners only, one refuses everybody. */
const onlyBusiness = 202
const refusing = 203
const isOpen = (farm_id: number, type: number) => farm_id !== onlyBusiness || type === 1

const own = (world: World, user_id: number, apply_id: unknown) =>
  find(
    world.allyApplications.filter((one) => one.user_id === user_id),
    'apply_id',
    apply_id,
  )

export const allyApplications: Domain = {
  seed: () => ({
    allyApplications: [[201, 3] as const, [202, 1] as const, [refusing, 2] as const].map(
      ([join_farm_id, status], i) => ({
        apply_id: 79_001 + i,
        user_id: 1001,
        join_farm_id,
        type: 1,
        status,
        start_time: now() - 20 * day,
        end_time: now() + 345 * day,
      }),
    ),
  }),

  services: {
    '/api/ally/applyList': signedIn(({ world, me, body }) => {
      const { farm_id } = find(world.farms, 'farm_id', body.join_farm_id)
      return joinTypes.map((name, i) => {
        const type = i + 1
        const application = world.allyApplications.find(
          (one) => one.user_id === me.user_id && one.join_farm_id === farm_id && one.type === type,
        )
        const apply = application && { status: application.status, apply_id: application.apply_id }
        return { type, name, legal_apply: isOpen(farm_id, type), apply: apply ?? {} }
      })
    }),

    '/api/ally/applyDetail': signedIn(({ world, me, body }) => {
      const { start_time, end_time } = own(world, me.user_id, body.apply_id)
      return { contract: { start_time, end_time } }
    }),

    '/api/ally/allyApplyBusiness': signedIn(({ world, me, body }) => {
      const { farm_id: join_farm_id, farm_user_id } = find(world.farms, 'farm_id', body.join_farm_id)
      const { name, mobile, id_card, address, address_detail, start_time, end_time } = body
      if (farm_user_id === me.user_id) throw refuse(400, '不能加盟自己的农场')
      if (![name, mobile, id_card, address, address_detail].every(Boolean) || !(start_time <= end_time))
        throw refuse(400, '请填写完整')
      const known = world.allyApplications.find(
        (one) => one.user_id === me.user_id && one.join_farm_id === join_farm_id && one.type === 1,
      )
      if (known?.status) throw refuse(400, '您已经申请过加盟这个农场')
      const application: AllyApplication = {
        apply_id: known?.apply_id ?? newId(world),
        user_id: me.user_id,
        join_farm_id,
        type: 1,
        status: 3,
        start_time,
        end_time,
        papers: { name, mobile, id_card, address, address_detail },
      }
      world.allyApplications = [...world.allyApplications.filter((one) => one !== known), application]
      setTimeout(() => (application.status = join_farm_id === refusing ? 2 : 1), 60_000)
    }),

    '/api/ally/allyApplyRetry': signedIn(({ world, me, body }) => {
      const application = own(world, me.user_id, body.apply_id)
      if (application.status !== 2) throw refuse(400, '当前状态不能重新申请')
      application.status = 0
    }),
  },
}
