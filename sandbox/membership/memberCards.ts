import { find, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    memberCards: MemberCard[]
  }
}

/** The card that a farm offers its regular buyers. */
export interface MemberCard {
  farm_id: number
  name: string
  logo: string
  background_image: string
  /** From 0, for those who only follow, to the highest. */
  level_names: string[]
  max_level: number
  /** Members pay this many tenths; 0 where they pay what everybody pays. */
  discount_rate: number
}

export const cardOf = ({ memberCards }: World, farm_id: unknown) =>
  memberCards.find((card) => card.farm_id === Number(farm_id))

const names: Record<number, string[]> = {
  203: ['路过茶山', '采茶人', '揉茶人', '炒茶人'],
  205: ['看花人', '摘果人', '护园人'],
}
const usualNames = ['预备役', '青苗', '分蘖', '抽穗', '灌浆', '金穗']

/** What leads from a level to the next one: kind, how much in all, and the experience for it. */
export const levelGoals = (level: number): [type: number, number: number, exp: number][] => [
  [3, 30_000 * level, 80 * level],
  [4, 15 * level, 20 * level],
  [5, 3 * level, 60 * level],
  [7, 4 * level, 40 * level],
  [6, level, 60 * level],
]

export const memberCards: Domain = {
  seed: ({ farms }) => ({
    memberCards: farms
      .filter(({ has_members }) => has_members)
      .map(({ farm_id, name, header }) => {
        const level_names = names[farm_id] ?? usualNames
        return {
          farm_id,
          name: `${name}会员卡`,
          logo: header,
          background_image: `/images/scene/card-${farm_id}.svg`,
          level_names,
          max_level: level_names.length - 1,
          discount_rate: 9.2,
        }
      }),
  }),

  services: {
    '/api/ma/farmMember/user/getMemberConfigByFarmId/:farm': ({ world, params }) => {
      const card = cardOf(world, find(world.farms, 'farm_id', params.farm).farm_id)
      if (!card) return {}
      const { name, logo, background_image } = card
      return { member_config: { name, logo, background_image } }
    },
    '/api/ma/farmMember/getLevelInfoFoFarm': ({ world, body }) => ({
      level_list: cardOf(world, body.farm_id)?.level_names ?? [],
    }),
  },
}
