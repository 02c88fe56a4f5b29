import { open, setStore, useOnTop } from '@/host'
import { oneAtATime } from '@/utils/oneAtATime'
import { requestAlbumPermission } from '@/utils/permissions'
import { isSignedIn, promptLogin } from '@/utils/session'
import { uploadResource, useMediaUpload, type MediaResource } from '@/utils/upload'

declare module '@/host/storage' {
  interface Stored {
    /** Pictures that somebody has picked for a post and that have arrived, until its form takes them. */
    prepareImg: MediaResource[]
  }
}

const arrived = (pictures: MediaResource[]) => pictures.filter(({ onlinePath }) => onlinePath)

/** What was picked for the form that opens next. Much of it is still on its way, and a path on this phone can't be stored. */
let picked: MediaResource[] = []
export function takePicked() {
  const pictures = picked
  picked = []
  return pictures
}

/** Begins a post with pictures from the album: its form shows how far they have come. */
export function useNewPost() {
  const isOnTop = useOnTop()
  const { chooseImage } = useMediaUpload()

  return oneAtATime(async () => {
    if (!isSignedIn()) return promptLogin()
    const content = '需要相册权限才能发布动态，是否前往设置开启？'
    if (!(await requestAlbumPermission({ content }))) return
    const pictures = await chooseImage({ count: 9, isCrop: false, isUpload: false })
    if (!pictures.length || !isOnTop()) return
    picked = pictures
    void uploadResource(pictures).then(() => picked === pictures && setStore('prepareImg', arrived(pictures)))
    open('/package3/pages/community/postEssay')
  })
}
