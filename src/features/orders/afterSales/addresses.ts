import { shallowRef } from 'vue'
import { loadAddresses, type AddressRecord } from '@/features/addresses/addresses'
import { confirm, onShow, useOnTop } from '@/host'

/**
 * The buyer's addresses, for a form that shows once they are known. Without one the buyer is led to a new one, or away.
 */
export function useAddresses(create: () => unknown, giveUp: () => unknown) {
  const isOnTop = useOnTop()
  const addresses = shallowRef<AddressRecord[]>()
  async function load() {
    const found = await loadAddresses([], { current_page: 0, page_size: 100 }).finally(() => (addresses.value ??= []))
    if (!found) return
    addresses.value = found
    if (found.length || !isOnTop()) return
    if (await confirm('提示', '你的收货地址为空,是否前往新建地址?')) create()
    else giveUp()
  }
  onShow(() => {
    if (!addresses.value?.length) return load()
  })
  return { addresses, load }
}
