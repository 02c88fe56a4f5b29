import { onUnmounted, reactive } from 'vue'
import {
  pickImages,
  pickVideos,
  readFile,
  toast,
  toDataUrl,
  withLoading,
  type PickedFile,
  type PickedVideo,
} from '@/host'
import { useCropper, type CropSize } from './crop'
import { HandledError } from './failures'
import type { Check } from './forms'
import { objectStorage, type FileStore } from './objectStorage'
import { shrinkPicture } from './shrink'

/** A picture or a video of a form, from the moment it is picked. Drafts keep it as it is. */
export interface MediaResource {
  resourceType: 'image' | 'video'
  /** On the phone, until the app closes; `pathOf` tells what shows it. */
  localPath: string
  /** Without its dot; a path on this device doesn't tell it. */
  extension: string
  /** Address of the stored file; empty until it is uploaded. */
  onlinePath: string
  /** In percent, where it can be told. */
  uploadProgress?: number
  /** Only while it is on its way. What has neither this nor an address has failed. */
  cancelUpload?: () => void
  /** Of a video: a picture from it, and its length in seconds. */
  thumbTempFilePath?: string
  onlineThumbPath?: string
  videoInfo?: { duration: number; size: number; width: number; height: number }
}

export interface ChooseOptions {
  /** The form's list, which grows by what is picked. */
  vmodeLsit?: MediaResource[]
  /** The most that the list may hold, 1 to 9. */
  count?: number
  mediaType?: ['image'] | ['video']
  sourceType?: ('album' | 'camera')[]
  /** Megabytes that a video, or a picture that is not cut, may have. */
  maxSize?: number
  isUpload?: boolean
  isCrop?: boolean
  cropWidth?: number
  cropHeight?: number
  /** Whoever cancels one cut gives up all that was picked with it. */
  isTogether?: boolean
  /** Places in the list that the picked files take, in order, instead of being appended. */
  editIndex?: number[]
  /** False: says nothing when it refuses something. */
  showToastState?: boolean
}

/** The text after the last dot of a path, in lower case; empty when that is no extension. */
export const fileExtension = (path: string) =>
  /\.([a-z\d]+)$/.exec(path.replace(/[?#].*/s, '').toLowerCase())?.[1] ?? ''

const extensionOf = ({ name, type }: PickedFile) => fileExtension(name) || fileExtension(type.replace('/', '.'))

/** The files that this run of the app has picked: a draft's may be from an earlier one. */
const here = new Set<string>()

/** The phone's file, or the server's once that is gone; empty where it must be picked again. */
export const pathOf = ({ localPath, onlinePath }: MediaResource) => (here.has(localPath) ? localPath : onlinePath)

export function newResource(file: PickedFile | PickedVideo): MediaResource {
  here.add(file.path)
  return {
    resourceType: 'thumbnail' in file ? 'video' : 'image',
    localPath: file.path,
    extension: extensionOf(file),
    onlinePath: '',
    uploadProgress: 0,
    ...('thumbnail' in file && {
      thumbTempFilePath: file.thumbnail.path,
      videoInfo: { duration: file.duration, size: file.size, width: file.width, height: file.height },
    }),
  }
}

/** A picture that the server has already, for a form that opens with pictures in it. */
export const storedImage = (address: string): MediaResource => ({
  resourceType: 'image',
  localPath: address,
  extension: fileExtension(address),
  onlinePath: address,
  uploadProgress: 100,
})

export const hasFailed = ({ onlinePath, cancelUpload }: MediaResource) => !onlinePath && !cancelUpload

async function uploadOne(item: MediaResource, index: number, send: Awaited<ReturnType<FileStore>>) {
  const { resourceType, localPath, extension, thumbTempFilePath } = item
  const path = resourceType === 'image' ? await shrinkPicture(localPath) : localPath
  const cover = thumbTempFilePath && (await shrinkPicture(thumbTempFilePath))
  if (!item.cancelUpload) return // stopped meanwhile
  const type = path === localPath ? extension : 'jpg'
  const showProgress = (percent?: number) => (item.uploadProgress = percent)
  const file = send({ path, folder: resourceType, index, extension: type }, showProgress)
  const thumbnail = cover ? send({ path: cover, folder: 'thumb_video', index, extension: 'jpg' }).done : undefined
  thumbnail?.catch(() => file.abort()) // the next try sends both
  item.cancelUpload = () => {
    item.cancelUpload = undefined
    file.abort()
  }
  const [onlinePath, onlineThumbPath] = await Promise.all([file.done, thumbnail])
  Object.assign(item, { onlinePath, onlineThumbPath })
}

/** What a form sends of its pictures: their addresses, joined by commas. */
export const addressesOf = (pictures: MediaResource[]) => pictures.map(({ onlinePath }) => onlinePath).join()

/** What a form that is sent says of pictures that have no address yet. */
export const pictureChecks = (pictures: MediaResource[], waiting = '图片上传中...'): Check[] => [
  [pictures.some(hasFailed), '有图片没有上传成功，请点它重试，或者删除'],
  [pictures.some(({ onlinePath }) => !onlinePath), waiting],
]

/** Uploads what has no address and isn't on its way, side by side; done when each has arrived or failed. */
export async function uploadResource(list: MediaResource[], store: FileStore = objectStorage) {
  const waiting = reactive(list).filter(hasFailed)
  if (!waiting.length) return
  for (const item of waiting)
    Object.assign(item, { uploadProgress: 0, cancelUpload: () => (item.cancelUpload = undefined) })
  const credential = store()
  await Promise.all(
    waiting.map(async (item, index) => {
      try {
        await uploadOne(item, index, await credential)
      } catch (error) {
        if (item.cancelUpload && !(error instanceof HandledError)) toast('上传失败')
      }
      item.cancelUpload = undefined
    }),
  )
}

function checkOptions(count: number, mediaType: string[], maxSize: number) {
  if (!(count >= 1 && count <= 9)) throw new RangeError('选择图片数量必须在1-9之间')
  if (mediaType.length !== 1 || !['image', 'video'].includes(mediaType[0]!))
    throw new RangeError('选择图片类型只能是image或video')
  if (!(maxSize > 0)) throw new RangeError('选择图片最大大小必须大于0')
}

/** Picks pictures or videos for a form, has pictures cut, and uploads them. The page shows `<Cropper :crop="cropComponent" />`. */
export function useMediaUpload(store = objectStorage) {
  const { cropComponent, crop } = useCropper()

  /** Gives what was picked; with `isUpload` only when each has arrived or failed. */
  async function chooseImage({
    vmodeLsit = [],
    count = 1,
    mediaType = ['image'],
    sourceType = ['album'],
    maxSize = 10,
    isUpload = true,
    isCrop = true,
    cropWidth = 800,
    cropHeight = 800,
    isTogether = false,
    editIndex = [],
    showToastState = true,
  }: ChooseOptions = {}) {
    checkOptions(count, mediaType, maxSize)
    const list = reactive(vmodeLsit)
    const isVideo = mediaType[0] === 'video'
    const refuse = (why: string) => void (showToastState && toast(why))

    const room = editIndex.length || count - list.length
    if (room <= 0) {
      refuse(`最多选择${count}${isVideo ? '个视频' : '张图片'}`)
      return []
    }
    const picked = await (isVideo ? pickVideos : pickImages)({ count: room, from: sourceType })

    function fits(file: PickedFile) {
      if (file.size > maxSize * 1024 * 1024) refuse(`${isVideo ? '视频' : '资源'}大小超出${maxSize}MB`)
      else if (!isVideo && !['png', 'jpg', 'jpeg'].includes(extensionOf(file))) refuse('请选择png、jpg、jpeg格式的图片')
      else return true
      return false
    }
    const size = { width: cropWidth, height: cropHeight }
    const files = isCrop && !isVideo ? await crop(picked, size, { isTogether }) : picked.filter(fits)

    const added = files.map((file, i) => {
      const place = editIndex[i] ?? list.length
      list[place] = newResource(file)
      return list[place]
    })
    if (isUpload) await uploadResource(added, store)
    return added
  }

  /**
   * For forms with a single picture: gives its address, or nothing when the user changed their mind or it did not
   * arrive. With `size` it is cut to that shape.
   */
  async function choosePicture(size?: CropSize) {
    const options = { isCrop: Boolean(size), cropWidth: size?.width, cropHeight: size?.height }
    const [picture] = await chooseImage({ ...options, isUpload: false })
    if (!picture) return
    waitedFor = picture
    await withLoading(uploadResource([picture], store), '上传中')
    return picture.onlinePath || undefined
  }
  let waitedFor: MediaResource | undefined
  onUnmounted(() => waitedFor?.cancelUpload?.()) // who leaves in the middle need not wait on the next page

  return { cropComponent, chooseImage, choosePicture }
}

/** Reads a picture of this device as a data URL, for the forms that send it to the main server as text. */
export async function imageToBase64(path: string) {
  const picture = await readFile(path)
  if (picture.size > 450 * 1024) {
    toast('图片大小不能超过450k')
    throw new HandledError('the picture is too large')
  }
  return toDataUrl(picture)
}
