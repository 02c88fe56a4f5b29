/*
 * Answers searches by matching one word against goods, farms, projects, articles and videos. The
 * result endpoints all go through results, which works out every kind at once; each endpoint then
 * picks its part and cuts it into pages. On the way the word is added to the member's history,
 * which the search page shows beside a fixed list of hot words. Suggestions for a name take a
 * shorter path and leave no history.
 */
import { find, now, onePage, signedIn, type Call, type Domain, type User, type World } from '../domain.ts'
import { goodsRecord } from '../goods/goods.ts'
import { projectRecord, projectsOnSale } from '../plots/projects.ts'
import { articleRecord, isFilm, isPublic, type Article } from '../posts/articles.ts'
import { videoFeed, villageVideoRecord } from '../posts/videos.ts'
import { subscribes, type VillageVideo } from '../villages/villages.ts'

declare module '../domain.ts' {
  interface World {
    /** What people have searched for, the latest last. */
    searches: Search[]
  }
}

interface Search {
  his_id: number
  user_id: number
  key_word: string
}

const hotWords = ['新米', '土鸡蛋', '老川茶', '西红柿', '水蜜桃', '荆条蜜', '采摘', '豆瓣酱']

/** Whether one of the texts holds the word, in capitals or not. */
const matcher = (word: unknown) => {
  // Without a word this is empty, and then any text that is there matches. A text that is
  // undefined does not match.
  const wanted = String(word ?? '').toLowerCase()
  return (...texts: string[]) => texts.some((text) => text?.toLowerCase().includes(wanted))
}

/**
 * Keeps each word once per member: a repeated one is dropped from its old place and goes to the
 * end with a new his_id. Visitors and blank words leave nothing behind. The comparison is exact,
 * so capitals and spaces make a different word.
 */
function remember(world: World, me: User | undefined, key_word: string) {
  if (!me || !key_word.trim()) return
  const others = world.searches.filter((one) => one.user_id !== me.user_id || one.key_word !== key_word)
  world.searches = [...others, { his_id: ++world.lastId, user_id: me.user_id, key_word }]
}

/**
 * Counts full spans of 24 hours, not calendar dates: 23 hours ago is still 今天, and 50 hours ago is
 * 2天前.
 */
function postRecord(world: World, article: Article, me?: User) {
  const days = Math.floor((now() - article.create_time) / 86_400)
  return { ...articleRecord(world, article, me), diff_str: days ? `${days}天前` : '今天' }
}

function farmVideoRecord(world: World, video: Article, position: number, me?: User) {
  const record = articleRecord(world, video, me)
  return { ...record, videoType: 1, position, is_follow_author: record.is_fans }
}

/**
 * Follows tells only whether the searcher subscribes to the village: it holds their own id or
 * nothing, not the list of subscribers.
 */
const ownVideoRecord = (world: World, video: VillageVideo, postion: number, me?: User) => {
  const { id, name, first_image } = find(world.villages, 'id', video.village_id)
  const follows = subscribes(world, me?.user_id, id) ? [{ user_id: me!.user_id }] : []
  return { ...video, postion, village: { id, name, first_image, follows } }
}

/** Everything that has to do with the word that somebody searches for. */
function results({ world, me, body }: Call) {
  const key_word = String(body.key_word ?? '')
  // Runs on each call, so asking for a further page also moves the word to the end of the history.
  remember(world, me, key_word)
  const fits = matcher(key_word)
  // Positions are taken before filtering, so they point into the whole feed: if its third and
  // seventh videos match, they carry 2 and 6, not 0 and 1.
  const feed = videoFeed(world).map((video, position) => ({ video, position }))
  const farmVideos = feed.flatMap(({ video, position }) =>
    'article_id' in video && fits(video.tittle, video.content) ? farmVideoRecord(world, video, position, me) : [],
  )
  // Only an article has an article_id, which is how the two sorts of video in the feed are told
  // apart.
  const villageVideos = feed.filter(
    (one): one is { video: VillageVideo; position: number } =>
      !('article_id' in one.video) && fits(one.video.title, one.video.description),
  )
  return {
    goods: world.goods
      .filter(({ name, status, deleted_status }) => status && !deleted_status && fits(name))
      .map((goods) => goodsRecord(world, goods, me)),
    farm: world.farms
      .filter(({ name }) => fits(name))
      .map(({ farm_id, name, image, header }) => ({
        farm_id,
        name,
        image,
        user_header: header,
        has_activity: world.activities.some((activity) => activity.farm_id === farm_id),
      })),
    project: projectsOnSale(world)
      .filter(({ name }) => fits(name))
      .map((project) => projectRecord(world, project, me)),
    article: world.articles
      .filter((article) => !isFilm(article) && isPublic(article) && fits(article.tittle, article.content))
      .map((article) => postRecord(world, article, me)),
    video: farmVideos,
    villageVideo: villageVideos.map(({ video, position }) => ownVideoRecord(world, video, position, me)),
    /** Videos of villages, told as farms tell of theirs. */
    retold: villageVideos.map(({ video, position }) => {
      const record = villageVideoRecord(world, video, me)
      return { ...record, position, is_follow_author: record.is_follow_village }
    }),
  }
}

/** Each kind has names of its own for its pages. */
const page = <Row, Letter extends string>(
  rows: Row[],
  body: { [Name in `${'current_page' | 'page_size'}_${Letter}`]: number | undefined },
  letter: Letter,
) => onePage(rows, { current_page: body[`current_page_${letter}`], page_size: body[`page_size_${letter}`] })

export const search: Domain = {
  // Takes the first user, so users must be in the world before this seed runs.
  seed: ({ users: [buyer] }) => ({
    searches: ['土鸡蛋', '稻花香', '腊肉'].map((key_word, i) => ({
      his_id: 46_001 + i,
      user_id: buyer.user_id,
      key_word,
    })),
  }),

  services: {
    '/api/search': ({ world, me }) => ({
      history: me && world.searches.filter(({ user_id }) => user_id === me.user_id),
      hottips: hotWords.map((name, i) => ({ hot_id: 47_001 + i, name })),
    }),
    '/api/searchDel': signedIn(({ world, me }) => {
      world.searches = world.searches.filter(({ user_id }) => user_id !== me.user_id)
    }),

    '/api/ma/common/searchList': ({ world, body }) => {
      const fits = matcher(body.name)
      const names = world.goods.filter(({ name, status }) => status && fits(name)).map(({ name }) => name)
      // Goods of the same name count once, and the cut comes after that, so up to ten different
      // names remain.
      return { goods: body.name ? [...new Set(names)].slice(0, 10).map((name) => ({ name })) : [] }
    },

    '/api/searchResult type=1': (call) => {
      // The retold videos are left out because villageVideo already has them. Of all the lists
      // here only the articles are paged.
      const { retold: _, ...found } = results(call)
      return { list: { ...found, article: page(found.article, call.body, 'a') } }
    },
    '/api/searchResult type=3': (call) => ({ list: page(results(call).project, call.body, 'p') }),
    '/api/searchResult type=4': (call) => ({ list: page(results(call).farm, call.body, 'f') }),
    '/api/searchResult type=5': (call) => {
      const { video, retold } = results(call)
      // Joined before paging, so the videos of villages follow on from those of farms across the
      // pages.
      return { list: page([...video, ...retold], call.body, 'v') }
    },
  },
}
