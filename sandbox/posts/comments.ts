/*
 * Keeps the comments on articles, activities and village videos in one flat list, and nests them
 * into threads when they are read. Replies store the type and object_id of the whole thread, and
 * parent_id alone says what they answer, so one filter finds everything said about an object. New
 * comments go to the end of world.comments, and both latestComment and the deletion depend on that
 * order.
 */
import { find, newId, now, onePage, refuse, signedIn, sparse, type Domain, type User, type World } from '../domain.ts'
import { isLiked, likesOf } from './likes.ts'

declare module '../domain.ts' {
  interface World {
    comments: Comment[]
  }
}

export interface Comment {
  comment_id: number
  /** What the whole thread is about: 3 article, post or video, 4 activity, 10 a village's video. */
  type: number
  object_id: number
  /** The comment that this one answers; 0 for the first of a thread. */
  parent_id: number
  user_id: number
  content: string
  create_time: number
}

const isOn = (type: unknown, object_id: unknown) => (comment: Comment) =>
  comment.type === Number(type) && comment.object_id === Number(object_id)

export const commentsOn = (world: World, type: number, object_id: number) =>
  world.comments.filter(isOn(type, object_id))

export function latestComment(world: World, type: number, object_id: number) {
  const latest = commentsOn(world, type, object_id).at(-1)
  return latest ? { author: find(world.users, 'user_id', latest.user_id).user_name, content: latest.content } : {}
}

/** Who wrote, filmed or organises what is commented; a village's video is nobody's. */
function authorOf(world: World, { type, object_id }: Comment) {
  if (type === 3) return world.articles.find(({ article_id }) => article_id === object_id)?.create_id
  if (type !== 4) return
  // An activity names only its farm, so the author is that farm's user; if either is gone the
  // result is undefined and is_author becomes 0.
  const farm_id = world.activities.find(({ activity_id }) => activity_id === object_id)?.farm_id
  return world.farms.find((farm) => farm.farm_id === farm_id)?.farm_user_id
}

/**
 * Comments with the same time fall back to the id, the higher one first.
 */
const newestFirst = (one: Comment, other: Comment) =>
  other.create_time - one.create_time || other.comment_id - one.comment_id

/**
 * Calls itself for the answers, so the nesting goes as deep as the thread. A reply leaves with
 * type 7 and its parent's id as object_id: comment 12 answering 9 on article 5 is stored with 3
 * and 5 but sent with 7 and 9. The children must therefore be looked up by the stored values taken
 * out at the top, not by those in the record.
 */
function commentRecord(world: World, comment: Comment, me?: User): CommentRecord {
  const { comment_id, parent_id, user_id, type, object_id } = comment
  const { user_name, header } = find(world.users, 'user_id', user_id)
  const farm = type === 10 ? undefined : world.farms.find(({ farm_user_id }) => farm_user_id === user_id)
  const record = {
    ...comment,
    ...(parent_id && { type: 7, object_id: parent_id }),
    author: user_name,
    author_header: header,
    farm_id: farm?.farm_id ?? 0,
    is_author: Number(user_id === authorOf(world, comment)),
    like: likesOf(world, 7, comment_id).length,
    is_like: Number(isLiked(world, me?.user_id, 7, comment_id)),
    update_time: comment.create_time,
    child: commentsOn(world, type, object_id)
      .filter((other) => other.parent_id === comment_id)
      .sort(newestFirst)
      .map((reply) => commentRecord(world, reply, me)),
  }
  return sparse(record, 'farm_id', 'is_author', 'like', 'is_like')
}
type CommentRecord = Comment & { author: string; author_header: string; update_time: number; child: CommentRecord[] }

export const comments: Domain = {
  services: {
    '/api/commentList': ({ world, me, body }) => {
      // Only first comments are paged, while the count takes in the replies: 3 first comments with
      // 4 replies give 7.
      const about = commentsOn(world, Number(body.type), Number(body.object_id))
      const first = about.filter(({ parent_id }) => !parent_id).sort(newestFirst)
      return { list: onePage(first, body).map((comment) => commentRecord(world, comment, me)), count: about.length }
    },

    // The author is whoever the token names, whatever else the request says.
    '/api/commentAdd': signedIn(({ world, me, body }) => {
      const content = String(body.content ?? '').trim()
      if (!content) throw refuse(400, '请输入评论内容')
      const answered =
        Number(body.type) === 7
          ? find(world.comments, 'comment_id', body.parent_id || body.object_id, '该评论已删除')
          : undefined
      // An answer takes over the thread's type and object_id from the comment it answers, since
      // type 7 in the request names no thread.
      const { type, object_id } = answered ?? { type: Number(body.type), object_id: Number(body.object_id) }
      if (type === 3) find(world.articles, 'article_id', object_id)
      const comment_id = newId(world)
      const parent_id = answered?.comment_id ?? 0
      world.comments.push({ comment_id, type, object_id, parent_id, user_id: me.user_id, content, create_time: now() })
      return { comment_id }
    }),

    // The first comment of a thread takes the thread along; what answers a reply stays.
    '/api/commentDel': signedIn(({ world, me, body }) => {
      const gone = find(world.comments, 'comment_id', body.comment_id, '该评论已删除')
      if (gone.user_id !== me.user_id) throw refuse(403, '只能删除自己的评论')
      // One pass is enough as long as a reply stands after what it answers: with 2 answering 1 and
      // 3 answering 2, deleting 1 collects 2 and then 3. Deleting 2 instead hangs 3 under 1.
      const ids = new Set([gone.comment_id])
      for (const comment of world.comments) {
        if (!ids.has(comment.parent_id)) continue
        if (gone.parent_id) comment.parent_id = gone.parent_id
        else ids.add(comment.comment_id)
      }
      world.comments = world.comments.filter(({ comment_id }) => !ids.has(comment_id))
    }),
  },
}
