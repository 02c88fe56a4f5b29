import { computed, reactive, ref } from 'vue'
import { confirm, getStore, remember, RequestError, withLoading } from '@/host'
import { ContentObjectType, toggleMark } from '@/records/likes'
import { ask, change, named, type Lacking } from '@/utils/api'
import { useDraft, type Draft } from '@/utils/drafts'
import { checkContentAllowed } from '@/utils/forms'
import { isSameId } from '@/utils/ids'
import { oneAtATime } from '@/utils/oneAtATime'
import { usePager, type Pager, type PageRequest } from '@/utils/pager'
import { sendOnce, unlessFound } from '@/utils/sendOnce'
import { promptLogin } from '@/utils/session'

declare module '@/utils/api' {
  interface Services {
    '/api/commentList': (sent: PageRequest & { type: CommentedType; object_id: number }) => {
      list?: ToldComment[]
      count?: number
    }
    '/api/commentAdd': (
      sent: CommentPlace & Pick<CommentItem, 'author' | 'author_header' | 'parent_id' | 'content'>,
    ) => { comment_id: number }
    '/api/commentDel': (sent: CommentPlace & { comment_id: number }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** What somebody was saying, and to whom, when the comments closed or the sign-in ended; each thing has its own. */
    comment: Draft<{ text: string; answered?: CommentItem }>
  }
}

/** What people comment: 3 a post, an article or a farm's video, 4 an activity, 10 a village's video. */
export type CommentedType = 3 | 4 | 10
/** What a comment belongs to. An answer belongs to the comment (7) that it answers, and is itself what is deleted. */
interface CommentPlace {
  type: CommentedType | 7
  object_id: number
}

export interface CommentItem {
  comment_id: number
  /** The comment that this one answers; 0 for the first of a thread. */
  parent_id: number
  user_id: number
  author: string
  author_header: string
  /** The author's farm, or 0. */
  farm_id?: number
  content: string
  create_time: number
  update_time: number
  like: number
  is_like: number
  /** The commenter wrote what is commented. */
  is_author?: number | boolean
  /** The answers, each with its own; once loaded the whole thread, in the order in which it is read. */
  child: CommentItem[]
  /** Whom a reply to a reply answers. */
  fatherName?: string
  /** All answers show, not only the first two. */
  isOpen?: boolean
}

/** What the service may leave out. */
const untold = { parent_id: 0, author: '', author_header: '', like: 0, is_like: 0 }
export type ToldComment = Lacking<Omit<CommentItem, 'child'>, keyof typeof untold> & { child?: ToldComment[] }

/** A comment's answers as one list: each is followed by its own answers, which name whom they answer. */
const flattenReplies = (replies: ToldComment[] = [], fatherName?: string): CommentItem[] =>
  replies.flatMap((reply) => [
    { ...untold, ...reply, fatherName, child: [] },
    ...flattenReplies(reply.child, reply.author),
  ])

interface Subject {
  type: CommentedType
  id: number
  /** Who wrote or filmed it. */
  authorId?: number
}

/**
 * The comments on something, without a screen: lists them, answers, likes and deletes. `changed` hears by how many their
 * number has grown.
 */
export function useComments({ type, id, authorId }: Subject, size: number, changed: (by: number) => void = () => {}) {
  const count = ref(0)

  /**
   * The server counts its pages from the newest comment, so that whatever was added or deleted here moves them: the next
   * page is the one on which the next comment stands now. A page of known ones alone isn't the end, as others may have
   * written meanwhile, unless it is the one before once more.
   */
  async function load({ current_page, page_size }: PageRequest) {
    let place = current_page && Math.floor(list.rows.length / page_size)
    for (let last = ''; ; place++) {
      const answer = await ask('/api/commentList', { type, object_id: id, current_page: place, page_size })
      if (answer === undefined) return
      count.value = answer?.count ?? 0
      const known = new Set(current_page ? list.rows.map(({ comment_id }) => comment_id) : [])
      const found = answer?.list ?? []
      const rows = found
        .filter(({ comment_id }) => !known.has(comment_id))
        .map((comment) => ({ ...untold, ...comment, child: flattenReplies(comment.child) }))
      const more = found.length >= page_size && JSON.stringify(found) !== last
      last = JSON.stringify(found)
      if (rows.length || !more) return { rows, more }
    }
  }
  const list: Pager<CommentItem> = usePager(size, load)

  function grow(by: number) {
    list.outdate()
    count.value += by
    changed(by)
  }

  const text = ref('')
  /** The comment that is being answered. */
  const answered = ref<CommentItem>()
  const about = `${type}/${id}`
  const written = () => (text.value ? { text: text.value, answered: answered.value } : undefined)
  const draft = useDraft('comment', written, { about })
  draft.follow((kept) => void ([text.value, answered.value] = [kept?.text ?? '', kept?.answered]))
  remember(`answered ${about}`, answered)

  /** True when the comment can be answered: visitors are asked to sign in. */
  function startReply(comment: CommentItem) {
    if (!getStore('user_Info')) {
      promptLogin()
      return false
    }
    answered.value = comment
    return true
  }

  /** Where a comment stands now, as the list may have been read anew: in which thread, and after how many answers. */
  function placeOf({ comment_id }: Pick<CommentItem, 'comment_id'>) {
    for (const thread of list.rows) {
      const place = [thread, ...thread.child].findIndex((one) => one.comment_id === comment_id)
      if (place >= 0) return { thread, place }
    }
  }

  function add(comment: CommentItem) {
    const father = answered.value
    const found = father && placeOf(father)
    if (!father) list.rows.unshift(comment)
    else if (found) {
      const { thread, place } = found
      thread.child.splice(place, 0, place ? { ...comment, fatherName: father.author } : comment)
      thread.isOpen = true
    }
    grow(1)
  }

  function clear() {
    text.value = ''
    answered.value = undefined
    draft.save()
  }

  /** Brings everything that shows up to date: others may have deleted what somebody likes or answers. */
  async function readAnew() {
    const before = count.value
    const { length } = list.rows
    const unfolded = list.rows.filter(({ isOpen }) => isOpen).map(({ comment_id }) => comment_id)
    await list.refresh()
    while (list.rows.length < length && list.state === 'more') await list.loadMore()
    for (const thread of list.rows) thread.isOpen ||= unfolded.includes(thread.comment_id)
    if (list.state !== 'failed' && answered.value && !placeOf(answered.value)) answered.value = undefined
    if (count.value !== before) changed(count.value - before)
  }

  /** What the user has answered the same comment, or nobody, in these words since then. */
  async function findOwn(content: string, father: number, since: number) {
    await readAnew()
    if (list.state === 'failed') throw new RequestError('request:fail')
    const isIt = (one: CommentItem) =>
      isSameId(one.user_id, getStore('user_id')) &&
      one.content === content &&
      String(one.parent_id || 0) === String(father) &&
      one.create_time >= since
    return list.rows.flatMap((comment) => [comment, ...comment.child]).find(isIt) ?? null
  }

  /** What was sent, and since when, without an answer: it may have arrived, though nobody could look yet. */
  let lost: { content: string; since: number } | undefined

  /** Sends what was typed; true once it stands in the list. */
  const send = oneAtATime(async () => {
    const content = text.value.trim()
    const me = getStore('user_Info')
    if (!content) return false
    if (!me) {
      promptLogin()
      return false
    }
    const father = answered.value?.comment_id ?? 0
    const now = Math.floor(Date.now() / 1000)
    const user_id = getStore('user_id') || 0
    const written = { author: me.user_name, author_header: me.header, parent_id: father, content }
    const target = father ? { type: ContentObjectType.comment, object_id: father } : { type, object_id: id }

    async function publish() {
      if (!(await checkContentAllowed(content))) return false
      const isLost = lost?.content === content
      const since = isLost ? lost!.since : now - 60
      const find = () => findOwn(content, father, since)
      const send = () =>
        ask('/api/commentAdd', { ...written, ...target }, { tell: 'always' })
          .then(named)
          .catch(unlessFound(find))
      const added = await sendOnce(
        { name: '评论', isPart: true },
        async () => (isLost && (await find())) || ((await send()) ?? false),
      )
      lost = added === undefined ? { content, since } : undefined
      if (added === false && father) await readAnew()
      if (!added) return false
      const place = placeOf(added)
      if (place) place.thread.isOpen = true
      else {
        const times = { create_time: now, update_time: now }
        const is_author = Number(isSameId(user_id, authorId))
        add({ ...written, ...times, ...added, user_id, is_author, like: 0, is_like: 0, child: [] })
      }
      return true
    }
    if (!(await withLoading(publish()))) return false
    clear()
    return true
  })

  /** Offers to delete a comment of one's own; the first of a thread takes the thread along. */
  const remove = oneAtATime(async (comment: CommentItem) => {
    if (!isSameId(comment.user_id, getStore('user_id'))) return
    if (!(await confirm('温馨提示', '是否删除该评论?'))) return
    const { comment_id } = comment
    const isFirst = !comment.parent_id
    const target = isFirst ? { type, object_id: id } : { type: ContentObjectType.comment, object_id: comment_id }
    if (!(await change('/api/commentDel', { comment_id, ...target }, readAnew))) return
    const found = placeOf(comment)
    if (found && isFirst) list.rows = list.rows.filter((one) => one !== found.thread)
    else if (found) found.thread.child.splice(found.place - 1, 1)
    if (answered.value && !placeOf(answered.value)) answered.value = undefined
    grow(isFirst ? -1 - comment.child.length : -1)
  })

  const like = (comment: CommentItem) =>
    toggleMark(comment, 'is_like', { type: ContentObjectType.comment, id: comment.comment_id, reload: readAnew })

  return reactive({
    list,
    /** All comments and answers, as the server counts them. */
    count,
    text,
    answering: computed(() => answered.value?.author),
    startReply,
    /** What is typed next is a comment of its own, unless an answer has been begun. */
    begin: () => void (text.value || (answered.value = undefined)),
    send,
    remove,
    like,
  })
}
export type Comments = ReturnType<typeof useComments>
