import { reactive } from 'vue'
import { getStore, handed, onHandedBack, refill, tellAll } from '@/host'
import { useSignature } from '@/records/member'
import { listArticles, ownWorks, type ArticleDetail } from '@/records/posts'
import { submit } from '@/utils/api'
import { useDraft, whenChanged, type Draft } from '@/utils/drafts'
import { findIn, sendOnce, unlessFound } from '@/utils/sendOnce'
import { kinds } from './association'

declare module '@/host/storage' {
  interface Stored {
    /** An article that is not published yet. */
    articleAdd: Draft<ArticleDraft>
  }
}

type Written = 'tittle' | 'header' | 'image' | 'content' | 'address' | 'author' | 'author_header' | 'create_id'
/** An article as its form sends it: `cate_id` and `type` both say to what kind of thing it belongs. */
export interface ArticlePublication extends Pick<ArticleDetail, Written | 'cate_id' | 'type'> {
  type_id: number | ''
}

interface ArticleDraft {
  /** Addresses joined by commas. */
  arrimg: string
  tittle: string
  /** HTML. */
  content: string
  address: string
  /** The kind of thing that the article belongs to, by its place among `kinds`, and the thing's id. */
  index: number | ''
  arrid: number | ''
  /** Address of the cover. */
  path: string
}

const empty: ArticleDraft = { arrimg: '', tittle: '', content: '', address: '', index: '', arrid: '', path: '' }

/** What an article belongs to. Those of this form bear its number as their `cate_id`, whatever the server makes of `type`. */
function placeOf({ cate_id, type }: ArticleDetail) {
  const own = kinds[cate_id - 1]
  return own && (type === cate_id || type === own.type) ? cate_id - 1 : kinds.findIndex((kind) => kind.type === type)
}

function filledIn(article: ArticleDetail): ArticleDraft {
  const { image, tittle, content, address, type_id, header } = article
  const place = placeOf(article)
  const belongs = type_id && place >= 0 ? { index: place, arrid: type_id } : { index: '' as const, arrid: '' as const }
  return { arrimg: image, tittle, content, address, ...belongs, path: header }
}

/** Publishes an article. Its author's list tells whether it has arrived, unless it is about goods, for example. */
async function add(article: ArticlePublication) {
  const { tittle, content, image } = article
  const latest = { current_page: 0, page_size: 10, create_id: getStore('user_id') || 0 }
  const find = async () => findIn(await listArticles(latest), { tittle, content, image })
  return submit('/api/articleAdd', article, { failure: '发布失败' }).catch(unlessFound(find))
}

/** A new article with its draft, or one that its author corrects. */
export function useArticleForm(isEdit: boolean) {
  const signature = useSignature()
  const handedOver = isEdit && handed('articleDetail')
  const edited: ArticleDetail | undefined = handedOver ? JSON.parse(handedOver) : undefined

  const form = reactive(edited ? filledIn(edited) : { ...empty })
  const id = edited?.article_id
  const draft = useDraft(
    'articleAdd',
    whenChanged(() => form),
    { isEdit, id, guardsEdit: true },
  )
  draft.resume((kept) => refill(form, kept))

  onHandedBack('associationarr', (id) => (form.arrid = id))

  async function publish() {
    const kind = form.index === '' ? undefined : form.index + 1
    // Articles from elsewhere may be of a category that this form doesn't know, and belong to nothing.
    const isStrange = edited && (!kind || edited.cate_id > kinds.length)
    const article: ArticlePublication = {
      ...signature(),
      create_id: getStore('user_id') || 0,
      tittle: form.tittle,
      header: form.path,
      image: form.arrimg,
      content: form.content,
      address: form.address,
      cate_id: isStrange ? edited.cate_id : kind!,
      type: kind,
      type_id: form.arrid,
    }
    const isDone = edited
      ? await submit('/api/articlEdit', { ...article, article_id: edited.article_id }, { failure: '修改失败' })
      : await sendOnce({ name: '动态', ...ownWorks(2) }, () => add(article))
    if (!isDone) return false
    draft.discard()
    tellAll('essayUpdataItem', { name: 'updataNewList' })
    return true
  }

  const mayStandAlone = Boolean(edited && !edited.type_id)
  return { form, draft, isLost: isEdit && !edited, mayStandAlone, publish }
}
