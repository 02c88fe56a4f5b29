/*
 * Follows a project from what its owner types to the server and back, first through the plain
 * conversions, then through the pages in a browser. The page tests check both the screen and what
 * the sandbox world or the store holds. `button` and `field` give locators that are looked up anew
 * at each use, so they stay valid while a page changes.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { getStore, open } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { seed } from '../../../sandbox/world'
import { emptyForm, fromTemplate, toApplication } from './application'
import { sizesOf } from './templates'

const button = (name: string | RegExp) => page.getByRole('button', { name })
const field = (name: string) => page.getByPlaceholder(name)

it('tells the prices and the stock of goods in several sizes', () => {
  const sizes = [
    { price: 800, num: '3' },
    { price: 500, num: 4 },
    { price: 1200, num: 0 },
  ]
  // Stock may be text or a number: '3', 4 and 0 add up to 7. The size with none left still sets
  // the upper price.
  expect(sizesOf({ sizeList: JSON.stringify(sizes) })).toEqual({ prices: '5.00~12.00', total: 7 })
  expect(sizesOf({ sizeList: JSON.stringify(sizes.slice(2)) }).prices).toBe('12.00')
})

it('writes growth months as their first day in UTC, and money in fen', () => {
  const sent = toApplication({ ...emptyForm(), cycle_start: '2024-12', cycle_end: '2025-01', price: '12.5' })
  expect(sent).toMatchObject({ cycle_start: 1_733_011_200, cycle_end: 1_735_689_600, price: 1250, agent: 0 })
  // The price does not come back letter for letter: '12.5' is sent as 1250 fen and returns as
  // '12.50'.
  expect(fromTemplate({ ...sent, model_id: 1 })).toMatchObject({ cycle_start: '2024-12', price: '12.50', agent: 0 })
})

it('publishes from a template once, also when the answer got lost, and shows the list anew', async () => {
  const world = seed()
  world.projectTemplates[0]!.farmer = JSON.stringify({ name: '周大山' })
  const { answer } = openApp('/manager/pages/model/project/project', { as: 'farmer', world })
  const projects = world.projects.length
  await button('使用模板').first().click()

  await field('请输入项目名称').fill('山顶蓝莓园')
  // `filledIn` turns this text into 0 fen, which counts as empty, so the tip for a missing price
  // appears.
  await page.getByLabelText('发布价格').fill('0')
  await button('提交申请').click()
  await see('请填写发布价格')
  await page.getByLabelText('发布价格').fill('12.5')
  await page.getByLabelText('发布数量').fill('6')

  // The application is carried out but its answer never arrives; exactly one more project in the
  // world shows that it was not sent twice.
  answer('/api/projectApply', { lost: 'answer' }, { times: 1 })
  await button('提交申请').click()
  await button('查看我的项目').click()
  await see('山顶蓝莓园')
  expect(world.projects).toHaveLength(projects + 1)
  const { project_id } = world.projects[0]
  expect(world.plots.filter((plot) => plot.project_id === project_id).map(({ price }) => price)).toEqual(
    Array(6).fill(1250),
  )
  history.back()
  await expect.element(field('请输入项目名称')).toBeVisible()
  history.back()
  await expect.element(page.getByRole('listitem').first()).toHaveTextContent(/山顶蓝莓园.*12.50\/亩/)
})

it('keeps what was typed about a farmer, but publishes nobody who has not agreed; a draft comes back', async () => {
  openApp('/manager/pages/project/add/add?id=67001', { as: 'farmer' })
  await button(/农夫信息 周大山/).click()
  await field('请输入年龄').fill('56')
  await button('关闭').click()
  await button(/农夫信息 请填写/).click()
  await expect.element(field('请输入年龄')).toHaveValue('56')
  await page.getByText('我已阅读并同意').click({ position: { x: 9, y: 9 } }) // beside the link
  await field('请输入手机号').fill('1234')
  await reopenApp()
  await button('确定').click()
  // The checks for empty fields stand before the one for the phone, so this message means that the
  // other fields were still filled after the restart.
  await see('请填写正确手机号码')
  await field('请输入手机号').fill('13800001002')
  await button('确定').click()
  await button('存为草稿').click()
  await see('保存成功!')
  // `model_id` is text and compared with `===`, so this draft does not fit template 67002.
  expect(getStore('projectDraft')).toMatchObject({ user_id: 1002, model_id: '67001', farmer: { age: '56' } })

  await open('/manager/pages/project/add/add', { id: 67002 }) // another template asks nothing
  await expect.element(button(/农夫信息 周大山/)).toBeVisible()
  await open('/manager/pages/project/add/add', { id: 67001 })
  await button('确认').click()
  await button(/农夫信息 周大山/).click()
  await expect.element(field('请输入年龄')).toHaveValue('56')
})
