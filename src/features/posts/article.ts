import { handed, tellAll } from '@/host'
import { readText, type ArticleDetail } from '@/records/posts'
import { apiRequest, submit } from '@/utils/api'
import { HandledError } from '@/utils/failures'
import { useRecord } from '@/utils/record'

declare module '@/utils/api' {
  interface Services {
    '/api/viewAdd': (sent: { type: 1 | 7; object_id: string | number; author_id: number }) => void
  }
}
declare module '@/host/events' {
  interface Events {
    /** For whoever opened an article: how its viewer left it. The app's own lists hear of each change by `essayUpdataItem`. */
    uploadSpaceArticle: Pick<ArticleDetail, 'article_id' | 'has_like' | 'has_follow'> & {
      has_follow_author: number | boolean
    }
  }
}

/** The record of a post; the page of an article asks with `type` 3. */
export function useArticle(article_id: string | number | undefined, type?: 3) {
  const left = article_id ? undefined : handed('space') // what the page before shows of it
  return useRecord<ArticleDetail>(async () => {
    if (!article_id) return left ? (JSON.parse(left) as ArticleDetail) : undefined
    const { code, data } = await apiRequest('/api/artDetail', { article_id, type })
    if (![200, 400, 403].includes(code)) throw new HandledError('this tells nothing about the article')
    if (!data?.article) tellAll('essayUpdataItem', { name: 'remEssayItem', id: Number(article_id) }) // lists may still offer it
    return data?.article && readText(data.article)
  })
}

/** Tells the server that somebody has looked: 1 at an article, 7 at a person's profile. Nobody waits for it. */
export const countView = (type: 1 | 7, object_id: string | number, author_id: number) =>
  submit('/api/viewAdd', { type, object_id, author_id }, { tell: 'refusals' }).catch(() => {})
