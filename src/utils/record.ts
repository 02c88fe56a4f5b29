import { ref, type Ref } from 'vue'
import { useRereading } from './failures'

/** An answer that is a record: empty where the server has nothing to tell, and nothing where there is no answer. */
export const recordIn = <Answer extends object>(answer: Answer | null | undefined | void) =>
  answer === null ? ({} as Partial<Answer>) : (answer as Partial<Answer> | undefined)

/**
 * The one thing that a page is about. `read` gives it, or nothing when there is none any more. What is shown stays while
 * it is read anew, also when that fails, and a late answer never wins over a later one.
 */
export function useRecord<Found>(read: () => Promise<Found | null | undefined>) {
  const found = ref() as Ref<Found | undefined>
  const state = ref<'loading' | 'shown' | 'gone' | 'failed'>('loading')
  const handleFailure = useRereading()
  let round = 0
  let changes = 0

  /** Reads it, and gives what is known then; nothing when that failed. */
  async function load(): Promise<Found | undefined> {
    const asked = ++round
    const known = changes
    if (!found.value) state.value = 'loading'
    try {
      const answer = await read()
      if (asked !== round) return found.value
      if (known !== changes) return load()
      found.value = answer ?? undefined
      state.value = answer ? 'shown' : 'gone'
      return found.value
    } catch (error) {
      if (asked !== round) return
      if (!found.value) state.value = 'failed'
      handleFailure(error, () => asked === round && load())
    }
  }
  /** To be called when it has changed, here and on the server: what is on its way may be older, and is asked for again. */
  const outdate = () => void changes++

  /** To be called before something else is read, such as another month: what is shown, or on its way, is dropped. */
  function forget() {
    round++
    found.value = undefined
    state.value = 'loading'
  }

  return { found, state, load, outdate, forget }
}
export type PageRecord = Pick<ReturnType<typeof useRecord>, 'state' | 'load'>
