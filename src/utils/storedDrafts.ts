import { getStore, setStore, type Stored } from '@/host'
import { isSameId } from './ids'

declare module '@/host/storage' {
  interface Stored {
    /** Where drafts may lie: those outlive a sign-in that ends by itself, as nobody else gets to see them. */
    drafts: StoredKey[]
  }
}

/** A form that is not finished yet, as the device keeps it. Whoever owns a form declares its key in `Stored`. */
export type Draft<Fields> = Fields & { /** Whose it is: nobody else gets to see it. */ user_id: number | '' }
export type DraftKey = { [Key in keyof Stored]: Stored[Key] extends Draft<object> ? Key : never }[keyof Stored]
export type FieldsOf<Key extends DraftKey> = Omit<Stored[Key], 'user_id'>

const textOf = (filled?: object) => JSON.stringify(filled)
/** What the pages of this window have kept last, by its place. */
const keptHere = new Map<string, string>()

/**
 * The drafts of a form, as they lie in its places on the phone. Other people may have left theirs there, and other windows
 * of the browser may write there at any time.
 */
export function storedDrafts<Key extends DraftKey>(places: Set<Key>) {
  const author = getStore('user_id') || ''
  const listPlaces = () => setStore('drafts', [...new Set([...(getStore('drafts') || []), ...places])].filter(getStore)) // posts are many
  listPlaces()

  /** The author's own. */
  function find(place: Key) {
    const kept = getStore(place)
    if (!kept || (kept.user_id && !isSameId(kept.user_id, author))) return
    const { user_id: _, ...fields } = kept // forms send all that they hold
    return fields as FieldsOf<Key>
  }
  /** What this form knows to lie there. */
  const known = new Map([...places].map((place) => [place, textOf(find(place))]))
  const know = (place: Key, filled?: FieldsOf<Key>) => void known.set(place, textOf(filled))
  /** Something else lies there by now. */
  function hasChanged(place: Key) {
    const own = find(place)
    return own ? textOf(own) !== known.get(place) : Boolean(getStore(place))
  }
  const isOfThisWindow = (place: Key) => textOf(find(place)) === keptHere.get(place)
  const asStored = (filled?: FieldsOf<Key>) => ({ ...filled, user_id: author }) as Stored[Key]

  return {
    find,
    know,
    isKnown: (place: Key, filled?: FieldsOf<Key>) => textOf(filled) === known.get(place),
    isStored: (place: Key, filled?: FieldsOf<Key>) => textOf(asStored(filled)) === JSON.stringify(getStore(place)),
    hasChanged,
    /** Another window of the browser has left something there meanwhile, or somebody else has. */
    isOthers: (place: Key) => hasChanged(place) && !(find(place) && isOfThisWindow(place)),
    isOfThisWindow,
    /** Somebody else has signed in since the form was opened. */
    hasAuthorChanged: () => Boolean(author && getStore('user_id')) && !isSameId(author, getStore('user_id')),
    write(place: Key, filled: FieldsOf<Key>) {
      setStore(place, asStored(filled))
      know(place, filled)
      keptHere.set(place, textOf(filled))
      listPlaces()
    },
  }
}
