import { padTwo } from '@/utils/format'

/** A moment as the chat servers send it: below 10^12 it is in seconds, else in milliseconds. */
export const toMilliseconds = (time: number) => (time < 1e12 ? time * 1000 : time)

const pause = 30 * 60_000

/** The label over a line that comes after a long pause, such as "3月5日 09:07"; empty for all others. */
export function timeLabel(time?: number, previous?: number) {
  if (!time || !previous) return ''
  const sent = toMilliseconds(time)
  if (Math.abs(sent - toMilliseconds(previous)) <= pause) return ''
  const date = new Date(sent)
  return `${date.getMonth() + 1}月${date.getDate()}日 ${padTwo(date.getHours())}:${padTwo(date.getMinutes())}`
}
