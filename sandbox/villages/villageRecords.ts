/*
 * Answers what a village's page asks for: its record, photo albums, works, notices, surroundings
 * and followers. Only the albums are seeded here; villages, videos, farms, activities, articles
 * and follows are read from the same world, and the records are built anew at each request. Some
 * services look the village up through villageOf, others merely filter by its number and so give
 * an empty list for an unknown one. Much of the content hangs on fixed ids: 301 gets the full set,
 * 310 almost nothing, the rest a short version.
 */
import type { VillageNoticeType, VillageRecord } from '../../src/features/villages/village.ts'
import type { VillageWork } from '../../src/features/villages/works.ts'
import { followersOf } from '../account/follows.ts'
import { personRecord } from '../account/people.ts'
import { calendar, day, find, now, onePage, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { distance } from '../places/places.ts'
import { regionName } from '../places/regions.ts'
import { isPublic } from '../posts/articles.ts'
import { activityRecord, publicActivities } from '../activities/activities.ts'
import { peopleIn } from './chatRooms.ts'
import { subscribes, subscription, type Village } from './villages.ts'

/**
 * This widens the type only; the value comes from `seed` below, whose result is merged into the
 * world.
 */
declare module '../domain.ts' {
  interface World {
    villageAlbums: Album[]
  }
}

interface Album {
  id: number
  village_id: number
  name: string
  cover: string
  photos: { id: number; url: string; create_time: number }[]
}

/** Albums by village: name and how many photos. The last of 竹艺村 has no cover. */
const albumTable: Record<number, [string, number][]> = {
  301: [
    ['竹编老师傅', 12],
    ['雨后竹林', 9],
    ['村口的早市', 7],
    ['新竹上市', 5],
    ['孩子们的竹蜻蜓', 4],
    ['夜里的灯', 3],
    ['还没整理好的', 2],
  ],
  302: [['荷塘一年', 6]],
  303: [['茶山', 8]],
  304: [
    ['花市', 11],
    ['小学的菜园', 3],
  ],
  305: [['桃花', 5]],
  306: [['江边', 1]],
  307: [['酱缸', 4]],
  308: [['稻田', 9]],
  309: [['进山', 4]],
  311: [['蜂场', 5]],
}

/**
 * One counter numbers photos and albums alike, an album after its photos: the first twelve photos
 * get 37001 to 37012, their album 37013, the next photo 37014. Changing a count in the table
 * therefore shifts every id behind it.
 */
function seedAlbums(): Album[] {
  let id = 37_000
  return Object.entries(albumTable).flatMap(([village, albums]) =>
    albums.map(([name, count], i): Album => {
      // Twenty picture numbers are set aside per album: the first uses 1 to 12, the second starts
      // at 21. More than 20 photos would run into the next album's pictures. Photo 0 is the
      // newest, each further one nine days older.
      const photos = Array.from({ length: count }, (_, n) => ({
        id: ++id,
        url: `/images/scene/village-${village}-${i * 20 + n + 1}.svg`,
        create_time: now() - (i * 12 + n * 9) * day,
      }))
      // The empty cover becomes null in albumRecord. Other albums borrow their first photo, so
      // they need at least one.
      const isUnsorted = name === '还没整理好的'
      return { id: ++id, village_id: Number(village), name, cover: isUnsorted ? '' : photos[0].url, photos }
    }),
  )
}

const albumRecord = ({ id, name, cover, photos }: Album) => ({
  id,
  name,
  cover_image: cover ? { url: cover } : null,
  images_count: photos.length,
})

const introduction = `
<p>竹艺村在道明镇西边，三面是竹林，一条小河从村口流过。村里二百来户人家，有一半会编竹子：筲箕、提篮、灯罩，从前装粮食，现在装日子。</p>
<p><img src="/images/scene/village-301-3.svg"></p>
<p>老师傅们每天上午都在竹棚里干活，欢迎坐下来学一手。编坏了不要紧，拿回去装橘子正好。</p>
<p>春天看笋，夏天纳凉，秋天赶集，冬天围着炉子听故事。村口的小馆子中午开门，想吃豆花饭要早点来。</p>`

// Type, title and document, by village.
const noticeTypes = [
  { id: 4, name: '乡务综览', remark: '公示、资讯、活动等信息' },
  { id: 5, name: '聚商兴村', remark: '乡村店铺、招商等兴农' },
  { id: 6, name: '农时提醒', remark: '播种、防虫、天气' },
  { id: 7, name: '寻物招领', remark: '捡到的、丢了的' },
]
/**
 * A row's position gives the notice its id and age: the third is 38002 and 15 days old. Inserting
 * a row above others renumbers them. No row has type 7, so that type shows an empty list.
 */
const noticeTable: [type_id: number, tittle: string, file: string][] = [
  [4, '村里的网上便民服务怎么用', 'agreementvmr'],
  [4, '登记信息只用在哪里', 'privacy'],
  [5, '在村里开店，货品要符合什么', 'settled'],
  [6, '清明前后的几件要紧事，请各家各户相互转告，不要错过时候', 'settled'],
]

/**
 * Village 310 has no types at all, 301 all four with their notices, and the others the first two
 * with an empty `notice` list each.
 */
function noticesOf({ id }: Village): VillageNoticeType[] {
  if (id === 310) return []
  const isRich = id === 301
  return noticeTypes.slice(0, isRich ? 4 : 2).map((type) => ({
    ...type,
    notice: noticeTable.flatMap(([type_id, tittle, file], i) =>
      isRich && type_id === type.id
        ? {
            id: 38_000 + i,
            type_id,
            tittle,
            url: `/images/applet_image/image/agreement/${file}.pdf`,
            create_time: now() - (i * 7 + 1) * day,
          }
        : [],
    ),
  }))
}

/**
 * A follow kept without a time counts as 400 days old, which gives the sort a number to work with.
 * Of the person's record only name and header are passed on.
 */
const subscribers = (world: World, village_id: number) =>
  followersOf(world, subscription, village_id)
    .map(({ user_id, create_time = now() - 400 * day }) => {
      const { user_name, header } = personRecord(find(world.users, 'user_id', user_id))
      return { user_id, create_time, user: { user_name, header } }
    })
    .sort((one, other) => other.create_time - one.create_time)

const featureNames = ['竹编体验', '竹林步道', '豆花饭', '竹棚茶座']

/**
 * `follows` carries the ten latest subscribers while `follows_count` counts them all. The province
 * code is the city's without its last four digits: 510100 gives 510000. The coordinate is turned
 * into a pair with the longitude first, and `detail` is JSON text, not an object.
 */
function villageRecord(world: World, village: Village, me?: User): VillageRecord {
  const { id, name, city_id, address, coordinate, manifesto, first_image } = village
  const follows = subscribers(world, id)
  const features = featureNames.map((name, i) => ({ id: i + 1, name, imageUrl: `/images/scene/feature-${i}.svg` }))
  return {
    id,
    name,
    manifesto,
    first_image,
    address,
    coordinate: [coordinate.lng, coordinate.lat],
    province: { name: regionName(city_id - (city_id % 10_000)) },
    city: { name: regionName(city_id) },
    is_follow: subscribes(world, me?.user_id, id),
    tag: id === 301 ? '竹编之乡,生态,民宿,研学,亲子手作' : id === 310 ? '' : '生态',
    introduction: id === 301 ? { content: introduction } : id === 310 ? null : { content: `<p>${manifesto}</p>` },
    features: { detail: id === 301 ? JSON.stringify(features) : '' },
    follows: follows.slice(0, 10),
    follows_count: follows.length,
    chart_room_count: peopleIn(world, id),
    album: world.villageAlbums.filter(({ village_id }) => village_id === id).map(albumRecord),
  }
}

const villageOf = (world: World, body: { village_id?: unknown }) =>
  find(world.villages, 'id', body.village_id, '没有找到这个乡村')

/** All videos, the newest first, then all albums. */
function worksOf(world: World, village_id: number): VillageWork[] {
  // Filtering has made a new array, so the sort leaves the world's own order alone.
  const videos = world.villageVideos
    .filter((video) => video.village_id === village_id)
    .sort((one, other) => other.create_time - one.create_time)
  const albums = world.villageAlbums.filter((album) => album.village_id === village_id)
  // `villagePosition` is the place among this village's videos, 0 for the newest. It is set before
  // any paging and so does not start over on the second page.
  return [
    ...videos.map((video, villagePosition) => ({
      ...video,
      type: 'video' as const,
      villagePosition,
      url: video.video,
      header: video.cover,
    })),
    ...albums.map((album) => ({ ...albumRecord(album), type: 'album' as const })),
  ]
}

function nearby(world: World, village: Village) {
  const farms = world.farms
    .map((farm) => ({ farm, metres: distance(farm.coordinate, village.coordinate) }))
    .filter(({ metres }) => metres < 40_000)
    .sort((one, other) => one.metres - other.metres)
    .slice(0, 6)
  // Near means belonging to one of the six farms above. What a seventh farm within 40 km offers is
  // left out.
  const isNear = ({ farm_id }: { farm_id: number }) => farms.some(({ farm }) => farm.farm_id === farm_id)
  const activities = publicActivities(world).filter(isNear).slice(0, 3).map(activityRecord)
  const posts = world.articles.filter((one) => one.cate_id === 5 && isNear(one) && isPublic(one)).slice(0, 3)
  // Metres become kilometres with one decimal: 12345 / 100 rounds to 123, which gives 12.3.
  return {
    farms: farms.map(({ farm: { farm_id, image, name, province_id }, metres }) => ({
      farm_id,
      image,
      name,
      province_name: regionName(province_id),
      distance: Math.round(metres / 100) / 10,
    })),
    recommended: [
      ...activities.map((data) => ({ id: data.activity_id, type: 'activity', data })),
      ...posts.map((data) => ({ id: data.article_id, type: 'article', data })),
    ],
  }
}

export const villageRecords: Domain = {
  seed: () => ({ villageAlbums: seedAlbums() }),

  services: {
    '/api/ma/village/index': ({ world, me, body }) => villageRecord(world, villageOf(world, body), me),
    '/api/ma/village/imageList': ({ world, body }) => {
      // Without an `album_id`, or with 0 or an empty one, the photos of all the village's albums
      // are taken.
      const albums = world.villageAlbums.filter(
        ({ id, village_id }) =>
          village_id === Number(body.village_id) && (!body.album_id || id === Number(body.album_id)),
      )
      // An album of another village is refused as well, since both ids must match. A village
      // without albums just gives no months.
      if (body.album_id && !albums.length) throw refuse(400, '相册已删除')
      const photos = albums.flatMap((album) => album.photos).sort((one, other) => other.create_time - one.create_time)
      // Keys such as `2024年5月` keep the order in which they are added, so the sort above also puts
      // the newest month first.
      const months: Record<string, { id: number; url: string }[]> = {}
      for (const { id, url, create_time } of photos) {
        const { year, month } = calendar(create_time)
        ;(months[`${year}年${month}月`] ??= []).push({ id, url })
      }
      return months
    },
    '/api/ma/village/portfolio': ({ world, body }) => {
      const works = worksOf(world, Number(body.village_id))
      // Counted before paging, so the total stays the same on each page.
      const total_video = works.filter(({ type }) => type === 'video').length
      return { list: body.page_size ? onePage(works, body) : works, total_video }
    },
    '/api/ma/village/noticeTypeList': ({ world, body }) => noticesOf(villageOf(world, body)),
    '/api/ma/village/periphery': ({ world, body }) => nearby(world, villageOf(world, body)),
    '/api/ma/village/followUsers': ({ world, body }) => onePage(subscribers(world, Number(body.village_id)), body),
    '/api/ma/village/followList': signedIn(({ world, me, body }) => {
      const name = String(body.name ?? '').trim()
      // An empty name is part of every name, so without a search all subscribed villages stay.
      const own = world.villages.filter((one) => subscribes(world, me.user_id, one.id) && one.name.includes(name))
      // Paging comes first, so the costly full records are built for one page only.
      return onePage(own, body).map((village) => ({ village: villageRecord(world, village, me) }))
    }),
  },
}
