/*
 * Sums up one or several books over a span of months, by day, category or member, and hands out a
 * book's records as CSV. The report handlers start from reported, which checks membership of each
 * book and picks the records by month. The CSV takes two calls: accountPutOut checks the book and
 * stores the range under a random name, and the GET handler builds the table from it. Between the
 * two, ledgerFiles holds the state.
 */
import { find, now, signedIn, type BodyOf, type Domain, type User, type World } from '../domain.ts'
import { bookOf, booksOf } from './books.ts'
import { categoryOf, firstLevel } from './categories.ts'
import { sumOfType, monthNumber, monthOf, toldRecord, type LedgerRecord } from './records.ts'

declare module '../domain.ts' {
  interface World {
    /** Tables that can be fetched for some minutes, by their name, which nobody guesses. */
    ledgerFiles: Map<string, { account_id: number; start: string; end: string; until: number }>
  }
}

/** The records that a report is about. */
function reported(world: World, me: User, body: BodyOf<'/api/accountMonthTrend'>) {
  // One book that the user is no member of refuses the whole report.
  const books = booksOf(world, me, body.account_id)
  // The range is used when both ends are given, otherwise the single month serves as both. Both
  // end months count in full.
  const [from, to] = body.start && body.end ? [body.start, body.end] : [body.month, body.month]
  return world.ledgerRecords.filter((one) => {
    const month = monthNumber(monthOf(one))
    return books.includes(one.account_id) && month >= monthNumber(from) && month <= monthNumber(to)
  })
}

/**
 * The apostrophe keeps a spreadsheet from reading a remark such as "=1+2" as a formula. It goes in
 * before the outer quotes, so it ends up inside the cell.
 */
const quoted = (text: unknown) =>
  `"${String(text)
    .replace(/^(?=[=+\-@])/, "'")
    .replaceAll('"', '""')}"`

/** What a book, or several, come to over some months. */
export const ledgerReports: Domain = {
  services: {
    '/api/accountMonthTrend': signedIn(({ world, me, body }) => {
      const records = reported(world, me, body)
      const dates = [...new Set(records.map(({ account_date }) => account_date))].sort()
      const [income, expenditure] = [sumOfType(records, 1), sumOfType(records, 0)]
      return {
        overview: { income, expenditure, balance: income - expenditure },
        account_list: dates.map((day) => {
          const of = records.filter(({ account_date }) => account_date === day)
          // The sums per day are text, while those in overview stay numbers. The field account
          // holds the spending.
          return { day, account: String(sumOfType(of, 0)), income: String(sumOfType(of, 1)) }
        }),
      }
    }),
    '/api/accountMonthTop': signedIn(({ world, me, body }) => {
      const records = reported(world, me, body)
      const ranking = (type: 0 | 1) =>
        world.ledgerCategories
          .filter(({ level, cate }) => level === 1 && cate === type)
          .map(({ entry_id, name, image }) => {
            // Records sit on second-level categories, so each is led up to its parent before
            // comparing.
            const of = records.filter((one) => firstLevel(world, categoryOf(world, one.entry_id)).entry_id === entry_id)
            // As type_sum is text, the filter below compares with '0', which would count as true
            // by itself, and the sort turns it back into numbers.
            return { name, image, entry_id, type_sum: String(sumOfType(of, type)) }
          })
          .filter(({ type_sum }) => type_sum !== '0')
          .sort((one, other) => Number(other.type_sum) - Number(one.type_sum))
      return { list_in: ranking(1), list_out: ranking(0) }
    }),
    '/api/accountMonthMember': signedIn(({ world, me, body }) => {
      const records = reported(world, me, body)
      return {
        list: [...new Set(records.map(({ user_id }) => user_id))].map((member_id) => {
          // Whoever wrote a record in the span is listed, also after leaving the book.
          const { header, user_name } = find(world.users, 'user_id', member_id)
          const of = records.filter(({ user_id }) => user_id === member_id)
          return { member_id, header, user_name, type_sum_in: sumOfType(of, 1), type_sum_out: sumOfType(of, 0) }
        }),
      }
    }),
    '/api/accountMonthTopDetial': signedIn(({ world, me, body }) => {
      const wanted = String(body.entry_id).split(',').map(Number)
      const records = reported(world, me, body).filter((one) =>
        wanted.includes(firstLevel(world, categoryOf(world, one.entry_id)).entry_id),
      )
      const nameOf = (one: LedgerRecord) => categoryOf(world, one.entry_id).name
      const names = body.entry_child_name ? String(body.entry_child_name).split(',') : undefined
      // The filter above has already made a new array, and this one makes another, so sorting
      // changes neither records nor the world. Lists run from the newest day back, while the
      // months below run forward.
      const shown = records
        .filter((one) => !names || names.includes(nameOf(one)))
        .sort((one, other) => other.account_date.localeCompare(one.account_date))
      const months = [...new Set(shown.map(({ account_date }) => account_date.slice(0, 7)))].sort()
      return {
        child_name: [...new Set(records.map(nameOf))],
        data_list: months.map((month) => {
          const of = shown.filter(({ account_date }) => account_date.startsWith(month))
          // The newest record of the month decides the type, and sum leaves out records of the
          // other type.
          const cate = of[0]!.type
          return {
            start: `${month}-01`,
            cate,
            sum: String(sumOfType(of, cate)),
            list: of.map((one) => toldRecord(world, one, me)),
          }
        }),
      }
    }),

    '/api/accountPutOut': signedIn(({ world, me, body }) => {
      const { account_id } = bookOf(world, me, body.account_id)
      const name = crypto.randomUUID()
      // The entry holds no rows, so the table shows the records as they are when it is fetched.
      world.ledgerFiles.set(name, { account_id, start: body.start, end: body.end, until: now() + 300 })
      return { filename: `api/ledgerFile/${name}.csv` }
    }),
    'GET /api/ledgerFile/:name': ({ world, params }) => {
      const file = world.ledgerFiles.get(params.name!.replace('.csv', ''))
      // An unknown name and an expired one get the same answer.
      if (!file || file.until < now()) return new Response('gone', { status: 404 })
      // Dates are compared as text with both ends included, so start and end need the padded form
      // of account_date.
      const rows = world.ledgerRecords
        .filter((one) => one.account_id === file.account_id)
        .filter(({ account_date }) => account_date >= file.start && account_date <= file.end)
        .sort((one, other) => one.account_date.localeCompare(other.account_date))
        .map((one) => [
          one.account_date,
          one.type ? '收入' : '支出',
          categoryOf(world, one.entry_id).name,
          (one.money / 100).toFixed(2),
          find(world.users, 'user_id', one.user_id).user_name,
          one.remark,
        ])
      // The headings pass through quoted like the rows, and their order must match that of the
      // cells above.
      const lines = [['日期', '收支', '分类', '金额', '成员', '备注'], ...rows].map((row) => row.map(quoted).join(','))
      return new Response(`\uFEFF${lines.join('\r\n')}`, { headers: { 'Content-Type': 'text/csv; charset=utf-8' } })
    },
  },
}
