/*
 * Plays through farm news from its draft to the published record, including the pages for
 * ingredients that lie above the form. Marked ingredients come back to the form when their page
 * closes, and publication leads on to the author's works. Answers are dropped on purpose in
 * places, to show that nothing is added twice and that an uncertain outcome leaves the form open.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, openPages, topPage } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { photo, willPick } from '@/testing/picker'

const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
/**
 * Matching unpressed buttons alone keeps a second call from taking a mark away.
 */
const mark = (name: string) => page.getByRole('button', { name, pressed: false }).click()
const draft = { arrimg: '/images/1f33e.svg', content: '收工饭', gerlist: [], user_id: 1002 }

it('tells farm news with the first three of five ingredients, one of them new', async () => {
  const { answer, world } = openApp('/package2/pages/create/trends/trends', {
    as: 'farmer',
    stored: { trendsAdd: draft },
  })
  // The ingredient is stored but its answer is dropped, so the app has to find it again by its
  // picture. The count of 紫苏 below proves that it wasn't sent twice.
  answer('/api/MaterialAdd', { lost: 'answer' }, { times: 1 })
  await page.getByRole('button', { name: '所用食材' }).click()
  await mark('番茄')
  await mark('茄子')
  await press('手动添加')
  // The photo must be arranged before the click that asks for it.
  willPick(await photo())
  await page.getByRole('button', { name: '添加图片' }).last().click()
  await press('确定')
  await page.getByPlaceholder('请输入商品名称').fill('紫苏')
  await page.getByPlaceholder('如重量单位').fill('把')
  await reopenApp()
  await press('确认添加')
  await expect.element(page.getByRole('button', { name: /紫苏/ })).toBeVisible()
  await reopenApp()
  await mark('紫苏')
  await press('粮油')
  await mark('大米')
  await mark('花生')
  await back()
  // Five are marked and three are kept, in the order of marking: 5 - 3 leaves “+2”.
  await see('+2')
  await press('发布')
  await see('发布成功')
  const { material_id } = world.ingredients.at(-1)!
  expect(world.ingredients.filter(({ name }) => name === '紫苏')).toHaveLength(1)
  expect(world.articles.at(-1)).toMatchObject({
    is_trend: true,
    content: '收工饭',
    ingredients: [71_000, 71_001, material_id],
  })
  await expect.poll(() => topPage.value?.address).toContain('works?id=3')
})

it('leads to the author’s works above the form while nobody knows whether it has arrived', async () => {
  const { answer } = openApp('/package2/pages/create/trends/trends', { as: 'farmer', stored: { trendsAdd: draft } })
  answer('/api/trendsAdd', { lost: true }, { times: 1 })
  await press('发布')
  await press('查看我的作品')
  // The form stays beneath the works, so its author can return to what was written.
  await expect
    .poll(() => openPages().map(({ route }) => route))
    .toEqual(['package2/pages/create/trends/trends', 'package2/pages/create/works/works'])
})

it('corrects farm news, and takes all ingredients away from it when none is marked', async () => {
  const { world } = openApp('/package2/pages/create/works/works?id=3', { as: 'farmer' })
  const news = world.articles.find(({ article_id }) => article_id === 32_803)!
  // The form has to show `&` for the entity, or the author would be editing markup.
  news.content = '第一锅新米饭 &amp; 汤' // as some servers keep it
  await page.getByText('第一锅新米饭').click()
  await press('编辑')
  await press('编辑内容')
  await expect.element(page.getByRole('textbox')).toHaveValue('第一锅新米饭 & 汤')
  await page.getByRole('textbox').fill('第一锅新米饭，香')
  await page.getByRole('button', { name: '所用食材' }).click()
  await see('番茄')
  // Going back with no mark hands over an empty list, which replaces the former ingredients.
  await back()
  await press('发布')
  await see('更新成功')
  expect(news).toMatchObject({
    content: '第一锅新米饭，香',
    ingredients: [],
  })
})
