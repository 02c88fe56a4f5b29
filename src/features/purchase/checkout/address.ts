import { computed, reactive } from 'vue'
import { isUsable, loadAddresses, openAddressChooser, type AddressRecord } from '@/features/addresses/addresses'
import { takeStore, topPage, usePage } from '@/host'
import { lastOnly } from '@/utils/latest'

interface Options {
  goods_ids: () => number[]
  /** The goods go to another address now. */
  moved: () => unknown
  /** None of the buyer's addresses takes the goods; `isEmpty` when there is none at all. */
  onNone: (isEmpty: boolean) => unknown
}

/** Where goods are sent: to the first of the buyer's addresses that takes them, until the buyer chooses another. */
export function useAddress({ goods_ids, moved, onNone }: Options) {
  const page = usePage()
  const begin = lastOnly()
  /** Some address has served; from then on only the buyer chooses another. */
  let hasServed = false

  const home = reactive({
    address: undefined as AddressRecord | undefined,
    isLooking: false,
    /** What keeps the goods from being sent. */
    missing: computed((): string => {
      if (home.isLooking) return '正在查找收货地址…'
      return home.address ? '' : '请填写地址'
    }),

    async look() {
      const isLast = begin()
      home.isLooking = true
      const addresses = await loadAddresses(goods_ids()).finally(() => isLast() && (home.isLooking = false))
      if (!addresses || !isLast() || topPage.value !== page) return
      const usable = addresses.find(isUsable)
      if (usable) take(usable)
      else await onNone(!addresses.length)
    },

    choose: () => openAddressChooser(1, goods_ids()),

    /** Takes what the buyer has chosen on another page, or has written there meanwhile. */
    async comeBack() {
      const chosen = takeStore('address')
      if (chosen) take(chosen)
      else if (!hasServed && !home.isLooking) await home.look()
    },
  })

  function take(address: AddressRecord) {
    begin() // a look-up that is under way comes too late
    home.isLooking = false
    hasServed = true
    home.address = address
    moved()
  }
  return home
}
