import { reactive } from 'vue'
import { loadActivities } from '@/features/home/travel'
import { usePager } from '@/utils/pager'
import { sortCode, useSort } from './sorting'

/** What people can do at a farm, in some order. */
export function useActivities(farm_id: number) {
  const sort = useSort(() => list.restart())
  const list = usePager(5, (page) => loadActivities(page, { farm_id, sort: sortCode(sort) }))
  return reactive({ sort, list })
}
