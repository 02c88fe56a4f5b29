/*
 * Lets users apply to join a farm and has the farm answer by itself. beginApplication checks the
 * applicant and finds or makes an application with status 0, handIn puts it under review with a
 * time for the answer, and due offers that answer as an event. The answer then settles the
 * investments paid with the application. A refused application can be set back to 0 and handed in
 * again under the same id.
 */
import { day, find, newId, now, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { acceptInvestments, hasProjects, paidWith, returnInvestments, wholeFarm } from './investments.ts'

declare module '../domain.ts' {
  interface World {
    allyApplications: AllyApplication[]
  }
}

/**
 * There is one for each user, farm and type. Its status goes from 0 to 3, then to 1 or 2, and from
 * 2 back to 0 on a retry.
 */
export interface AllyApplication {
  apply_id: number
  user_id: number
  join_farm_id: number
  /** 1 as a business partner, 4 with money. */
  type: number
  /** 0 begun, 1 approved, 2 refused, 3 under review. */
  status: 0 | 1 | 2 | 3
  start_time?: number
  end_time?: number
  /** 1 money for the whole farm, 2 for some of its projects. */
  item_type?: 1 | 2
  /** When the farm answers by itself. */
  answer_at?: number
  /** What the applicant told about themselves; no reply holds it. */
  papers?: object
}

/**
 * The place in this list plus one is the type, so 投资加盟 is 4 and the order must stay.
 */
const joinTypes = ['业务加盟', '项目合作', '技术支持', '投资加盟']
/** One farm takes business partners only, one refuses everybody. */
const onlyBusiness = 202
/**
 * This farm accepts applications like the others; the refusal comes with its answer.
 */
const refusing = 203
/**
 * Money needs an offer for the whole farm or some project, whichever farm it is. Type 1 is open
 * everywhere, types 2 and 3 everywhere but at farm 202.
 */
const isOpen = (world: World, farm_id: number, type: number) =>
  type === 4 ? !!wholeFarm(world, farm_id) || hasProjects(world, farm_id) : type === 1 || farm_id !== onlyBusiness

/**
 * Filters by user first, so somebody else's apply_id is treated like one that does not exist.
 */
export const ownApplication = (world: World, user_id: number, apply_id: unknown) =>
  find(
    world.allyApplications.filter((one) => one.user_id === user_id),
    'apply_id',
    apply_id,
  )

/** The application as which somebody begins, or goes on, to join a farm: there is one of a type. */
export function beginApplication(world: World, me: User, type: 1 | 4, body: Record<string, any>) {
  const { farm_id: join_farm_id, farm_user_id } = find(world.farms, 'farm_id', body.join_farm_id)
  const { name, mobile, id_card, address, address_detail } = body
  // Picks these five fields and no others, and all of them must be filled in.
  const papers = { name, mobile, id_card, address, address_detail }
  if (farm_user_id === me.user_id) throw refuse(400, '不能加盟自己的农场')
  if (!isOpen(world, join_farm_id, type)) throw refuse(400, '这个农场没有开放这种加盟方式')
  if (!Object.values(papers).every(Boolean)) throw refuse(400, '请填写完整')
  const known = world.allyApplications.find(
    (one) => one.user_id === me.user_id && one.join_farm_id === join_farm_id && one.type === type,
  )
  // Status 0 is falsy and goes on; under review, approved and refused all stop here. A refused
  // applicant has to go through the retry first.
  if (known?.status) throw refuse(400, '您已经申请过加盟这个农场')
  // Keeps the apply_id, to which payments are tied, and replaces the papers.
  if (known) return Object.assign(known, { papers })
  const application: AllyApplication = {
    apply_id: newId(world),
    user_id: me.user_id,
    join_farm_id,
    type,
    status: 0,
    papers,
  }
  world.allyApplications.push(application)
  return application
}

/** The farm answers after a minute. */
export const handIn = (application: AllyApplication) =>
  void Object.assign(application, { status: 3, answer_at: now() + 60 })

function answer(world: World, application: AllyApplication) {
  // The status is set first, since it decides whether the investments are accepted or returned.
  application.status = application.join_farm_id === refusing ? 2 : 1
  if (application.status === 1) acceptInvestments(world, application.apply_id)
  else returnInvestments(world, application.apply_id)
}

export const allyApplications: Domain = {
  seed: () => {
    // A year in all: 20 days gone and 345 to go.
    const period = { start_time: now() - 20 * day, end_time: now() + 345 * day }
    // One application in each state after handing in, plus one with money. Without as const,
    // status and item_type would widen to number and no longer fit their types.
    const seeded = [
      { join_farm_id: 201, type: 1, status: 3, ...period },
      { join_farm_id: onlyBusiness, type: 1, status: 1, ...period },
      { join_farm_id: refusing, type: 1, status: 2, ...period },
      { join_farm_id: 204, type: 4, status: 3, item_type: 2 },
    ] as const
    return { allyApplications: seeded.map((one, i) => ({ apply_id: 79_001 + i, user_id: 1001, ...one })) }
  },

  // Seeded applications under review have no answer_at, and Infinity keeps them waiting for good.
  // Others come due 60 seconds after handIn.
  due: (world) =>
    world.allyApplications
      .filter(({ status }) => status === 3)
      .map((application) => ({ at: application.answer_at ?? Infinity, happen: () => answer(world, application) })),

  services: {
    '/api/ally/applyList': signedIn(({ world, me, body }) => {
      const { farm_id } = find(world.farms, 'farm_id', body.join_farm_id)
      return joinTypes.map((name, i) => {
        const type = i + 1
        const application = world.allyApplications.find(
          (one) => one.user_id === me.user_id && one.join_farm_id === farm_id && one.type === type,
        )
        // Copies just two fields, which keeps the papers out of the reply. If there is no
        // application, the reply holds an empty object.
        const apply = application && { status: application.status, apply_id: application.apply_id }
        // Whoever has paid can hand in the application, whatever has ended since.
        const legal_apply = isOpen(world, farm_id, type) || (!!apply && paidWith(world, apply.apply_id).length > 0)
        return { type, name, legal_apply, apply: apply ?? {} }
      })
    }),

    '/api/ally/applyDetail': signedIn(({ world, me, body }) => {
      const { apply_id, type, start_time, end_time, item_type } = ownApplication(world, me.user_id, body.apply_id)
      // Business partners have a period, investors the projects they paid for and the sums.
      if (type === 1) return { contract: { start_time, end_time } }
      const allyInvestorProjectItems = paidWith(world, apply_id).map(({ project_id, money }) => ({
        project_id,
        project_name: find(world.investmentProjects, 'project_id', project_id).name,
        investor_money: money,
      }))
      return { contract: { item_type, allyInvestorProjectItems } }
    }),

    '/api/ally/allyApplyBusiness': signedIn(({ world, me, body }) => {
      const { start_time, end_time } = body
      // Written as a negation so that a period without start or end is refused too, as comparing
      // with undefined gives false. Start and end may be equal.
      if (!(start_time <= end_time)) throw refuse(400, '请选择合作期限')
      // beginApplication throws before the period is written, so a refused request changes no
      // application.
      handIn(Object.assign(beginApplication(world, me, 1, body), { start_time, end_time }))
    }),

    '/api/ally/allyApplyRetry': signedIn(({ world, me, body }) => {
      const application = ownApplication(world, me.user_id, body.apply_id)
      if (application.status !== 2) throw refuse(400, '当前状态不能重新申请')
      // Just opens it again: nothing is under review until it is handed in, which also sets a new
      // answer_at.
      application.status = 0
    }),
  },
}
