/*
 * Manages account books, their members and each person's order of them. Requests about one book
 * pass through bookOf, which lets members in, or through ownBook, which narrows that to the owner
 * for renaming, deleting and changing members. The other ledger modules use bookOf as their gate
 * too. Deleting a book also clears its records, budgets and own categories, which live in separate
 * lists of the world.
 */
import { personRecord } from '../account/people.ts'
import { find, newId, onePage, refuse, signedIn, sparse, type Domain, type User, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    ledgerBooks: Book[]
    /** The order of the books, which is each person's own. */
    ledgerOrder: Map<number, number[]>
  }
}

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
   * Ids of categories that this book hides. The categories themselves are shared objects and stay
   * unchanged.
   */
  hidden: number[]
}

const types = ['种植账本', '养殖账本', '基建账本', '农旅账本', '自定义账本'].map((name, i) => ({
  type_id: i + 1,
  name,
}))

/**
 * Membership is tested on each call, so somebody who has been removed loses access with the next
 * request.
 */
export function bookOf(world: World, me: User, account_id: unknown) {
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
 * Turns a list such as "12,15" into numeric ids. One book that the person may not see refuses the
 * whole list.
 */
export const booksOf = (world: World, me: User, account_ids: unknown) =>
  String(account_ids)
    .split(',')
    .map((id) => bookOf(world, me, id).account_id)

function myBooks(world: World, me: User) {
  const order = world.ledgerOrder.get(me.user_id) ?? []
  // Books the person has not placed get Infinity and so come last; a plain indexOf would give -1
  // and put them first.
  const place = ({ account_id }: Book) => (order.includes(account_id) ? order.indexOf(account_id) : Infinity)
  // Equal places are compared first because Infinity - Infinity is NaN. The filter makes a new
  // array, so sorting leaves world.ledgerBooks in its own order.
  return world.ledgerBooks
    .filter(({ members }) => members.includes(me.user_id))
    .sort((one, other) => (place(one) === place(other) ? 0 : place(one) - place(other)))
}

/** Account books, and the people who write in them. */
export const ledgerBooks: Domain = {
  services: {
    '/api/accountList': signedIn(({ world, me }) => ({
      list: myBooks(world, me).map(({ account_id, name, type_id, color, owner }) =>
        sparse(
          { account_id, name, type_id, color, is_onwer: owner === me.user_id ? (1 as const) : (0 as const) },
          'color',
          'is_onwer',
        ),
      ),
    })),
    '/api/accountType': signedIn(() => ({ list: types })),
    '/api/getAccountName': signedIn(({ world, me, body }) => {
      const { name } = find(types, 'type_id', body.type_id, '请选择账本类型')
      // Counts the person's books whose name begins with the type's name: with two of them, the
      // suggestion ends in 3.
      const same = myBooks(world, me).filter((book) => book.name.startsWith(name)).length
      return { account_name: same ? `${name}${same + 1}` : name }
    }),
    '/api/createAccount': signedIn(({ world, me, body }) => {
      const name = String(body.name ?? '').trim()
      if (!name || name.length > 8) throw refuse(400, '账本名称为1到8个字')
      const { type_id } = find(types, 'type_id', body.type_id, '请选择账本类型')
      // An absent or empty member_id gives no further members, since the empty piece left by split
      // is filtered out.
      const others = String(body.member_id || '')
        .split(',')
        .filter(Boolean)
        .map((id) => find(world.users, 'user_id', id, '没有找到这个成员').user_id)
      // The creator comes first, and the Set drops them if they also named themselves. This keeps
      // the rule that the owner is a member.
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
      // Fits the four lists because their rows all carry account_id. Categories with account_id 0
      // belong to every book and therefore survive.
      const stays = ({ account_id }: { account_id: number }) => account_id !== gone
      world.ledgerBooks = world.ledgerBooks.filter(stays)
      world.ledgerRecords = world.ledgerRecords.filter(stays)
      world.ledgerBudgets = world.ledgerBudgets.filter(stays)
      world.ledgerCategories = world.ledgerCategories.filter(stays)
    }),
    '/api/saveAccountUserMap': signedIn(({ world, me, body }) => {
      // Replaces the person's whole order. The ids become numbers because myBooks compares them
      // strictly with account_id.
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
      // All ids are looked up before the book changes, so one that cannot be found leaves the
      // members as they were.
      const found = wanted.map((id) => find(world.users, 'user_id', id, '没有找到这个用户').user_id)
      book.members = [...new Set([...book.members, ...found])]
    }),
    '/api/memberDel': signedIn(({ world, me, body }) => {
      const book = ownBook(world, me, body.account_id)
      // Without this the owner would fail the membership test in bookOf and could no longer reach
      // the book.
      if (Number(body.member_user_id) === book.owner) throw refuse(400, '不能删除账本主人')
      book.members = book.members.filter((id) => id !== Number(body.member_user_id))
    }),
    '/api/ally/member/alliesList': signedIn(({ world, me, body }) => {
      // Only the second user of the world has allies, at most 25 of them; everybody else gets an
      // empty list.
      const allies = me.user_id === world.users[1]!.user_id ? world.users.slice(4, 29) : []
      return { list: onePage(allies, body).map((user) => ({ user: personRecord(user) })) }
    }),
  },
}
