/*
 * Drives the editor page in a real browser. `openEditor` puts HTML in the store as a form would,
 * the tests type and press tools, and `handedBack` polls what the page leaves under `saveValue`.
 * The last test calls `finishedHtml` directly, without a page.
 */
import { expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { getStore, open, setStore } from '@/host'
import { openApp } from '@/testing'
import { finishedHtml } from './richEditor'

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
  // The click puts the cursor wherever it lands; Ctrl+End moves it behind 新米.
  await userEvent.keyboard('{Control>}{End}{/Control}到了')
  await press('标题')
  await press('完成')
  // The picture goes because its `src`, "x", begins with neither `http` nor `/`.
  await handedBack().toEqual({ html: '<h3>新米到了</h3>' })
})

it('brings back what was undone', async () => {
  await openEditor('')
  const text = page.getByRole('textbox')
  await text.click()
  await userEvent.keyboard('新米')
  await press('撤销')
  await expect.element(text).toHaveTextContent('')
  // The placeholder is drawn by CSS and is no part of the text, so only the computed style shows
  // it.
  await expect.poll(() => getComputedStyle(text.element(), '::before').content).toContain('请输入')
  await press('重做')
  await expect.element(text).toHaveTextContent('新米')
})

it('takes a copied article over without its look', async () => {
  await openEditor('')
  await page.getByRole('textbox').click()
  const look = 'style="color: rgb(51, 51, 51); text-align: justify; white-space: normal;"'
  const clipboardData = new DataTransfer()
  clipboardData.setData(
    'text/html',
    `<section ${look}><h1 ${look}>春耕</h1><p ${look}><span ${look}>带<b ${look}>水</b><img src="/a" ${look}></span></p></section>
    <ul ${look}><li ${look}><a href="https://example.com/" ${look}>地图</a></li></ul>`,
  )
  const paste = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
  page.getByRole('textbox').element().dispatchEvent(paste)
  await expect.element(page.getByText('春耕')).toBeVisible()
  await press('完成')
  // The section holds nothing but lines and is unwrapped, the paragraph becomes a div, and the
  // span dissolves. The `b` stays because its style doesn't set a normal weight.
  await handedBack().toEqual({
    html:
      '<h3>春耕</h3><div>带<b>水</b><img src="/a" alt="" style="max-width:100%;height:auto;"></div>' +
      '<ul><li><a href="https://example.com/">地图</a></li></ul>',
  })
})

it('asks before it drops a change, and keeps the old text then', async () => {
  await openEditor('<div>新米</div>')
  await press('返回')
  await expect.element(page.getByText('是否保存当前页面数据?')).toBeVisible()
  await press('不保存')
  await expect.element(page.getByRole('heading', { name: '发布活动' })).not.toBeInTheDocument()
  // The store is read once, which is enough after the page has gone.
  expect(getStore('saveValue')).toBe('')
})

it('hands back no text when there is neither a word nor a picture, and pictures that fit the screen', () => {
  const style = 'style="max-width:100%;height:auto;"'
  expect(finishedHtml('<div><br></div><p></p>')).toBe('')
  // Sizes are found by `src` as it is written. `/a` has no entry and gets only the style, `/b`
  // also gets 800 and 600.
  const sizes = new Map([['/b', [800, 600] as [number, number]]])
  expect(finishedHtml('<p><img src="/a" style="width:9999px"><img src="/b"></p>', sizes)).toBe(
    `<p><img src="/a" ${style}><img src="/b" ${style} width="800" height="600"></p>`,
  )
})
