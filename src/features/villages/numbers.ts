import { formatContentCount } from '@/utils/format'

/** How long ago somebody subscribed; after 30 days the date. */
export function subscribedAgo(time?: number) {
  if (!time) return ''
  const age = Math.floor(Date.now() / 1000) - time
  if (age < 60) return '刚刚'
  if (age < 3600) return `${Math.floor(age / 60)}分钟前`
  if (age < 86_400) return `${Math.floor(age / 3600)}小时前`
  if (age < 2_592_000) return `${Math.floor(age / 86_400)}天前`
  return new Date(time * 1000).toLocaleDateString()
}

/** How many people subscribe, such as "1.5k人订阅". */
export const subscriberCount = (count?: number) => (count ? `${formatContentCount(count, 1)}人订阅` : '')
