import { videoSummary, type VideoRecord, type VideoSummary } from '@/records/videos'
import { isSameId } from '@/utils/ids'

/** A video of the feed of all videos; a village's own has `videoType` 2. */
export interface FeedItem extends VideoRecord {
  /** A village's has an id of its own instead. */
  article_id?: number
  id?: number
  video: string
  create_id: number
  farm_id?: number
  is_fans?: boolean | number
  videoType?: number
  is_follow_village?: boolean | number
}

export function feedVideoSummary(item: FeedItem, hasDuration: boolean): VideoSummary {
  const isVillage = item.videoType === 2
  const card = videoSummary(item, !isVillage && item.is_fans)
  if (isVillage && item.is_follow_village) card.mark = '已订阅'
  if (!hasDuration) card.duration = undefined
  return card
}

interface Change {
  name: string
  value?: number
  user_id?: number
  farm_id?: number | ''
}

/** Takes over a follow that another page has changed: a farm's or author's, or a subscription to a village. */
export function takeOver(items: FeedItem[], { name, value = 0, user_id, farm_id }: Change) {
  for (const item of items) {
    const isVillage = item.videoType === 2
    if (name === 'is_follow_farm' && isVillage && isSameId(user_id, item.create_id)) item.is_follow_village = value
    if (name === 'is_fans' && !isVillage && (isSameId(user_id, item.create_id) || isSameId(farm_id, item.farm_id)))
      item.is_fans = value
  }
}
