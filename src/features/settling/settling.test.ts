/*
 * Drives the application to settle in from the first page to what arrives in `world.settleIns`,
 * for farms, villages and the form on one page. The helpers walk through the forms as a user does,
 * and the tests reopen the app, fail a request or lose an answer between the steps to see what
 * survives. The last papers that were stored are compared with what was typed. The tables at the
 * end check the credit code's rules and the question that guards typed text.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { open, openPages } from '@/host'
import { openApp, reopenApp, see, tick } from '@/testing'
import { usePhone } from '@/testing/device'
import { photo, willPick } from '@/testing/picker'
import { seed } from '../../../sandbox/world'
import { cutCode, isCreditCode, sendApplication } from './applications'

const start = '/package2/pages/settled/settledType/settledType'
const button = (name: string) => page.getByRole('button', { name, exact: true })
const field = (name: string | RegExp) => page.getByLabelText(name)
const route = () => openPages().at(-1)!.route

function openSettling(as: 'newcomer' | 'buyer') {
  usePhone('android', { position: async () => ({ latitude: 30.6, longitude: 103.6 }) })
  return openApp(start, { as })
}

/**
 * Expects the page where the kind of applicant is chosen. `tick` is needed on both pages, as the
 * form asks for consent again.
 */
async function openForm(name: string) {
  await tick()
  await button(name).click()
  // The two dots match any two characters, so one pattern serves both 个人入驻 and 乡村入驻.
  await see(/填写..入驻信息/)
  await tick()
}
async function identify(name: string) {
  await field(name).fill('李小满')
  await field('联系方式').fill('13800001003')
  await field('身份证号').fill('11010519491231002X')
}
/**
 * `told` is a message expected after the choice, such as that of a failed region lookup; the place
 * must be shown as chosen even then.
 */
async function pickPlace(name: string, told?: string) {
  await page.getByRole('button', { name: /所在地/ }).click()
  await page.getByPlaceholder('请输入地址名称').fill(name)
  await button('搜索').click()
  await page.getByRole('button', { name: new RegExp(name) }).click()
  await button('确定选择').click()
  if (told) await see(told)
  await expect.element(page.getByRole('button', { name: new RegExp(`所在地.*${name}`) })).toBeVisible()
}

it('takes the application of a farm', async () => {
  const { world } = openSettling('newcomer')
  // Pressed before `tick`, the button only answers with the message of `consentCheck`; `openForm`
  // then gets through.
  await button('个人入驻').click()
  await see('请先阅读并同意以下协议')
  await openForm('个人入驻')
  await identify('姓名')
  await reopenApp()
  await button('下一步').click()
  await field(/农场名称/).fill('崇禾生态农场')
  await reopenApp()
  willPick(await photo())
  await page.getByRole('button', { name: /农场头像/ }).click()
  await button('确定').click()
  await expect.poll(() => world.files.size).toBe(1)
  await pickPlace('桤泉镇菜市场')
  await reopenApp()
  await expect.element(page.getByRole('button', { name: /所在地.*桤泉镇菜市场/ })).toBeVisible()
  // Going back to the first step must keep what was typed there, also after the app was reopened.
  await button('返回').click()
  await expect.element(field('联系方式')).toBeVisible()
  await button('下一步').click()
  await button('提交申请').click()
  // The name typed first already belongs to a farm, so the server refuses it; another name is
  // enough to send the same form.
  await see('名称已占用')
  await field(/农场名称/).fill('小满的菜地')
  await button('提交申请').click()
  await see('申请成功')
  expect(world.settleIns.at(-1)!.papers).toMatchObject({
    type: 0,
    address_ids: '510000,510100,510184',
    address_text: '四川省-成都市-崇州市',
  })
  await reopenApp()
  await see('正在审核中，请耐心等待')
})

it('tells how it went, and makes a farm of what was approved', async () => {
  const { world, fetch } = openSettling('newcomer')
  // JSON leaves out a key whose value is undefined, so `answer()` approves the application and
  // `answer('…')` refuses it with that reason.
  const answer = (refuse?: string) => {
    const body = JSON.stringify({ user_id: 1003, refuse })
    return fetch(new Request(`${location.origin}/sandbox/settleInAnswer`, { method: 'POST', body }))
  }
  const person = { name: '李小满', mobile: '13800001003', idcard: '11010519491231002X' }
  const place = { address: '崇州市桤泉镇', address_detail: '荷风村', address_ids: '510000,510100', address_text: '' }
  const farm = { farm_name: '小满的菜地', header: '/images/1f33e.svg', coordinate: [103.62, 30.58] as [number, number] }
  const apply = () => sendApplication({ ...person, ...place, ...farm, cate_id: 1, type: 0 })
  await apply()
  await see('正在审核中')
  // A second application is turned down while the first is under review; after the refusal below,
  // applying works again.
  expect(await apply()).toBe(false)
  await answer('请补充合同')
  // The decision is made outside the app, where nothing tells `settleInSent`, so the page is
  // opened anew to show it.
  await open(start)
  await see('拒绝原因：请补充合同')
  await apply()
  await answer()
  // The farm's city is the second of `address_ids`: '510000,510100' gives 510100.
  expect(world.farms.at(-1)).toMatchObject({ name: '小满的菜地', farm_user_id: 1003, city_id: 510100 })
})

it('lets a refused farmer apply as a village, and shows where the application is when the answer got lost', async () => {
  const { world, answer } = openSettling('buyer')
  await see(/拒绝原因：阳台不算农场/)
  await button('重新提交').click()
  await openForm('乡村入驻')
  await button('下一步').click()
  await field(/乡村名称/).fill('荷风村')
  await pickPlace('桤泉镇菜市场')
  // Only the next lookup fails, which is that of the second place. Its region must then be empty,
  // not left over from the first place, while its coordinates are its own.
  answer('/api/system/index/areaNameToIds', { code: 500 }, { times: 1 })
  await pickPlace('玉林菜市场', '地址获取失败')
  // The first step was passed with nothing filled in. The refusal brings its fields back, so
  // `identify` can go on without pressing 返回.
  await button('提交申请').click()
  await see('请填写完整!')
  await identify('法人代表')
  await field(/经济联合社/).fill('n233 0108 mf12 3456 7H')
  // This has 16 characters where a code needs 18, so it is refused; the one below has 18.
  await field(/村委会/).fill('54330108ME765432')
  await button('下一步').click()
  await button('提交申请').click()
  await see('村委会信用代码错误')
  await field(/村委会/).fill('54330108ME7654321P')
  await button('下一步').click()

  // The application is stored although its answer gets lost, so the user is led to the progress
  // page instead of being left to send it twice.
  answer('/api/cooperateAdd', { lost: 'answer' }, { times: 1 })
  await button('提交申请').click()
  await button('查看入驻进度').click()
  await expect.element(page.getByText('正在审核中').last()).toBeVisible()
  expect(world.settleIns.at(-1)!.papers).toMatchObject({
    type: 1,
    union: 'N233 0108 MF12 3456 7H',
    address_ids: '', // not the former place's
    coordinate: [104.0569, 30.6218],
  })
})

it('takes an application on one page, where only a region is chosen', async () => {
  const { world } = openApp('/package2/pages/settled/settled', { as: 'newcomer' })
  await button('免费入驻').click()
  await identify('姓名')
  await field('详细地址').fill('荷风村3组')
  await button('提交申请').click()
  await see('请填写完整!')
  await button('请选择').click()
  for (const name of ['四川省', '成都市', '崇州市']) await page.getByRole('dialog').getByText(name).click()
  // Consent is given before the app is reopened and not again after it, so it has to survive
  // together with the fields.
  await tick()
  await reopenApp()
  await button('提交申请').click()
  await expect.poll(route).toBe('pages/mine/mine')
  // There is no map here: `address` is made of the region's names and the typed detail, joined by
  // "-".
  expect(world.settleIns.at(-1)!.papers).toMatchObject({
    address: '四川省-成都市-崇州市-荷风村3组',
    address_ids: '510000,510100,510184',
    address_text: '四川省-成都市-崇州市',
  })
})

it('opens no form for somebody whose application is under review', async () => {
  const world = seed()
  world.settleIns.find(({ user_id }) => user_id === 1001)!.status = 3
  // The app starts on another page, so that the delay is in place before the settling page asks
  // for the member.
  const { answer } = openApp('/pages/mimelist/morelist/aboutus/aboutus', { as: 'buyer', world })
  let answerNow = () => {}
  // A promise runs its function at once, so `answerNow` is the real one before the page opens.
  answer('/api/memberInfo', { delay: new Promise<void>((done) => (answerNow = done)) })
  await open(start)
  await see('加载中')
  await expect.element(button('个人入驻')).not.toBeInTheDocument()
  answerNow()
  await see('正在审核中')
  await expect.element(button('个人入驻')).not.toBeInTheDocument()
})

// Status 2 is none of those in `settlingStatuses`; the page must not take it for "has never
// applied".
it('offers the form on one page to nobody whose application is in a state of its own', async () => {
  const world = seed()
  Object.assign(
    world.settleIns.find(({ user_id }) => user_id === 1001)!,
    { status: 2 },
  )
  openApp('/package2/pages/settled/settled', { as: 'buyer', world })
  await see('资质认证')
  await expect.element(button('免费入驻')).not.toBeInTheDocument()
})

// Blanks don't count towards the 18 characters, 17 are too few, and the last code fails for its
// letter O, which looks like a zero.
it.each([
  ['123456789012345678', true],
  ['1234 5678 9012 3456 78', true],
  ['12345678901234567', false],
  ['N2330108MF1234567H', true],
  ['N2330108MF123456OH', false],
])('knows whether %s is a credit code', (code, isOne) => {
  expect(isCreditCode(code)).toBe(isOne)
  // `toMatch` with a string asks whether it is contained. An 18-character code loses both added
  // digits; one of 17 keeps the 9.
  expect(cutCode(`${code}90`)).toMatch(code)
})

// Each row has the address, the button that leads to the field, if one is needed, and the field's
// label.
it.each([
  ['/package2/pages/settled/country/country', '下一步', /乡村名称/],
  ['/package2/pages/settled/personage/personage', '', '姓名'],
  ['/package2/pages/settled/settled', '免费入驻', '姓名'],
  ['/league/pages/application/application', '', '盟友姓名'],
] as const)('asks before what was typed at %s is given up', async (address, first, name) => {
  openApp('/pages/mine/mine', { as: 'newcomer' })
  const openIt = async () => {
    await open(address, { id: 201, type: 1 })
    if (first) await button(first).click()
    await expect.element(field(name)).toBeVisible()
  }
  const isOpen = () => `/${route()}` === address
  await openIt()
  history.back()
  // Nothing was typed yet, so leaving must work without a question.
  if (first === '下一步') await button('返回').click() // the key led to the first step
  await expect.poll(isOpen).toBe(false)

  await openIt()
  await field(name).fill('荷风村')
  // With 下一步 the first press of the back key only returns to the first step; the question comes
  // when the page itself would be left.
  if (first === '下一步') {
    history.back()
    await expect.element(button('下一步')).toBeVisible()
  }
  history.back()
  await button('继续填写').click()
  await expect.element(field(name)).toHaveValue('荷风村')
  await button('返回').click()
  await button('离开').click()
  await expect.poll(isOpen).toBe(false)
})
