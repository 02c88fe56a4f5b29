import { computed, shallowRef, type Ref } from 'vue'
import { remember, rememberFor } from '@/host'

/**
 * What is bought on a sheet over the page. The same purchase has its sheet back as it was left; another one begins anew.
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

  function start(about: Purchase) {
    const isSame = JSON.stringify(about) === JSON.stringify(purchase.value?.about)
    if (!isSame) purchase.value = { id: Date.now(), about }
    shown.value = true
  }
  return { purchase, start }
}
