/*
 * Holds the state behind the form of a post, new or edited, and sends it to the server. The
 * reactive post is the single source: the draft, the picture addresses and the publication are
 * derived from it. An edited article fills it during setup, and an accepted draft then replaces
 * that content. Once the server has accepted a publication, the draft is discarded and the lists
 * are told, in that order.
 */
import { computed, onUnmounted, reactive, watch } from 'vue'
import { getStore, handed, refill, takeStore, tellAll } from '@/host'
import { signature } from '@/records/member'
import { listPosts, picturesOf, typedText, type ArticleDetail } from '@/records/posts'
import { submit } from '@/utils/api'
import { useDraft, whenChanged, type Draft } from '@/utils/drafts'
import { findIn, sendOnce, unlessFound } from '@/utils/sendOnce'
import { storedImage, type MediaResource } from '@/utils/upload'
import { takePicked } from './newPost'

declare module '@/host/storage' {
  interface Stored {
    /** A post that is not published yet. */
    newsDraft: Draft<PostDraft>
  }
}
declare module '@/utils/api' {
  interface Services {
    '/api/artAdd': (sent: PostPublication) => unknown
    '/api/artEdit': (sent: PostPublication & { article_id: number }) => void
  }
}

type Written = 'tittle' | 'content' | 'address' | 'header' | 'image' | 'author' | 'author_header'
interface PostPublication extends Pick<ArticleDetail, Written> {
  cate_id: 5
}

interface PostDraft {
  formData: { tittle: string; address: string }
  arrimg1: MediaResource[]
  content1: string
}

/** Publishes a post; when the answer gets lost, the author's latest posts tell whether it has arrived. */
function add(written: PostPublication) {
  const latest = { current_page: 0, page_size: 4, type: 0, cate: 0, create_id: getStore('user_id') || 0 } as const
  const { image, tittle, content } = written
  // Looks for the same title, text and pictures. When listPosts gives nothing, the result is
  // undefined rather than false: not known, as against not there.
  const isThere = async () => (await listPosts(latest))?.some((one) => findIn([one], { image, tittle, content }))
  return submit('/api/artAdd', written).catch(unlessFound(isThere))
}

const deed = { name: '动态', records: '我的主页', address: '/package3/pages/community/userDetail' } as const

/** What somebody writes, with its draft: at every change the phone keeps it. */
export function usePostForm(isEdit: boolean) {
  const post = reactive({ tittle: '', content: '', address: '', pictures: [] as MediaResource[] })

  const handedOver = isEdit && handed('space')
  const edited: ArticleDetail | undefined = handedOver ? JSON.parse(handedOver) : undefined
  if (edited) {
    const { tittle, address, image } = edited
    const content = typedText(edited.content)
    Object.assign(post, { tittle, content, address, pictures: picturesOf(image).map(storedImage) })
  }

  const written = whenChanged(() => {
    const { tittle, address, content, pictures } = post
    return { formData: { tittle, address }, arrimg1: [...pictures], content1: content }
  })
  // A photo or an address alone counts as slight; one character of title or text is enough to
  // change that.
  const isSlight = ({ formData, content1 }: PostDraft) => !formData.tittle && !content1
  const draft = useDraft('newsDraft', written, { isEdit, id: edited?.article_id, isSlight })
  // Comparing the JSON text makes a change deep inside a picture count too, such as its onlinePath
  // arriving.
  watch(() => JSON.stringify(written()), draft.saveByItself)
  onUnmounted(() => post.pictures.forEach(({ cancelUpload }) => cancelUpload?.()))

  /** A new post goes on with its draft, or begins with the pictures that were picked for it. */
  async function begin() {
    const kept = await draft.offer()
    const pictures = takePicked()
    if (!kept && isEdit) return
    if (!kept) {
      // Pictures still in memory win; the stored ones serve when that list is empty, for example
      // after the app was restarted.
      const earlier = takeStore('prepareImg') || []
      return void post.pictures.push(...(pictures.length ? pictures : earlier))
    }
    // An accepted draft wins over freshly picked pictures, so their uploads are stopped.
    for (const { cancelUpload } of pictures) cancelUpload?.()
    refill(post, { ...kept.formData, content: kept.content1, pictures: kept.arrimg1 })
  }
  begin()

  const addresses = computed(() => post.pictures.map(({ onlinePath }) => onlinePath))

  /** True once the server has it; then all lists hear of it. */
  async function publish() {
    // Expects at least one picture, and an onlinePath for each: a missing one would leave a gap in
    // image, as ['/a', ''] becomes '/a,'.
    const written: PostPublication = {
      cate_id: 5,
      tittle: post.tittle,
      content: post.content,
      address: post.address,
      header: addresses.value[0]!,
      image: addresses.value.join(','),
      ...signature(),
    }
    const isDone = edited
      ? await submit('/api/artEdit', { ...written, article_id: edited.article_id })
      : await sendOnce(deed, () => add(written))
    if (!isDone) return false
    draft.discard()
    tellAll('updataUserActFun', { isUpData: 1 })
    tellAll('essayUpdataItem', { name: 'updataNewList' })
    return true
  }

  return { post, draft, isLost: isEdit && !edited, publish }
}
