import { reactive } from 'vue'
import type { PickedFile } from '@/host/media'

export interface CropSize {
  width: number
  height: number
}

/** What a page's `Cropper` shows: nothing while there is no `url`. */
export interface CropState extends CropSize {
  url: string
  ok(cut: PickedFile): void
  cancel(): void
}

/** Lets the user cut pictures to a fixed shape. The page shows `<Cropper :crop="cropComponent" />`. */
export function useCropper() {
  const cropComponent: CropState = reactive({ url: '', width: 800, height: 800, ok: () => {}, cancel: () => {} })

  const cropOne = (url: string, size: CropSize) =>
    new Promise<PickedFile | undefined>((resolve) => {
      Object.assign(cropComponent, { url, ...size, ok: resolve, cancel: () => resolve(undefined) })
    })

  /** Shows one picture after the other, and gives those that the user did not cancel. */
  async function crop(pictures: PickedFile[], size: CropSize) {
    const cut: PickedFile[] = []
    for (const { path } of pictures) {
      const done = await cropOne(path, size)
      if (done) cut.push(done)
    }
    cropComponent.url = ''
    return cut
  }

  return { cropComponent, crop }
}
