import { reactive } from 'vue'
import { loadPart, type PickedFile } from '@/host'
import { drawablePicture } from './shrink'

/** What cuts pictures comes with the first one. */
export const loadCutter = () =>
  loadPart(async () => {
    const [library] = await Promise.all([import('vue-advanced-cropper'), import('vue-advanced-cropper/dist/style.css')])
    return library.Cropper
  })

export interface CropSize {
  width: number
  height: number
  /** Any shape, of this area at most. */
  free?: boolean
}

/** What a page's `Cropper` shows: nothing while there is no `url`. */
export interface CropState extends CropSize {
  url: string
  ok(cut: PickedFile): unknown
  cancel(): void
}

type Accept = (cut: PickedFile) => boolean | Promise<boolean>
interface CropOptions {
  /** A picture stays until this has answered true. */
  accept?: Accept
  /** Whoever cancels one picture gives up all of them. */
  isTogether?: boolean
}

/** Lets the user cut pictures. The page shows `<Cropper :crop="cropComponent" />`. */
export function useCropper() {
  const cropComponent: CropState = reactive({ url: '', width: 800, height: 800, ok: () => {}, cancel: () => {} })

  const cropOne = (url: string, size: CropSize, accept: Accept) =>
    new Promise<PickedFile | undefined>((resolve) => {
      const ok = async (cut: PickedFile) => void ((await accept(cut)) && resolve(cut))
      Object.assign(cropComponent, { url, free: false, ...size, ok, cancel: () => resolve(undefined) })
    })

  /** Shows one picture after the other, and gives those that the user did not cancel. */
  async function crop(
    pictures: PickedFile[],
    size: CropSize,
    { accept = () => true, isTogether = false }: CropOptions = {},
  ) {
    await loadCutter()
    let cut: PickedFile[] = []
    for (const { path } of pictures) {
      const done = await cropOne(await drawablePicture(path), size, accept) // the cutter draws all of it
      if (done) cut.push(done)
      else if (isTogether) {
        cut = []
        break
      }
    }
    cropComponent.url = ''
    return cut
  }

  return { cropComponent, crop }
}
