import { computed, shallowRef } from 'vue'
import { withLoading } from '@/host'
import { tellFailure } from '@/utils/failures'

/** Where a guest stands on the way to a meal. */
export type Stand =
  /** That is being looked up, or the page is about to close: nothing can be ordered, and taps wait. */
  | { at: 'door' }
  /** There is no restaurant, or it did not arrive. */
  | { at: 'none' | 'failed' }
  /** Nobody can order here, which is said over the whole page. */
  | { at: 'barred'; why: string; /** Others have booked the table. */ isTaken?: boolean }
  /** The restaurant doesn't trade, or not at this hour for those who sit there. */
  | { at: 'shut' }
  /** Looks around; the first dish asks for the seat. */
  | {
      at: 'menu'
      /** Others have the scanned table. */ isTaken?: boolean
      /** There was a seat before. */ hadSeat?: boolean
    }
  /** Orders alone. */
  | { at: 'seat' }
  /** Orders with friends. Who owns the room may still lack a seat. */
  | { at: 'room'; hasSeat: boolean }

/** Finds out where a guest stands, and follows them as they sit down or lose their seat. */
export function useStand() {
  const stand = shallowRef<Stand>({ at: 'door' })
  const isAt = (...places: Stand['at'][]) => places.includes(stand.value.at)
  const setStand = (next: Stand) => void (stand.value = next)

  let looking: Promise<void> | undefined
  /** Finds out where the guest stands; a look-up that fails leads to another try. */
  function lookUpStand(find: () => Promise<Stand>) {
    setStand({ at: 'door' })
    return (looking = find()
      .catch((error: unknown): Stand => {
        tellFailure(error)
        return { at: 'failed' }
      })
      .then(setStand))
  }
  const isServing = () => isAt('menu', 'seat', 'room')
  /** Whether somebody can order here, once that is known. */
  async function isServed() {
    if (isAt('door') && looking) await withLoading(looking)
    return isServing()
  }

  const hasSeat = computed(() => isAt('seat') || (stand.value.at === 'room' && stand.value.hasSeat))
  return {
    stand,
    isAt,
    setStand,
    lookUpStand,
    isServing,
    isServed,
    hasSeat,
    hadSeat: () => isAt('room') || (stand.value.at === 'menu' && stand.value.hadSeat),
    sitDown: () => setStand(isAt('room') ? { at: 'room', hasSeat: true } : { at: 'seat' }),
    /** Whoever loses the seat stays in the room. */
    loseSeat() {
      if (hasSeat.value) setStand(isAt('room') ? { at: 'room', hasSeat: false } : { at: 'menu', hadSeat: true })
    },
  }
}
export type GuestStand = ReturnType<typeof useStand>
