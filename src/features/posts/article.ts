import { ref } from 'vue'
import { takeStore } from '@/host'
import { ask, submit, tellFailure } from '@/utils/api'
import type { ArticleDetail } from '@/utils/posts'

declare module '@/utils/api' {
  interface Answers {
    '/api/viewAdd': void
  }
}
declare module '@/host/events' {
  interface Events {
    /** An article's page has closed: how its viewer left it. */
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

  async function load() {
    if (!article.value) state.value = 'loading'
    try {
      const found = article_id
        ? await ask('/api/artDetail', { article_id }, { quiet: true })
        : { article: handedOver() }
      article.value = found?.article ?? undefined
      state.value = article.value ? 'shown' : 'lost'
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
