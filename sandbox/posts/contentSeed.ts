/*
 * Turns the text tables below into the sandbox's first articles, films, comments, likes and
 * banners. A table line is split at "|", write() makes an article of it whose id is a base number
 * plus the line's place, and film() adds the video fields. Comments and likes then take their ids
 * and times from the finished articles, so those come first. The world must already hold users,
 * farms and follows. Ids such as 31_001 and 33_002 are written out in several places here, so a
 * line put in the middle of a table shifts what they point to.
 */
import type { Tie } from '../account/ties.ts'
import { chance, day, now, type World } from '../domain.ts'
import type { Article } from './articles.ts'
import type { Comment } from './comments.ts'
import type { Banner } from './content.ts'

// Author, place, title, text; what it is linked to: kind and id.
const articleTable = `
1002|崇州·桤泉镇|为什么我们的稻田里要放鸭子|鸭子吃虫、吃草，还松土。一亩田放十五只，整季不用打除草剂，就是插秧后半个月要守着，怕它们踩苗。|2|5101
1009|崇州·街子镇|一杯川茶，从山上到杯子里要走几步|采、摊、杀、揉、烘，一步都急不得。今年雨水少，头采晚了六天，香气反而更足。|4|41004
1014|温江·寿安镇|四十平米的菜地，够一家人吃吗|三行叶菜、两行茄果、一架豆角，算下来一年能收三百斤。这里有我的种植时间表。|3|32011
1018|五常·民乐乡|新米和陈米，抓一把就知道|看颜色，闻味道，捏一捏。新米透亮，有点青草香，握紧了会粘手。|5|3001
1028|顺义·赵全营镇|蜂蜜结晶了还能吃吗|当然能。天冷结晶是正常的，隔着四十度温水化开就好，别用开水。
1012|五常·沙河子镇|进山采蘑菇，先学会不采什么|颜色鲜艳的不采，叫不出名字的不采，小的留给明年。
1021|崇州·元通镇|一口酱缸晒三年，值不值|第一年是咸，第二年是鲜，第三年才有回甜。急着卖的酱，舌头知道。`

// Articles of the kind that the farms' own pages show.
const storyTable = `
1002|崇州·桤泉镇|给城里人的一封稻田来信|您认养的那块地，今天已经齐膝高了。昨夜下了雨，田埂上全是蛙声，站一会儿就不想走。|2|5101
1009|崇州·街子镇|茶树的一年|春采夏养秋修冬藏。没有哪个月是闲着的，茶树也一样。
1011|温江·金马街道|为什么早上摘的桃子更甜|夜里凉，糖留在果子里；太阳一晒，它就开始往外跑。|5|3001
1002|崇州·桤泉镇|明年的稻田换一种种法|一半种老品种，产量低些，但是香。正在找愿意一起试的人。`

// A post is plain text; "//" begins a line.
const postTable = `
1004|崇州|今早的豆角|露水还没干，摘了一大篮，邻居们都有份。
1006|成都|带孩子下了一次田|三个小时，一身泥，晚饭多吃了一碗。//孩子问：米饭为什么不直接长在碗里？//我说，因为碗里没有青蛙。
1011|温江|桃子套袋完工|六千个袋子，一家人干了五天。
1013|成都|第一次自己灌香肠|肥瘦三七，花椒多放，阳台上挂满了。
1016|崇州|河边捡到的石头|回家摆在多肉旁边，刚刚好。
1019|成都|用老玉米喂鸽子|它们每天五点准时来。
1022|哈尔滨|外婆寄来的大米|打开箱子就是小时候的味道。
1025|北京·顺义|羊圈添丁|两只小羊，一黑一白，等你来取名字。
1026|成都|周末市集摆摊记|卖完了四十斤番茄，还交到三个新朋友。
1031|崇州|雨后的竹林|笋一夜长高了一拳。
1033|成都|三块钱的小葱种了一阳台|做面再也不用下楼。
1036|北京|学会了打谷子|看着简单，十分钟胳膊就酸了。
1038|崇州|育苗棚里二十八度|辣椒苗已经有四片叶子，下周可以来拿。
1040|成都|给爷爷的菜地做了块牌子|他嘴上说浪费，天天拿布擦。
1002|崇州·桤泉镇|今天收了第一块田|亩产比去年多了四十斤。////新米周六开始碾，想要的邻居留个言 <先到先得>。//老客户的那份都留着，不用急。
1002|崇州·桤泉镇|鸭子上岸了|稻子抽穗，鸭子就得离开田。两百只，一只没少。
1001|成都|收到了自己认养的米|打开袋子先闻了一分钟。//晚上煮了一锅，什么菜都没配。`

/**
 * Columns as in articleTable, without the link; a line that ends in "|" has an empty text. The
 * first film becomes 33_001, which the first banner leads to, and the second 33_002, which gets a
 * long talk.
 */
const videoTable = `
1002|崇州·桤泉镇|开镰！今年的第一块田|收割机一上午，我们要等三个月
1008|崇州·道明镇|一千只鸡怎么回家|天黑前吹一声哨，全都跑回来
1010|崇州·三江镇|凌晨四点的鱼塘|捞鱼要趁凉，路上才新鲜
1011|温江·金马街道|教你挑一个甜桃子|看肚脐，不看颜色
1014|温江·寿安镇|十分钟搭一个豆角架|四根竹竿，两根绳子
1009|崇州·街子镇|云里的茶山|
1018|五常·民乐乡|插秧原来要倒着走|往前走会踩到自己插的苗
1012|五常·沙河子镇|榛蘑炖小鸡，先放哪一个|
1025|顺义·杨镇|孩子们第一次喂羊|羊不怕生，孩子怕
1028|顺义·赵全营镇|一只蜜蜂的一天|从早上七点忙到天黑
1021|崇州·元通镇|给酱缸翻个身|每天两次，一次不能少
1038|崇州|种子泡多久才发芽|
1007|成都|城里阳台也能收黄瓜|
1017|成都|外婆教我做泡菜|坛沿水一定要满
1002|崇州·桤泉镇|稻田里的日落|
1023|成都|跟着农场主过一天|`

/** Years of films, older than all others: the feed goes on for a long while. */
const oldAuthors = [1002, 1014, 1009, 1008, 1011, 1010, 1018, 1012]
/**
 * There must be twelve: seedContent() counts year * 12 + month, so a thirteenth title would share
 * its id with the next author's first film.
 */
const oldTitles = '育苗 插秧 放水 除草 抽穗 开花 收割 晒场 入仓 冬闲 修渠 备耕'.split(' ')

/** A year of gardens and tables, older than the other posts: the lists go on for a while. */
const days =
  '立春 雨水 惊蛰 春分 清明 谷雨 立夏 小满 芒种 夏至 小暑 大暑 立秋 处暑 白露 秋分 寒露 霜降 立冬 小雪 大雪 冬至 小寒 大寒'
/**
 * One text for six names of days: the name at place 7, counted from 0, gets Math.floor(7 / 6) = 1,
 * the second text.
 */
const moments = ['院子里先热闹起来了', '地里的活一天也不等人', '天凉了，该收的都收了', '围着炉子，剥一盆花生']

const commentTexts = [
  '米已经收到了，真香',
  '想带孩子去看看',
  '这个颜色太好看了',
  '明年还来预订',
  '辛苦了，注意防晒',
  '这才是小时候的味道',
]

/**
 * Without trim() the line breaks at both ends of a template would give rows that have no author.
 */
const rows = (table: string) =>
  table
    .trim()
    .split('\n')
    .map((line) => line.split('|'))

/** How many pictures these posts have; the others have some. */
const pictures: Record<number, number> = { 32_001: 9, 32_003: 3, 32_004: 1, 32_006: 0 }

/** What 林晓雨 keeps in her collection: kind and id. */
const collected = [
  [3, 31_002],
  [3, 32_002],
  [3, 34_002],
  [3, 33_003],
  [3, 33_006],
  [9, 35_001],
]

export function seedContent(world: World) {
  // Users are told apart by their place in the list: the first is the buyer, the third the
  // newcomer.
  const [buyer, , newcomer] = world.users
  for (const [type, object_id] of collected) world.follows.push({ user_id: buyer.user_id, type, object_id })
  const luck = chance('content')
  const farmOf = (user_id: number) => world.farms.find(({ farm_user_id }) => farm_user_id === user_id)

  // The link columns may be missing; type is then undefined and the spread adds nothing. A count
  // of 0 in pictures holds, because ?? replaces only a missing one. An empty text stays empty
  // instead of becoming an empty paragraph. The last two digits of the id set the age: 32_003 is 3
  // * 20 = 60 hours old, plus luck(20).
  function write(cate_id: number, article_id: number, row: string[]): Article {
    const [author, address, tittle, text, type, type_id] = row
    const create_id = Number(author)
    const scene = (n: number) => `/images/scene/article-${article_id}-${n}.svg`
    return {
      article_id,
      cate_id,
      create_id,
      farm_id: farmOf(create_id)?.farm_id ?? 0,
      tittle,
      content: cate_id === 5 ? text.replaceAll('//', '\n') : text && `<p>${text}</p>`,
      header: scene(1),
      image: Array.from({ length: pictures[article_id] ?? 1 + luck(5) }, (_, i) => scene(i + 1)).join(','),
      address,
      view: luck(4) ? luck(9_000) : 8_000 + luck(60_000),
      far_likes: luck(1_100),
      share_count: luck(80),
      create_time: now() - ((article_id % 100) * 20 + luck(20)) * 3600,
      reviewed_at: 0,
      ...(type && { type: Number(type), type_id: Number(type_id) }),
    }
  }
  // Films 1, 4, 7 and so on, counted from 0, are upright at 360 by 640; the others are wide.
  function film(article: Article, i: number): Article {
    const isWide = i % 3 !== 1
    const [width, height] = isWide ? [640, 360] : [360, 640]
    return { ...article, video: `/images/video/${isWide ? 'fields' : 'valley'}.webm`, duration: 8, width, height }
  }
  const texts = [
    ...rows(articleTable).map((row, i) => write(1, 31_001 + i, row)),
    ...rows(postTable).map((row, i) => write(5, 32_001 + i, row)),
    ...rows(storyTable).map((row, i) => write(6, 34_001 + i, row)),
  ]
  // The last story alone gets a reviewed_at that lies ahead, by a year; a story added below it
  // would take over that role.
  texts.at(-1)!.reviewed_at = now() + 365 * day
  const films = rows(videoTable).map((row, i) => film(write(2, 33_001 + i, row), i))
  const oldFilms = oldAuthors.flatMap((author, year) =>
    oldTitles.map((title, month) => {
      // The third author's fourth title has i = 2 * 12 + 3 = 27, so its id is 33_128 and its age
      // 227 days. The time from write() has to be replaced: it goes by the last two digits, which
      // would make 33_101 as young as 33_001.
      const i = year * 12 + month
      const row = [String(author), '', `${title}的日子`, `老片子，第${year + 1}年拍的`]
      return { ...film(write(2, 33_101 + i, row), i), create_time: now() - (200 + i) * day }
    }),
  )
  const articles = [...texts, ...films, ...oldFilms]

  const [opening] = films
  // Ten ids are free for each article: the sixth comment on 33_001 is 330_015. The opening film
  // gets all six texts, so it has comments whatever luck() gives.
  const remarks = [...texts, ...films].flatMap(({ article_id, create_time }) =>
    commentTexts.slice(0, article_id === opening.article_id ? 6 : luck(4)).map((content, i): Comment => ({
      comment_id: article_id * 10 + i,
      type: 3,
      object_id: article_id,
      parent_id: 0,
      user_id: 1004 + luck(40),
      content,
      create_time: create_time + (i + 1) * 3600,
    })),
  )
  // Names at odd places give a second post, so 24 names make 36. Place 1 is written by 1005 and
  // 1031.
  const diary = days.split(' ').flatMap((name, i) => {
    const row = (author: number, title: string) => [String(author), '崇州', title, moments[Math.floor(i / 6)]]
    return [row(1004 + i, `${name}的院子`), ...(i % 2 ? [row(1030 + (i % 14), `${name}这天的饭桌`)] : [])]
  })
  // Ages run from 30 days in steps of ten. These posts join the articles after remarks is built
  // and are not in texts, so they get neither comments nor likes here.
  const oldPosts = diary.map((row, i) => ({ ...write(5, 32_101 + i, row), create_time: now() - (30 + 10 * i) * day }))
  articles.push(...oldPosts)

  const comments = [...remarks, ...longTalk(3, 32_015), ...longTalk(3, 33_002), ...longTalk(10, 35_000)]

  // The newcomer starts without likes.
  const likes = [...texts, ...films].flatMap(({ article_id, create_time }): Tie[] =>
    world.users
      .slice(0, 30)
      .filter(({ user_id }) => user_id !== newcomer.user_id && luck(3) === 0)
      .map(({ user_id }, i) => ({ user_id, type: 3, object_id: article_id, create_time: create_time + i * 600 })),
  )

  // Kept in a list of their own and never pushed to articles; their ids stay clear of the numbers
  // used above.
  const goneArticles = [
    { ...write(5, 32_901, ['1016', '崇州', '河边的野菜', '洗干净，凉拌就好']), create_time: now() - 5 * day },
    { ...film(write(2, 33_902, ['1011', '', '桃花开了', '去年春天拍的']), 0), create_time: now() - 6 * day },
  ]
  // The numbers in ingredients are material ids from fieldNews.ts: 73_000 is the first of the
  // third category, 71_003 the fourth of the first.
  const trends = ['秧苗出水了，一天一个样', '鸭棚换了新稻草', '第一锅新米饭，配自家腌的萝卜'].map((text, i) => ({
    ...write(5, 32_801 + i, ['1002', '崇州·桤泉镇', '', text]),
    is_trend: true,
    ingredients: [[], [], [73_000, 71_003]][i],
  }))
  articles.push(...trends)
  return { articles, goneArticles, comments, likes, banners: seedBanners(opening), reviewed_version: '1.0.6' }
}

/** Many comments, three levels deep: every fourth begins a thread, and the first thread is the longest. */
function longTalk(type: number, object_id: number): Comment[] {
  const first = object_id * 1000
  // Chosen by i % 4: a new thread, an answer to the comment before, an answer to that answer, and
  // one more for the very first comment. So 4 begins a thread, 5 answers 4, 6 answers 5, and 7
  // goes to comment 0.
  const answered = [() => 0, (i: number) => first + i - 1, (i: number) => first + i - 1, () => first]
  return Array.from({ length: 90 }, (_, i) => ({
    comment_id: first + i,
    type,
    object_id,
    parent_id: answered[i % 4](i),
    user_id: i === 2 ? 1001 : 1004 + ((i * 7) % 40),
    content: commentTexts[i % commentTexts.length],
    create_time: now() - 2 * day + i * 600,
  }))
}

function seedBanners({ article_id }: Article): Banner[] {
  // Position, category, name, address, kind and id of what it leads to.
  const table: [number, number, string, string, number, number][] = [
    [1, 1, '开镰了，来看今年的第一块田', '', 3, article_id],
    [2, 1, '丰收节，下田割稻子', '', 4, 41_001],
    [2, 1, '桃园这周末开放', '', 4, 41_005],
    [2, 1, '崇禾农场的新米上架', '', 1, 201],
    [2, 1, '为什么稻田里要放鸭子', '', 3, 31_001],
    [2, 1, '一缸三年的好酱', '', 1, 211],
    [3, 4, '竹艺村的清晨', '崇州市道明镇', 4, 41_012],
    [3, 4, '街子古镇后山茶园', '崇州市街子镇', 4, 41_004],
    [3, 4, '岷江边的花木小镇', '温江区寿安镇', 4, 41_003],
    [3, 4, '五常的稻田木栈道', '五常市民乐乡', 4, 41_008],
    [4, 0, '一块地，一个季节', '', 1, 201],
    [4, 0, '茶山等你认养', '', 1, 203],
    [5, 0, '清晨摘，上午到', '', 1, 202],
    [5, 0, '林子里长大的鸡', '', 1, 204],
    [6, 2, '乡村里的新鲜事', '', 3, 31_003],
  ]
  // Pictures are numbered by the row's place, so moving a row changes its picture and its
  // banner_id. Only position 1 carries an article_id.
  return table.map(([position, cate_id, name, address, type, type_id], i) => ({
    banner_id: 45_001 + i,
    position,
    cate_id,
    name,
    address,
    url: `/images/scene/banner-${i}.svg`,
    type,
    type_id,
    article_id: position === 1 ? article_id : undefined,
  }))
}
