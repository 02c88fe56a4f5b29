/*
 * Serves the two-level categories that ledger entries are sorted by. One list in the world holds
 * both the shared ones, with account_id 0, and those made for a single book; order and hiding are
 * kept as ids in the book, so one book's choices do not touch another's. Reading goes through
 * categoriesOf, and changes to a category are open to the members of the book that owns it.
 */
import { find, newId, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { bookOf, type Book } from './books.ts'
import { categoryIcons } from './categoryTable.ts'

declare module '../domain.ts' {
  interface World {
    ledgerCategories: Category[]
  }
}

/** A category as it is kept; what a book does with it (order, hiding) lies in the book. */
export interface Category {
  entry_id: number
  name: string
  image: string
  level: 1 | 2
  /**
   * Names a first-level category when level is 2. The budget totals count on 0 at the first level.
   */
  parent_id: number
  type_id: number
  /** 0 expense, 1 income. */
  cate: 0 | 1
  /** The book whose people made it, 0 for those that every book has. */
  account_id: number
}

/** The categories of a book: in its order, and its own ones beside those that all have. */
export function categoriesOf(world: World, { account_id, order }: Book, cate: unknown) {
  // Categories missing from the book's order get Infinity and follow the placed ones in their
  // stored order.
  const place = ({ entry_id }: Category) => (order.includes(entry_id) ? order.indexOf(entry_id) : Infinity)
  // Hidden categories are still included, so callers that should not show them must filter by
  // book.hidden themselves. The filter also copies the list, which keeps the sort from reordering
  // the world's.
  return world.ledgerCategories
    .filter((one) => one.cate === Number(cate) && [0, account_id].includes(one.account_id))
    .sort((one, other) => (place(one) === place(other) ? 0 : place(one) - place(other)))
}
export const categoryOf = (world: World, entry_id: unknown) =>
  find(world.ledgerCategories, 'entry_id', entry_id, '分类不存在或已删除')
/**
 * One step up is enough because there are just two levels; a first-level category gives itself.
 */
export const firstLevel = (world: World, { level, parent_id, entry_id }: Category) =>
  categoryOf(world, level === 1 ? entry_id : parent_id)

/** What entries are sorted by: each book orders and hides its categories, and has own ones. */
export const ledgerCategories: Domain = {
  services: {
    '/api/getAccountType': signedIn(({ world, me, body }) => ({
      list: categoriesOf(world, bookOf(world, me, body.account_id), body.cate)
        .filter(({ level }) => level === 1)
        .map(({ entry_id, type_id, name }) => ({ entry_id, type_id, name })),
    })),
    '/api/getAccountEntry': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const { cate, entry_id } = categoryOf(world, body.entry_id)
      // Income or expense is taken from the parent, so the request need not name it. Hidden
      // children are left out here, whereas getEntryListPrivate returns them with is_hide set to
      // 1.
      const list = categoriesOf(world, book, cate)
        .filter((one) => one.parent_id === entry_id && !book.hidden.includes(one.entry_id))
        .map(({ entry_id, name, image }) => ({ entry_id, name, image }))
      return { list }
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
    '/api/getEntryList': () => categoryIcons,
    '/api/entryAdd': signedIn(({ world, me, body }) => {
      const { account_id } = bookOf(world, me, body.account_id)
      // The new category inherits type_id and cate from its parent. The cate in the request only
      // has to agree, so an expense cannot end up under an income category.
      const { entry_id: parent_id, type_id, cate } = categoryOf(world, body.parent_id)
      const { name, image } = body
      if (Number(body.cate) !== cate) throw refuse(400, '分类的收支类型不对')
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
      // An account_id of 0 marks a category shared by all books, where a change would show up
      // everywhere. This is tested before bookOf, since there is no single book to check
      // membership in.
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
      // Records and budgets go with their category. A record left behind would make budgetRows
      // fail, as it looks up the category of each expense in the month.
      world.ledgerRecords = world.ledgerRecords.filter(({ entry_id }) => entry_id !== gone.entry_id)
      world.ledgerBudgets = world.ledgerBudgets.filter(({ entry_id }) => entry_id !== gone.entry_id)
    }),
    '/api/entryHide': signedIn(({ world, me, body }) => {
      const book = bookOf(world, me, body.account_id)
      const { entry_id } = categoryOf(world, body.entry_id)
      // Removing the id first keeps it in the list at most once, however often hiding is asked
      // for. With hide at 0 the removal alone shows the category again.
      book.hidden = book.hidden.filter((id) => id !== entry_id)
      if (Number(body.hide)) book.hidden.push(entry_id)
    }),
    '/api/entrySort': signedIn(({ world, me, body }) => {
      const sorted = (JSON.parse(body.sort_detail) as { entry_id: number; sort: number }[]).sort(
        (one, other) => one.sort - other.sort,
      )
      const book = bookOf(world, me, body.account_id)
      const ids = sorted.map(({ entry_id }) => entry_id)
      // The sorted ids move to the front and the rest keep their order: [1, 2, 3, 4] sorted as 4,
      // 2 becomes [4, 2, 1, 3]. Sorting one group thus leaves the others' order among themselves
      // intact, because categoriesOf only compares places.
      book.order = [...ids, ...book.order.filter((id) => !ids.includes(id))]
    }),
  },
}
