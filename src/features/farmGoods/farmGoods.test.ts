/*
 * Checks how goods and their templates travel between the server's fen, seconds and comma-joined
 * ids and the strings of the form, first on the plain functions and then through the whole app.
 * The app tests start on a seeded world whose records the fake server changes in place, so what a
 * submission did is read from `world` itself. Drafts run through all of them: each is kept with
 * the template it was begun from, and must outlive a closed app, a lost answer or an ended sign-in
 * without replacing one for other goods.
 */
import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { getStore, open, openPages, setStore } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { seed } from '../../../sandbox/world'
import { emptyForm, fromTemplate, toApplication } from './application'
import { numberChecks } from './goodsForm'

const form = '/manager/pages/shop/add/add'
const routes = () => openPages().map(({ route }) => route)
const title = page.getByRole('textbox', { name: /商品标题/ })
const button = (name: string | RegExp) => page.getByRole('button', { name })

it('gives a template back as it came', () => {
  for (const template of seed().goodsTemplates) {
    const { model_id, farm_id, ...fields } = template
    // A null would override the empty default in `fromTemplate`, where `delivery_id.replaceAll`
    // needs a string, so such fields are dropped as if the farm had left them out.
    const told = Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null))
    const sent = toApplication(fromTemplate({ ...told, model_id, name: fields.name }))
    // The form holds `qgp` as text, hence the `Number`. Fields the template lacks come back as
    // defaults, which `toMatchObject` lets pass.
    expect({ ...sent, qgp: Number(sent.qgp) }, `${model_id} of ${farm_id}`).toMatchObject(told)
  }
})

it.each([
  [{}, undefined],
  [{ freight: '' }, undefined],
  [{ freight: '6,5' }, '请填写正确的运费'],
  [{ agent: 1, commission: '8.5' }, undefined],
  [{ agent: 1, commission: '' }, '代理佣金要在0到100之间'],
  [{ wholesale: 1, tradePrice: '12.50', tradeNum: '1.5' }, '请填写正确的批发价格和数量'],
])('with %j says %s', (typed, wanted) => {
  const broken = numberChecks({ ...emptyForm(), ...(typed as object) }).find(([isBroken]) => isBroken)
  expect(broken?.[1]).toBe(wanted)
})

it('changes one price of a template, and leaves the draft of other goods alone', async () => {
  const world = seed()
  const [template] = world.goodsTemplates
  // The server changes the template itself, so the comparison needs a copy; a shallow one will do
  // for `sizeList`, which is a string.
  const before = { ...template! }
  const draft = { ...emptyForm(), name: '冬笋', user_id: 1002 }
  openApp(`${form}?id=${template!.model_id}&edit=1`, { as: 'farmer', world, stored: { shopDraft: draft } })
  await button(/5kg真空装 售价/).click()
  await page.getByPlaceholder('必须大于0，最多保留两位小数').fill('0')
  await button('确定').click()
  await expect.element(page.getByText('零售价格要大于0，最多两位小数')).toBeVisible()
  await page.getByPlaceholder('必须大于0，最多保留两位小数').fill('19.99')
  await reopenApp() // it is closed while people take the picture
  await button('确定').click()
  await button('保存模板').click()
  await expect.element(page.getByText('申请成功')).toBeVisible()

  const lines = JSON.parse(before.sizeList!)
  lines[1].price = 1999
  // 19.99 yuan went out as 1999 fen in the second line; `toEqual` over the whole template shows
  // that nothing else moved on the way through the form.
  expect({ ...template, qgp: Number(template!.qgp) }).toEqual({ ...before, sizeList: JSON.stringify(lines) })
  // A successful `send` discards its own draft, which must not take this one along.
  expect(getStore('shopDraft')).toEqual(draft)
  expect(getStore('shopUpdate')).toBe(1)
})

it('puts goods on sale from a template a minute later, and says so when the answer is lost', async () => {
  const { world, answer } = openApp('/manager/pages/model/shop/shop', { as: 'farmer' })
  await open(form, { id: 66002 })
  await expect.element(page.getByText('库存：30件')).toBeVisible()
  await title.fill('老鸭一只')
  const tag = page.getByPlaceholder('请输入商品标签')
  for (const word of ['散养', '一年', '现杀', '包邮']) {
    await tag.fill(word)
    await page.getByRole('button', { name: '添加', exact: true }).click()
  }
  await expect.element(tag).toHaveValue('包邮')
  const freight = page.getByLabelText('运费')
  // A click and a key type into what the field already holds, whereas `fill` would replace it and
  // never show leftover zeros.
  await freight.click({ position: { x: 10, y: 20 } })
  await userEvent.keyboard('0')
  await expect.element(freight).toHaveValue('0') // not 00.00
  // A Chinese keyboard gives the full stop "。", which has to become a decimal point.
  await freight.fill('5。5')
  await expect.element(freight).toHaveValue('5.5')
  await freight.fill('0')
  answer('/api/goodsApply', { lost: 'answer' }, { times: 1 })
  // Has to be in place before the submission, which starts the minute's wait for the goods to
  // appear. With `shouldAdvanceTime` the faked clock still runs on by itself, so the page's own
  // timeouts go off meanwhile.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true })
  await button('提交申请').click()
  await expect.element(page.getByText(/商品可能已经提交[^]*审核要几分钟/)).toBeVisible()
  expect(world.goods[0]!.name).not.toBe('老鸭一只')
  vi.advanceTimersByTime(60_000)
  vi.useRealTimers()
  // The server had taken the application although its answer was lost; freight 0 arrives as free
  // freight.
  expect(world.goods[0]).toMatchObject({ name: '老鸭一只', farm_id: 201, is_free_freight: true })
  expect(world.skus.at(-1)).toMatchObject({ name: '整只约1.5kg', real_price: 8900, stock: 30 })

  await reopenApp()
  await see(/请先不要再提交，过几分钟到店铺里看/)
  await button('知道了').click()
  // Set before the request goes out, so it holds even though no answer came.
  expect(getStore('shopUpdate')).toBe(1)
  await expect.element(title).toHaveValue('老鸭一只') // nothing is to be typed twice
})

it('offers what was typed over a template again after a sign-in that ended, and keeps the draft of other goods', async () => {
  const draft = { ...emptyForm(), name: '冬笋', user_id: 1002 }
  const { answer } = openApp(`${form}?id=66002`, { as: 'farmer', stored: { shopDraft: draft } })
  // Kept from before the 401, to be put back below in place of a real sign-in.
  const [user_Info, user_id] = [getStore('user_Info'), getStore('user_id')]
  await expect.element(title).toHaveValue('稻田老鸭')
  await title.fill('老鸭一只')
  answer('/api/goodsApply', { code: 401 }, { times: 1 })
  await button('提交申请').click()
  await expect.poll(() => routes().at(-1)).toMatch(/^pages\/login/)

  setStore('user_Info', user_Info as never)
  setStore('user_id', user_id as never)
  // Another template's form must open without an offer, since the kept `model_id` is 66002.
  await open(form, { id: 66001 })
  await expect.element(title).toHaveValue('崇禾稻鸭香米')
  await open(form, { id: 66002 })
  await button('确认').click()
  await expect.element(title).toHaveValue('老鸭一只')
  // Without an id the form fits every draft, so two are offered in turn; refusing the first leads
  // to the one for 冬笋.
  await open(form)
  await expect.element(page.getByText('是否读取草稿?')).toBeVisible()
  await button('取消').click()
  await expect.element(page.getByText('还有一份草稿，是否读取?')).toBeVisible()
  await button('确认').click()
  await expect.element(title).toHaveValue('冬笋')
})
