/*
 * Checks how a pasted text is split into name, number, region and detail, and how regions are cut
 * off an address. The functions work on text alone, so neither the app nor a map is needed.
 */
import { describe, expect, it } from 'vitest'
import { normalizeRegion, parseAddressText, withoutRegions } from './recognition'

const zhang = ['张三', '13800138000', '四川省成都市崇州市', '桤泉镇荷花池路12号']

// In the row where 桤泉镇 stands behind the region label, the region is cut after 崇州市 and the
// remainder is put before 荷花池路12号.
it.each([
  // as the address list copies it
  ['收货人：张三\n手机号：13800138000\n所在地区：四川省成都市崇州市\n详细地址：桤泉镇荷花池路12号', zhang],
  ['收件人:张三 13800138000 四川省成都市崇州市桤泉镇荷花池路12号', zhang],
  ['张三 13800138000 四川省成都市崇州市桤泉镇荷花池路12号', zhang],
  ['张三，13800138000，四川省 成都市 崇州市 桤泉镇 荷花池路12号', zhang],
  ['四川省成都市崇州市桤泉镇荷花池路12号\n张三\n138 0013 8000', zhang],
  ['四川省成都市崇州市桤泉镇荷花池路12号 张三13800138000', zhang],
  ['张三13800138000四川省成都市崇州市桤泉镇荷花池路12号', zhang],
  ['姓名：张三；电话：+86 138-0013-8000；地址：四川省成都市崇州市桤泉镇荷花池路12号', zhang],
  ['收货人: 张三\n手机号码: 8613800138000\n所在地区: 四川省成都市崇州市桤泉镇\n详细地址: 荷花池路12号', zhang],
  ['联系人手机：13800138000\n四川省成都市崇州市桤泉镇荷花池路12号\n张三', zhang],
  // two numbers, of which the second is longer
  ['张三 13800138000 13900139000 订单2024138001380009', ['张三', '13800138000', '', '订单2024138001380009']],
  ['收货人：欧阳 小明\r\n手机号：13800138000', ['欧阳 小明', '13800138000', '', '']],
  // without a number it is no receiver
  ['收货人：张三\n详细地址：荷花池路12号', ['', '', '', '']],
  ['身份证510184199001011234', ['', '', '', '']],
  ['', ['', '', '', '']],
])('reads %j', (text, [name, mobile, region, address]) => {
  expect(parseAddressText(text)).toEqual({ name, mobile, region, address })
})

// The leading number is needed, since without one the function returns before it reads labels. No
// colon follows, so every near-label fails to match, which is the slowest case for the pattern.
it.each(['电话号码', '手机号码 ', '收货人姓名', ' '])('reads a long text full of "%s" at once', (piece) => {
  const start = performance.now()
  parseAddressText(`13800138000${piece.repeat(20_000)}地址`)
  expect(performance.now() - start).toBeLessThan(500)
})

describe('a region', () => {
  it.each([
    ['浙江省杭州市西湖区文三路', '浙江省杭州市西湖区'],
    ['北京市朝阳区', '北京市朝阳区'],
    ['北京市北京市东城区东长安街', '北京市北京市东城区'],
    ['广西壮族自治区南宁市青秀区', '广西壮族自治区南宁市青秀区'],
    ['湖北省恩施土家族苗族自治州恩施市', '湖北省恩施土家族苗族自治州恩施市'],
    ['四川省成都市崇州市桤泉镇', '四川省成都市崇州市'],
    ['荷花池路12号', ''],
  ])('of %s ends with the district', (text, region) => {
    expect(normalizeRegion(text)).toBe(region)
  })

  it('is taken off an address as far as it stands there', () => {
    expect(withoutRegions('广东省东莞市莞城街道罗沙社区5号', ['广东省', '东莞市'])).toBe('莞城街道罗沙社区5号')
    // Province and city share a name that the text holds once: the first 重庆市 is removed, the
    // second finds no match and is skipped.
    expect(withoutRegions('重庆市渝北区红旗街1号', ['重庆市', '重庆市', '渝北区'])).toBe('红旗街1号')
  })
})
