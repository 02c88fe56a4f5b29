/*
 * Answers requests about a member's account: reading and changing the own profile, opening another
 * member's page, leaving feedback, redeeming gift cards and asking for the app version. Handlers
 * wrapped in `signedIn` rely on `me`; the member page and feedback also work without it, hence
 * `me?.`. All work directly on the shared world: a profile change lands in the user object itself,
 * and a used card stays in its list, marked with the user's id.
 */
import { find, lacking, refuse, reply, signedIn, sparse, type Domain } from '../domain.ts'
import { wornBadge } from '../membership/badges.ts'
import { allRegions } from '../places/regions.ts'
import { redeemPlot } from '../plots/renting.ts'
import { textsOf } from '../posts/articles.ts'
import { settlingState } from '../settling/applications.ts'
import { followersOf, isFollowed } from './follows.ts'
import { personRecord } from './people.ts'

declare module '../domain.ts' {
  interface World {
    giftCards: GiftCard[]
    feedback: { user_id?: number; type: number; content: string; mobile: string; image: string }[]
  }
}

interface GiftCard {
  code: string
  /** 1 a plot, 2 goods. */
  type: 1 | 2
  /** Who has used it. */
  user_id?: number
}

export const profile: Domain = {
  seed: () => ({
    giftCards: [
      { code: 'TIAN-2025-8K3M', type: 1 },
      { code: 'MI-2025-5Q7T', type: 2 },
    ],
    feedback: [],
  }),

  services: {
    '/api/memberInfo': signedIn(({ world, me }) => {
      // Password, openid and unionid are dropped here so that `member` can go into the answer.
      // Another secret field on the user would get through unless it is named here too.
      const { password: _, openid: __, unionid: ___, ...member } = me
      // Only exactly '' counts as untold: with an empty `info` and the other three filled in, this
      // gives ['info'].
      const untold = (['header', 'info', 'sex', 'birthday'] as const).filter((name) => me[name] === '')
      const follow = world.follows.filter(
        ({ user_id, type }) => user_id === me.user_id && [2, 3, 4, 5, 9].includes(type),
      ).length
      const badge = wornBadge(world, me.user_id)
      return {
        memberInfo: {
          ...lacking(member, ...untold),
          wallet: sparse(me.wallet, 'balance', 'balance_nd'),
          qrcode: String(me.user_id),
          follow,
          member_user_id: badge?.id ?? 0,
          member_user_info: badge,
          ...settlingState(world, me.user_id),
        },
      }
    }),

    '/api/userIndex': ({ world, me, body }) => {
      const user = find(world.users, 'user_id', body.target_id, '用户不存在')
      const { province_id, city_id, user_id, sex, birthday } = user
      const info = {
        ...personRecord(user),
        province_id,
        city_id,
        sex,
        birthday,
        article_count: textsOf(world, user_id).length,
        is_fans: isFollowed(world, me?.user_id, 6, user_id),
        target_fans: followersOf(world, 6, user_id).length,
        target_fans_other: world.follows.filter((one) => one.user_id === user_id && [1, 6].includes(one.type)).length,
      }
      const counts = ['article_count', 'is_fans', 'target_fans', 'target_fans_other'] as const
      return { info: sparse(info, 'header', 'info', 'province_id', 'city_id', 'birthday', ...counts) }
    },

    '/api/memberUpdate': signedIn(({ me, body }) => {
      const { user_name, header, sex, birthday, info, province_id, city_id } = body
      if (typeof user_name !== 'string' || !user_name.trim()) throw refuse(400, '昵称不得为空')
      if (String(info ?? '').length > 50) throw refuse(400, '简介最多50个字')
      // A missing id or 0 becomes 0 without a lookup; one that isn't among the regions is refused.
      const regionId = (id: unknown) => (id ? find(allRegions, 'id', id, '地区不存在').id : 0)
      const region = { province_id: regionId(province_id), city_id: regionId(city_id) }
      // Comes after every check, the region lookups included, so a refused request leaves the
      // member as they were.
      Object.assign(me, { user_name, header, sex, birthday, info, ...region })
    }),

    '/api/feedback': ({ world, me, body: { type, content, mobile, image } }) => {
      if (!content || !mobile) throw refuse(400, '请填写问题描述和手机号码')
      world.feedback.push({ user_id: me?.user_id, type, content, mobile, image })
    },

    '/api/getExchange': signedIn(({ world, me, body }) => {
      // The type is compared strictly, so '1' doesn't match 1. A card with a `user_id` is used up
      // and is no longer found.
      const card = world.giftCards.find(
        ({ code, type, user_id }) => code === body.excode && type === body.type && !user_id,
      )
      if (!card) return reply(undefined, { message: '兑换码无效' })
      // Has to come before the card is marked: if `redeemPlot` throws, the card stays unused. Type
      // 2 is only marked.
      if (card.type === 1) redeemPlot(world, me)
      card.user_id = me.user_id
    }),

    '/api/getVersion1': () => {
      const version = '2.0.1'
      const channels = ['huawei', 'xiaomi', 'oppo', 'vivo', 'honor', 'yyb', 'google']
      const offered = Object.fromEntries(channels.map((channel) => [channel, version]))
      return { version, value: '优化产品体验，修复了若干问题', update: 0, ...offered }
    },
  },
}
