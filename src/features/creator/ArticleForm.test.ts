/*
 * Drives the article form through the open app and then checks both what a reader sees and what
 * the simulated world holds. A case starts from a stored draft, from a published article or from
 * the page for creating. Texts and buttons go through the real pages, so storage, the choice of a
 * thing to belong to and publication are exercised together. Awaiting a visible text before
 * looking into the world matters, since the records change only once the request has been
 * answered.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { back, getStore, topPage } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { seed } from '../../../sandbox/world'

const form = '/package2/pages/create/imagetext/imagetext'
const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
/**
 * `index` counts from 0 among the kinds, so 0 with `arrid` 31001 means an article (动态); publishing
 * would send 1.
 */
const written = {
  arrimg: '/images/1f33e.svg,/images/1f33d.svg',
  tittle: '新米怎么存',
  content: '<div>阴凉处，不要晒</div>',
  address: '桤泉镇',
  index: 0,
  arrid: 31_001,
  path: '/images/1f33e.svg',
  user_id: 1002,
}

it('goes on with a draft, belongs to goods instead, and waits for its review among the works', async () => {
  const { world } = openApp(form, { as: 'farmer', stored: { articleAdd: written } })
  await press('动态')
  await press('商品')
  await press('确定')
  // With another kind, the draft's 31001 no longer fits: it would name goods by an article's
  // number. The form has to ask for a new thing.
  await press('发布')
  await see('请选择关联对象')

  await press('选择关联')
  const { goods_id, name } = world.goods.find(({ farm_id }) => farm_id === 201)!
  await page.getByText(name).click()
  await press('确认关联')
  await see('已关联')
  await userEvent.dblClick(page.getByRole('button', { name: '发布', exact: true }))
  await see('发布成功')
  // A one-element array must match in length too, so a second article from the double click would
  // fail here. 商品 stands at place 1, hence `cate_id` 2, while the record numbers that kind 5.
  expect(world.articles.filter(({ tittle }) => tittle === written.tittle)).toMatchObject([
    {
      image: written.arrimg,
      cate_id: 2,
      type: 5,
      type_id: goods_id,
    },
  ])
  await expect.poll(() => topPage.value?.address).toContain('works?id=2')
  await see('待审核')
  await see(written.tittle)
  expect(getStore('articleAdd')).toBe('')
})

it('corrects an article, which stays what it was and belongs to the same thing', async () => {
  const { world } = openApp('/pages/particulars/article/article?id=34001', { as: 'farmer' })
  const article = world.articles.find(({ article_id }) => article_id === 34_001)!
  // The record is edited in place; without a copy it would be compared with itself.
  const before = { ...article }
  await press('编辑')
  await press('编辑内容')
  await page.getByPlaceholder('请输入动态标题').fill('稻田来信')
  await page.getByRole('button', { name: /^您认养的那块地/ }).click()
  await page.getByRole('textbox', { name: '内容' }).click()
  await userEvent.keyboard('{Control>}{End}{/Control}，明年见')
  // Restarting before 完成 shows that even a paragraph still being typed is kept.
  await reopenApp()
  await expect.element(page.getByRole('textbox', { name: '内容' })).toHaveTextContent(/，明年见$/)
  await press('完成')
  await press('发布')
  await see('发布成功')
  const { view: _, content: __, ...same } = before
  expect(article).toMatchObject({ ...same, tittle: '稻田来信' })
  expect(article.content).toContain('，明年见')
})

it('knows what its own articles belong to, however the server numbers that', async () => {
  const world = seed()
  const article = world.articles.find(({ article_id }) => article_id === 34_001)!
  // By `type` alone, 3 would mean 动态. Since `cate_id` is 3 as well, the form takes its own
  // numbering: place 2, 项目.
  Object.assign(article, { cate_id: 3, type: 3, type_id: 5101 })
  openApp('/pages/particulars/article/article?id=34001', { as: 'farmer', world })
  await press('编辑')
  await press('编辑内容')
  await expect.element(page.getByRole('button', { name: '项目', exact: true })).toBeVisible()
  await press('发布')
  await see('发布成功')
  expect(article).toMatchObject({ cate_id: 3, type: 2, type_id: 5101 })
})

it('keeps what was typed when the phone’s back key closes it', async () => {
  openApp('/package2/pages/create/create', { as: 'farmer' })
  await page.getByText('记录日常生活').click()
  await page.getByRole('button', { name: '发布动态' }).last().click()
  await page.getByPlaceholder('请输入地址').fill('桤泉镇')
  // Nothing is published or saved by hand; leaving is enough to keep the draft.
  await back()
  await expect.poll(() => getStore('articleAdd')).toMatchObject({ address: '桤泉镇' })
})
