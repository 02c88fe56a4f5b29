/*
 * Checks that stored values survive the round trip, that clearing spares foreign and excepted
 * keys, and that refused writes are served from memory.
 */
import { expect, it, vi } from 'vitest'
import { clearStore, getStore, removeStore, setStore, takeStore, type StoredKey } from './storage'

const [key, other] = ['one', 'other'] as unknown as StoredKey[]

it('gives values back as they were, and the empty text for none', () => {
  // Falsy values matter here, since the empty text also stands for a missing key.
  for (const value of [0, '0', '', false, [], { a: 1 }]) {
    setStore(key!, value as never)
    expect(getStore(key!)).toEqual(value)
  }
  // Evaluated from left to right: the take removes the value, so the read after it finds none.
  expect([takeStore(key!), getStore(key!), removeStore(key!)]).toEqual([{ a: 1 }, '', undefined])
})

it('clears only what is its own and not to be kept', () => {
  localStorage.setItem('phone-number', '1')
  setStore(key!, 1 as never)
  setStore(other!, 2 as never)
  clearStore({ except: [other!] })
  expect([getStore(key!), getStore(other!), localStorage.getItem('phone-number')]).toEqual(['', 2, '1'])
})

it('keeps what the device refuses until the app closes or somebody clears it', () => {
  setStore(key!, 'old' as never)
  const store = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  setStore(key!, { a: 1 } as never)
  setStore(other!, 2 as never)
  store.mockRestore()
  expect(getStore(key!)).toEqual({ a: 1 })
  // The older 'old' must be gone from the device, or it would return after a restart.
  expect(localStorage.getItem('hechuan:one')).toBeNull()
  clearStore({ except: [other!] })
  expect([getStore(key!), takeStore(other!), getStore(other!)]).toEqual(['', 2, ''])
})
