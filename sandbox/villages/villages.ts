/*
 * Holds the villages and their videos, and who subscribes to them at the start. A text table is
 * parsed once per world; its row order gives each village its id, on which other tables and
 * special cases rely. Subscriptions are no list of their own but rows in `world.follows` under one
 * type code, written by the seed and read through subscribes. The seed needs `world.users` and
 * `world.follows` to exist already, so the domains that fill them must come earlier.
 */
import { isFollowed } from '../account/follows.ts'
import { chance, day, now, type Domain, type User, type World } from '../domain.ts'
import type { Point } from '../places/places.ts'
import { regionName } from '../places/regions.ts'

declare module '../domain.ts' {
  interface World {
    villages: Village[]
    villageVideos: VillageVideo[]
  }
}

export interface Village {
  id: number
  name: string
  /** Its cover; empty while it has none. */
  header: string
  first_image: { url: string }
  manifesto: string
  /**
   * Derived from the district by clearing its last two digits: 510184 lies in 510100.
   */
  city_id: number
  district_id: number
  address: string
  coordinate: Point
}

export interface VillageVideo {
  id: number
  village_id: number
  title: string
  description: string
  cover: string
  video: string
  /** Seconds. */
  duration: number
  width: number
  height: number
  views_count: number
  share_count: number
  create_time: number
}

/** The code under which `follows` keeps who subscribes to a village. */
export const subscription = 8

// Name, district, position, slogan, then its videos: title and description.
const villageTable = `
竹艺村|510184|30.6594 103.5963|一根竹子编出来的村子，欢迎来坐坐|竹编三十年，手不停|村里的老师傅带着徒弟编一盏灯|雨后的竹林|听一听竹叶上的水声
荷风村|510184|30.5861 103.6243|稻田养鸭，荷塘养鱼，日子慢慢过|清晨赶鸭下田|两百只鸭子排着队|荷花开了|沿着木栈道走一圈，正好半小时
天顺村|510184|30.8155 103.5478|高山有好茶|头采的第一锅茶|火候全凭一双手
岷江村|510115|30.7102 103.8120|花木之乡，四季看花|三月的花市|一条街都是香的|村小学的菜园课|孩子们给番茄搭架子
蓉西村|510115|30.6687 103.8874|春天看花，夏天摘果，秋天吃糖水，冬天来村里烤火|桃子熟了|树上摘一个，擦擦就吃
听江村|510184|30.5690 103.7154|枕着江水睡觉的村子
双凤村|510184|30.7421 103.6302|一百口酱缸晒太阳|开缸的日子|酱香飘过半条街
民乐新村|230184|44.8120 127.3201|黑土地，稻花香|插秧比赛|全村老少都下了田|第一场雪|屋檐下的冰溜子比人高
福太村|230184|44.6288 127.5290|进山采蘑菇，回来炖小鸡|跟着老把头进山|认蘑菇先认树
沙子营村|110113|40.2190 116.7015|离城四十分钟的菜园
北郎中村|110113|40.2250 116.5402|花好，蜜甜，人热情|摇蜜啦|荆条花的蜜，颜色浅|花棚里的冬天|外面下雪，里面二十度|集市日|一年只有四回|老井|全村喝了一百年|夜里看星星|带张毯子就够了`

/**
 * Rows become villages 301 to 311 in the order of the table. A new row belongs at the end, or the
 * ids behind it move away from their albums and from the checks for 301 and 310.
 */
function seedVillages() {
  const luck = chance('villages')
  const villages: Village[] = []
  const villageVideos: VillageVideo[] = []
  for (const [i, line] of villageTable.trim().split('\n').entries()) {
    // What follows the slogan is taken in pairs, hence the step of two below. A title without its
    // description would leave the latter undefined. Rows that end with the slogan have no videos.
    const [name, district, position, manifesto, ...videos] = line.split('|')
    const [lat, lng] = position.split(' ').map(Number)
    const id = 301 + i
    const district_id = Number(district)
    villages.push({
      id,
      name,
      header: i === 5 ? '' : `/images/scene/village-${id}.svg`,
      first_image: { url: `/images/scene/village-${id}-1.svg` },
      manifesto,
      city_id: district_id - (district_id % 100),
      district_id,
      address: name,
      coordinate: { lat, lng },
    })
    for (let v = 0; v < videos.length; v += 2) {
      // The file and its size must agree, so both follow this flag. The first village's first
      // video, 0 + 0, is upright; its second, 0 + 2, is wide.
      const isWide = (i + v) % 4 !== 0
      // The table's 17 videos take 35000 to 35016, well below 35101, where oldVideos begins.
      const video_id = 35_000 + villageVideos.length
      villageVideos.push({
        id: video_id,
        village_id: id,
        title: videos[v],
        description: videos[v + 1],
        cover: `/images/scene/video-${video_id}.svg`,
        video: `/images/video/${isWide ? 'fields' : 'valley'}.webm`,
        duration: 8,
        width: isWide ? 640 : 360,
        height: isWide ? 360 : 640,
        views_count: 300 + luck(30_000),
        share_count: 0,
        create_time: now() - (2 + luck(60) + (v > 2 ? 300 : 0)) * day,
      })
    }
  }
  // Index 9 is village 310. Only this picture is emptied; its `header` stays.
  villages[9].first_image.url = '' // 沙子营村 has nothing yet
  return { villages, villageVideos: [...villageVideos, ...oldVideos()] }
}

/** What 竹艺村 has filmed over the years, older than all other videos. */
const oldVideos = () =>
  Array.from({ length: 20 }, (_, i): VillageVideo => {
    // Ids rise while age grows: 35101 is lesson 20, 1000 days old and with 0 views, and 35120 is
    // lesson 1, 1133 days old.
    const id = 35_101 + i
    return {
      id,
      village_id: 301,
      title: `竹编课第${20 - i}讲`,
      description: '跟着老师傅，一步一步来',
      cover: `/images/scene/video-${id}.svg`,
      video: '/images/video/fields.webm',
      duration: 8,
      width: 640,
      height: 360,
      views_count: i * 900,
      share_count: 0,
      create_time: now() - (1000 + 7 * i) * day,
    }
  })

export const subscribes = (world: World, viewer: number | undefined, village_id: number) =>
  isFollowed(world, viewer, subscription, village_id)

/** A village as lists show it. */
const villageCard = ({ id, name, header, manifesto, city_id }: Village) => ({
  id,
  name,
  header,
  manifesto,
  city: regionName(city_id),
})

export const villages: Domain = {
  seed(world) {
    const seeded = seedVillages()
    // The third user is skipped and subscribes to nothing here.
    const [buyer, farmer, , ...others] = world.users
    const subscribe = ({ user_id }: User, { id }: Village, days: number) =>
      world.follows.push({ user_id, type: subscription, object_id: id, create_time: now() - Math.round(days * day) })
    for (const village of seeded.villages.slice(0, 3)) subscribe(buyer, village, 12)
    for (const village of seeded.villages) subscribe(farmer, village, 45)
    // Gaps widen with the square: the first subscribed about 14 minutes ago, the fourth 1.81 days,
    // the twentieth 72.21 days. With buyer and farmer that makes up to 22, more than the ten a
    // village's record shows.
    for (const [i, user] of others.slice(0, 20).entries()) subscribe(user, seeded.villages[0], 0.01 + i * i * 0.2)
    return seeded
  },

  services: {
    '/api/ma/village/recommend': ({ world, me }) => ({
      villageHot: world.villages.slice(2, 8).map(villageCard),
      villageFollow: world.villages.filter(({ id }) => subscribes(world, me?.user_id, id)).map(villageCard),
      villageList: world.villages.map(villageCard),
    }),
  },
}
