/*
 * Adds, deletes and lists the single entries of money earned or spent. Each handler has bookOf
 * check the membership before it changes or returns records. A listing filters and sorts the
 * records first, then cuts a page of days, and dayOf builds the days of that page. The helpers for
 * months, sums and the told form are exported and serve the reports as well.
 */
import { dateTime, find, newId, now, onePage, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { bookOf } from './books.ts'
import { categoryOf } from './categories.ts'

declare module '../domain.ts' {
  interface World {
    ledgerRecords: LedgerRecord[]
  }
}

export interface LedgerRecord {
  list_id: number
  account_id: number
  entry_id: number
  user_id: number
  money: number
  type: 0 | 1
  remark: string
  /** Such as "2025-03-07". */
  account_date: string
  create_time: number
}

/**
 * Shortens "2025-03-07" to "2025-3" and leaves "2025-12" as it is.
 */
export const monthOf = ({ account_date }: LedgerRecord) => account_date.slice(0, 7).replace('-0', '-')
/** "2025-3" and "2025-03" are one month; months compare as numbers. */
export const monthNumber = (text: string) => {
  // December 2025 gives 24312 and January 2026 gives 24313, so neighbouring months differ by one
  // even across a year.
  const [year, month] = text.split('-').map(Number)
  return year! * 12 + month!
}
export const sumOfType = (records: LedgerRecord[], type: 0 | 1) =>
  records.filter((one) => one.type === type).reduce((sum, { money }) => sum + money, 0)

export const toldRecord = (world: World, record: LedgerRecord, me: User) => {
  const { name, image } = categoryOf(world, record.entry_id)
  const { list_id, money, type, remark, create_time, user_id } = record
  const { user_name } = find(world.users, 'user_id', user_id)
  return {
    list_id,
    money,
    type,
    remark,
    create_time,
    name,
    image,
    user_name,
    is_me: user_id === me.user_id ? 1 : 0,
  } as const
}

/** A day without a record has no sums. Those of the others come as text. */
function dayOf(world: World, records: LedgerRecord[], date: string, me: User) {
  const [year, month, day] = date.split('-').map(Number)
  // A date without a time is read as UTC, so the weekday is asked in UTC too; getDay could be a
  // day off west of Greenwich.
  const weekday = '日一二三四五六'[new Date(date).getUTCDay()]
  const name = `${year}年${month}月${day}日 周${weekday}`
  const list = records.filter(({ account_date }) => account_date === date)
  if (!list.length) return { name }
  // Counts the book's whole day, while list holds just the records that matched the search.
  const all = world.ledgerRecords.filter(
    ({ account_date, account_id }) => account_date === date && account_id === list[0]!.account_id,
  )
  const [income, expenditure] = [sumOfType(all, 1), sumOfType(all, 0)].map(String)
  return { name, detail: { income, expenditure, list: list.map((one) => toldRecord(world, one, me)) } }
}

/**
 * Text such as "100" is refused, because the amount is stored as it came and later added up.
 */
function isMoney(money: unknown): money is number {
  return Number.isInteger(money) && Number(money) > 0
}

/** What was earned and spent. */
export const ledgerRecords: Domain = {
  services: {
    '/api/getAccountListAdd': signedIn(({ world, me, body }) => {
      const { account_id } = bookOf(world, me, body.account_id)
      const { entry_id, cate, level } = categoryOf(world, body.entry_id)
      if (level !== 2 || cate !== Number(body.type)) throw refuse(400, '请选择账本类型')
      if (!isMoney(body.money)) throw refuse(400, '请填写记账金额')
      // The padded form is what lets text order stand for time order.
      if (!/^\d{4}-\d\d-\d\d$/.test(body.account_date)) throw refuse(400, '请选择账单时间')
      world.ledgerRecords.push({
        list_id: newId(world),
        account_id,
        entry_id,
        user_id: me.user_id,
        money: body.money,
        type: cate,
        remark: String(body.remark ?? '').slice(0, 200),
        account_date: body.account_date,
        create_time: now(),
      })
    }),
    '/api/accountDelList': signedIn(({ world, me, body }) => {
      const record = find(world.ledgerRecords, 'list_id', body.list_id, '这笔账已经删除了')
      const { owner } = bookOf(world, me, record.account_id)
      // Deleting is for the one who wrote the record and for the book's owner.
      if (![owner, record.user_id].includes(me.user_id)) throw refuse(403, '只能删除自己记的账')
      world.ledgerRecords = world.ledgerRecords.filter((one) => one !== record)
    }),
    '/api/accountIndexDetial': signedIn(({ world, me, body }) => {
      const { account_id } = bookOf(world, me, body.account_id)
      const word = String(body.key_word ?? '')
      const found = world.ledgerRecords
        .filter((one) => one.account_id === account_id)
        .filter((one) => !body.month || monthNumber(monthOf(one)) === monthNumber(body.month))
        .filter((one) => (one.remark + categoryOf(world, one.entry_id).name).includes(word))
        .sort(
          (one, other) =>
            other.account_date.localeCompare(one.account_date) ||
            other.create_time - one.create_time ||
            other.list_id - one.list_id,
        )
      const dates = [...new Set(found.map(({ account_date }) => account_date))]
      // Cut to the form of account_date, so that the Set merges today with a day that has records.
      // With records on 03-05 and 03-07 and today 03-09, the days are 09, 07, 05.
      const today = dateTime(now()).slice(0, 10)
      // A page has this many days. Today is one of them, whether anything was written or not.
      const days = body.month ? dates : [...new Set([today, ...dates])].sort().reverse()
      // Paging by days keeps each day whole on one page. It applies to a month as well.
      return { account_list: onePage(days, body).map((date) => dayOf(world, found, date, me)) }
    }),
  },
}
