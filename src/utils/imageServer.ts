import { pickImages, upload, withLoading, type PickedFile, type Reply } from '@/host'
import { ask, unnamed, type ApiResponse } from './api'
import { useCropper, type CropSize } from './crop'
import type { FileStore } from './objectStorage'
import { settings } from './settings'
import { imageToBase64 } from './upload'

declare module './api' {
  interface Services {
    '/api/imageUpload': (sent: { type: 2 | 5; base64: string }) => { imgaes: string }
  }
}

const path = '/api/imageUpload'
type Stored = ApiResponse<{ imgaes: string }>

/** The main server keeps the pictures of the publishing forms and the back office: `useMediaUpload(imageServer)`. */
export const imageServer: FileStore = async () => (file, onProgress) => {
  const sending = imageToBase64(file.path).then((base64) =>
    upload<Stored>({
      url: settings.BASE_URL + path,
      filePath: file.path,
      name: 'file',
      formData: { type: '5', base64 },
      timeout: 5 * 60_000, // it carries the picture twice, and the network may be slow
      onProgress,
    }),
  )
  return { done: sending.then(({ done }) => done).then(addressIn), abort: () => sending.then(({ abort }) => abort()) }
}

function addressIn({ data }: Reply<Stored>) {
  if (data.code !== 200 || !data.data?.imgaes) throw new Error(`the picture was refused: ${data.code}`)
  return data.data.imgaes
}

/** Sends one picture while the user waits; gives its address, or nothing when the server refused it. */
export async function sendImage(localPath: string, type: 2 | 5 = 5) {
  const base64 = await imageToBase64(localPath)
  const stored = await withLoading(ask(path, { type, base64 }, { tell: 'always' }))
  if (stored === undefined) return
  if (!stored?.imgaes) throw unnamed()
  return stored.imgaes
}

/** For forms with a single picture, such as a cover. The page shows `<Cropper :crop="cropComponent" />`. */
export function useImageServer() {
  const { cropComponent, crop } = useCropper()

  /** Picks a picture, has it cut, and gives its address; the cropper stays open until the server has the picture. */
  async function choosePicture(size: CropSize = { width: 800, height: 800 }, type?: 2 | 5) {
    let address: string | undefined
    const accept = async ({ path }: PickedFile) => {
      address = await sendImage(path, type)
      return Boolean(address)
    }
    await crop(await pickImages(), size, { accept })
    return address
  }

  return { cropComponent, choosePicture }
}
