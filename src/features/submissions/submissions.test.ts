/*
 * Follows applications for goods and for projects from the form to the records page, and checks in
 * `world.submissions` what the server stored, the newest first. The tests break off half-way,
 * reopen the app and fail single requests, since the draft has to outlast all of that and go away
 * only after a success. Tables and plain calls at the end cover how amounts are cut and how facts
 * are told.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { back, getStore, openPages } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { photo, willPick } from '@/testing/picker'
import { cutAmount } from './submissionForm'
import { factsOf } from './submissions'

const folder = '/package2/pages/project'
const button = (name: string | RegExp) => page.getByRole('button', { name })
const field = (name: string | RegExp) => page.getByRole('textbox', { name })
/**
 * The query stays in, so a test can also tell whose records are shown, as in 'record/record?id=2'.
 */
const route = () => openPages().at(-1)!.fullPath.replace(`${folder}/`, '')

async function addPicture() {
  willPick(await photo())
  await button('添加图片').first().click()
  await button('确定').click()
  // Either button ends the wait, because one test has its first upload refused and then finds 重新上传
  // here.
  await expect.element(button(/查看大图|重新上传/)).toBeVisible()
  await expect.element(page.getByAltText('正在上传')).not.toBeInTheDocument()
}
async function chooseCategory(name: string) {
  await button('选择分类').click()
  await page.getByRole('dialog').getByRole('button', { name }).click()
  await button('确定').click()
}
async function chooseRegion(...names: string[]) {
  // The button is found by its placeholder or by a region chosen before, so the same helper can
  // also change a choice.
  await button(/省、市、区|四川/).click()
  for (const name of names) await page.getByRole('menuitemradio', { name }).click()
}

it('hands in goods with a project, after going back half-way', async () => {
  const { world, answer } = openApp(`${folder}/project`, { as: 'farmer' })
  await button(/发布商品/).click()
  answer('/api/imageUpload', { code: 400, message: '图片不清楚' }, { times: 1 })
  await addPicture()
  await see('图片不清楚')
  await button('重新上传').click()
  await field('商品名称').fill('新米')
  // Typed key by key, unlike `fill`, so that the amount is cut while it grows: the third 5 is
  // dropped.
  await userEvent.type(field('价格').element(), '0.555')
  await expect.element(field('价格')).toHaveValue('0.55')
  await field('运费').fill('0')
  await chooseRegion('四川省', '成都市', '崇州市')
  await back()
  await button(/发布商品/).click()
  await expect.element(field('商品名称')).toHaveValue('新米')
  await expect.element(button('查看大图')).toBeVisible()
  // The price that came back from the draft is still cut: 0.55 and another 5 would be 0.555.
  await userEvent.type(field('价格').element(), '5')
  await expect.element(field('价格')).toHaveValue('0.55')

  await field('规格').fill('5斤')
  await field('库存').fill('20')
  await chooseCategory('粮油米面')
  await field(/商品描述/).fill('现碾现发')
  await button('申请发布').click()
  // Unlike the other fields, the region has to be confirmed after coming back; choosing the
  // district alone is enough.
  await see('请重新选择所在地')
  await chooseRegion('崇州市')
  await reopenApp()
  // With an empty message from the server, the form's own `failure` text is shown.
  answer('/api/goodsAlly', { code: 400, message: '' }, { times: 1 })
  await button('申请发布').click()
  await see('发布失败')
  await page.getByRole('switch', { name: '是否关联项目' }).click()
  await button('选择商品项目').click()
  await button(/甜糯玉米小地块/).click()
  await button(/稻鸭共养水稻田/).click()
  await button('确认关联').click()
  await button('申请发布').click()
  await see('发布成功')
  // Yuan become fen on the way: 0.55 is stored as 55, and a freight of 0 is kept as a number.
  expect(world.submissions[0]).toMatchObject({ name: '新米', price: 55, stock: 20, freight: 0, status: 3 })
  // A success clears the draft and the chosen project, so neither turns up in the next
  // application.
  expect([getStore('goodsAlly'), getStore('project_id')]).toEqual(['', ''])
  await expect.poll(route).toBe('record/record?id=2')
  await see('新米')
})

it('shows the records of a project, also when the answer got lost', async () => {
  const { world, answer } = openApp(`${folder}/cultivateproject/cultivateproject`, { as: 'farmer' })
  await field('云耕名称').fill('望水田')
  await field('认购价格').fill('680')
  await field('地块数量').fill('12')
  await chooseCategory('水稻')
  await button('结束时间').click()
  // The app is reopened while the date is being chosen, and 确认 must still be there to press.
  await reopenApp()
  await button('确认').click()
  await field('详细地址').fill('荷风村')
  await field('跟投数量').fill('3')
  await page.getByRole('switch').click()
  await field(/图文描述/).fill('一块地约一分')
  await button('申请发布').click()
  await see('图片未添加')
  await addPicture()
  // The project is stored but the answer is lost. The form then looks among the latest records for
  // one under review with the same pictures and description, and goes on as after a success.
  answer('/api/projectAlly', { lost: 'answer' }, { times: 1 })
  await button('申请发布').click()
  await expect.poll(route).toBe('record/record?id=1')
  await see('望水田')
  expect(world.submissions[0]).toMatchObject({ kind: 'project', price: 68_000, count: 12, agent: 0 })
})

it('revokes what is under review, and leads to a new application', async () => {
  const { world } = openApp(`${folder}/record/record?id=2`, { as: 'farmer' })
  // The filtered list holds the same objects as `world`, so their statuses can be read again after
  // the revocation: the first turns from 3 to 5, the second stays.
  const waiting = world.submissions.filter(({ kind, status }) => kind === 'goods' && status === 3)
  await button('撤销申请').first().click()
  await see('已撤销')
  expect(waiting.map(({ status }) => status)).toEqual([5, 3])
  await expect.poll(() => button('撤销申请').elements()).toHaveLength(1)
  await button('查看详情').first().click()
  await see('名称:份')
  await back()
  const revoked = page.getByRole('article').filter({ has: page.getByAltText('已撤销') })
  await revoked.getByRole('button', { name: '重新申请' }).first().click()
  await expect.poll(route).toBe('publishproduct/publishproduct')
})

// Without an address the fact stays empty instead of showing "undefined"; 68,000 fen are told as
// 680 yuan.
it('says of land only what is known of it', () => {
  const told = { apply_id: 1, status: 4, images: '', cate_name: '养殖', create_time: 1, price: 68_000, agent: 0 }
  const facts = new Map(factsOf(1, { ...told, info_string: '' }))
  expect([facts.get('认购价格'), facts.get('所在地')]).toEqual(['680元', ''])
})

// One zero survives in '00' because leading zeros go only before another digit. A second point
// ends the amount, and the comma in '6,5' is left alone, unlike the one that groups thousands.
it.each([
  ['0', '0'],
  ['05', '5'],
  ['0.', '0.'],
  ['0.555', '0.55'],
  ['12.345', '12.34'],
  ['00', '0'],
  ['1.2.3', '1.2'],
  ['12。', '12.'],
  ['¥1,280.5', '1280.5'],
  ['6,5', '6,5'],
])('cuts %s to %s', (typed, amount) => expect(cutAmount(typed)).toBe(amount))
