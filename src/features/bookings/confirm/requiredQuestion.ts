import type { Ref } from 'vue'
import type { CateringCartLine } from '@/features/restaurant/lines'
import { loadRequiredDishPlans, missingNames } from '@/features/restaurant/plans'
import type { Seat } from '@/features/restaurant/seat'
import { decide, leave, useOnTop, withLoading } from '@/host'
import { sum } from '@/utils/money'

interface Options {
  farm_id: number | string
  isAtTable: boolean
  lines: Ref<CateringCartLine[]>
  seat: Seat
}

/**
 * The dishes that a restaurant wants for this many guests, and without which it ends no meal. Gives a function that names
 * the missing ones, and is false when they are to be chosen first; whoever will order them at the table is asked once.
 */
export function useRequiredQuestion({ farm_id, isAtTable, lines, seat }: Options) {
  const isOnTop = useOnTop()
  /** The missing dishes that will be ordered at the table. */
  let later = ''
  return async function hasRequired() {
    const plans = lines.value.length
      ? await withLoading(loadRequiredDishPlans(farm_id).catch(() => undefined))
      : undefined
    const portionsOf = (id: number) =>
      sum(lines.value.map(({ catering_id, count }) => (catering_id === id ? count : 0)))
    const visit = { isScan: isAtTable, region_id: seat.table?.region_id, people: seat.form.goCount, portionsOf }
    const names = missingNames(plans ?? [], visit)
    if (!names || names === later) return true
    if (!isOnTop()) return false
    const message = `${visit.people}人用餐，餐厅要求再点${names}。没有点够，用餐后不能结账。`
    const goesBack = await decide('提示', message, '去加菜', '到店再点')
    if (goesBack) await leave()
    if (goesBack === false) later = names
    return goesBack === false
  }
}
