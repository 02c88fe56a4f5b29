/*
 * Seeds the ledger with four account books, their categories, records, budgets and an empty map of
 * files. seedLedger takes the people from the world, so the users must be there before it runs. It
 * builds the books first, because the members of each book become the writers of its records, and
 * the custom categories hang under the first built-in one.
 */
import { calendar, chance, dateTime, now, picture, startOfDay, type Domain, type World } from '../domain.ts'
import type { Book } from './books.ts'
import type { Budget } from './budgets.ts'
import { builtIn } from './categoryTable.ts'
import type { LedgerRecord } from './records.ts'

const remarks = ['', '', '', '镇上农资店', '现金付的', '王师傅代买', '跟去年一个价', '票在抽屉里', '']

/** Fourteen months in a book: more in summer, a day with many entries, one month of small sums. */
function records(account_id: number, writers: number[], first: number): LedgerRecord[] {
  const luck = chance(`ledger ${account_id}`)
  const second = builtIn.filter(({ level }) => level === 2)
  const today = startOfDay()
  const made: LedgerRecord[] = []
  // Numbers entries in the order of writing, on from first. The entry_id must be one of a level 2
  // category, or the destructuring throws.
  const write = (date: number, entry_id: number, money: number) => {
    const { cate } = second.find((one) => one.entry_id === entry_id)!
    const user_id = writers[luck(writers.length)]!
    // Seconds after the day begins: draws of 5 and 30 make 12 * 3600 + 30 * 60, half past twelve.
    // For today that may still lie ahead, hence the cap at now() below.
    const at = date + (7 + luck(12)) * 3600 + luck(60) * 60
    made.push({
      list_id: first + made.length,
      account_id,
      entry_id,
      user_id,
      money,
      type: cate,
      remark: remarks[luck(remarks.length)]!,
      account_date: dateTime(date).slice(0, 10),
      create_time: Math.min(at, now()),
    })
  }
  const { year, month, day } = calendar()
  for (let back = 13; back >= 0; back--) {
    const isSmall = back === 3
    // Every month has a 28th; the running month stops at today.
    const days = back ? 28 : day
    const count = back ? 12 : Math.min(12, days * 3)
    for (let i = 0; i < count; i++) {
      // Date.UTC rolls a negative month into the year before: in March, back 13 gives month index
      // -11, last year's February.
      const date = startOfDay(Date.UTC(year, month - 1 - back, 1 + luck(days)) / 1000)
      const entry = second[luck(second.length)]!
      write(date, entry.entry_id, (isSmall ? 500 : 2000) + luck(isSmall ? 20_000 : entry.cate ? 160_000 : 60_000))
    }
  }
  for (let i = 0; i < 8; i++) write(today, second[i]!.entry_id, 1250 + i * 310)
  return made
}

function seedLedger({ users }: World) {
  const [buyer, farmer, , ...others] = users.map(({ user_id }) => user_id)
  const book = (account_id: number, name: string, type_id: number, color: number, members: number[]): Book => ({
    account_id,
    name,
    type_id,
    color,
    owner: members[0]!,
    members,
    order: [],
    hidden: [],
  })
  const books = [
    book(78_001, '崇禾农场', 1, 0, [farmer, buyer, ...others.slice(0, 4)]),
    book(78_002, '鸡棚账本', 2, 1, [farmer]),
    book(78_003, '自家开销', 5, 2, [farmer]),
    book(78_004, '阳台菜园', 1, 4, [buyer]),
  ]
  // Each emoji takes two UTF-16 units, so slice(-2) cuts off exactly the picture.
  const custom = ['鸭苗🐣', '稻草人🌾'].map((word, i) => ({
    entry_id: 81_001 + i,
    name: word.slice(0, -2),
    image: picture(word.slice(-2)),
    level: 2 as const,
    parent_id: builtIn[0]!.entry_id,
    type_id: builtIn[0]!.type_id,
    cate: 0 as const,
    account_id: 78_001,
  }))
  books[0]!.hidden = [builtIn[3]!.entry_id]

  const today = calendar()
  const month = `${today.year}-${today.month}`
  const [planting, raising] = builtIn.filter(({ level, cate }) => level === 1 && cate === 0)
  const budget = (entry_id: number, money: number): Budget => ({ account_id: 78_001, month, entry_id, money })
  // A book gets at most 13 * 12 + 12 + 8 = 176 records, so id ranges 10,000 apart never meet.
  return {
    ledgerBooks: books,
    ledgerOrder: new Map<number, number[]>(),
    ledgerCategories: [...builtIn, ...custom],
    ledgerRecords: books.flatMap(({ account_id, members }, i) => records(account_id, members, 790_001 + i * 10_000)),
    // The whole book keeps its budget, raising chickens doesn't, all else has none.
    ledgerBudgets: [budget(0, 3_000_000), budget(planting!.entry_id, 800_000), budget(raising!.entry_id, 1_000)],
    ledgerFiles: new Map<string, { account_id: number; start: string; end: string; until: number }>(),
  }
}

export const pastLedger: Domain = { seed: seedLedger }
