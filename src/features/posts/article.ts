import { ref } from 'vue'
import { takeStore } from '@/host'
import { apiRequest, submit, tellFailure } from '@/utils/api'
import type { ArticleDetail } from '@/utils/posts'

declare module '@/utils/api' {
  interface Answers {
    '/api/viewAdd': void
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

/** What the page before has left, for an address without an id. */
function handedOver(): ArticleDetail | undefined {
  const left = takeStore('space')
  return left ? JSON.parse(left) : undefined
}

/** The record of an article or a post, and whether it can be shown. */
export function useArticle(article_id: string | undefined) {
  const article = ref<ArticleDetail>()
  /** `lost`: deleted, private, or never there. */
  const state = ref<'loading' | 'shown' | 'lost' | 'failed'>('loading')

  async function find() {
    if (!article_id) return { code: 200, article: handedOver() }
    const { code, data } = await apiRequest('/api/artDetail', { article_id })
    return { code, article: data?.article ?? undefined }
  }

  async function load() {
    if (!article.value) state.value = 'loading'
    try {
      const found = await find()
      const isAnswer = [200, 400, 403].includes(found.code) // anything else tells nothing about the article
      if (isAnswer) article.value = found.article
      state.value = article.value ? 'shown' : isAnswer ? 'lost' : 'failed'
    } catch (error) {
      tellFailure(error)
      if (!article.value) state.value = 'failed'
    }
  }
  return { article, state, load }
}

/** Tells the server that somebody has looked: 1 at an article, 7 at a person's profile. Nobody waits for it. */
export const countView = (type: 1 | 7, object_id: string, author_id: number) =>
  submit('/api/viewAdd', { type, object_id, author_id }, { quiet: true }).catch(() => {})
