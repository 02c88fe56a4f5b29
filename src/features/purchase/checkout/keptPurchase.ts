import { computed, shallowRef, type Ref } from 'vue'
import { onEvent, remember, rememberFor } from '@/host'

/**
 * What is bought on a sheet over the page. Until it is ordered the same purchase has its sheet back as it was left.
 * After a reload an open sheet is open again. A page may have several, each with a name of its own.
 */
export function usePurchaseSheet<Purchase extends object>(name: string, shown: Ref<boolean>) {
  const purchase = shallowRef<{ id: number; about: Purchase }>()
  const open = computed({
    get: () => (shown.value ? purchase.value : undefined),
    set(kept) {
      purchase.value = kept
      shown.value = true
    },
  })
  remember(name, open)
  rememberFor(() => purchase.value?.id)

  let isOrdered = false
  onEvent('pay', () => (isOrdered = true))

  function openPurchase(about: Purchase) {
    const isSame = !isOrdered && JSON.stringify(about) === JSON.stringify(purchase.value?.about)
    if (!isSame) purchase.value = { id: Date.now(), about }
    isOrdered = false
    shown.value = true
  }
  return { purchase, openPurchase }
}
