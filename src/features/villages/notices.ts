import { open, setStore } from '@/host'
import type { VillageNotice } from './village'

declare module '@/host/storage' {
  interface Stored {
    /** Address of the notice that its village has just opened: no link can bring another one. */
    openedNotice: string
  }
}

export function openNotice({ url = '', tittle = '' }: VillageNotice) {
  setStore('openedNotice', url)
  return open('/package_country/pages/noticePreview/index', { url, title: tittle })
}
