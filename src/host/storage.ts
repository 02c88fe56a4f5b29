/** What the app keeps on the device, by key. Whoever writes a key adds its type here with `declare module '@/host/storage'`. */
export interface Stored {}
export type StoredKey = keyof Stored & string

const prefix = 'hechuan:'

/** The value as it was stored, or the empty text; false when the device refuses. */
export function getStore<Key extends StoredKey>(key: Key): Stored[Key] | '' | false {
  try {
    const text = localStorage.getItem(prefix + key)
    return text === null ? '' : JSON.parse(text)
  } catch {
    return false
  }
}

export function setStore<Key extends StoredKey>(key: Key, value: Stored[Key]) {
  try {
    localStorage.setItem(prefix + key, JSON.stringify(value))
  } catch {
    // A full device must not stop the page; the value is then simply not there later.
  }
}

export function removeStore(key: StoredKey) {
  try {
    localStorage.removeItem(prefix + key)
  } catch {
    return false
  }
}

/** Reads a hand-over, which serves once. */
export function takeStore<Key extends StoredKey>(key: Key) {
  const value = getStore(key)
  removeStore(key)
  return value
}

export function clearStore({ except = [] as StoredKey[] } = {}) {
  try {
    const kept = new Set(except.map((key) => prefix + key))
    for (const key of Object.keys(localStorage)) {
      if (key.startsWith(prefix) && !kept.has(key)) localStorage.removeItem(key)
    }
  } catch {
    return false
  }
}
