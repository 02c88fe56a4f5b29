/*
 * Serves ledger books that several users share, with their members, categories, money records,
 * budgets, reports and a CSV download. The state lives in arrays and maps on World, which the
 * handlers read and replace directly. A book's account_id in a request is checked by bookOf, which
 * admits members, or by ownBook, which admits the owner alone; reports check several at once
 * through booksOf. New records must point at second-level categories, and firstLevel rolls them up
 * to the parent for reports and budgets. Months come in two spellings, so they are compared
 * through monthNumber.
 */
import { find, newId, now, onePage, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { personRecord } from '../account/people.ts'
import { icons, type Category } from './categories.ts'
import { seedLedger } from './seed.ts'

declare module '../domain.ts' {
  // Handlers use these fields without testing for undefined, so they have to be set before the
  // first request. Record here is the interface of this module, not TypeScript's utility type of
  // that name.
  interface World {
    ledgerBooks: Book[]
    /** The order of the books, which is each person's own. */
    ledgerOrder: Map<number, number[]>
    ledgerCategories: Category[]
    ledgerRecords: Record[]
    ledgerBudgets: Budget[]
    /** Tables that can be fetched for some minutes, by their name, which nobody guesses. */
    ledgerFiles: Map<string, { account_id: number; start: string; end: string; until: number }>
  }
}

/**
 * The owner has to stay in members, because ownBook asks bookOf first and that looks at members
 * alone.
 */
export interface Book {
  account_id: number
  name: string
  type_id: number
  color: number
  owner: number
  /** The owner is one of them. */
  members: number[]
  /** First-level categories in the book's own order. */
  order: number[]
  /**
   * Categories that getAccountEntry leaves out for this book. Records under a hidden category stay
   * and still count in the sums.
   */
  hidden: number[]
}
/**
 * The type tells income (1) from spending (0), as money itself is above zero for both. The
 * entry_id must name an existing category, since lists and reports look it up for each record they
 * show.
 */
export interface Record {
  list_id: number
  account_id: number
  entry_id: number
  user_id: number
  /**
   * In hundredths: the CSV prints 1250 as 12.50.
   */
  money: number
  type: 0 | 1
  remark: string
  /** Such as "2025-03-07". */
  account_date: string
  create_time: number
}
export interface Budget {
  account_id: number
  /** Such as "2025-3". */
  month: string
  /** 0 for the whole book. */
  entry_id: number
  money: number
}

/**
 * The ids count from 1 in this order, so 自定义账本 is 5. Books store the id, so a name put in the
 * middle would move existing books to another type.
 */
const types = ['种植账本', '养殖账本', '基建账本', '农旅账本', '自定义账本'].map((name, i) => ({
  type_id: i + 1,
  name,
}))

/**
 * The gate for what any member may do. It relies on find to refuse an unknown id, since members is
 * read straight from the result.
 */
function bookOf(world: World, me: User, account_id: unknown) {
  const book = find(world.ledgerBooks, 'account_id', account_id, '账本不存在或已删除')
  if (!book.members.includes(me.user_id)) throw refuse(403, '您不是这个账本的成员')
  return book
}
function ownBook(world: World, me: User, account_id: unknown) {
  const book = bookOf(world, me, account_id)
  if (book.owner !== me.user_id) throw refuse(403, '只有账本主人可以操作')
  return book
}
/**
 * For "3,5" both books are checked, and one refusal fails the whole request. The ids returned are
 * taken from the books and not from the split text, because reported compares them strictly with
 * numbers.
 */
const booksOf = (world: World, me: User, account_ids: unknown) =>
  String(account_ids)
    .split(',')
    .map((id) => bookOf(world, me, id).account_id)

function myBooks(world: World, me: User) {
  const order = world.ledgerOrder.get(me.user_id) ?? []
  // A book that the user has not placed gets Infinity and so comes after the placed ones.
  const place = ({ account_id }: Book) => (order.includes(account_id) ? order.indexOf(account_id) : Infinity)
  // The filter makes a new array, so sorting leaves world.ledgerBooks as it is. Equal places are
  // caught first because Infinity minus Infinity is NaN; unplaced books thus keep their stored
  // order.
  return world.ledgerBooks
    .filter(({ members }) => members.includes(me.user_id))
    .sort((one, other) => (place(one) === place(other) ? 0 : place(one) - place(other)))
}

/** The categories of a book: in its order, and its own ones beside those that all have. */
function categoriesOf(world: World, { account_id, order }: Book, cate: unknown) {
  // With an order of [7, 5], category 7 comes first, then 5, then the rest as stored. In the
  // filter below, an account_id of 0 marks a category shared by the books.
  const place = ({ entry_id }: Category) => (order.includes(entry_id) ? order.indexOf(entry_id) : Infinity)
  return world.ledgerCategories
    .filter((one) => one.cate === Number(cate) && [0, account_id].includes(one.account_id))
    .sort((one, other) => (place(one) === place(other) ? 0 : place(one) - place(other)))
}
const categoryOf = (world: World, entry_id: unknown) =>
  find(world.ledgerCategories, 'entry_id', entry_id, '分类不存在或已删除')
/**
 * One step up is enough, as there are two levels: a first-level category finds itself, a
 * second-level one its parent.
 */
const firstLevel = (world: World, { level, parent_id, entry_id }: Category) =>
  categoryOf(world, level === 1 ? entry_id : parent_id)

/**
 * Gives "2025-3" for "2025-03-07". For "2025-12-07" there is no "-0" in the first seven
 * characters, so "2025-12" stays.
 */
const monthOf = ({ account_date }: Record) => account_date.slice(0, 7).replace('-0', '-')
/** "2025-3" and "2025-03" are one month; months compare as numbers. */
const monthNumber = (text: string) => {
  // March 2025 becomes 2025 * 12 + 3 = 24303. December 2025 is 24312 and January 2026 is 24313, so
  // a range may cross the year. A day behind the month is ignored.
  const [year, month] = text.split('-').map(Number)
  return year! * 12 + month!
}
const added = (records: Record[], type: 0 | 1) =>
  records.filter((one) => one.type === type).reduce((sum, { money }) => sum + money, 0)

/**
 * Names and image are looked up at the time of telling, so renaming a category also changes how
 * its old records appear.
 */
const told = (world: World, record: Record, me: User) => {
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

function days(world: World, records: Record[], me: User) {
  // A Set keeps the order of first appearance, so the days follow the order in which the caller
  // sorted the records.
  const dates = [...new Set(records.map(({ account_date }) => account_date))]
  return dates.map((date) => {
    const list = records.filter(({ account_date }) => account_date === date)
    const [year, month, day] = date.split('-').map(Number)
    // Built from parts, the date is local, which agrees with getDay. For 2025-03-07 getDay gives
    // 5, hence 五.
    const weekday = '日一二三四五六'[new Date(year!, month! - 1, day).getDay()]
    // The sums of a day cover the whole book, so neither a search nor a page changes them. The
    // records passed in must belong to one book, as the first one's account_id stands for them
    // all.
    const all = world.ledgerRecords.filter(
      ({ account_date, account_id }) => account_date === date && account_id === list[0]!.account_id,
    )
    return {
      name: `${year}年${month}月${day}日 周${weekday}`,
      detail: { income: added(all, 1), expenditure: added(all, 0), list: list.map((one) => told(world, one, me)) },
    }
  })
}

/**
 * Without an entry_id this is the budget of the whole book. A budget that was never set reads as
 * 0.
 */
const budgetOf = (world: World, account_id: number, month: string, entry_id = 0) =>
  world.ledgerBudgets.find(
    (one) =>
      one.account_id === account_id && monthNumber(one.month) === monthNumber(month) && one.entry_id === entry_id,
  )?.money ?? 0

/**
 * The old budget goes before the new one is added, so a book, month and category have at most one.
 * Setting 0 just removes it, which budgetOf reads as 0 again.
 */
function setBudget(world: World, account_id: number, month: string, entry_id: number, money: number) {
  world.ledgerBudgets = world.ledgerBudgets.filter(
    (one) =>
      one.account_id !== account_id || monthNumber(one.month) !== monthNumber(month) || one.entry_id !== entry_id,
  )
  if (money) world.ledgerBudgets.push({ account_id, month, entry_id, money })
}

function overview(world: World, account_id: number, month: string) {
  const records = world.ledgerRecords.filter(
    (one) => one.account_id === account_id && monthNumber(monthOf(one)) === monthNumber(month),
  )
  const [income, expenditure, budget] = [added(records, 1), added(records, 0), budgetOf(world, account_id, month)]
  // The percentage of the budget that is left: 1000 budgeted and 250 spent gives 75. Overspending
  // stops at 0, and without a budget the division is avoided.
  const yoy = budget ? Math.max(0, Math.round(((budget - expenditure) / budget) * 100)) : 0
  return { income, expenditure, budget, yoy }
}
const thisMonth = () => `${new Date().getFullYear()}-${new Date().getMonth() + 1}`

/** The categories of one level with what they may and do cost in a month. */
function budgetRows(world: World, { account_id }: Book, month: string, categories: Category[]) {
  const spent = world.ledgerRecords.filter(
    (one) => one.account_id === account_id && !one.type && monthNumber(monthOf(one)) === monthNumber(month),
  )
  return categories.map(({ entry_id, name, image, level }) => {
    // A first-level row also collects what was spent under its children, while a second-level row
    // counts its own records alone.
    const of = spent.filter((one) => {
      const category = categoryOf(world, one.entry_id)
      return (level === 1 ? firstLevel(world, category) : category).entry_id === entry_id
    })
    const [budget, consume] = [budgetOf(world, account_id, month, entry_id), added(of, 0)]
    // The balance drops below zero on overspending: 1000 budgeted and 1200 spent gives -200.
    return { entry_id, name, image, level, budget, consume, balance: budget - consume }
  })
}

/** The records that a report is about. */
function reported(world: World, me: User, body: any) {
  const books = booksOf(world, me, body.account_id)
  // A range needs both ends; with one of them absent, the single month counts as both. Whole
  // months are compared, ends included, so a start of "2025-03-15" still takes in records of March
  // 1.
  const [from, to] = body.start && body.end ? [body.start, body.end] : [body.month, body.month]
  return world.ledgerRecords.filter((one) => {
    const month = monthNumber(monthOf(one))
    return books.includes(one.account_id) && month >= monthNumber(from) && month <= monthNumber(to)
  })
}

/**
 * Number.isInteger does not convert, so "100" as text is refused, as are fractions, zero and
 * negative numbers.
 */
function isMoney(money: unknown): money is number {
  return Number.isInteger(money) && Number(money) > 0
}

/**
 * A leading =, +, - or @ gets an apostrophe before it, so that a spreadsheet shows the text and
 * does not compute it. Quotes inside are doubled, as CSV asks: a"b becomes "a""b".
 */
const quoted = (text: unknown) =>
  `"${String(text)
    .replace(/^(?=[=+\-@])/, "'")
    .replaceAll('"', '""')}"`

export const ledger: Domain = {
  seed: seedLedger,

  services: {
    '/api/accountList': signedIn(({ world, me }) => ({
      list: myBooks(world, me).map(({ account_id, name, type_id, color, owner }) => ({
        account_id,
        name,
        type_id,
        color,
        is_onwer: owner === me.user_id ? (1 as const) : (0 as const),
      })),
    })),
    '/api/accountType': signedIn(() => ({ list: types })),
    '/api/getAccountName': signedIn(({ world, me, body }) => {
      const { name } = find(types, 'type_id', body.type_id, '请选择账本类型')
      // Books of other owners that the user belongs to count too. With 种植账本 and 种植账本2 present,
      // same is 2 and the suggestion is 种植账本3.
      const same = myBooks(world, me).filter((book) => book.name.startsWith(name)).length
      return { account_name: same ? `${name}${same + 1}` : name }
    }),
    '/api/createAccount': signedIn(({ world, me, body }) => {
      const name = String(body.name ?? '').trim()
      if (!name || name.length > 8) throw refuse(400, '账本名称为1到8个字')
      const { type_id } = find(types, 'type_id', body.type_id, '请选择账本类型')
      // An absent or empty member_id becomes an empty list. The members are looked up before the
      // book is pushed, so an unknown one leaves no half-made book.
      const others = String(body.member_id || '')
        .split(',')
        .filter(Boolean)
        .map((id) => find(world.users, 'user_id', id, '没有找到这个成员').user_id)
      // The creator comes first, and the Set drops repeated ids, including the creator's own.
      const members = [...new Set([me.user_id, ...others])]
      const color = Number(body.color)
      world.ledgerBooks.push({
        account_id: newId(world),
        name,
        type_id,
        color,
        owner: me.user_id,
        members,
        order: [],
        hidden: [],
      })
    }),
    '/api/accountEdit': signedIn(({ world, me, body }) => {
      const name = String(body.name ?? '').trim()
      if (!name || name.length > 8) throw refuse(400, '账本名称为1到8个字')
      Object.assign(ownBook(world, me, body.account_id), { name, color: Number(body.color) })
    }),
    '/api/accountDel': signedIn(({ world, me, body }) => {
      const { account_id: gone } = ownBook(world, me, body.account_id)
      // Shared categories have account_id 0 and so survive. Records must go together with the
      // book's own categories, or they would point at categories that no longer exist.
      const stays = ({ account_id }: { account_id: number }) => account_id !== gone
      world.ledgerBooks = world.ledgerBooks.filter(stays)
      world.ledgerRecords = world.ledgerRecords.filter(stays)
      world.ledgerBudgets = world.ledgerBudgets.filter(stays)
      world.ledgerCategories = world.ledgerCategories.filter(stays)
    }),
    '/api/saveAccountUserMap': signedIn(({ world, me, body }) => {
      // Replaces the whole order. The ids are made numbers because myBooks compares them strictly
      // with account_id.
      world.ledgerOrder.set(me.user_id, (body.id_map as unknown[]).map(Number))
    }),

    '/api/accountMember': signedIn(({ world, me, body }) => {
      const { members, owner } = bookOf(world, me, body.account_id)
      return {
        list: members.map((id) => ({ ...personRecord(find(world.users, 'user_id', id)), woner: id === owner })),
      }
    }),
    '/api/detailContent type=6': signedIn(({ world, body }) => ({
      data: personRecord(find(world.users, 'user_id', body.object_id, '没有找到这个用户')),
    })),
    '/api/memberAdd': signedIn(({ world, me, body }) => {
      const book = ownBook(world, me, body.account_id)
      const wanted = String(body.member_user_id).split(',')
      // One unknown id refuses the call before the member list changes, so nobody is added
      // halfway.
      const found = wanted.map((id) => find(world.users, 'user_id', id, '没有找到这个用户').user_id)
      book.members = [...new Set([...book.members, ...found])]
    }),
    '/api/memberDel': signedIn(({ world, me, body }) => {
      const book = ownBook(world, me, body.account_id)
      // Without this, an owner taken out of members would fail in bookOf and lose hold of the
      // book. Records of a removed member stay, and their names still come from world.users.
      if (Number(body.member_user_id) === book.owner) throw refuse(400, '不能删除账本主人')
      book.members = book.members.filter((id) => id !== Number(body.member_user_id))
    }),
    '/api/ally/member/alliesList': signedIn(({ world, me, body }) => {
      // Just the second user of the world has allies: the 25 users at positions 4 to 28, as slice
      // leaves out its end.
      const allies = me.user_id === world.users[1]!.user_id ? world.users.slice(4, 29) : []
      return { list: onePage(allies, body).map((user) => ({ user: personRecord(user) })) }
    }),

    '/api/getAccountType': signedIn(({ world, me, body }) => ({
      list: categoriesOf(world, bookOf(world, me, body.account_id), body.cate).filter(({ level }) => level === 1),
    })),
    '/api/getAccountEntry': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const { cate, entry_id } = categoryOf(world, body.entry_id)
      const list = categoriesOf(world, book, cate)
      // Hidden categories are missing here, while getEntryListPrivate keeps them with is_hide set,
      // so they can be shown again.
      return { list: list.filter((one) => one.parent_id === entry_id && !book.hidden.includes(one.entry_id)) }
    }),
    '/api/getEntryListPrivate': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const all = categoriesOf(world, book, body.cate)
      const child = (parent: Category) =>
        all
          .filter(({ parent_id }) => parent_id === parent.entry_id)
          .map((one) => ({ ...one, is_hide: book.hidden.includes(one.entry_id) ? (1 as const) : (0 as const) }))
      return all.filter(({ level }) => level === 1).map((parent) => ({ ...parent, child: child(parent) }))
    }),
    '/api/getEntryList': () => icons,
    '/api/entryAdd': signedIn(({ world, me, body }) => {
      const { account_id } = bookOf(world, me, body.account_id)
      // The new category takes kind and type_id from its parent, so the two agree. The account_id
      // of the book keeps it out of other books.
      const { entry_id: parent_id, type_id, cate } = categoryOf(world, body.parent_id)
      const { name, image } = body
      if (!name || name.length > 6 || !image) throw refuse(400, '请填写分类名称和图标')
      world.ledgerCategories.push({
        entry_id: newId(world),
        name,
        image,
        level: 2,
        parent_id,
        type_id,
        cate,
        account_id,
      })
    }),
    '/api/entryEdit': signedIn(({ world, me, body }) => {
      const category = categoryOf(world, body.entry_id)
      // An account_id of 0 means a shared category, and changing it would change it for each book.
      // For the others, any member of the book may edit.
      if (!category.account_id) throw refuse(403, '系统分类不能修改')
      bookOf(world, me, category.account_id)
      if (!body.name || body.name.length > 6 || !body.image) throw refuse(400, '请填写分类名称和图标')
      Object.assign(category, { name: body.name, image: body.image })
    }),
    '/api/entryDel': signedIn(({ world, me, body }) => {
      const gone = categoryOf(world, body.entry_id)
      if (!gone.account_id) throw refuse(403, '系统分类不能删除')
      bookOf(world, me, gone.account_id)
      world.ledgerCategories = world.ledgerCategories.filter((one) => one !== gone)
      // Records and budgets of the category go too, since categoryOf would find nothing for a
      // record left behind.
      world.ledgerRecords = world.ledgerRecords.filter(({ entry_id }) => entry_id !== gone.entry_id)
      world.ledgerBudgets = world.ledgerBudgets.filter(({ entry_id }) => entry_id !== gone.entry_id)
    }),
    '/api/entryHide': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const { entry_id } = categoryOf(world, body.entry_id)
      // Taking the id out first means that hiding twice does not list it twice. Number() is needed
      // because the text "0" would count as true.
      book.hidden = book.hidden.filter((id) => id !== entry_id)
      if (Number(body.hide)) book.hidden.push(entry_id)
    }),
    '/api/entrySort': signedIn(({ world, me, body }) => {
      const sorted = (JSON.parse(body.sort_detail) as { entry_id: number; sort: number }[]).sort(
        (one, other) => one.sort - other.sort,
      )
      const book = bookOf(world, me, body.account_id)
      const ids = sorted.map(({ entry_id }) => entry_id)
      // The sorted ids move to the front and the others keep their order behind them. An order of
      // [1, 2, 3, 4] with ids [3, 1] becomes [3, 1, 2, 4].
      book.order = [...ids, ...book.order.filter((id) => !ids.includes(id))]
    }),

    '/api/getAccountListAdd': signedIn(({ world, me, body }) => {
      const { account_id } = bookOf(world, me, body.account_id)
      const { entry_id, cate, level } = categoryOf(world, body.entry_id)
      // The type sent must match the category's kind. The record then stores the category's own
      // value, so the two cannot disagree.
      if (level !== 2 || cate !== Number(body.type)) throw refuse(400, '请选择账本类型')
      if (!isMoney(body.money)) throw refuse(400, '请填写记账金额')
      // Month and day need two digits, because dates are sorted and compared as text.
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
      // The book's owner may delete any record, others just their own. Since bookOf ran before,
      // someone who has left the book can no longer delete even those.
      if (![owner, record.user_id].includes(me.user_id)) throw refuse(403, '只能删除自己记的账')
      world.ledgerRecords = world.ledgerRecords.filter((one) => one !== record)
    }),
    '/api/accountIndexDetial': signedIn(({ world, me, body }) => {
      const { account_id } = bookOf(world, me, body.account_id)
      // An empty word lets each record through, since every string includes the empty one.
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
      // A month is shown whole. Without one, the page is cut from records and not from days, so a
      // day may go on in the next page with the same sums in both.
      return { account_list: days(world, body.month ? found : onePage(found, body), me) }
    }),

    '/api/accountIndex': signedIn(({ world, me, body }) => {
      const sums = overview(world, bookOf(world, me, body.account_id).account_id, thisMonth())
      // The balance here is what is left of the income, while accountWoner gives what is left of
      // the budget.
      return { overview: { ...sums, balance: sums.income - sums.expenditure } }
    }),
    '/api/accountWoner': signedIn(({ world, me, body }) => {
      const sums = overview(world, bookOf(world, me, body.account_id).account_id, body.month)
      return { overview: { ...sums, balance: sums.budget - sums.expenditure } }
    }),

    '/api/accountMonthTrend': signedIn(({ world, me, body }) => {
      const records = reported(world, me, body)
      // Plain text sorting puts padded dates in time order. Days without a record do not appear.
      const dates = [...new Set(records.map(({ account_date }) => account_date))].sort()
      const [income, expenditure] = [added(records, 1), added(records, 0)]
      return {
        overview: { income, expenditure, balance: income - expenditure },
        account_list: dates.map((day) => {
          const of = records.filter(({ account_date }) => account_date === day)
          return { day, account: added(of, 0), income: added(of, 1) }
        }),
      }
    }),
    '/api/accountMonthTop': signedIn(({ world, me, body }) => {
      const records = reported(world, me, body)
      const ranking = (type: 0 | 1) =>
        world.ledgerCategories
          .filter(({ level, cate }) => level === 1 && cate === type)
          .map(({ entry_id, name, image }) => {
            // A payment under 肥料 counts toward its parent 种植. Categories that come to 0 are
            // dropped below, and the largest sum leads.
            const of = records.filter((one) => firstLevel(world, categoryOf(world, one.entry_id)).entry_id === entry_id)
            return { name, image, entry_id: [entry_id], type_sum: added(of, type) }
          })
          .filter(({ type_sum }) => type_sum)
          .sort((one, other) => other.type_sum - one.type_sum)
      return { list_in: ranking(1), list_out: ranking(0) }
    }),
    '/api/accountMonthMember': signedIn(({ world, me, body }) => {
      const records = reported(world, me, body)
      return {
        list: [...new Set(records.map(({ user_id }) => user_id))].map((member_id) => {
          // People are taken from the records and not from the member list, so someone who has
          // left the book still appears.
          const { header, user_name } = find(world.users, 'user_id', member_id)
          const of = records.filter(({ user_id }) => user_id === member_id)
          return { member_id, header, user_name, type_sum_in: added(of, 1), type_sum_out: added(of, 0) }
        }),
      }
    }),
    '/api/accountMonthTopDetial': signedIn(({ world, me, body }) => {
      const wanted = String(body.entry_id).split(',').map(Number)
      const records = reported(world, me, body).filter((one) =>
        wanted.includes(firstLevel(world, categoryOf(world, one.entry_id)).entry_id),
      )
      const nameOf = (one: Record) => categoryOf(world, one.entry_id).name
      // Narrows the lists but not child_name, which is built from records, so the other names can
      // still be chosen.
      const names = body.entry_child_name ? String(body.entry_child_name).split(',') : undefined
      const shown = records
        .filter((one) => !names || names.includes(nameOf(one)))
        .sort((one, other) => other.account_date.localeCompare(one.account_date))
      const months = [...new Set(shown.map(({ account_date }) => account_date.slice(0, 7)))].sort()
      return {
        child_name: [...new Set(records.map(nameOf))],
        data_list: months.map((month) => {
          const of = shown.filter(({ account_date }) => account_date.startsWith(month))
          // Each month comes from a shown record, so there is a first one. Its type stands for the
          // month, and sum adds that type alone.
          const cate = of[0]!.type
          return { start: `${month}-01`, cate, sum: added(of, cate), list: of.map((one) => told(world, one, me)) }
        }),
      }
    }),

    '/api/budgetIndex': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const first = categoriesOf(world, book, 0).filter(({ level }) => level === 1)
      // The whole book's budget is a figure of its own and may be larger than the rows of
      // type_list together.
      const { budget, expenditure } = overview(world, book.account_id, body.month)
      return {
        type_list: budgetRows(world, book, body.month, first),
        budget_sum: budget,
        budget_consume: expenditure,
        budget_balance: budget - expenditure,
      }
    }),
    '/api/budgetDetail': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const second = categoriesOf(world, book, 0).filter(({ parent_id }) => parent_id === Number(body.entry_id))
      return { list: budgetRows(world, book, body.month, second) }
    }),
    '/api/setBudget': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const { account_id } = book
      const money = Number(body.budget)
      if (!Number.isInteger(money) || money < 0) throw refuse(400, '请输入正确的预算金额')
      const budget = (entry_id: number) => budgetOf(world, account_id, body.month, entry_id)
      const set = (entry_id: number, money: number) => setBudget(world, account_id, body.month, entry_id, money)
      const expenses = categoriesOf(world, book, 0)
      // First-level categories have parent_id 0, so total(0) adds up their budgets. The budgets
      // are read at each call, so a total taken after set includes the new value.
      const total = (parent_id: number) =>
        expenses.filter((one) => one.parent_id === parent_id).reduce((sum, { entry_id }) => sum + budget(entry_id), 0)
      if (Number(body.type) === 1) {
        if (money < total(0)) throw refuse(400, '总预算不能小于一级预算总和')
        return set(0, money)
      }
      const { entry_id, level, parent_id } = categoryOf(world, body.entry_id)
      set(entry_id, money)
      // Raises the parent when its children need more: with 300 on the parent and children of 200
      // and 250, it becomes 450. The book comes after, because its total has to include the raised
      // parent. Lowering a child lowers neither.
      if (level === 2 && total(parent_id) > budget(parent_id)) set(parent_id, total(parent_id))
      if (total(0) > budget(0)) set(0, total(0))
    }),

    '/api/accountPutOut': signedIn(({ world, me, body }) => {
      const { account_id } = bookOf(world, me, body.account_id)
      const name = crypto.randomUUID()
      // Just the book and the range are kept. The rows are gathered when the table is fetched, so
      // records added in between are in it.
      world.ledgerFiles.set(name, { account_id, start: body.start, end: body.end, until: now() + 300 })
      return { filename: `api/ledgerFile/${name}.csv` }
    }),
    'GET /api/ledgerFile/:name': ({ world, params }) => {
      // This handler is not wrapped in signedIn and has no user; the name alone leads to the book
      // and the range.
      const file = world.ledgerFiles.get(params.name!.replace('.csv', ''))
      if (!file || file.until < now()) return new Response('gone', { status: 404 })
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
      const lines = [['日期', '收支', '分类', '金额', '成员', '备注'], ...rows].map((row) => row.map(quoted).join(','))
      // The byte order mark in front lets spreadsheet programs recognise UTF-8, without which the
      // Chinese text may be garbled.
      return new Response(`\uFEFF${lines.join('\r\n')}`, { headers: { 'Content-Type': 'text/csv; charset=utf-8' } })
    },
  },
}
