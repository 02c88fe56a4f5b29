import { onEvent, open, pageQuery } from '@/host'
import { usePager } from '@/utils/pager'
import { loadAddresses, type AddressRecord } from './addresses'

/** The user's addresses, checked for the goods in the page's address; they are new again after every change. */
export function useAddressList({ paged = false } = {}) {
  const { pay, goodsArr } = pageQuery()
  const addresses = usePager(100, async (page) => {
    const rows = await loadAddresses(goodsArr?.split(',').filter(Boolean), paged ? page : {})
    return rows && { rows, more: false }
  })
  addresses.loadMore()
  onEvent('addAddress', addresses.refresh)

  const add = () => open('/package2/pages/edit/editdie', { pay })
  const edit = ({ address_id }: AddressRecord) =>
    open('/package2/pages/edit/editdie', { id: address_id, pay, isEdit: 1 })
  return { pay, addresses, add, edit }
}
