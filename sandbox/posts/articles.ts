import { activityRecord } from '../activities/activities.ts'
import { followersOf, isFollowed } from '../account/follows.ts'
import { endNews } from '../discover/discover.ts'
import {
  find,
  newId,
  now,
  onePage,
  refuse,
  signedIn,
  sparse,
  type BodyOf,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { goodsRecord } from '../goods/goods.ts'
import { showsBadge, wornBadge } from '../membership/badges.ts'
import { projectRecord } from '../plots/projects.ts'
import { commentsOn, latestComment } from './comments.ts'
import { isLiked, likesOf } from './likes.ts'

declare module '../domain.ts' {
  interface World {
    articles: Article[]
    /** What was deleted: who has collected it still reads its title. */
    goneArticles: Article[]
  }
}

/** Something that somebody has written or filmed. */
export interface Article {
  article_id: number
  /** 1 and 6 articles, 2 video, 5 post. */
  cate_id: number
  /** The author, and the author's farm or 0. */
  create_id: number
  farm_id: number
  tittle: string
  /** Of an article HTML, of a post what was typed. */
  content: string
  header: string
  /** Addresses joined by commas. */
  image: string
  address: string
  view: number
  /** Likes of people who live outside this little world. */
  far_likes: number
  share_count: number
  create_time: number
  /** Nobody but the author sees it before. */
  reviewed_at: number
  is_private?: boolean
  /** News from a farm's fields: it has lists of its own. */
  is_trend?: boolean
  /** What such news was cooked with. */
  ingredients?: number[]
  /** What it is linked to: 2 project, 3 post, 4 activity, 5 goods. */
  type?: number
  type_id?: number
  /** Of a video; its length is in seconds. */
  video?: string
  duration?: number
  width?: number
  height?: number
}

export type Film = Article & Required<Pick<Article, 'video' | 'duration' | 'width' | 'height'>>
export const isFilm = (article: Article): article is Film => article.cate_id === 2 && Boolean(article.video)
/** An article, whatever it belongs to, and not a post. */
export const isWritten = (article: Article) => !isFilm(article) && (article.cate_id !== 5 || Boolean(article.type))

export const newestFirst = (one: { create_time: number }, other: { create_time: number }) =>
  other.create_time - one.create_time

export const isPublic = ({ reviewed_at, is_private }: Article) => reviewed_at <= now() && !is_private

/** What somebody finds in lists: all that is public, and the own things where the own things are asked for. */
export const articlesFor = (world: World, me: User | undefined, create_id?: unknown) =>
  world.articles.filter(
    (article) =>
      !article.is_trend &&
      (isPublic(article) || (me && article.create_id === me.user_id && Number(create_id) === me.user_id)),
  )

/** The posts and articles by somebody that everybody may see. */
export const textsOf = (world: World, create_id: number) =>
  world.articles.filter(
    (article) => article.create_id === create_id && !isFilm(article) && !article.is_trend && isPublic(article),
  )

export function articleRecord<Kind extends Article>(world: World, article: Kind, me?: User) {
  const { far_likes, reviewed_at, is_private, is_trend, ingredients = [], ...record } = article
  const { article_id, create_id } = article
  const { user_name, header } = find(world.users, 'user_id', create_id)
  const farm = world.farms.find(({ farm_id }) => farm_id === article.farm_id)
  const follows = farm ? [1, farm.farm_id] : [6, create_id]
  const like = far_likes + likesOf(world, 3, article_id).length
  const isMarked = {
    like: Number(isLiked(world, me?.user_id, 3, article_id)),
    follow: Number(isFollowed(world, me?.user_id, 3, article_id)),
  }
  return {
    ...record,
    ...(is_trend && {
      trends_id: article_id,
      show: Number(!is_private),
      book: ingredients.map((id) => find(world.ingredients, 'material_id', id)),
    }),
    status: Number(reviewed_at <= now()),
    user_id: create_id,
    author: farm?.name ?? user_name,
    author_header: farm?.header ?? header,
    is_wonner: Number(farm?.farm_user_id === create_id),
    author_member_user: farm ? null : wornBadge(world, create_id),
    author_user: { is_discover_show_badge: showsBadge(world, create_id) },
    farm_info: farm && { farm_id: farm.farm_id, name: farm.name, header: farm.header },
    farmInfo: farm ? { farm_id: farm.farm_id, name: farm.name, header: farm.header, tips: farm.tips } : null,
    is_fans: Number(isFollowed(world, me?.user_id, follows[0], follows[1])),
    like,
    has_like: isMarked.like,
    is_like: isMarked.like,
    follow: followersOf(world, 3, article_id).length,
    has_follow: isMarked.follow,
    is_follow: isMarked.follow,
    comment: commentsOn(world, 3, article_id).length,
    new_comment: latestComment(world, 3, article_id),
    share: article.share_count,
    is_hot: Number(article.view > 20_000),
    hot_like: Number(like > 900),
    hot_view: Number(article.view > 10_000),
  }
}

const words = ['tittle', 'content', 'header', 'image', 'address'] as const
const marks = ['has_like', 'has_follow', 'is_like', 'is_follow', 'is_fans'] as const
const counts = ['view', 'like', 'follow', 'comment', 'share_count'] as const
/** An article as its own services tell it. */
export const toldArticle = (world: World, article: Article, me?: User) =>
  sparse(articleRecord(world, article, me), ...words, ...marks, ...counts)

/** What an article is linked to, by the kinds of `type`; an empty list when there is nothing, or nothing any more. */
function linked(world: World, { type, type_id }: Article, me?: User) {
  const project = type === 2 && world.projects.find(({ project_id }) => project_id === type_id)
  const post = type === 3 && world.articles.find((article) => article.article_id === type_id && isPublic(article))
  const activity = type === 4 && world.activities.find(({ activity_id }) => activity_id === type_id)
  const goods = type === 5 && world.goods.find(({ goods_id }) => goods_id === type_id)
  if (project) return projectRecord(world, project)
  if (post) return articleRecord(world, post, me)
  if (activity) return activityRecord(activity)
  if (!goods) return []
  const { goods_id, name, header, goods_cate, goods_sku, real_price } = goodsRecord(world, goods, me)
  return { goods_id, name, header, goods_cate: goods_cate.name, goods_sku_count: goods_sku.length, price: real_price }
}

const texts = (world: World, me: User | undefined, { create_id }: { create_id?: unknown }) =>
  articlesFor(world, me, create_id).filter((article) => !isFilm(article))

/** Posts and articles, as the discover tab, profiles and farms ask for them. */
function textList(world: World, me: User | undefined, body: BodyOf<'/api/artList'>) {
  const isOf = (field: 'create_id' | 'farm_id', article: Article) =>
    !body[field] || article[field] === Number(body[field])
  const isWanted = (article: Article) =>
    isOf('create_id', article) &&
    isOf('farm_id', article) &&
    (!body.target_id || isLiked(world, Number(body.target_id), 3, article.article_id)) &&
    (Number(body.type) !== 1 || isByFollowed(article))
  const isByFollowed = ({ farm_id, create_id }: Article) =>
    isFollowed(world, me?.user_id, 1, farm_id) || isFollowed(world, me?.user_id, 6, create_id)
  const found = texts(world, me, body).filter(isWanted).sort(newestFirst)
  const heat = ({ view, far_likes }: Article) => view + 20 * far_likes
  if (Number(body.cate) === 1) found.sort((one, other) => heat(other) - heat(one))
  if (Number(body.cate) === 2) found.sort((one, other) => (other.article_id % 7) - (one.article_id % 7))
  return found
}

/** The own article that a request names. */
export function ownArticle(world: World, me: User, article_id: unknown) {
  const article = find(world.articles, 'article_id', article_id)
  if (article.create_id !== me.user_id) throw refuse(403, '只能修改自己发布的内容')
  return article
}

function remove(world: World, gone: Article) {
  world.articles = world.articles.filter((article) => article !== gone)
  world.goneArticles.push(gone)
}

/** What an article belongs to, as the form for articles numbers it, and as their records do. */
const types: Record<number, number> = { 1: 3, 2: 5, 3: 2, 4: 1, 5: 4 }

const text = (value: unknown) => String(value ?? '')
/** What the forms for posts, articles and videos tell. */
type Written = Partial<BodyOf<'/api/artAdd'> & BodyOf<'/api/articleAdd'>>
const writtenFields = (body: Written) => ({
  tittle: text(body.tittle),
  content: text(body.content),
  header: text(body.header),
  image: text(body.image),
  address: text(body.address),
  ...(Boolean(body.type_id) && { type: types[Number(body.type)], type_id: Number(body.type_id) }),
  ...(Boolean(body.video) && {
    video: text(body.video),
    duration: Number(body.duration),
    width: Number(body.width),
    height: Number(body.height),
  }),
})

function publish(world: World, me: User, body: Written, reviewed_at = 0) {
  const farm = world.farms.find(({ farm_user_id }) => farm_user_id === me.user_id)
  const article: Article = {
    article_id: newId(world),
    cate_id: Number(body.cate_id),
    create_id: me.user_id,
    farm_id: farm?.farm_id ?? 0,
    ...writtenFields(body),
    view: 0,
    far_likes: 0,
    share_count: 0,
    create_time: now(),
    reviewed_at,
  }
  if (!article.tittle.trim() || !(article.video ?? article.image)) throw refuse(400, '信息未填写完整')
  world.articles.push(article)
  return { article_id: article.article_id }
}

/** How long the operator looks at what creators publish, in seconds. */
const review = 60

export const articles: Domain = {
  services: {
    '/api/artList': ({ world, me, body }) => {
      if (me && Number(body.type) === 1) endNews(world, me, body)
      return { list: onePage(textList(world, me, body), body).map((article) => toldArticle(world, article, me)) }
    },
    '/api/artDetail': ({ world, me, body }) => {
      const article = find(world.articles, 'article_id', body.article_id)
      if (!isPublic(article) && article.create_id !== me?.user_id) throw refuse(400, '内容不存在或已删除')
      return { article: { ...toldArticle(world, article, me), other: linked(world, article, me) } }
    },

    '/api/artAdd': signedIn(({ world, me, body }) => publish(world, me, body)),
    '/api/artEdit': signedIn(({ world, me, body }) => {
      Object.assign(ownArticle(world, me, body.article_id), writtenFields(body))
    }),
    '/api/artDel': signedIn(({ world, me, body }) => remove(world, ownArticle(world, me, body.article_id))),

    '/api/articleAdd': signedIn(({ world, me, body }) => publish(world, me, body, now() + review)),
    '/api/articlEdit': signedIn(({ world, me, body }) => {
      const article = ownArticle(world, me, body.article_id)
      const isNewFilm = article.video !== writtenFields(body).video
      Object.assign(article, writtenFields(body), isNewFilm && { reviewed_at: now() + review })
      article.cate_id = Number(body.cate_id)
    }),

    // Only articles and videos; activities have services of their own.
    '/api/contentLimits type=1': signedIn(({ world, me, body }) => {
      ownArticle(world, me, body.object_id).is_private = !Number(body.show)
    }),
    '/api/contentLimits type=2': signedIn(({ world, me, body }) => {
      ownArticle(world, me, body.object_id).is_private = !Number(body.show)
    }),
    '/api/contentDeleted type=2': signedIn(({ world, me, body }) =>
      remove(world, ownArticle(world, me, body.object_id)),
    ),

    '/api/viewAdd': ({ world, body }) => {
      if (Number(body.type) !== 1) return
      const article = world.articles.find(({ article_id }) => article_id === body.object_id) // only a number names it
      if (article) article.view++
    },
    '/api/shearAdd': ({ world, body }) => {
      find(world.articles, 'article_id', body.article_id).share_count++
    },
  },
}
