/*
 * Follows a creator's works from the list to their own pages and back. It checks that a film opens
 * by its place in the list, that a deletion reaches the list beneath, and that a visitor is sent
 * to sign in.
 */
import { expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { back, topPage } from '@/host'
import { openApp, see } from '@/testing'

it('opens the film that was tapped, and forgets a trend that was deleted on its page', async () => {
  openApp('/package2/pages/create/works/works', { as: 'farmer' })
  await page.getByText('稻田里的日落').click()
  await expect.poll(() => topPage.value!.address).toContain('/package1/pages/video/video?createId=1002&index=1')
  await expect.element(page.getByText('稻田里的日落').last()).toBeVisible()
  await back()

  await page.getByRole('tab', { name: '文章' }).click()
  await see('待审核')
  await page.getByRole('tab', { name: '动态' }).click()
  await page.getByText('鸭棚换了新稻草').click()
  await page.getByRole('button', { name: '编辑' }).click()
  await page.getByRole('button', { name: '删除' }).click()
  // The second press confirms the first.
  await page.getByRole('button', { name: '删除' }).click()
  // Waiting for a remaining trend comes first: the absence of the deleted one would also hold on a
  // page that is still loading.
  await see('秧苗出水了，一天一个样')
  await expect.element(page.getByText('鸭棚换了新稻草')).not.toBeInTheDocument()
})

it('asks a visitor to sign in instead of showing the works of others', async () => {
  openApp('/package2/pages/create/works/works')
  await see('还没有发布过视频')
  await expect.poll(() => topPage.value!.address).toContain('/pages/login/loginOption')
})
