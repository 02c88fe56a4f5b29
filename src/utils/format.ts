/** A moment as the servers send it: Unix seconds, as a number or as text. */
export type Seconds = number | string | null | undefined

export const padTwo = (value: number | string) => String(value).padStart(2, '0')

/** Writes a moment by a pattern of Y, M, D, h, m and s, such as "Y-M-D h:m"; no moment gives the empty text. */
export function formatTime(seconds: Seconds, pattern: string) {
  const whole = parseInt(String(seconds))
  if (!whole) return ''
  const date = new Date(whole * 1000)
  const parts: Record<string, number> = {
    Y: date.getFullYear(),
    M: date.getMonth() + 1,
    D: date.getDate(),
    h: date.getHours(),
    m: date.getMinutes(),
    s: date.getSeconds(),
  }
  return pattern.replace(/[YMDhms]/g, (part) => padTwo(parts[part]!))
}

export const formatDate = (seconds: Seconds) => formatTime(seconds, 'Y-M-D')
export const formatMonthDay = (seconds: Seconds) => formatTime(seconds, 'M-D')
export const formatDateTime = (seconds: Seconds) => formatTime(seconds, 'Y-M-D h:m:s')
export const formatDateTimeShort = (seconds: Seconds) => formatTime(seconds, 'Y/M/D h:m')
export const formatDateSlash = (seconds: Seconds) => formatTime(seconds, 'Y/M/D')

const minute = 60_000
const hour = 60 * minute
const day = 24 * hour

/** How long ago a moment was, such as "3小时前"; after a year its date. */
export function timeAgo(seconds: Seconds) {
  if (!seconds) return ''
  const time = Number(seconds) * 1000
  const age = Date.now() - time
  if (age < minute) return '刚刚'
  if (age < hour) return `${Math.floor(age / minute)}分钟前`
  if (age < day) return `${Math.floor(age / hour)}小时前`
  if (age < 30 * day) return `${Math.floor(age / day)}天前`
  if (age < 365 * day) return `${Math.floor(age / (30 * day))}个月前`
  const date = new Date(time)
  return `${date.getFullYear()}年${date.getMonth() + 1}月${date.getDate()}日`
}

/** How often something was seen: 12345 is "1.23w". */
export function formatViewCount(count?: number | null, decimals = 2) {
  count ??= 0
  return count < 10000 ? String(count) : `${(count / 10000).toFixed(decimals)}w`
}

/** Like `formatViewCount`, and 1500 is "1.5k". */
export function formatContentCount(count?: number | null, decimals = 2) {
  count ??= 0
  return count < 1000 || count >= 10000 ? formatViewCount(count, decimals) : `${(count / 1000).toFixed(1)}k`
}

/** The length of a video: 65 is "01:05". Hours count as minutes. */
export function formatVideoDuration(seconds?: number | string | null) {
  const whole = Math.floor(Number(seconds) || 0)
  return `${padTwo(Math.floor(whole / 60))}:${padTwo(whole % 60)}`
}

/** Looks for tags up to the last ">" only: behind it each "<" would search the whole rest, and a long text stop the app. */
export function replaceTags(html: string, tags: RegExp, by = '') {
  const end = html.lastIndexOf('>') + 1
  return html.slice(0, end).replace(tags, by) + html.slice(end)
}

/** A server's rich text as one line of plain text. */
export const stripHtml = (html?: string | null) => replaceTags(html ?? '', /<\/?[^>]+>/g).replace(/&nbsp;|[\r\n]/g, '')

/** 12.5 is [12, ".5"], since prices show their decimals smaller. */
export function splitNumber(price: number | string): [number, string] {
  const [whole, decimals] = String(price).split('.')
  return [Number(whole), decimals ? `.${decimals}` : '']
}
