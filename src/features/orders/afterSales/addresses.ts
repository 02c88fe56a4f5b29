import { confirm } from '@/host'
import { loadAddresses, type AddressRecord } from '@/features/addresses/addresses'

/** The buyer's addresses; without one the buyer is led to a new one, or away. */
export async function addressesOrNew(create: () => unknown, giveUp: () => unknown): Promise<AddressRecord[]> {
  const found = await loadAddresses([])
  if (!found) return []
  if (found.length) return found
  if (await confirm('提示', '你的收货地址为空,是否前往新建地址?')) create()
  else giveUp()
  return []
}
