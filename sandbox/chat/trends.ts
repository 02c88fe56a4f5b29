/*
 * Shows somebody what others did with their posts: comments and answers in one list, likes and
 * keeps in the other. Nothing is stored for this; `commentsFor` and `likesFor` turn the world's
 * comments and ties into `Deed` rows at each request. The service sorts these newest first, cuts
 * out a page, and lets `summary` describe the post at the top, which depends on that sorting. The
 * seeding writes comments and ties for a post of the first user, so both lists have something to
 * show.
 */
import { isTied } from '../account/ties.ts'
import { day, find, newId, now, onePage, signedIn, type Domain, type User, type World } from '../domain.ts'
import { isLiked } from '../posts/likes.ts'

/**
 * The shape shared by both lists. Comments carry `content` and an empty `string`; likes and keeps
 * carry a phrase in `string`, no `content`, and 0 as `comment_id`.
 */
interface Deed {
  user_id: number
  article_id: number
  time: number
  string: string
  content?: string
  comment_id: number
}

/** What others wrote under somebody's posts, and what they answered to that person's comments. */
function commentsFor(world: World, me: User): Deed[] {
  const own = new Set(
    world.comments.filter(({ user_id }) => user_id === me.user_id).map(({ comment_id }) => comment_id),
  )
  return world.comments.flatMap(({ user_id, type, object_id, parent_id, comment_id, content, create_time }) => {
    const article = world.articles.find(({ article_id }) => type === 3 && article_id === object_id)
    // Keeps a comment if the post is the person's own or if it answers one of their comments, even
    // under somebody else's post. What they wrote themselves is left out.
    if (!article || user_id === me.user_id || (article.create_id !== me.user_id && !own.has(parent_id))) return []
    return { user_id, article_id: object_id, time: create_time, string: '', content, comment_id }
  })
}

/** Who likes somebody's posts, and who keeps them. */
function likesFor(world: World, me: User): Deed[] {
  const deeds = [
    { ties: world.likes, string: '点赞了你的动态' },
    { ties: world.follows, string: '收藏了你的动态' },
  ]
  return deeds.flatMap(({ ties, string }) =>
    ties.flatMap(({ user_id, type, object_id, create_time }) => {
      const article = world.articles.find(({ article_id }) => type === 3 && article_id === object_id)
      if (article?.create_id !== me.user_id || user_id === me.user_id) return []
      // A tie without a time of its own is dated by the post, so that it can still be sorted.
      return { user_id, article_id: object_id, time: create_time ?? article.create_time, string, comment_id: 0 }
    }),
  )
}

function timeAgo(time: number) {
  // Rounded down: 90 minutes give 1 hour, 50 hours give 2 days. Under an hour, or a time still
  // ahead, reads as just now.
  const hours = Math.floor((now() - time) / 3600)
  if (hours < 1) return '刚刚'
  return hours < 24 ? `${hours}小时前` : `${Math.floor(hours / 24)}天前`
}

/** How many people acted on the post that was last acted on. */
function summary(world: World, deeds: Deed[]) {
  // Needs at least one deed, newest first; the caller sees to both.
  const about = deeds.filter(({ article_id }) => article_id === deeds[0].article_id)
  // The set counts a person once, however often they acted, and keeps the order, so `people[0]` is
  // the one who acted last.
  const people = [...new Set(about.map(({ user_id }) => user_id))].map((id) => find(world.users, 'user_id', id))
  return {
    person: people[0].user_name,
    person_header: people
      .slice(0, 2)
      .map(({ header }) => header)
      .join(),
    count: people.length,
    object_id: deeds[0].article_id,
    header: find(world.articles, 'article_id', deeds[0].article_id).header,
  }
}

export const trends: Domain = {
  seed(world) {
    const post = world.articles.find(({ create_id }) => create_id === world.users[0].user_id)!
    const words = [
      '米香隔着屏幕都闻到了',
      '我家也认养了一块',
      '下次一起去收稻子',
      '煮粥也好吃',
      '求链接',
      '孩子们一定喜欢',
    ]
    for (const [i, { user_id }] of world.users.slice(4, 18).entries()) {
      const create_time = now() - i * 0.7 * day
      const said = { type: 3, object_id: post.article_id, parent_id: 0, user_id, create_time }
      world.comments.push({ comment_id: newId(world), content: words[i % words.length], ...said })
      // Indexes 0, 4, 8 and 12 keep the post and the others like it. The check below prevents a
      // second tie where the person already has one.
      const ties = i % 4 ? world.likes : world.follows
      const tie = { user_id, type: 3, object_id: post.article_id, create_time }
      if (!isTied(ties, user_id, 3, post.article_id)) ties.push(tie)
    }
    return {}
  },

  services: {
    '/api/newTrend': signedIn(({ world, me, body }) => {
      const isComments = Number(body.type) === 1
      // Both functions return a new array, so sorting in place leaves the world's own lists alone.
      const deeds = (isComments ? commentsFor(world, me) : likesFor(world, me)).sort(
        (one, other) => other.time - one.time,
      )
      const list = onePage(deeds, body).map(({ user_id, article_id, time, string, content, comment_id }) => {
        const { user_name, header } = find(world.users, 'user_id', user_id)
        return {
          author: user_name,
          author_header: header,
          string,
          diff_time: timeAgo(time),
          content,
          comment_id,
          is_like: Number(isLiked(world, me.user_id, 7, comment_id)),
          object_id: article_id,
          header: find(world.articles, 'article_id', article_id).header,
        }
      })
      // `summary` reads the first deed and would fail on an empty list. It is given all deeds, not
      // the page, so `top` is the same on later pages.
      if (!deeds.length) return { list }
      return { list, top: { [isComments ? 'comment_top' : 'like_top']: [summary(world, deeds)] } }
    }),
  },
}
