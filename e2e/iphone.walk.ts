/*
 * Types into fields through Safari's engine, mostly by composing Chinese words from Latin letters,
 * and polls what the field holds in the end. Each walk opens a page and taps a field before it
 * types, since keys go to whatever has the focus. The walks run in order, because they share a
 * phone.
 */
import { hasWebKit } from '../scripts/webkit.mjs'
import { expect, test } from './webkit'

test.skip(!hasWebKit(), "Typing in Safari's engine was left out: webkit2gtk-driver or what it needs is missing.")
test.describe.configure({ mode: 'default' }) // one phone for all

test('a name, word by word, the last one in its middle', async ({ open, phone }) => {
  await open('/package2/pages/edit/addedit')
  await phone.tap('请填写收货人姓名')
  await phone.compose('wang', '王')
  await phone.compose('ming', '明')
  // The caret moves from behind 王明 to between its two characters, where 小 then lands.
  await phone.press('left')
  await phone.compose('xiao', '小')
  await expect.poll(phone.typed).toBe('王小明')
})

/** iPhones before iOS 16.4 don't tell with the event that a word is being composed. */
const beOld = () => void Object.defineProperty(InputEvent.prototype, 'isComposing', { value: undefined })
for (const [address, name] of [
  ['/package1/pages/bookingBox/bookingBox?farmId=201&isOpen=1', '请输入联系人名称'],
  ['/package3/pages/mimelist/editorial/editorial', '昵称默认禾友号'],
] as const)
  test(`${name}, in place of another, on an old iPhone`, async ({ open, phone }) => {
    await open(address)
    // Patched after opening, since a newly loaded document has its own InputEvent.
    await phone.run(beOld)
    await phone.tap(name)
    await phone.run(() => (document.activeElement as HTMLInputElement).select())
    await phone.compose('yi zhi zai xia de xiao yu', '一直在下的小雨') // the letters alone would be too long
    await expect.poll(phone.typed).toBe('一直在下的小雨')
  })

test('a search of two words', async ({ open, phone }) => {
  await open('/package2/pages/search/search')
  await phone.tap('稻花香大米')
  await phone.compose('daohuaxiang', '稻花香')
  await phone.compose('dami', '大米')
  await expect.poll(phone.typed).toBe('稻花香大米')
})

test('a mobile number, pasted as contacts have it, then corrected', async ({ open, phone }) => {
  await open('/package2/pages/edit/addedit')
  await phone.tap('请填写收货人手机号')
  await phone.paste('+86 138-0000-101')
  // The pasted number, without +86 and dashes, ends in 0101 and is a digit short; 0 typed before
  // its last two digits makes that 01001.
  await phone.press('left', 'left', '0')
  await expect.poll(phone.typed).toBe('13800001001')
})

test('a stock, tapped and typed anew', async ({ open, phone }) => {
  await open('/manager/pages/shop/add/add', { as: 'farmer' })
  await phone.tap('添加规格')
  await phone.tap('请输入参数')
  await phone.tap('必须大于0的整数')
  await phone.press(...'290')
  await phone.run(() => (document.activeElement as HTMLInputElement).blur())
  await phone.tap('必须大于0的整数')
  // The second tap has to select all of 290, or 31 would be added to it instead of taking its
  // place.
  await expect.poll(() => phone.run(() => String(getSelection()))).toBe('290')
  await phone.press(...'31')
  await expect.poll(phone.typed).toBe('31')
})

test('lines of a formatted text, undone and done again', async ({ open, phone }) => {
  await open('/package1/pages/mEditor/mEditor')
  await phone.tap('内容')
  await phone.compose('jintianshougedaozi', '今天收割稻子')
  await phone.press('enter', 'enter')
  await phone.compose('dajialai', '大家来')
  // The empty string is the line between the two presses of enter.
  await expect.poll(phone.typed).toEqual(['今天收割稻子', '', '大家来'])
  await phone.tap('撤销')
  await phone.tap('重做')
  await phone.tap('内容')
  await expect.poll(phone.typed).toEqual(['今天收割稻子', '', '大家来'])
})
