/*
 * Builds the function that uploads one file of a video: covers go to the signed image server,
 * everything else to the main server as a form upload. Either way the caller gets a promise and a
 * way to abort.
 */
import { upload, type Reply } from '@/host'
import { HandledError } from '@/utils/failures'
import { signedImageServer } from '@/utils/imageServer'
import type { FileStore } from '@/utils/objectStorage'
import { currentToken } from '@/utils/session'
import { settings } from '@/utils/settings'

declare module '@/utils/api' {
  interface Services {
    '/api/videoUpdate': (sent: { type: '1'; file: string }) => { url?: string }
  }
}

/**
 * A reply can arrive and still bring no address; throwing turns that into a failed upload.
 */
function addressIn({ data }: Reply<{ data?: { url?: string } }>) {
  if (!data.data?.url) throw new HandledError('the video was refused')
  return data.data.url
}

/** The main server keeps the videos of creators, and the picture that stands for each. */
export const videoServer: FileStore = async () => {
  const sendPicture = await signedImageServer()
  return (file, onProgress) => {
    if (file.folder === 'thumb_video') return sendPicture(file, onProgress)
    // Films can be slow to send, so the limit is 30 × 60,000 ms, half an hour.
    const { done, abort } = upload<{ data?: { url?: string } }>({
      url: `${settings.BASE_URL}/api/videoUpdate`,
      filePath: file.path,
      name: 'file',
      formData: { token: currentToken() ?? '', type: '1', file: file.path },
      timeout: 30 * 60_000,
      onProgress,
    })
    return { done: done.then(addressIn), abort }
  }
}
