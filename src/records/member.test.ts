/*
 * The name changes on the server after the app has opened, so the phone's older copy can be told
 * from it.
 */
import { expect, it } from 'vitest'
import { openApp } from '@/testing'
import { useSignature } from './member'

it('signs with the name that the server knows, and with the phone’s until that comes', async () => {
  const { world } = openApp('/package2/pages/create/create', { as: 'buyer' })
  world.users[0]!.user_name = '晓雨'
  const sign = useSignature()
  expect(sign().author).toBe('林晓雨')
  await expect.poll(() => sign().author).toBe('晓雨')
})
