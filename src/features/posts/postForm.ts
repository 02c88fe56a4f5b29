import type { Draft } from '@/utils/drafts'
import type { MediaResource } from '@/utils/upload'

declare module '@/host/storage' {
  interface Stored {
    /** A post that is not published yet. */
    newsDraft: Draft<PostDraft>
    /** The pictures with which somebody begins a post. */
    prepareImg: MediaResource[]
  }
}

export interface PostDraft {
  formData: { tittle: string; address: string }
  arrimg1: MediaResource[]
  content1: string
}
