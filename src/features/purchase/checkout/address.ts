import { computed, reactive, toRef } from 'vue'
import { isUsable, loadAddresses, openAddressChooser, type AddressRecord } from '@/features/addresses/addresses'
import { onHandedBack, remember, useOnTop } from '@/host'
import { isSameId } from '@/utils/ids'
import { lastOnly } from '@/utils/latest'
import { recipientOf } from './recipients'

interface Options {
  goods_ids: () => number[]
  /** The goods go to another address now, or to none; perhaps only to somebody else at the same place. */
  moved: (isElsewhere: boolean) => unknown
  /** None of the buyer's addresses takes the goods; `isEmpty` when there is none at all. */
  onNone: (isEmpty: boolean) => unknown
}

const isSame = (one: AddressRecord, other: AddressRecord | undefined) =>
  other && JSON.stringify(recipientOf(one)) === JSON.stringify(recipientOf(other))
const isSamePlace = (one: AddressRecord, other: AddressRecord | undefined) =>
  other && isSame({ ...one, name: other.name, mobile: other.mobile }, other)

/** Where goods are sent: to the first of the buyer's addresses that takes them, until the buyer chooses another. */
export function useAddress({ goods_ids, moved, onNone }: Options) {
  const isOnTop = useOnTop()
  const begin = lastOnly()
  /** Some address has served; from then on only the buyer chooses another. */
  let hasServed = false

  const home = reactive({
    address: undefined as AddressRecord | undefined,
    isLooking: false,
    /** The buyer has been where addresses can be changed, and deleted, without being chosen. */
    isUnsure: false,
    /** What keeps the goods from being sent. */
    missing: computed((): string => {
      if (home.isLooking) return '正在查找收货地址…'
      if (!home.address) return '请填写地址'
      return home.isUnsure ? '请确认收货地址' : ''
    }),

    async resolveAddress() {
      const addresses = await load()
      if (!addresses) return
      const usable = addresses.find(isUsable)
      if (usable) take(usable)
      else await onNone(!addresses.length)
    },

    choose() {
      home.isUnsure = !!home.address
      return openAddressChooser(1, goods_ids())
    },

    /** Looks after what the buyer may have changed on another page. */
    async comeBack() {
      if (home.address && home.isUnsure) await check(home.address)
      else if (!hasServed && !home.isLooking) await home.resolveAddress()
    },
  })

  /** The buyer's addresses; nothing when that is not asked any more. */
  async function load() {
    const isLast = begin()
    home.isLooking = true
    const addresses = await loadAddresses(goods_ids()).finally(() => isLast() && (home.isLooking = false))
    return isLast() && isOnTop() ? addresses : undefined
  }

  function take(address: AddressRecord | undefined) {
    begin() // a look-up that is under way comes too late
    const isElsewhere = !home.address || !isSamePlace(home.address, address)
    Object.assign(home, { address, isLooking: false, isUnsure: false })
    hasServed = true
    moved(isElsewhere)
  }

  async function check(known: AddressRecord) {
    const addresses = await load()
    if (!addresses) return
    const now = addresses.find((one) => isSameId(one.address_id, known.address_id) && isUsable(one))
    if (isSame(known, now)) home.isUnsure = false
    else take(now)
  }
  // It may have been changed, or deleted, since the app was closed.
  home.isUnsure = hasServed = remember('address', toRef(home, 'address'))
  onHandedBack('address', take)
  return home
}
