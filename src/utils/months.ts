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

/** The month so many later, or earlier. */
export const monthsAfter = ({ year, month }: Month, count: number): Month => {
  const months = year * 12 + month - 1 + count
  return { year: Math.floor(months / 12), month: (months % 12) + 1 }
}
