/*
 * Answers what visitors see of a farm's shop: its decoration, notice, qualification status,
 * projects, farmer and allies. Decoration, notices, closed shops and visit counts are held by farm
 * id in maps and a set that seed fills, and farmViewAdd is the service that writes to them. The
 * other answers are put together on request from farms, users, articles, follows and likes.
 */
import type { DecorationEntry, FarmDecorationTemplate, FarmNotice } from '../../src/features/farm/template.ts'
import { followersOf, isFollowed } from '../account/follows.ts'
import { personRecord } from '../account/people.ts'
import { day, find, now, onePage, signedIn, sparse, type Domain } from '../domain.ts'
import { projectsInShop } from '../plots/farmProjects.ts'
import { projectRecord } from '../plots/projects.ts'
import { isPublic } from '../posts/articles.ts'
import { likesOf } from '../posts/likes.ts'

declare module '../domain.ts' {
  interface World {
    /** By farm; most have set up nothing. */
    farmTemplates: Map<number, FarmDecorationTemplate>
    farmNotices: Map<number, FarmNotice>
    /** Farms whose shop is closed while their papers are renewed. */
    unqualifiedShops: Set<number>
    /** Visits by farm. */
    farmViews: Map<number, number>
  }
}

/**
 * Images may be left out; both then become empty text, so each entry has the same four fields.
 */
const entry = (rights: 1 | 2 | 3, tabName: string, leftImg = '', rightImg = ''): DecorationEntry => {
  return { rights, tabName, leftImg, rightImg }
}

/**
 * Pairs of farm_id and template, the form that the Map constructor takes; a farm_id listed twice
 * would keep its last template.
 */
const farmTemplates: [number, FarmDecorationTemplate][] = [
  [
    202, // begins with the restaurant
    {
      title: '农家灶头',
      rights: [1, 2, 3],
      tab_background_color: '#2e8b57',
      decoration_data: [entry(2, '阿婆灶头', 'vmr-jiedai'), entry(1, '买菜', '', 'vmr-right'), entry(3, '来菜地玩')],
    },
  ],
  [
    205, // has no activities, though it once had
    {
      title: '果园',
      rights: [1],
      tab_background_color: 'rgb(214, 92, 92)',
      decoration_data: [entry(1, '果园商店'), entry(3, '活动')],
    },
  ],
]

/**
 * Farms not listed here get no notice: the lookup in the service gives undefined.
 */
const farmNotices: [number, FarmNotice][] = [
  [
    201,
    {
      notice_id: 62_001,
      content: '新米开始发货了！周六丰收节，欢迎带孩子来割稻子，中午有新米饭和稻田鸭。',
      size: 16,
      width: 600,
      color: '#ffffff',
      boder_width: 0,
      boder_color: '#ffffff',
      roll: 1,
      speed: 50,
      is_gradual_change: 1,
      background_color_primary: '#2f8f4e',
      background_color_secondary: 'darkgreen',
    },
  ],
  [
    202,
    {
      notice_id: 62_002,
      content: '今天有嫩豆角',
      size: 20,
      width: 700,
      color: 'rgb(255, 250, 220)',
      boder_width: 1,
      boder_color: '#7a3b00',
      roll: 0,
      speed: 50,
      is_gradual_change: 0,
      background_color_primary: '#b8651b',
      background_color_secondary: '#fea738',
    },
  ],
]

export const storefront: Domain = {
  // The maps and the set are made anew on each call, but the templates and notices inside them are
  // the same objects every time, so changing one in place would outlast a new seed.
  seed: () => ({
    farmTemplates: new Map(farmTemplates),
    farmNotices: new Map(farmNotices),
    unqualifiedShops: new Set([204]),
    farmViews: new Map(),
  }),

  services: {
    '/api/farmDetailView': ({ world, body }) => ({
      room_library_data: world.farmTemplates.get(find(world.farms, 'farm_id', body.farm_id).farm_id),
    }),
    '/api/notice': ({ world, body }) => ({ notice: world.farmNotices.get(Number(body.farm_id)) }),
    '/api/ma/user/farmViewAdd': signedIn(({ world, body }) => {
      // Looking the farm up first makes the key the number from its own record, whatever form the
      // request sent it in.
      const { farm_id } = find(world.farms, 'farm_id', body.farm_id)
      // A farm without an entry starts from 0, so its first visit stores 1. Repeated visits by one
      // user count each time.
      world.farmViews.set(farm_id, (world.farmViews.get(farm_id) ?? 0) + 1)
    }),
    '/api/ma/farmBusinessProfile/qualificationStatus biz_type=1': ({ world, body }) => ({
      status: world.unqualifiedShops.has(Number(body.farm_id)) ? 1 : 2,
    }),
    '/api/ma/farmBusinessProfile/qualificationStatus biz_type=3': () => ({ status: 2 }),
    '/api/farmProjectList': ({ world, body }) => {
      // Popularity is computed from the id, so the order stays the same between requests and
      // pages: project 10 gives 70 % 13 = 5.
      const heat = ({ project_id }: { project_id: number }) => (project_id * 7) % 13
      const found = projectsInShop(world, Number(body.farm_id))
      // The sorts are wrapped in functions because each one reorders found in place; only the
      // chosen one may run. Sorts 1 and 2 go by heat, up and down, 3 and 4 by price. Another value
      // matches none, and found keeps its order.
      const sorted = {
        1: () => found.sort((one, other) => heat(one) - heat(other)),
        2: () => found.sort((one, other) => heat(other) - heat(one)),
        3: () => found.sort((one, other) => one.price - other.price),
        4: () => found.sort((one, other) => other.price - one.price),
      }[Number(body.sort)]
      return {
        list: onePage(sorted?.() ?? found, body).map((project) => ({
          ...projectRecord(world, project),
          plant_unit: '块',
          create_time: project.reviewed_at,
        })),
      }
    },

    '/api/getFarmUserId': ({ world, body }) => ({
      farmInfo: { user_id: find(world.farms, 'farm_id', body.farm_id).farm_user_id },
    }),
    /** Asked for a farm, or for a person alone. */
    '/api/farmerInfo': ({ world, me, body }) => {
      // The farmer must exist, while the farm further down is optional.
      const user = find(world.users, 'user_id', body.farm_user_id, '用户不存在')
      const { user_id, birthday, sex } = user
      // Unpublished works count neither in works_count nor towards the likes.
      const works = world.articles.filter((article) => article.create_id === user_id && isPublic(article))
      // Without a farm_id the number is NaN, which equals no id, so farm stays undefined and the
      // farm fields below fall back to 0, false or empty text.
      const farm = world.farms.find(({ farm_id }) => farm_id === Number(body.farm_id))
      // Follows of type 1 are of farms and those of type 6 of people, so the two follower counts
      // differ. Likes add far_likes to those recorded here: a work with 5 far_likes and two
      // recorded likes adds 7. The farmer_fans_id is derived from the user, 881014 for user 1014.
      const summary = {
        create_time: now() - 900 * day,
        follow_count: farm ? followersOf(world, 1, farm.farm_id).length : 0,
        like_count: works.reduce((sum, one) => sum + one.far_likes + likesOf(world, 3, one.article_id).length, 0),
        is_fans: farm ? isFollowed(world, me?.user_id, 1, farm.farm_id) : false,
        farm_header: farm?.header ?? '',
        farm_name: farm?.name ?? '',
        follow_count_other_to_object: followersOf(world, 6, user_id).length,
        follow_count_object_to_other: world.follows.filter((one) => one.user_id === user_id && one.type === 6).length,
        works_count: works.length,
        farmer_fans_id: 880_000 + user_id,
        is_follow_object: isFollowed(world, me?.user_id, 6, user_id),
        info: { ...personRecord(user), birthday, sex },
      }
      // Here as const keeps the names as literal types; otherwise they would widen to string.
      const counts = ['follow_count', 'like_count', 'follow_count_other_to_object', 'works_count'] as const
      return sparse(summary, ...counts, 'follow_count_object_to_other', 'is_fans', 'is_follow_object')
    },
    /** Farms that work together; so far only two do. */
    '/api/farmerAllyList': ({ world, body }) => {
      // These are user ids, not farm ids. The tie is listed from the side of farm 201 alone;
      // asking for another farm gives an empty list.
      const allies = Number(body.farm_id) === 201 ? [1009, 1014] : []
      const list = allies.map((user_id) => {
        const user = personRecord(find(world.users, 'user_id', user_id))
        return { user_id, user, status: 1, level_snapshot: { level: 1, name: '盟友' } }
      })
      return { list: onePage(list, body) }
    },
  },
}
