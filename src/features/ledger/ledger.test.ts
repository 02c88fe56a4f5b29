/*
 * Drives the ledger pages in a browser against a sandboxed world: each test opens the app at an
 * address as some user, acts through visible names, and checks what the page shows or what the
 * world then holds. The `world` from `openApp` is live, so tests read it for results and change it
 * in mid-test to play what other people do. `answer` makes a path fail, wait or lose its reply,
 * for a number of times or until the function it returns is called. Tests that need special data
 * change a `seed()` first and hand it over. Pages show yuan while the world keeps fen, so expected
 * numbers differ by a factor of 100.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, openPages, type Stored } from '@/host'
import { openApp, reopenApp, scrollTo, see } from '@/testing'
import { padTwo } from '@/utils/format'
import { thisMonth } from '@/utils/months'
import { sumOfType, monthOf } from '../../../sandbox/ledger/records'
import { seed } from '../../../sandbox/world'
import { amountText, monthText } from './ledger'

/**
 * A string has to be the whole name, so "确定" cannot hit a longer label; a RegExp serves where the
 * name goes on with changing text. `first()` is needed because several buttons may share a name,
 * and a click refuses more than one match.
 */
const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click()
const home = '/accountBook/pages/menuBookAll/menuBookAll'
const form = '/accountBook/pages/remember/remember?account_id=78001'
/**
 * What the keypad shows while typing, such as "12+3"; the button "金额" shows the amount once it is
 * confirmed.
 */
const amountTyped = () => page.getByRole('status')

it('writes down what was calculated, and goes on with the next', async () => {
  const { world } = openApp(form, { as: 'farmer' })
  const before = world.ledgerRecords.length
  await tap('种子')
  // Gives minus 5, which the form must not take for an amount: "完成" still asks for one.
  for (const key of ['减', '5', '确认']) await tap(key)
  await tap('完成')
  await see('请填写记账金额')
  await tap('金额')
  await amountTyped().click({ button: 'right' }) // as a long press
  await expect.element(amountTyped()).toHaveTextContent(/^0$/)
  // 12.5 + 3 = 15.5 yuan, which the world has to hold as 1550 fen.
  for (const key of ['1', '2', '.', '5', '加', '3', '=', '确认']) await tap(key)
  await tap('再记一笔')
  await see('新建成功')
  expect(world.ledgerRecords).toHaveLength(before + 1)
  expect(world.ledgerRecords.at(-1)).toMatchObject({ money: 1550, type: 0, user_id: 1002 })
  // The form stays open for the next entry, so the old amount must be gone; otherwise the "完成"
  // below would write it a second time.
  await expect.element(page.getByRole('button', { name: '金额' })).toHaveTextContent('0.00')
  await tap('完成')
  await see('请填写记账金额')
})

it('leads to the book when it is not known whether an entry was made, and shows it there', async () => {
  const { world, answer } = openApp(home, { as: 'farmer' })
  const before = world.ledgerRecords.length
  await see(/(本人|成员)记录/)
  // Puts the list on last year, where an entry of today would not show. Finding "-1234.00" later
  // proves that "查看账本" leads to a list that includes it.
  await tap('筛选')
  await tap(`${new Date().getFullYear() - 1}年`)
  await tap('确定')
  await tap('记一笔')
  await tap('种子')
  for (const key of ['1', '2', '3', '4', '确认']) await tap(key)
  // The entry is made but the page never hears of it, which is why the world has one record more
  // although the form saw a failure. Only the first request is treated so.
  answer('/api/getAccountListAdd', { lost: 'answer' }, { times: 1 })
  await tap('完成')
  await tap('查看账本')
  await see('-1234.00')
  expect(world.ledgerRecords).toHaveLength(before + 1)
  // Returns to the list that was put on last year; the report opened after the reload must still
  // take its month from there.
  await back(2)
  await reopenApp()
  await tap('报表')
  const { year, month: number } = thisMonth()
  // The filter changed the year alone, so the month keeps its number: in March 2026 this is
  // "2025-3".
  const chosen = monthText({ year: year - 1, month: number })
  const month = world.ledgerRecords.filter((one) => one.account_id === 78001 && monthOf(one) === chosen)
  await expect.element(page.getByRole('definition').nth(1)).toHaveTextContent(amountText(sumOfType(month, 0)))
})

it('reaches the oldest entries, and shows what others have written where its reader was', async () => {
  const world = seed()
  const [record] = world.ledgerRecords
  const { year, month } = thisMonth()
  const date = `${year - 1}-${padTwo(month)}`
  // Copies one seeded record, so the book and category stay valid, and gives each copy its own id
  // and day. The "0" before the day limits this to days 1 to 9.
  const onDay = (day: number) => ({ ...record!, list_id: day, account_date: `${date}-0${day}`, remark: `第${day}天` })
  world.ledgerRecords = [1, 2, 3, 4, 5, 6, 7].map(onDay)
  openApp(home, { as: 'buyer', world })
  await scrollTo('第1天')
  await tap('筛选')
  await tap(`${year - 1}年`)
  await tap('确定')
  await scrollTo('第1天')
  await scrollTo('左滑可以删除一笔账')
  await page.getByLabelText('关键字').fill('天')
  await tap('搜索')
  await see('第7天')
  await tap('记一笔')
  await see('记账类型')
  // Another member writes while the form covers the list. Going back has to fetch again, and with
  // the same search: the new remark contains "天" too, so it must appear with the keyword still in
  // its field.
  world.ledgerRecords.push(onDay(8))
  await back()
  await see('第8天')
  await expect.element(page.getByLabelText('关键字')).toHaveValue('天')
})

it('reports on the open book, also when its panel was opened before the books had come', async () => {
  const { world, answer } = openApp(home, { as: 'farmer' })
  await see(/(本人|成员)记录/)
  // The promise below replaces this at once, as its executor runs synchronously; the empty
  // function only gives the variable a value from the start.
  let arrive = () => {}
  // Holds back the books for the first request after the reload, so "报表" is tapped while the open
  // book is still unknown.
  answer('/api/accountList', { delay: new Promise<void>((resolve) => (arrive = resolve)) }, { times: 1 })
  await reopenApp()
  await tap('报表')
  arrive()
  const now = monthText(thisMonth())
  const month = world.ledgerRecords.filter((one) => one.account_id === 78001 && monthOf(one) === now)
  await page.getByRole('tab', { name: '支出' }).click()
  const total = page.getByRole('img', { name: '总支出' })
  await expect.element(total).toHaveTextContent(amountText(sumOfType(month, 0)))
  await tap(/^种植/)
  await see('品类详情')
  await see(/^共支出¥/)
})

it('says in an empty month that a filter is on, which goes when nothing is ticked', async () => {
  const world = seed()
  // `!cate` picks an expense category, as 0 stands for expense.
  const { entry_id } = world.ledgerCategories.find(({ level, cate }) => level === 1 && !cate)!
  const [first, second] = world.ledgerCategories.filter(({ parent_id }) => parent_id === entry_id)
  const record = world.ledgerRecords.find(({ account_id }) => account_id === 78001)!
  // The money doubles as `list_id`, so the amounts have to differ from one another.
  const entry = (account_date: string, { entry_id }: typeof first & object, money: number) =>
    ({ ...record, type: 0, list_id: money, account_date, entry_id, money }) as const
  // March holds 1.00 of the first subcategory and 2.00 of the second, together 3.00. April holds
  // 3.00 of the second alone, so a filter on the first leaves it empty.
  world.ledgerRecords = [
    entry('2025-03-01', first!, 100),
    entry('2025-03-02', second!, 200),
    entry('2025-04-01', second!, 300),
  ]
  // What a ranking row would hand over. Here `type` 2 means expense, though the records say 0 for
  // it, and empty `start` and `end` mean a single month.
  const category: Stored['category'] = {
    id: [entry_id],
    name: '种植',
    type: 2,
    month: '2025-3',
    bookId: '78001',
    start: '',
    end: '',
  }
  openApp('/accountBook/pages/category/category', { as: 'farmer', world, stored: { category } })
  await see('共支出¥3.00')
  await tap('筛选')
  await tap(first!.name)
  await tap('确认')
  await see('共支出¥1.00')
  await tap(/▾/)
  await page.getByText('4月', { exact: true }).click()
  await tap('确定')
  await see('这里没有所选子分类的记账')
  await tap('筛选')
  // With nothing ticked there is no filter. The 3.00 that follows is April's one entry, not
  // March's total, which happens to be the same.
  await tap('重置')
  await tap('确认')
  await see('共支出¥3.00')
})

it('leaves an amount alone while the categories are still on their way, and keeps the month of the day', async () => {
  const { answer } = openApp(form, { as: 'farmer' })
  let arrive = () => {}
  answer('/api/getAccountType', { delay: new Promise<void>((resolve) => (arrive = resolve)) })
  await tap('金额')
  await tap('7')
  arrive()
  // Checking that something is absent passes at once, so a dialog that comes late needs time to
  // appear first.
  await new Promise((resolve) => setTimeout(resolve, 300))
  await expect.element(page.getByRole('dialog', { name: '记账类型' })).not.toBeInTheDocument()
  await tap('确认')
  await tap(/^账单时间/)
  await tap(/▾/)
  const { year, month } = thisMonth()
  // A neighbouring month that stays within the year: July gives June, June gives July, December
  // gives November.
  const other = month > 6 ? month - 1 : month + 1 // within sight
  await page.getByText(`${other}月`, { exact: true }).click()
  // Looked up inside the dialog, because the form below has a "完成" of its own.
  const finish = page.getByRole('dialog').getByRole('button', { name: '完成' })
  await finish.click()
  await tap(`${other}月9日`)
  // Reloads with the calendar still open; the day picked in the other month has to survive until
  // it is confirmed.
  await reopenApp()
  await finish.click()
  await see(`${year}-${padTwo(other)}-09`)
})

it('writes the next morning’s entry under its own day, and adds a category to the chosen kind', async () => {
  const { world } = openApp(form, { as: 'farmer' })
  await tap('关闭')
  await page.getByRole('tab', { name: '收入' }).click()
  await tap(/新增/)
  await page.getByLabelText('分类名称').fill('卖柴')
  await tap('生活图标1')
  await tap('确定')
  await tap('卖柴')
  for (const key of ['5', '确认', '再记一笔']) await tap(key)
  await see('新建成功')
  // Moves the clock on by one day. Only `Date` is faked, so timeouts keep working, and the faked
  // time goes on running.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000, shouldAdvanceTime: true })
  // Leaving the form and coming back is what lets it notice the new day.
  await open('/agreement/pages/question/question')
  await back()
  await tap('金额')
  for (const key of ['6', '确认']) await tap(key)
  await tap('完成')
  await see('新建成功')
  const days = world.ledgerRecords.slice(-2).map(({ account_date }) => Date.parse(account_date))
  expect(days[1]! - days[0]!).toBe(86_400_000)
})

it('keeps an entry over a reload, and its category when it is refused', async () => {
  const { world, answer } = openApp(form, { as: 'farmer' })
  await tap('种子')
  for (const key of ['1', '2', '加', '3']) await tap(key)
  await reopenApp()
  await expect.element(amountTyped()).toHaveTextContent('12+3')
  for (const key of ['=', '确认']) await tap(key)
  // Refuses once. The second "完成" follows without choosing a category again, so it succeeds only
  // if the form kept the first choice and the 15 yuan.
  answer('/api/getAccountListAdd', { code: 400, message: '系统繁忙' }, { times: 1 })
  await tap('完成')
  await see('系统繁忙')
  await tap('完成')
  await see('新建成功')
  expect(world.ledgerRecords.at(-1)).toMatchObject({ money: 1500 })
})

it('keeps the open book when others share one with its reader', async () => {
  const world = seed()
  // 1002 is the farmer; the buyer, 1001, therefore starts without this book.
  world.ledgerBooks[0]!.members = [1002]
  const { answer } = openApp(home, { as: 'buyer', world })
  await expect.element(page.getByRole('button', { name: '阳台菜园' })).toBeVisible()
  world.ledgerBooks[1]!.members.push(1001)
  await tap('账本')
  await expect.element(page.getByRole('button', { name: '鸡棚账本' })).toBeVisible()
  await expect.element(page.getByRole('button', { name: '阳台菜园' })).toHaveAttribute('aria-pressed', 'true')
  await tap(/^鸡棚账本/)
  await expect.element(page.getByRole('button', { name: '阳台菜园' })).toHaveAttribute('aria-pressed', 'false')
  // Stays lost until `mend` is called, so that the retry can be tested from the failed state.
  const mend = answer('/api/accountMonthTrend', { lost: true })
  await tap('报表')
  await see(/没有加载出来/)
  mend()
  await tap(/没有加载出来/)
  await expect.element(page.getByRole('definition').first()).not.toHaveTextContent('--')
  await tap('记一笔')
  // Takes the buyer out of the book while the form lies over its report; going back has to find
  // that out.
  world.ledgerBooks[1]!.members = [1002]
  await back()
  await see('您不是这个账本的成员')
  await expect.element(page.getByRole('definition').first()).not.toHaveTextContent('--') // of a book that is left
  world.ledgerBooks[2]!.members.push(1001) // one lost, another one given
  await tap('账本')
  await expect.element(page.getByRole('button', { name: '自家开销' })).toBeVisible()
  answer('/api/accountList', { code: 200, data: null }) // the last one is gone, too
  await tap('账本')
  await see(/还没有账本/)
})

it('has the open book in sight, however many there are', async () => {
  const world = seed()
  for (const { members } of world.ledgerBooks) members.push(1001)
  openApp(`${home}?account_id=${world.ledgerBooks.at(-1)!.account_id}`, { as: 'buyer', world })
  const open = page.getByRole('button', { name: world.ledgerBooks.at(-1)!.name })
  await expect.element(open).toHaveAttribute('aria-pressed', 'true')
  // A ratio of 1 asks for the whole button, not just an edge of it.
  await expect.element(open).toBeInViewport({ ratio: 1 })
})

it('edits a book also when the app was closed meanwhile, and asks for the types at a tap', async () => {
  const { world, answer } = openApp('/accountBook/pages/manageBook/manageBook', { as: 'farmer' })
  const books = world.ledgerBooks.length
  await tap('编辑账本')
  await tap('鸡棚账本')
  await page.getByLabelText('账本名称').fill('鸭棚账本')
  // The reload comes in mid-edit. If the page forgot which book it was editing, saving would make
  // another one, which the count below would show.
  await reopenApp()
  await see('编辑账本')
  await tap('保存信息')
  await see('修改成功')
  expect(world.ledgerBooks[1]).toMatchObject({ name: '鸭棚账本' })
  expect(world.ledgerBooks).toHaveLength(books)

  await tap('取消编辑')
  const mend = answer('/api/accountType', { status: 502 })
  await tap('新建账本')
  await tap('养殖账本')
  await see(/网络开小差了/)
  mend()
  await tap('养殖账本')
  await expect.element(page.getByLabelText('账本名称')).toHaveValue('养殖账本')
})

it('shows a category’s new name on its records', async () => {
  const { world } = openApp(home, { as: 'farmer' })
  const { account_id } = world.ledgerBooks[0]!
  const category = world.ledgerCategories.find(({ entry_id }) => entry_id === world.ledgerRecords[0]!.entry_id)!
  // Gives the category to the book, since those with `account_id` 0 belong to every book and
  // cannot be edited.
  category.account_id = account_id
  await see(category.name)
  await open('/accountBook/pages/addClassify/addClassify', { account_id, itemObj: JSON.stringify(category) })
  await page.getByLabelText('分类名称').fill('新名字')
  await tap('保存')
  await see('保存成功')
  await see('新名字')
})

it('shows under a book’s name only what is in that book', async () => {
  const { answer, world } = openApp(home, { as: 'farmer' })
  await see(/(本人|成员)记录/)
  // Leaves a gap in which the former book's people would still be seen if the page kept them.
  answer('/api/accountMember', { delay: 300 })
  await tap('鸡棚账本')
  await tap('成员')
  await expect.element(page.getByText('加入成员(1)')).toBeVisible()
  await expect.element(page.getByText('刘麦香')).not.toBeInTheDocument()
  // Makes sure that the first book has six people, so the "(1)" above cannot have come from it.
  expect(world.ledgerBooks[0]!.members).toHaveLength(6)
})

it('says that a search found nothing, and leaves a book once its owner has removed the reader', async () => {
  const { world } = openApp(home, { as: 'buyer' })
  await see(/(本人|成员)记录/)
  await page.getByLabelText('关键字').fill('龙虾')
  await tap('搜索')
  await see('暂无更多')
  const [farm] = world.ledgerBooks
  // Only the owner stays. The reader learns of it with the next request, which "清除" sets off.
  farm!.members = [farm!.owner]
  await tap('清除')
  await see('您不是这个账本的成员')
  await see(/本人记录/)
  await expect.element(page.getByRole('button', { name: farm!.name })).not.toBeInTheDocument()
})

it('drops a book that was deleted while its reader wrote in it', async () => {
  const { world } = openApp(home, { as: 'buyer' })
  await see(/(本人|成员)记录/)
  await tap('记一笔')
  await see('记账类型')
  // Here the book itself is gone from the world, not just the reader's place in it.
  const [farm] = world.ledgerBooks.splice(0, 1)
  await back()
  await expect.element(page.getByRole('button', { name: farm!.name })).not.toBeInTheDocument()
})

it('leads whoever has no book to the form, and opens each new book', async () => {
  const { world, answer } = openApp(home, { as: 'newcomer' })
  await see('暂无账本，正在前往新建账本')
  await tap('养殖账本')
  const name = page.getByLabelText('账本名称')
  await expect.element(name).toHaveValue('养殖账本')
  // An emptied name is filled again by the next type chosen; further down, a name typed by hand
  // outlasts the choice.
  await name.clear()
  await tap('种植账本')
  await expect.element(name).toHaveValue('种植账本')
  await tap(/请选择账本颜色/)
  await tap('天然绿')
  answer('/api/createAccount', { code: 400, message: '系统繁忙' }, { times: 1 })
  await tap('提交信息')
  await see('系统繁忙')
  await new Promise((resolve) => setTimeout(resolve, 300))
  await expect.element(page.getByText('暂无账本')).not.toBeInTheDocument() // or it would open an empty form
  await tap('提交信息')
  await see('新建账本成功')
  // The form must have closed, without a second list on top of the first.
  await expect.poll(() => openPages()).toHaveLength(1)
  await expect.element(page.getByRole('button', { name: '种植账本' }).first()).toBeVisible()
  // `color` is the place in `bookColours`, where "天然绿" comes second and so has 1.
  expect(world.ledgerBooks.at(-1)).toMatchObject({ owner: 1003, color: 1, name: '种植账本' })
  await tap('新建账本')
  await page.getByLabelText('账本名称').fill('鸡棚')
  await tap('养殖账本')
  await tap(/请选择账本颜色/)
  await tap('天空蓝')
  await tap('提交信息')
  await see('新建账本成功')
  await expect.element(page.getByRole('button', { name: '鸡棚' })).toHaveAttribute('aria-pressed', 'true')
})

it('raises the whole budget when its parts outgrow it, and says so', async () => {
  const { world } = openApp('/accountBook/pages/setBudget/setBudget?account_id=78002&date=2025-3', { as: 'farmer' })
  await tap(/^人工/)
  await tap(/^人工/)
  for (const key of ['5', '0', '加', '1', '=', '确认']) await tap(key)
  await expect.element(page.getByText('你设置的分支预算已超出,总预算将自动刷新')).toBeVisible()
  const march = world.ledgerBudgets.filter(({ month }) => month === '2025-3')
  // 50 + 1 = 51 yuan for the part, so 5100 fen; the whole budget is lifted to the same sum.
  expect(march.map(({ money }) => money)).toEqual([5100, 5100])
})
