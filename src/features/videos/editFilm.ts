import { open, setStore } from '@/host'
import type { Film } from '@/records/videos'

declare module '@/host/storage' {
  interface Stored {
    /** The video that the form changes, as JSON. */
    videoDetail: string
    /** Which of the own works have changed, so that their list loads again: "1" videos, "2" articles. */
    del: string
  }
}

/** Opens the form that made a video. */
export function editFilm(film: Film) {
  setStore('videoDetail', JSON.stringify(film))
  return open('/package2/pages/create/video/video', { edit: 1 })
}
