import { computed, ref } from 'vue'
import { getStore, remember, setStore, takeStore } from '@/host'
import { isSameId } from '@/utils/ids'
import type { Seat } from './seat'
import { isToCome, readSeatForm } from './seatForm'
import type { GuestStand, Stand } from './stand'

interface Options {
  farm_id: string
  /** The guests sit at a table already. */
  isScan: boolean
  seat: Seat
  guest: GuestStand
  /** Whether the user chooses the seat, not a friend. */
  isOwner: () => boolean
  openBookingForm: () => unknown
}

/** Takes a seat over from where it was chosen before: another page, this one before a reload, an order with friends. */
export function useSeatHandOver({ farm_id, isScan, seat, guest, isOwner, openBookingForm }: Options) {
  const { hasSeat, isAt, sitDown, loseSeat } = guest

  /** When the phone has closed the app meanwhile, the form comes back as it was, and confirmed if it was. */
  const wasSeated = ref(false)
  const isBack = remember('seat', seat.form)
  const isSeated = () => hasSeat.value || (isAt('door', 'failed') && wasSeated.value)
  remember('isSeated', computed({ get: isSeated, set: (was) => (wasSeated.value = was) }))

  /** Takes over a form; without a time that is still to come it offers the next ones. */
  function fillSeatForm(record: object) {
    const form = readSeatForm(record)
    const isValid = isScan || isToCome(form)
    seat.fill(isValid ? form : { ...form, dates: undefined, dateArr: undefined })
    if (!isValid) seat.offerDates()
    return isValid
  }
  /** Whether a form that another page has filled in still holds: its table may be gone by now. */
  async function resumeSeat(record: object): Promise<Stand> {
    const isValid =
      fillSeatForm(isBack ? seat.form : record) && (isBack ? wasSeated.value : Boolean(seat.form.member_name))
    const isFree = (await seat.loadTableRegions()) !== false
    return { at: isValid && isFree ? 'seat' : 'menu' }
  }

  /** The chosen table can't be had any more; no other is chosen in its place. */
  async function chooseTableAnew() {
    loseSeat()
    const { goCount } = seat.form
    await seat.loadTableRegions()
    Object.assign(seat.form, { tableId: 0, goCount })
    return openBookingForm()
  }
  /** Takes over what a page above has left when it closed; false when that is nothing. */
  async function restoreBookingForm(key: 'keepDish' | 'keepDishTo', tableLost = chooseTableAnew) {
    const stored = takeStore(key)
    const kept = stored && isSameId(stored.farmId ?? farm_id, farm_id) ? stored : undefined
    const isOver = !kept && !isScan && isOwner() && seat.form.dates.length > 0 && !isToCome(seat.form)
    if (kept) {
      // What was typed here stays where that page knows nothing.
      const holds = fillSeatForm(Object.fromEntries(Object.entries(kept).filter(([, value]) => value !== '')))
      if (holds && kept.isDis) sitDown()
      else loseSeat()
    } else if (isOver) {
      seat.offerDates()
      loseSeat()
    } else seat.renewDates()
    if (takeStore('isUpdataRegion')) await tableLost()
    else if ((kept || isOver) && (await seat.loadTableRegions()) === false) loseSeat()
    return Boolean(kept)
  }

  /** Takes the contact from what the device knows. */
  function fillContact() {
    const { mobile = '' } = getStore('user_Info') || {}
    seat.form.member_mobile ||= isScan ? '' : mobile
    if (seat.form.member_name) return
    seat.form.member_name = getStore('order_linkman') || ''
    seat.form.genderCurrent = getStore('order_gender') || 0
  }
  /** For the next time. */
  function keepContact() {
    setStore('order_linkman', seat.form.member_name)
    setStore('order_gender', seat.form.genderCurrent)
  }

  return { isSeated, fillSeatForm, resumeSeat, restoreBookingForm, fillContact, keepContact }
}
