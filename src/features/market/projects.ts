import { askList, type PageRequest } from '@/utils/pager'

/** Land that buyers rent while a farm tills it. Times are in seconds. */
export interface Project {
  project_id: number
  header: string
  name: string
  operate_start?: number
  operate_end?: number
  info_string: string
  /** Fen for a plot. */
  price: number
}

declare module '@/utils/api' {
  interface Services {
    '/api/porjectList': (sent: PageRequest & { cate_id?: number; key_word?: string }) => { list?: Project[] }
  }
}

/** One page of all projects, or of those that a search finds. */
export const loadProjects = (page: PageRequest, search: { cate_id?: 0; key_word?: string } = {}) =>
  askList('/api/porjectList', { ...page, ...search })
