/*
 * Runs the address editor in a browser, from pasting and typing to the record that ends up in
 * `world`, the test's picture of the server. Each test opens the app anew, works the page by its
 * visible labels, and then checks the screen, the saved record or the open pages. `answer`
 * replaces what one service replies, until the function it returns is called or its `times` are
 * used up. Records taken from `world` are live: a save changes them in place, so values to compare
 * with later must be read before it.
 */
import { expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import { suggestedPlace } from '@/features/places/places'
import { back, listen, open, openPages, setStore, transport, type Stored } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { usePhone } from '@/testing/device'
import { forgetUser } from '@/utils/session'

const editor = '/package2/pages/edit/editdie'
/**
 * `parseAddressText` reads 张三 after the label, cuts the number out, and splits the remainder into
 * 四川省成都市崇州市 and 桤泉镇荷花池路12号; the town stays with the detail.
 */
const pasted = '收件人:张三 13800138000 四川省成都市崇州市桤泉镇荷花池路12号'

/**
 * Exact names matter for the region button: 四川省 成都市 would otherwise also match a button that goes
 * on with a district.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const field = (name: string) => page.getByLabelText(name, { exact: true })
const region = (name: string) => page.getByRole('menuitemradio', { name, exact: true })

/**
 * The place gives latitude and longitude by name, while a saved address holds them as [lng, lat],
 * so the tests below expect [104.0569, 30.6218].
 */
const market = suggestedPlace({
  id: '1',
  title: '玉林菜市场',
  address: '玉林西路9号',
  location: { lat: 30.6218, lng: 104.0569 },
  province: '四川省',
  city: '成都市',
  district: '武侯区',
})

/**
 * The list is opened first and the editor on top of it, which makes two open pages; a save that
 * closes the editor leaves one. `stored` is handed to the app before the editor exists.
 */
async function openEditor(as: 'newcomer' | 'buyer', query = '', stored: Partial<Stored> = {}) {
  usePhone('android', { position: async () => ({ latitude: 30.6, longitude: 103.6 }) })
  const sandbox = openApp('/package2/pages/edit/editList', { as, stored })
  await open(editor, Object.fromEntries(new URLSearchParams(query)))
  await expect.element(button('保存')).toBeVisible()
  return sandbox
}
/**
 * Returns right after the click, before the map has answered, so a test must wait for a field or a
 * message before it goes on.
 */
async function paste(text: string) {
  await page.getByPlaceholder('粘贴收货人').fill(text)
  await button('粘贴并识别').click()
}
const lastOf = (world: { addresses: unknown[] }) => world.addresses.at(-1)

it('saves a pasted address, and tells the map neither name nor number', async () => {
  const { world } = await openEditor('newcomer')
  // Spying starts once the editor is open and lets the requests through, so only what pasting and
  // saving send is looked at.
  const asked = vi.spyOn(transport, 'send')
  const told = vi.fn()
  const stop = listen('addAddress', told)
  await paste(pasted)
  await expect.element(field('收货人')).toHaveValue('张三')
  await expect.element(field('手机号码')).toHaveValue('13800138000')
  await expect.element(field('详细地址')).toHaveValue('桤泉镇荷花池路12号')
  await expect.element(button('四川省 成都市 崇州市')).toBeVisible()
  // Addresses of requests carry Chinese text percent-encoded; without decoding, the search for the
  // name would find nothing even if it had been sent.
  const map = asked.mock.calls
    .map(([request]) => decodeURIComponent(request.url))
    .filter((url) => url.includes('/map/'))
  // This has to come with the next check: if nothing had been sent to the map, the absence of name
  // and number would prove nothing.
  expect(map.join()).toContain('荷花池路')
  expect(map.join()).not.toMatch(/张三|13800138000/)

  await button('保存').click()
  await see('添加成功')
  // The region ends at the district, so `toSave` sends no street and the record is expected to
  // hold 0 for it.
  expect(lastOf(world)).toMatchObject({
    name: '张三',
    mobile: '13800138000',
    district_id: 510184,
    street_id: 0,
    address: '桤泉镇荷花池路12号',
    default: 0,
  })
  expect(told).toHaveBeenCalledExactlyOnceWith(1)
  stop()
  await expect.poll(() => openPages()).toHaveLength(1)
})

it('offers what was copied before', async () => {
  // The clipboard must hold the text before the editor opens, since the offer appears without any
  // tap.
  const read = vi.spyOn(navigator.clipboard, 'readText').mockResolvedValue(pasted)
  await openEditor('newcomer')
  await see('是否粘贴刚刚复制的地址信息?')
  await button('我知道了').click()
  await expect.element(field('收货人')).toHaveValue('张三')
  read.mockRestore()
})

it('fills in only what a text says', async () => {
  await openEditor('buyer', 'isEdit=1&id=7001')
  // Only the number is recognised here; name, region and address come back empty, and an empty
  // part must not wipe what the form already holds.
  await paste('13800138000')
  await expect.element(field('手机号码')).toHaveValue('13800138000')
  await expect.element(field('收货人')).toHaveValue('林晓雨')
  await expect.element(field('详细地址')).toHaveValue('光华大道三段66号芙蓉苑3栋2单元501')
  await expect.element(button('四川省 成都市 温江区 双河镇')).toBeVisible()
})

it('keeps the form when the map does not answer, and takes the place that the user shows', async () => {
  const { world, answer } = await openEditor('newcomer')
  // Keeps the geocoder failing through the paste and the first save, until `mapWorks` is called.
  const mapWorks = answer('/map/ws/geocoder/v1/', { status: 502 })
  await paste(pasted)
  await see('没能在地图上找到这个地址，请手动填写')
  // The number was recognised, yet it is not filled in: a paste whose place can't be found changes
  // nothing in the form.
  await expect.element(field('手机号码')).toHaveValue('')

  await field('收货人').fill('张三')
  await field('手机号码').fill('13800138000')
  await field('详细地址').fill('荷花池路12号')
  await button('省、市、区、街道').click()
  for (const name of ['四川省', '成都市', '崇州市']) await region(name).click()
  await button('关闭').click() // the street is not known
  // The form is complete, but its coordinate is empty and the geocoder still fails, so the save
  // ends in a dialog that offers the map instead.
  await button('保存').click()
  await see('地图上没有找到这个地址')
  mapWorks()
  await page.getByRole('dialog').getByRole('button', { name: '定位' }).click()
  await page.getByPlaceholder('请输入地址名称').fill('桤泉镇菜市场')
  await button('搜索').click()
  await page.getByRole('button', { name: /桤泉镇菜市场/ }).click()
  await button('确定选择').click()

  // The place chosen on the map supplies the coordinate only; the detail that the user typed is
  // not replaced by the name of the market.
  await expect.element(field('详细地址')).toHaveValue('荷花池路12号')
  await button('保存').click()
  await see('添加成功')
  expect(lastOf(world)).toMatchObject({ address: '荷花池路12号', district_id: 510184, coordinate: [103.6205, 30.5893] })
})

it('places an address anew when its detail was changed, and leaves it where it is otherwise', async () => {
  const { world } = await openEditor('buyer', 'isEdit=1&id=7001')
  const address = world.addresses.find(({ address_id }) => address_id === 7001)!
  // Read before the save, because `address` is the very record that the save changes.
  const { coordinate, street_id } = address
  await field('收货人').fill('林妈妈')
  await button('保存').click()
  await see('修改成功')
  expect(address).toMatchObject({ name: '林妈妈', coordinate, street_id, default: 1 })

  // The first editor must be gone before the second opens, or the labels could find the fields of
  // the old form.
  await expect.poll(() => openPages()).toHaveLength(1)
  await expect.element(field('详细地址')).not.toBeInTheDocument()
  await open(editor, { isEdit: 1, id: 7001 })
  await field('详细地址').fill('寿安路66号')
  await button('保存').click()
  // Waits for the record and not for the message, which the first save has already shown.
  await expect.poll(() => address.coordinate).toEqual([103.8017, 30.7129])
})

it('stays where the user has shown it, however it is worded, until something else says where it is', async () => {
  const { world } = await openEditor('buyer', 'isEdit=1&id=7001')
  const address = world.addresses.find(({ address_id }) => address_id === 7001)!
  // Stands in for a choice on the map: the place is put into the store while the map page is open,
  // and going back lets the editor take it, detail included.
  const show = async () => {
    await button('定位').click()
    await expect.element(button('确定选择')).toBeVisible()
    setStore('addressInfo', market)
    await back()
    await expect.element(field('详细地址')).toHaveValue('玉林菜市场')
  }
  await show()
  await field('详细地址').fill('寿安路66号')
  // Closing and reopening between two changes of the detail shows that the mark of a place shown
  // by the user is kept with the draft.
  await reopenApp()
  await field('详细地址').fill('寿安路66号菜市场后门')
  await button('保存').click()
  await see('修改成功')
  expect(address).toMatchObject({ address: '寿安路66号菜市场后门', coordinate: [104.0569, 30.6218] })

  await expect.poll(() => openPages()).toHaveLength(1)
  await open(editor, { isEdit: 1, id: 7001 })
  await show()
  // Choosing a street changes the region by hand, which ends the hold of the shown place, so the
  // next save has to look the address up.
  await button('四川省 成都市 武侯区').click()
  await page.getByRole('menuitemradio').last().click() // a street
  await field('详细地址').fill('寿安路66号')
  await button('保存').click()
  // The first save left the market's coordinate in the record, so this comes true only when the
  // second save has replaced it.
  await expect.poll(() => address.coordinate).not.toEqual([104.0569, 30.6218])
})

it('takes region, detail and place of a suggestion together, or none of them', async () => {
  const { answer, world } = await openEditor('buyer', 'isEdit=1&id=7001')
  // One empty answer means that the names of the suggestion lead to no region ids; the second
  // choice gets the usual answer.
  answer('/api/system/index/areaNameToIds', { code: 200, data: {} }, { times: 1 })
  const choose = async () => {
    await field('详细地址').fill('玉林菜')
    await page.getByRole('button', { name: /玉林菜市场/ }).click()
  }
  await choose()
  await see('没能认出这个位置所在的地区')
  await expect.element(field('详细地址')).toHaveValue('玉林菜')
  await expect.element(button('四川省 成都市 温江区 双河镇')).toBeVisible()

  await choose()
  await expect.element(field('详细地址')).toHaveValue('玉林菜市场')
  await expect.element(button('四川省 成都市 武侯区')).toBeVisible()
  await button('保存').click()
  // The street goes back to 0 because 双河镇 belonged to the old district and can't stay under the
  // new one.
  await expect
    .poll(() => world.addresses[0])
    .toMatchObject({
      district_id: 510107,
      street_id: 0,
      coordinate: [104.0569, 30.6218],
    })
})

it('goes on being written when the phone’s back key closes the suggestions', async () => {
  await openEditor('newcomer')
  await field('收货人').fill('张三')
  await field('详细地址').fill('玉林菜')
  const suggestion = page.getByRole('button', { name: /玉林菜市场/ })
  await expect.element(suggestion).toBeVisible()
  // The browser's back step plays the phone's key; it may close the suggestions only, so both
  // pages stay open and the field keeps the focus.
  history.back()
  await expect.element(suggestion).not.toBeInTheDocument()
  await expect.element(field('详细地址')).toHaveFocus()
  await expect.element(field('收货人')).toHaveValue('张三')
  expect(openPages()).toHaveLength(2)
})

it('adds an address once, though the answer got lost', async () => {
  const { world, answer } = await openEditor('newcomer')
  const before = world.addresses.length
  await paste(pasted)
  // The form has to be filled before saving, or the save would stop at the missing fields and send
  // nothing.
  await expect.element(field('收货人')).toHaveValue('张三')
  const fail = answer('/api/addressAdd', { lost: true })
  await button('保存').click()
  await see('网络开小差了，请稍后再试')
  await expect.element(field('收货人')).toHaveValue('张三')
  fail()
  // Now the save arrives but its answer doesn't, and the first look into the address list, by
  // which `keepAddress` checks for the address, fails as well. The user must still be told of
  // success, with one new record from both attempts.
  answer('/api/addressAdd', { lost: 'answer' }, { times: 1 })
  answer('/api/addressList', { lost: true }, { times: 1 })
  await button('保存').click()
  await see('添加成功')
  await expect.poll(() => openPages()).toHaveLength(1)
  expect(world.addresses).toHaveLength(before + 1)
})

it('ignores a place that another page has left', async () => {
  // The place lies in the store before the editor opens. Had the editor taken it, the detail would
  // read 玉林菜市场 instead of being empty.
  await openEditor('newcomer', '', { addressInfo: market })
  await paste('13800138000 火星路1号')
  await see('没能在地图上找到这个地址，请手动填写')
  await expect.element(field('详细地址')).toHaveValue('')
})

// Each row gives the text, the region as shown, the detail, and the ids of province, city and
// district. In the first, `parseAddressText` alone would end the region at 社区, because that
// contains 区; the expected detail keeps 莞城街道罗沙社区 whole. In the others 省直辖县 fills the city level
// that the text doesn't name.
it.each([
  ['广东省东莞市莞城街道罗沙社区5号', '广东省 东莞市', '莞城街道罗沙社区5号', [440000, 441900, 0]],
  ['河南省济源市沁园路1号', '河南省 省直辖县 济源市', '沁园路1号', [410000, 419000, 419001]],
  ['湖北省仙桃市沔阳大道1号', '湖北省 省直辖县 仙桃市', '沔阳大道1号', [420000, 429000, 429004]],
  ['海南省五指山市三月三大道1号', '海南省 省直辖县 五指山市', '三月三大道1号', [460000, 469000, 469001]],
])('knows cities without districts, and districts without a city: %s', async (text, names, detail, ids) => {
  const { world } = await openEditor('newcomer')
  await paste(`张三 13800138000 ${text}`)
  await expect.element(button(names)).toBeVisible()
  await expect.element(field('详细地址')).toHaveValue(detail)
  await button('保存').click()
  await see('添加成功')
  const [province_id, city_id, district_id] = ids
  expect(lastOf(world)).toMatchObject({ province_id, city_id, district_id })
})

it('says what is missing', async () => {
  await openEditor('newcomer')
  await button('保存').click()
  await see('填写信息错误!')
  await field('收货人').fill('张三')
  await field('手机号码').fill('13800138000')
  await field('详细地址').fill('荷花池路12号')
  await button('省、市、区、街道').click()
  // With a province alone the region is no longer empty, so `wrongFields` finds nothing and
  // `faultOf` goes on to count the levels: one is too few.
  await region('四川省').click()
  await button('关闭').click()
  await button('保存').click()
  await see('请完整选择地址')
})

it('says when the address to change is gone', async () => {
  openApp(`${editor}?isEdit=1&id=1`, { as: 'buyer' })
  await see('这个地址已经不在了')
})

it('is there again after the phone has closed the app, with the place chosen since, and nothing stays for the next person', async () => {
  await openEditor('newcomer')
  await field('收货人').fill('李小满')
  await button('定位').click()
  await expect.element(button('确定选择')).toBeVisible()
  await reopenApp()
  // The place is left only after the restart, so the restored editor must combine the saved draft
  // with a newer choice.
  setStore('addressInfo', market)
  await back()
  await expect.element(field('收货人')).toHaveValue('李小满')
  await expect.element(field('详细地址')).toHaveValue('玉林菜市场')

  forgetUser()
  // Signals that the page is being hidden, so that anything written at that moment is in the
  // storage too when it is searched for the name.
  dispatchEvent(new Event('pagehide'))
  expect(JSON.stringify(localStorage)).not.toContain('李小满')
})
