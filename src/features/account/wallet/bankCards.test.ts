/*
 * Tests the rules for a card's data, then walks through the bank card pages in a browser: showing,
 * unbinding and binding cards. `openApp` starts the app as a given person and returns `world`,
 * where the tests look up what the server holds, and `answer`, which replaces the reply of one
 * service. With `times: 1` only one reply is replaced, so a repeated attempt meets the usual
 * server again.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, open, openPages } from '@/host'
import { openApp, reopenApp, tick } from '@/testing'
import { checkCard, groupCardNumber, maskCardNumber } from './bankCards'

const button = (name: string) => page.getByRole('button', { name })
const field = (name: string) => page.getByLabelText(name)
const list = '/package3/pages/bankCard/list/list'
const topRoute = () => openPages().at(-1)!.fullPath

/**
 * The space before the branch and the small x are deliberate: `checkCard` has to accept both.
 */
const good = {
  code: '6222020200112233445',
  bank_type: '中国农业银行',
  bank_name: ' 崇州支行',
  name: '林晓雨',
  idCard: '11010519491231002x',
  mobile: '13800001001',
}

it('groups a card’s number, and hides all but its end', () => {
  // A space goes in only where more digits follow, so 19 digits end in a group of three and 16
  // digits get no space at the end.
  expect(groupCardNumber('6222020200112233445')).toBe('6222 0202 0011 2233 445')
  expect(groupCardNumber('6222020200112233')).toBe('6222 0202 0011 2233')
  expect(maskCardNumber('6222 0202 0011 2233 445')).toBe('**** **** **** 3445')
})

it('says what is wrong with a card first', async () => {
  openApp('/pages/home/home')
  // Rows that spoil two fields fix the order of the checks. A blank branch is reported before the
  // malformed number "1", because required fields come before formats. The numbers of 15 and 20
  // digits lie just outside the accepted 16 to 19, and the ID number has the right length but a
  // wrong check digit.
  for (const [change, tip] of [
    [{ code: '', bank_type: '' }, '请输入银行卡号'],
    [{ bank_type: '', name: '' }, '请选择开户行'],
    [{ bank_name: '  ', code: '1' }, '请输入支行名称'],
    [{ name: '' }, '请输入绑定银行卡的收款户名'],
    [{ code: '622202020011223' }, '银行卡号格式错误'],
    [{ code: '62220202001122334455' }, '银行卡号格式错误'],
    [{ code: '622202020011223a', idCard: '' }, '银行卡号格式错误'],
    [{ idCard: '110105194912310021' }, '请输入正确的收款人身份证号'],
    [{ mobile: '12800001001' }, '请输入正确的手机号'],
  ] as const) {
    expect(checkCard({ ...good, ...change })).toBe(false)
    await expect.element(page.getByText(tip)).toBeVisible()
  }
  expect(checkCard(good)).toBe(true)
})

it('shows a card’s number to those who know the password', async () => {
  openApp(list, { as: 'buyer' })
  await button('中国建设银行').click()
  await button('查看卡号').click()
  await button('确认').click()
  await expect.element(page.getByText('请输入密码')).toBeVisible()
  await page.getByPlaceholder('请输入账户登录密码').fill('wrong')
  await button('确认').click()
  await expect.element(page.getByText('密码错误')).toBeVisible()
  const hidden = page.getByText('**** **** **** 6707')
  // Waiting for both places makes sure that the wrong password has uncovered the number in
  // neither.
  await expect.poll(() => hidden.all().length).toBe(2) // in the list below, too

  await page.getByPlaceholder('请输入账户登录密码').fill('hechuan2024')
  await button('确认').click()
  const number = page.getByText('6217 0038 1002 6896 707')
  await expect.element(number).toBeVisible()
  // Once the password has been accepted, the same button hides the number and shows it again
  // without asking anew.
  await button('查看卡号').click()
  await expect.element(number).not.toBeInTheDocument()
  await button('查看卡号').click()
  await expect.element(number).toBeVisible()
  await reopenApp() // maybe by somebody else
  await expect.element(button('查看卡号')).toBeVisible()
  // The line before has waited for the page, so a look without waiting is enough here.
  expect(number.query()).toBeNull()
})

it('lets a card go', async () => {
  const { world } = openApp(list, { as: 'buyer' })
  await button('中国建设银行').click()
  await button('解除绑定').click()
  await button('确认解绑').click()
  await expect.poll(topRoute).toBe(`/${list.slice(1)}`)
  await expect.element(button('中国建设银行')).not.toBeInTheDocument()
  // The list could merely have dropped its row; this shows that the server let the card go too.
  expect(world.bankCards).toHaveLength(2)
})

it('says so when a card’s page is opened without its card', async () => {
  // Opened directly, the page has had no card handed over by the list.
  openApp('/package3/pages/bankCard/detail/detail', { as: 'buyer' })
  await expect.element(page.getByText('请从银行卡列表重新打开')).toBeVisible()
})

it('binds an old card anew once it is gone from the server, and keeps its number out of the address', async () => {
  const { answer } = openApp(list, { as: 'buyer' })
  answer('/api/ma/bankCard/delete', { code: 403, message: '暂时不能解绑' }, { times: 1 })
  await button('4566').click()
  await button('确认').click()
  await expect.element(page.getByText('暂时不能解绑')).toBeVisible()
  // After the refusal the list is still the only page: the form may open only once the old card is
  // deleted.
  expect(openPages()).toHaveLength(1)

  await new Promise((resolve) => setTimeout(resolve, 700)) // the question opens again only then
  await button('4566').click()
  await button('确认').click()
  // The number comes from the old card, not from typing, so it must reach the form by some way
  // other than the address.
  await expect.element(field('银行卡号')).toHaveValue('6228 4804 6987 1234 566')
  expect(topRoute()).not.toContain('6228')
})

/**
 * Fills in the form up to the agreement, which is left to the tests. The list is opened over the
 * home page, and the form over the list.
 */
async function fillIn() {
  const app = openApp('/pages/home/home', { as: 'newcomer' })
  await open(list)
  await button('添加').click()
  // This is one digit too many: of these 20 the field keeps 19, so the final 9 is missing when the
  // number is checked later.
  await field('银行卡号').fill('6222 0202 0011 2233 4459')
  await button('银行卡信息').click()
  // No bank is picked before confirming; the tests expect 中国农业银行, the first of `banks`.
  await button('确认').click()
  await field('支行名称').fill('崇州支行')
  await field('收款户名').fill('李小满')
  await field('收款人身份证号').fill(good.idCard)
  await field('预留手机号').fill(good.mobile)
  return app
}

it('binds a card, after a refusal with all that was typed', async () => {
  const { world, answer } = await fillIn()
  // Pressed before `tick`, the button only asks for consent to the agreement.
  await button('立即添加').click()
  await expect.element(page.getByText('请先阅读并同意协议')).toBeVisible()
  dispatchEvent(new Event('pagehide')) // what a page holds is kept now
  // Covers both storages, the history entry and the address, where a card's details could outlast
  // the page.
  const kept = JSON.stringify([localStorage, sessionStorage, history.state, location.href])
  for (const secret of ['6222', good.idCard, good.mobile]) expect(kept).not.toContain(secret)
  await tick()

  answer('/api/ma/bankCard/create', { code: 400, message: '银行没有通过' }, { times: 1 })
  await button('立即添加').click()
  await button('重新绑定').click()
  await expect.element(field('银行卡号')).toHaveValue('6222 0202 0011 2233 445')
  // Here the request arrives and only its answer is lost, so the app must still find out that the
  // card is bound.
  answer('/api/ma/bankCard/create', { lost: 'answer' }, { times: 1 })
  await button('立即添加').click()
  await expect.element(page.getByText('3s后自动跳转')).toBeVisible()
  // The ID number was typed with a small x and must be sent with a capital one.
  expect(world.bankCards.at(-1)).toMatchObject({
    ...good,
    bank_name: '崇州支行',
    name: '李小满',
    idCard: '11010519491231002X',
  })
  await expect.element(button('中国农业银行')).toBeVisible()
})

it('shows a card in the list below its form, also when nobody could tell whether it is bound', async () => {
  const { answer } = await fillIn()
  await tick()
  answer('/api/ma/bankCard/create', { lost: 'answer' }, { times: 1 })
  // With the list refused as well, the app has no way to learn whether the binding worked.
  answer('/api/ma/bankCard/list', { code: 403 }, { times: 1 })
  await button('立即添加').click()
  await button('查看银行卡管理').click()
  await expect.poll(openPages).toHaveLength(4)
  // Two of the four pages close, which uncovers the list that `fillIn` opened; it has to show the
  // new card as well.
  await back(2)
  await expect.element(button('中国农业银行')).toBeVisible()
})
