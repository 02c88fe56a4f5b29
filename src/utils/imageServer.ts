import { pickImages, upload, withLoading, type PickedFile, type Reply } from '@/host'
import { ask, fileTimeout, unnamed, type ApiResponse } from './api'
import { useCropper, type CropSize } from './crop'
import { HandledError } from './failures'
import type { FileStore } from './objectStorage'
import { settings } from './settings'
import { imageToBase64 } from './upload'

interface Picture {
  type: 2 | 5
  /** A data URL. */
  base64: string
}
declare module './api' {
  interface Services {
    '/api/imageUpload': (sent: Picture | (Picture & { file: Blob })) => { imgaes: string }
  }
}

const path = '/api/imageUpload'
type Stored = ApiResponse<{ imgaes: string }>

/** The main server keeps the pictures of activities and the back office: `useMediaUpload(imageServer)`. */
export const imageServer: FileStore = async () => (file, onProgress) => {
  const sending = imageToBase64(file.path).then((base64) =>
    upload<Stored>({
      url: settings.BASE_URL + path,
      filePath: file.path,
      name: 'file',
      formData: { type: '5', base64 },
      timeout: fileTimeout,
      onProgress,
    }),
  )
  return { done: sending.then(({ done }) => done).then(addressIn), abort: () => sending.then(({ abort }) => abort()) }
}

function addressIn({ data }: Reply<Stored>) {
  if (data.code !== 200 || !data.data?.imgaes) throw new Error(`the picture was refused: ${data.code}`)
  return data.data.imgaes
}

async function store(base64: string, type: 2 | 5 = 5) {
  const stored = await ask(path, { type, base64 }, { tell: 'always', hasFile: true })
  if (stored === undefined) return
  if (!stored?.imgaes) throw unnamed()
  return stored.imgaes
}

/** Sends one picture while the user waits; gives its address, or nothing when the server refused it. */
export const sendImage = async (localPath: string) => withLoading(store(await imageToBase64(localPath)))

/** It keeps those of submissions and films, too, but wants to know who sends them. */
export const signedImageServer: FileStore = async () => (file, onProgress) => {
  onProgress?.() // how far a request has come isn't known
  async function send() {
    const address = await store(await imageToBase64(file.path))
    if (!address) throw new HandledError('the picture was refused')
    return address
  }
  return { done: send(), abort() {} }
}

/** For forms with a single picture, such as a cover. The page shows `<Cropper :crop="cropComponent" />`. */
export function useImageServer() {
  const { cropComponent, crop } = useCropper()

  /** Picks a picture, has it cut, and gives its address; the cropper stays open until the server has the picture. */
  async function choosePicture(size: CropSize = { width: 800, height: 800 }, type?: 2 | 5) {
    let address: string | undefined
    const accept = async ({ path }: PickedFile) => {
      const base64 = await imageToBase64(path)
      const givenUp = cutting.then(() => undefined) // nobody need wait for it then
      address = await withLoading(Promise.race([store(base64, type), givenUp]))
      return Boolean(address)
    }
    const cutting = crop(await pickImages(), size, { accept })
    await cutting
    return address
  }

  return { cropComponent, choosePicture }
}
