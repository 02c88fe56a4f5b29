import { computed, reactive, ref } from 'vue'
import { remember, toast, withLoading } from '@/host'
import { usePay } from '@/records/payment'
import { sum } from '@/utils/money'
import { sendOnce, type Deed } from '@/utils/sendOnce'
import { toCells, type Cell } from './grid'
import type { useProject } from './project'
import type { PlotPayment } from './signUp'

/** Where plots show once they are paid. */
export const propertyPage = '/package3/pages/property/property'
const rental: Deed = { name: '签约', records: '我的资产', address: propertyPage, replacesPage: true }

/** A share may have the same id as a plot. */
const keyOf = ({ slicing_id, item_id }: Cell) => (slicing_id ? `share ${slicing_id}` : `plot ${item_id}`)

/** The plots of a project from which somebody picks some, and pays for them. */
export function usePlotChoice({ found, load }: ReturnType<typeof useProject>, offer = toCells) {
  const { mayPay, webPay } = usePay()
  const cells = computed(() => offer(found.value?.list ?? []))
  /** In the order in which they were picked. */
  const keys = ref<string[]>([])
  remember('plots', keys)
  const chosen = computed(() => keys.value.flatMap((key) => cells.value.find((cell) => keyOf(cell) === key) ?? []))
  const total = computed(() => sum(chosen.value.map(({ price }) => price)))

  function toggle(cell: Cell) {
    const key = keyOf(cell)
    keys.value = keys.value.includes(key) ? keys.value.filter((one) => one !== key) : [...keys.value, key]
  }

  /** Pays for an order of what was chosen; true once that is done. */
  async function pay(order: () => Promise<PlotPayment | null | undefined>) {
    if (!(await mayPay(total.value, ...chosen.value.map(keyOf)))) return false
    const isPaid = await sendOnce(rental, async () => {
      const made = await withLoading(order())
      if (made === undefined) return false
      if ((await webPay(made?.payment && { ...made.payment, appId: made.appId })) === 1) return true
      toast('支付取消', { icon: 'error', mask: true })
      return false
    })
    if (!isPaid) await load() // somebody else may have been quicker: the grid shows what has gone
    return Boolean(isPaid)
  }
  return reactive({ cells, chosen, total, toggle, pay })
}
