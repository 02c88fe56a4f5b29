import { open, setStore, type Address } from '@/host'
import type { ArticleDetail } from '@/records/posts'

declare module '@/host/storage' {
  interface Stored {
    /** The article to be edited, as JSON. */
    articleDetail: string
  }
}

const editIn = (form: Address, key: 'space' | 'articleDetail', post: ArticleDetail) => {
  setStore(key, JSON.stringify(post))
  return open(form, { edit: 1 })
}

export const editArticle = (article: ArticleDetail) =>
  editIn('/package2/pages/create/imagetext/imagetext', 'articleDetail', article)

/** Opens the form that has made it: farm news, an article that belongs to something, or a post. */
export function editPost(post: ArticleDetail) {
  if (post.trends_id) return editIn('/package2/pages/create/trends/trends', 'space', post)
  if (post.type) return editArticle(post)
  return editIn('/package3/pages/community/postEssay', 'space', post)
}
