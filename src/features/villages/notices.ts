import { open } from '@/host'
import type { VillageNotice } from './village'

export const openNotice = ({ url, tittle = '' }: VillageNotice) =>
  open('/package_country/pages/noticePreview/index', { url, title: tittle })
