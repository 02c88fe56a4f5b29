import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { getStore, open, setStore } from '@/host'
import { openApp } from '@/testing'
import { finished } from './richEditor'

async function openEditor(html: string) {
  openApp('/pages/home/home', { as: 'farmer' })
  setStore('editor', html)
  await open('/package1/pages/mEditor/mEditor', { type: 1 })
  await expect.element(page.getByRole('heading', { name: '发布活动' })).toBeVisible()
}
const press = (name: string) => page.getByRole('button', { name }).last().click()
const handedBack = () => expect.poll(() => getStore('saveValue'))

it('hands back what was written, clean and with its formats', async () => {
  await openEditor('<div>新米<img src="x" onerror="alert(1)"></div>')
  await page.getByRole('textbox').click()
  await userEvent.keyboard('{Control>}{End}{/Control}到了')
  await press('标题')
  await press('完成')
  await handedBack().toEqual({ html: '<h3>新米到了</h3>' })
})

it('asks before it drops a change, and keeps the old text then', async () => {
  await openEditor('<div>新米</div>')
  await press('返回')
  await expect.element(page.getByText('是否保存当前页面数据?')).toBeVisible()
  await press('不保存')
  await expect.element(page.getByRole('heading', { name: '发布活动' })).not.toBeInTheDocument()
  expect(getStore('saveValue')).toBe('')
})

it('hands back no text when there is neither a word nor a picture, and pictures that fit the screen', () => {
  const style = 'style="max-width:100%;height:auto;"'
  expect(finished('<div><br></div><p></p>')).toBe('')
  const sizes = new Map([['/b', [800, 600] as [number, number]]])
  expect(finished('<p><img src="/a" style="width:9999px"><img src="/b"></p>', sizes)).toBe(
    `<p><img src="/a" ${style}><img src="/b" ${style} width="800" height="600"></p>`,
  )
})
