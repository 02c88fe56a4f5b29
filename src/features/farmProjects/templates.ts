import type { ProjectTemplate } from './projectForm'

declare module '@/utils/api' {
  interface Answers {
    '/api/projectModelList': { list: ProjectTemplate[] }
    '/api/projectModelDel': void
  }
}
