import { open, setStore } from '@/host'
import type { Film } from '@/records/videos'

declare module '@/host/storage' {
  interface Stored {
    /** The video that the form changes, as JSON. */
    videoDetail: string
  }
}

/** Opens the form that made a video. */
export function editFilm(film: Film) {
  setStore('videoDetail', JSON.stringify(film))
  return open('/package2/pages/create/video/video', { edit: 1 })
}
