/*
 * Holds the state of the video form: a title and one media resource, from which the film to store
 * or publish is computed. An edited film is filled in first, then a kept draft may be resumed over
 * it. Picking replaces the resource and uploads it at once, and publishing sends the address that
 * the upload left on it. A resource that was removed or replaced meanwhile no longer reports its
 * outcome.
 */
import { computed, onUnmounted, reactive, ref } from 'vue'
import type { ArticlePublication } from '@/features/creator/articleForm'
import { getStore, handed, toast } from '@/host'
import { useSignature } from '@/records/member'
import { ownWorks } from '@/records/posts'
import { listFilms, type Film } from '@/records/videos'
import { submit } from '@/utils/api'
import { useDraft, whenChanged, type Draft } from '@/utils/drafts'
import { findIn, sendOnce, unlessFound } from '@/utils/sendOnce'
import { storedImage, uploadResource, useMediaUpload, type MediaResource } from '@/utils/upload'
import { videoServer } from './videoServer'

declare module '@/host/storage' {
  interface Stored {
    /** A video that is not published yet. */
    videoAdd: Draft<VideoDraft>
  }
}
declare module '@/utils/api' {
  interface Services {
    '/api/articleAdd': (sent: FilmPublication | ArticlePublication) => unknown
    '/api/articlEdit': (sent: (FilmPublication | ArticlePublication) & { article_id: number }) => void
  }
}

/**
 * Fields that go out under the names they have on a film record.
 */
type Written = 'tittle' | 'header' | 'video' | 'create_id' | 'author'
interface FilmPublication extends Pick<Film, Written>, Required<Pick<Film, 'author_header' | 'width' | 'height'>> {
  cate_id: 2
  /** Whole seconds. */
  duration: string
}

interface VideoDraft {
  /** Address of the video; empty when it had not arrived. */
  src: string
  /** Address of the picture that stands for it. */
  header: string
  /**
   * Whole seconds, as the form rounds before it stores.
   */
  duration: number
  height: number
  width: number
  tittle: string
}

/** A video may last this long, in seconds. */
const longest = 30

/**
 * Rebuilds a resource from its addresses, so a film that is already on the server shows in the
 * form without another upload. Its size in bytes is not kept, hence 0.
 */
const storedVideo = ({ src, header, duration, height, width }: VideoDraft): MediaResource => ({
  ...storedImage(src),
  resourceType: 'video',
  onlineThumbPath: header,
  videoInfo: { duration, size: 0, width, height },
})

/**
 * A failed request does not tell whether the server stored the film. The author's first ten films
 * are therefore searched for one with the same title and address before the failure counts.
 */
async function add(written: FilmPublication) {
  const { tittle, video } = written
  const latest = { current_page: 0, page_size: 10, create_id: getStore('user_id') || 0 }
  const find = async () => findIn(await listFilms(latest), { tittle, video })
  return submit('/api/articleAdd', written, { failure: '发布失败' }).catch(unlessFound(find))
}

/** A video with its title, from the moment it is picked. */
export function useVideoForm(isEdit: boolean) {
  const signature = useSignature()
  const tittle = ref('')
  const video = ref<MediaResource>()

  // Without a video this yields empty addresses and zeros, so a draft can consist of a title
  // alone. A duration of 8.04 becomes 8.
  const film = computed((): VideoDraft => {
    const { onlinePath = '', onlineThumbPath = '', videoInfo } = video.value ?? {}
    const { duration = 0, height = 0, width = 0 } = videoInfo ?? {}
    return {
      src: onlinePath,
      header: onlineThumbPath,
      duration: Math.round(duration),
      height,
      width,
      tittle: tittle.value,
    }
  })
  // The handed-over film is asked for only when editing. If there is none, edited stays undefined
  // and the form reports itself as lost.
  const handedOver = isEdit && handed('videoDetail')
  const edited: Film | undefined = handedOver ? JSON.parse(handedOver) : undefined
  function fill(start?: VideoDraft) {
    if (!start) return
    tittle.value = start.tittle
    video.value = start.src ? storedVideo(start) : undefined
  }
  if (edited) {
    const { video: src, duration, height = 0, width = 0 } = edited
    // Film records and drafts differ in shape: the address is called video there and src here, and
    // the duration is turned into a number.
    fill({ ...edited, src, duration: Number(duration), height, width })
  }
  const id = edited?.article_id
  const draft = useDraft(
    'videoAdd',
    whenChanged(() => film.value),
    { isEdit, id, guardsEdit: true },
  )
  // Comes after the edited film has been filled in, so a resumed draft replaces it and not the
  // other way round.
  draft.resume(fill)

  // Stops a running upload before letting go of the resource. Clearing it also makes send drop the
  // outcome, should the upload end all the same.
  function remove() {
    video.value?.cancelUpload?.()
    video.value = undefined
  }
  onUnmounted(remove) // the draft has been kept by now, and nobody waits for the film any more

  async function send(item: MediaResource) {
    await uploadResource([item], videoServer)
    if (item !== video.value) return // another has taken its place
    // Success is read from the address on the item, which is empty as long as the upload has not
    // succeeded.
    if (item.onlinePath) toast('上传视频成功', { icon: 'success', duration: 2000 })
    else toast('上传视频失败', { icon: 'error', duration: 2000 })
  }

  const { chooseImage } = useMediaUpload(videoServer)
  async function pick() {
    const picked = reactive<MediaResource[]>([])
    // Choosing does not upload yet, because the length has to be checked first.
    await chooseImage({
      vmodeLsit: picked,
      mediaType: ['video'],
      sourceType: ['album', 'camera'],
      maxSize: Infinity,
      isUpload: false,
    })
    // Nothing is picked when the chooser is closed without a choice, and the present video stays.
    const [item] = picked
    if (!item) return
    const { duration } = item.videoInfo!
    // Fractions are dropped before comparing: 30.9 seconds pass, while 31.2 are refused and
    // reported as 31.
    if (Math.floor(duration) > longest)
      return toast(`视频有${Math.round(duration)}秒，请选择${longest}秒以内的`, { duration: 3000 })
    // Happens only once the new film is accepted, so one that is too long leaves the present video
    // and its upload alone.
    remove()
    video.value = item
    // Passes the reactive object as the ref holds it, since send compares by identity with
    // video.value.
    return send(video.value)
  }

  /** True once the server has it. */
  async function publish() {
    // The form's src is sent as video and the duration as text. Nothing is checked here: an empty
    // address or title would go out as it is.
    const { src, duration, ...rest } = film.value
    const written: FilmPublication = {
      ...rest,
      video: src,
      duration: String(duration),
      cate_id: 2,
      ...signature(),
      create_id: getStore('user_id') || 0,
    }
    // An edit names its article, so repeating it changes the same film again. A new film goes
    // through sendOnce, as a repeat could create a second one.
    const isDone = edited
      ? await submit('/api/articlEdit', { ...written, article_id: edited.article_id! }, { failure: '修改失败' })
      : await sendOnce({ name: '视频', ...ownWorks(1) }, () => add(written))
    // After a failure the draft stays, so what was written is not lost.
    if (isDone) draft.discard()
    return Boolean(isDone)
  }

  return reactive({
    tittle,
    video,
    draft,
    isLost: isEdit && !edited,
    pick,
    remove,
    // Needs a video in the form, and sends the same resource again without a new choice.
    retry: () => send(video.value!),
    publish,
  })
}
