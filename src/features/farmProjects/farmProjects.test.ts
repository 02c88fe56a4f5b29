import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { openApp, see } from '@/testing'
import { peopleCount } from './farmProjects'

const button = (name: string | RegExp) => page.getByRole('button', { name })

it('takes an own project off the shelf after asking; agencies open nothing', async () => {
  expect([9999, 10_000, 12_345].map(peopleCount)).toEqual(['9999', '1.00万', '1.23万'])

  const { world, answer } = openApp('/manager/pages/project/myProject/myProject', { as: 'farmer' })
  const [project] = world.projects
  const card = page.getByRole('listitem').first()
  await expect.element(card).toHaveTextContent(/自营.*四川省成都市崇州市桤泉镇荷风村3组/)

  answer('/api/projectShelvesDel', { code: 403, message: '有人正在付款' }, { times: 1 })
  await card.getByRole('button', { name: '下架项目' }).click()
  await see('是否下架项目')
  await button('确认').click()
  await see('有人正在付款')
  await card.getByRole('button', { name: '下架项目' }).click()
  await button('确认').click()
  await expect.element(card.getByRole('button', { name: '上架项目' })).toBeVisible()
  expect(project.is_on_shelf).toBe(false)

  const agency = page.getByRole('listitem').filter({ hasText: '代理' }).first()
  await expect.element(agency).toHaveTextContent('阿婆的包月菜地')
  expect(agency.getByRole('button').elements()).toHaveLength(1)
})
