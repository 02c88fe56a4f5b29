export interface Month {
  year: number
  month: number
}

export const thisMonth = (): Month => ({ year: new Date().getFullYear(), month: new Date().getMonth() + 1 })

/** What a month text such as "2024-5" or "2024-05" says; nothing for no month. */
export function monthOf(text: string): Month | undefined {
  const [year, month] = text.split('-').map(Number)
  return year && month ? { year, month } : undefined
}

/** 00:00 UTC of a day such as "2024-05-31", or of a month's first day, in seconds; so services keep dates. */
export const dateToSeconds = (date: string) => (date ? Date.parse(date) / 1000 : null)
export const secondsToDate = (seconds: number | null | undefined, kind: 'day' | 'month') =>
  seconds ? new Date(seconds * 1000).toISOString().slice(0, kind === 'day' ? 10 : 7) : ''

/** The month this many later, or earlier. */
export const monthsAfter = ({ year, month }: Month, count: number): Month => {
  const months = year * 12 + month - 1 + count
  return { year: Math.floor(months / 12), month: (months % 12) + 1 }
}
