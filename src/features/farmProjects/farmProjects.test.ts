/*
 * Runs a farm's project pages in the browser against the sandbox world: taking a project off the
 * shelf and splitting a plot into shares. Each test also lets a request go wrong once, by a
 * refusal or a lost answer, and checks that the page then shows the true state.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, scrollTo, see } from '@/testing'
import { peopleCount } from './farmProjects'

const button = (name: string | RegExp) => page.getByRole('button', { name })

it('takes an own project off the shelf after asking; agencies open nothing', async () => {
  // Below 10,000 the count stays as it is; from there it is told in 万 with two decimals, so 12,345
  // gives 1.23万.
  expect([9999, 10_000, 12_345].map(peopleCount)).toEqual(['9999', '1.00万', '1.23万'])

  const { world, answer } = openApp('/manager/pages/project/myProject/myProject', { as: 'farmer' })
  const [project] = world.projects
  const card = page.getByRole('listitem').first()
  await expect.element(card).toHaveTextContent(/自营.*四川省成都市崇州市桤泉镇荷风村3组/)

  // Refuses once only: the server's message is shown, and the same steps then succeed.
  answer('/api/projectShelvesDel', { code: 403, message: '有人正在付款' }, { times: 1 })
  await card.getByRole('button', { name: '下架项目' }).click()
  await see('是否下架项目')
  await button('确认').click()
  await see('有人正在付款')
  await card.getByRole('button', { name: '下架项目' }).click()
  await button('确认').click()
  await expect.element(card.getByRole('button', { name: '上架项目' })).toBeVisible()
  expect(project.is_on_shelf).toBe(false)

  await scrollTo('阿婆的包月菜地')
  const agency = page.getByRole('listitem').filter({ hasText: '代理' }).first()
  await expect.element(agency).toHaveTextContent('阿婆的包月菜地')
  expect(agency.getByRole('button').elements()).toHaveLength(1)
})

it('splits a plot into shares, and shows what came of it when the answer got lost', async () => {
  const { world, answer } = openApp('/manager/pages/project/splitPlot/splitPlot?id=5101&name=稻鸭共养水稻田', {
    as: 'farmer',
  })
  const plots = world.plots.filter(({ project_id }) => project_id === 5101)
  await see('未选择')
  // Buttons are numbered from 1 with two digits, so index 4 is "05".
  const filling = plots.findIndex(({ group_size }) => group_size)
  await button(String(filling + 1).padStart(2, '0')).click()
  await see('已有用户拼单')
  const taken = world.plots.findIndex(({ item_id }) => world.holdings.some((one) => one.item_id === item_id))
  await expect.element(button(String(taken + 1).padStart(2, '0'))).toBeDisabled()

  // Adds one share to what the selected plot has: the first run ends at 3, the second at 4.
  const split = async () => {
    await button('设置份数').click()
    await button('增加').click()
    await button('确认').click()
  }
  await button('01').click()
  await split()
  await expect.element(button('3/3')).toBeVisible()
  await see('未选择')
  expect(plots[0].shares).toHaveLength(3)

  answer('/api/itemSlicing', { lost: 'answer' }, { times: 1 })
  // A split clears the selection, so the plot is picked again, now by its new label.
  await button('3/3').click()
  await split()
  await see(/可能已经办好/)
  await expect.element(button('4/4')).toBeVisible()
})
