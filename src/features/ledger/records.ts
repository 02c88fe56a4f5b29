import type { Lacking } from '@/utils/api'
import type { PageRequest } from '@/utils/pager'
import type { LedgerRecord, Sum } from './ledger'

declare module '@/utils/api' {
  interface Services {
    '/api/accountIndexDetial': (sent: PageRequest & { month: string; key_word: string; account_id: number }) => {
      account_list?: ServedDay[]
    }
  }
}

interface Day {
  /** Such as "1月3日 周日"; two days with the same name are one. */
  name: string
  income?: Sum
  expenditure?: Sum
}
/** A day of which nothing was written has no list, and no sums. */
interface ServedDay extends Pick<Day, 'name'> {
  detail?: Omit<Day, 'name'> & { list?: Lacking<LedgerRecord, 'user_name' | 'remark'>[] }
}
interface DayRecord {
  record: LedgerRecord
  day: Day
}

export const recordsOf = (days: ServedDay[]): DayRecord[] =>
  days.flatMap(({ name, detail: { list = [], income, expenditure } = {} }) =>
    list.map((record) => ({ record: { user_name: '', remark: '', ...record }, day: { name, income, expenditure } })),
  )

/** The lines of a list: a day may have come with two pages, and others may have written meanwhile. */
export function linesOf(rows: DayRecord[]) {
  const days = new Map<string, Map<number, DayRecord>>()
  for (const row of rows) {
    const day = days.get(row.day.name) ?? new Map<number, DayRecord>()
    days.set(row.day.name, day.set(row.record.list_id, row))
  }
  return [...days.values()].flatMap((rows) => {
    const all = [...rows.values()]
    return all.map(({ record }, i) => ({ record, day: i ? undefined : all.at(-1)!.day, isLast: i === all.length - 1 }))
  })
}
