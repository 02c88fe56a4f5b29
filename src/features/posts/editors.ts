import { open, setStore } from '@/host'
import type { ArticleDetail } from '@/utils/posts'

/** Opens the form that made a post; articles and farm news have none here. */
export function editorOf(post: ArticleDetail) {
  if (post.trends_id || post.type) return
  return () => {
    setStore('space', JSON.stringify(post))
    return open('/package3/pages/community/postEssay', { edit: 1 })
  }
}
