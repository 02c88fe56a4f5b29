/*
 * Keeps what a user has collected as ties in the shared `world.follows`: the seed pushes a type
 * and an object id, the list services turn ties back into full records, and the removal services
 * pass them to `unfollow`. A list request takes the user's ties of the wanted types, joins each
 * with its record, drops those that have none and cuts the page last, so its count tells how many
 * rows can be shown, not how many ties exist.
 */
import { followersOf, unfollow } from '../account/follows.ts'
import type { Tie } from '../account/ties.ts'
import { activityRecord } from '../activities/activities.ts'
import { find, onePage, refuse, signedIn, sparse, type Domain, type User, type World } from '../domain.ts'
import { goodsRecord } from '../goods/goods.ts'
import { projectRecord } from '../plots/projects.ts'
import { articleRecord, isFilm } from '../posts/articles.ts'
import { videoFeed, villageVideoRecord } from '../posts/videos.ts'

/** What somebody has collected, the latest first. */
const collectedBy = (world: World, { user_id }: User, ...types: number[]) =>
  world.follows.filter((one) => one.user_id === user_id && types.includes(one.type)).reverse()

/** An article, post or film with its place among all videos; where it stood, if it is gone. */
function contentRow(world: World, { type, object_id }: Tie, me: User) {
  const feed = videoFeed(world)
  // `find` refuses the whole request when the video is unknown, so a row that gets past it is
  // there and `is_deleted` can be a plain 0.
  if (type === 9) {
    const video = find(world.villageVideos, 'id', object_id)
    return { ...villageVideoRecord(world, video, me), is_deleted: 0, postion: feed.indexOf(video) }
  }
  const article = [...world.articles, ...world.goneArticles].find(({ article_id }) => article_id === object_id)
  if (!article) return
  // `indexOf` compares by identity, so the feed has to hold the world's own objects, not copies.
  // Whatever gets -1 here takes the number of newer videos instead: with videos from 50, 40 and
  // 20, an article from 30 gets 2.
  const place = isFilm(article) ? feed.indexOf(article) : -1
  return {
    ...articleRecord(world, article, me),
    is_deleted: Number(world.goneArticles.includes(article)),
    postion: place < 0 ? feed.filter(({ create_time }) => create_time > article.create_time).length : place,
  }
}

function projectRow(world: World, { object_id }: Tie) {
  const project = world.projects.find(({ project_id }) => project_id === object_id)
  return project && { ...projectRecord(world, project), is_deleted: 0 }
}

function activityRow(world: World, { object_id }: Tie) {
  const isIt = ({ activity_id }: { activity_id: number }) => activity_id === object_id
  const activity = world.activities.find(isIt)
  const gone = world.goneActivities.find(isIt)
  // A living activity wins over a gone one with the same id; with neither, the row is undefined
  // and the list drops it.
  const found = activity ?? gone
  return found && { ...activityRecord(found), is_deleted: Number(!activity) }
}

const isThere = <Row>(row: Row | undefined): row is Row => row !== undefined

export const collections: Domain = {
  seed({ users, follows, goods }) {
    const [{ user_id }] = users
    // Writes straight into `follows`, which must therefore exist before, as must users and goods.
    // The last id pushed is listed first: of the projects below, 5109 leads.
    const keep = (type: number, ...ids: number[]) =>
      ids.forEach((object_id) => follows.push({ user_id, type, object_id }))
    keep(3, ...[32_901, 33_902, 32_005, 32_009, 32_012, 32_014, 32_016, 33_008, 33_010, 33_012, 33_101])
    keep(2, 5101, 5104, 5109)
    keep(4, 41_901, 41_004, 41_009)
    keep(5, ...goods.slice(0, 12).map(({ goods_id }) => goods_id))
    return {}
  },

  services: {
    '/api/followList type=2': signedIn(({ world, me, body }) => {
      const rows = collectedBy(world, me, 2)
        .map((one) => projectRow(world, one))
        .filter(isThere)
      return { list: onePage(rows, body), count: rows.length }
    }),
    '/api/followList type=3': signedIn(({ world, me, body }) => {
      // Only a `cate_id` of 2 asks for rows with a video; any other value, or none, asks for those
      // without. Some rows may lack the field altogether, hence the `in`.
      const isWanted = (row: object) => ('video' in row && Boolean(row.video)) === (Number(body.cate_id) === 2)
      const rows = collectedBy(world, me, 3, 9)
        .map((one) => contentRow(world, one, me))
        .filter(isThere)
        .filter(isWanted)
      return { list: onePage(rows, body), count: rows.length }
    }),
    '/api/followList type=4': signedIn(({ world, me, body }) => {
      const rows = collectedBy(world, me, 4)
        .map((one) => activityRow(world, one))
        .filter(isThere)
      return { list: onePage(rows, body), count: rows.length }
    }),
    '/api/followDelAll': signedIn(({ world, me, body }) => {
      if (![2, 3, 4].includes(Number(body.type))) throw refuse(400, '不支持批量取消收藏')
      // The ids come as one text: '5101,5104' leads to one call for 5101 and one for 5104.
      for (const id of String(body.object_id ?? '').split(','))
        unfollow(world, me.user_id, Number(body.type), Number(id))
    }),

    '/api/ma/goods/user/goodsCollectList': signedIn(({ world, me, body }) => {
      // Unlike the lists above, goods without a record refuse the request instead of dropping out.
      const rows = collectedBy(world, me, 5).map(({ object_id }) => ({
        ...goodsRecord(world, find(world.goods, 'goods_id', object_id), me),
        follow: followersOf(world, 5, object_id).length,
      }))
      return { items: onePage(rows, body).map((row) => sparse(row, 'follow')), pageInfo: { total: rows.length } }
    }),
    '/api/ma/goods/user/unCollectGoods': signedIn(({ world, me, body }) => {
      for (const id of body.goods_ids as unknown[]) unfollow(world, me.user_id, 5, Number(id))
    }),
  },
}
