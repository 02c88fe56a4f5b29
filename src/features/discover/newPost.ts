/*
 * Signed-in users choose up to nine pictures, which are uploaded and then handed to the form page
 * through the store under `prepareImg`.
 */
import { open, setStore, topPage, usePage, withLoading } from '@/host'
import { lastOnly } from '@/utils/latest'
import { oneAtATime } from '@/utils/oneAtATime'
import { requestAlbumPermission } from '@/utils/permissions'
import { isSignedIn, promptLogin } from '@/utils/session'
import { uploadResource, useMediaUpload } from '@/utils/upload'

/** Begins a post with pictures from the album; its form opens once all of them have arrived. */
export function useNewPost() {
  const page = usePage()
  const { chooseImage } = useMediaUpload()

  const pick = oneAtATime(async () => {
    const content = '需要相册权限才能发布动态，是否前往设置开启？'
    if (!(await requestAlbumPermission({ content }))) return
    return chooseImage({ count: 9, isCrop: false, isUpload: false })
  })

  const begin = lastOnly()
  return async function create() {
    if (!isSignedIn()) return promptLogin()
    const pictures = await pick()
    if (!pictures?.length) return
    // `begin()` comes after the choice, so closing the album without a picture leaves an upload
    // that is still running the last one.
    const isLast = begin()
    await withLoading(uploadResource(pictures), '上传中')
    // One picture without `onlinePath` holds back all nine.
    if (!isLast() || topPage.value !== page || pictures.some(({ onlinePath }) => !onlinePath)) return
    setStore('prepareImg', pictures)
    open('/package3/pages/community/postEssay')
  }
}
