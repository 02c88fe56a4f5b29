/*
 * Tests the pages around a village: the list of subscriptions, the works with their albums, the
 * notices and their preview, and the place name written by `placeOf`. Most of them open a page
 * directly by its address, change what the world holds or how a request is answered, and check
 * what the page then shows. A recurring point is the difference between something that is gone,
 * something that is empty and something that merely failed to load.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { listen, openPages } from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { settings } from '@/utils/settings'
import { placeOf } from './village'

const folder = '/package_country/pages'

it('cancels a subscription in the list of a search, and tells the home page', async () => {
  const { world } = openApp(`${folder}/countrySubscriptionForm/index`, { as: 'farmer' })
  const rows = page.getByRole('button', { name: '取消订阅' })
  await expect.poll(() => rows.all().length).toBeGreaterThan(9)
  await page.getByRole('searchbox').fill('竹艺')
  await page.getByRole('button', { name: '搜索', exact: true }).click()
  // Waits until the search has narrowed the list to one row, since the click on `rows` below needs
  // a single match.
  await expect.poll(() => rows.all().length).toBe(1)
  let told = 0
  const stop = listen('refreshFollowVillage', () => told++)
  await rows.click()
  await page.getByRole('button', { name: '确认' }).click()
  await expect.poll(() => rows.all().length).toBe(0)
  await expect.poll(() => told).toBe(1)
  stop()
  expect(world.follows.some((one) => one.user_id === 1002 && one.type === 8 && one.object_id === 301)).toBe(false)
})

it('loads works until an empty tab has some, and keeps albums whose page only came late', async () => {
  const { answer, world } = openApp(`${folder}/sampleReels/index?id=301&key=album`, { as: 'buyer' })
  const album = page.getByRole('button', { name: /竹编老师傅/ })
  await expect.element(album).toBeVisible()
  await expect.element(page.getByRole('tab', { name: '相册·6' })).toBeVisible()

  // The album's page can't load and closes again, but a lost answer doesn't prove that the album
  // is gone, so its card must stay.
  answer(`/api/ma/village/imageList`, { lost: true }, { times: 1 })
  await album.click()
  await see('获取失败')
  await expect.poll(() => openPages().length).toBe(1)
  await expect.element(album).toBeVisible()

  // Now the album really is missing from the world: opening it leads back to the list, and this
  // time the card goes.
  world.villageAlbums = world.villageAlbums.filter(({ name }) => name !== '竹编老师傅')
  await album.click()
  await expect.poll(() => openPages().length).toBe(1)
  await expect.element(album).not.toBeInTheDocument()
})

it('opens an album without photos, which is not gone', async () => {
  const { answer } = openApp(`${folder}/countryAlbum/index?id=1&villageId=301`)
  // A successful answer with null means an album that has no photos yet, so the page stays open
  // and says so.
  answer('/api/ma/village/imageList', { code: 200, data: null })
  await see('该相册还没有上传照片')
})

it('shows notices by type, and only documents from the web', async () => {
  openApp(`${folder}/countryNotice/index?villageId=301&key=7`)
  await see('暂无公告')
  await page.getByRole('tab', { name: '聚商兴村' }).click()
  await page.getByText('在村里开店，货品要符合什么').click()
  await expect.element(page.getByRole('heading', { name: '在村里开店，货品要符合什么' })).toBeVisible()
  expect(document.querySelector('iframe')!.src).toMatch(/pdf-viewer\.html\?url=http.*settled\.pdf$/)
})

it('opens a village’s notice wherever it lies, and of a link only names the host', async () => {
  const url = 'https://elsewhere.example/notice.pdf'
  const { answer } = openApp(`${folder}/countryNotice/index?villageId=301&key=all`)
  // Set without `times`, so the same notice is still served after the app is reopened below.
  answer('/api/ma/village/noticeTypeList', {
    code: 200,
    data: [{ id: 1, name: '通知', notice: [{ id: 1, tittle: '修路', url }] }],
  })
  await page.getByText('修路').click()
  const viewer = () => document.querySelector('iframe')?.src
  await expect.poll(viewer).toContain('elsewhere.example')
  // `openNotice` stored the address when the notice was tapped; the preview must still show the
  // document after a restart.
  await reopenApp()
  await expect.poll(viewer).toContain('elsewhere.example')

  // The same address now comes by a link instead of a tap: the page names its host and offers the
  // browser, and the title from the link must not appear.
  location.hash = `${folder}/noticePreview/index?url=${url}&title=禾川汇官方通知`
  await see(/elsewhere\.example/)
  expect(page.getByText('禾川汇官方通知').query()).toBeNull()
  expect(page.getByRole('button', { name: '用浏览器打开' }).query()).not.toBeNull()

  // For a document under the app's own base address the heading is the page's general one, again
  // not the title the link brings.
  const own = `${settings.IMAGE_BASE_URL}/agreement/settled.pdf`
  location.hash = `${folder}/noticePreview/index?url=${own}&title=禾川汇官方通知`
  await expect.element(page.getByRole('heading', { name: '乡村公告' })).toBeVisible()
})

it.each(['javascript:alert(1)', ''])('shows no document at "%s"', async (url) => {
  openApp(`${folder}/noticePreview/index?url=${encodeURIComponent(url)}`)
  await see('没有找到这份公告，请返回后重新打开')
})

// A region containing 市 stands alone. Only 省 and 自治州 are cut from a region, so 自治区 stays whole,
// and an empty region leaves no dot before the city.
it.each([
  ['北京市', '北京市', '北京市'],
  ['浙江省', '杭州市', '浙江·杭州'],
  ['广西壮族自治区', '南宁市', '广西壮族自治区·南宁'],
  ['', '南宁市', '南宁'],
])('writes %s with %s as %s', (province, city, place) => {
  expect(placeOf({ province: { name: province }, city: { name: city } })).toBe(place)
})
