import { signedIn, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    farmMembers: FarmMember[]
  }
}

/** Somebody who pays member prices at a farm. */
export interface FarmMember {
  user_id: number
  farm_id: number
  level: number
}

/** The person's level at a farm, or nothing for those who are no members. */
export const memberLevel = ({ farmMembers }: World, user_id: number, farm_id: number) =>
  farmMembers.find((member) => member.user_id === user_id && member.farm_id === farm_id)?.level

export const members: Domain = {
  seed: ({ users: [buyer] }) => ({
    farmMembers: [
      { user_id: buyer.user_id, farm_id: 201, level: 3 },
      { user_id: buyer.user_id, farm_id: 205, level: 1 },
    ],
  }),

  services: {
    '/api/ma/farmMember/user/query/memberInfo/:user': signedIn(({ world, params, body }) => {
      const level = memberLevel(world, Number(params.user), Number(body.farm_id))
      return level ? { status: 1, level_snapshot: { level } } : {}
    }),
  },
}
