/** What the app keeps on the device, by key. Whoever writes a key adds its type here with `declare module '@/host/storage'`. */
export interface Stored {}
export type StoredKey = keyof Stored & string

const prefix = 'hechuan:'
/** What the device refused to store: it serves until the app closes. */
const refused = new Map<StoredKey, string>()

/** The value as it was stored, or the empty text; false when the device refuses. */
export function getStore<Key extends StoredKey>(key: Key): Stored[Key] | '' | false {
  try {
    const text = refused.get(key) ?? localStorage.getItem(prefix + key)
    return text === null ? '' : JSON.parse(text)
  } catch {
    return false
  }
}

export function setStore<Key extends StoredKey>(key: Key, value: Stored[Key]) {
  const text = JSON.stringify(value)
  refused.delete(key)
  try {
    localStorage.setItem(prefix + key, text) // not removed before: other tabs would hear of that
  } catch {
    removeStore(key) // no older value may come back
    refused.set(key, text)
  }
}

export function removeStore(key: StoredKey) {
  refused.delete(key)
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
  for (const key of refused.keys()) if (!except.includes(key)) refused.delete(key)
  try {
    const kept = new Set(except.map((key) => prefix + key))
    for (const key of Object.keys(localStorage)) {
      if (key.startsWith(prefix) && !kept.has(key)) localStorage.removeItem(key)
    }
  } catch {
    return false
  }
}

/** Runs when another tab of the browser has changed what is stored under this key; gives what was there before. */
export function onStoredElsewhere<Key extends StoredKey>(key: Key, run: (before: Stored[Key] | undefined) => void) {
  const hear = ({ key: changed, oldValue }: StorageEvent) =>
    void (changed === prefix + key && run(oldValue ? JSON.parse(oldValue) : undefined))
  addEventListener('storage', hear)
  return () => removeEventListener('storage', hear)
}
