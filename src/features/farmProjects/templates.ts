import type { ProjectTemplate } from './application'

declare module '@/utils/api' {
  interface Answers {
    '/api/projectModelList': { list: ProjectTemplate[] }
    '/api/projectModelDel': void
  }
}
