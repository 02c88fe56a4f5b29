import { sum } from '@/utils/money'
import { isAvailable, type ComboGroup, type ComboItem } from './dishes'

// A set meal while people choose its dishes.

const portionsIn = ({ list }: ComboGroup) => sum(list.map(({ count = 0 }) => count))

/** How far the choice in a group is, such as "已选1份，请再选2份". */
export function groupProgress(group: ComboGroup) {
  const { fixed, carting_count, required } = group
  if (fixed === 1) return `固定菜品:共${carting_count}份`
  const chosen = portionsIn(group)
  if (!chosen) return `请选${required}份`
  const done = chosen === required ? `可选${required}份，` : ''
  const rest = chosen < required ? `，请再选${required - chosen}份` : ''
  return `${done}已选${chosen}份${rest}`
}

export const isComplete = (groups: ComboGroup[]) =>
  groups.every((group) => portionsIn(group) >= group.required && (group.fixed !== 1 || group.list.every(isAvailable)))

/** How many portions are still to be chosen. */
export const openPlaces = (groups: ComboGroup[]) =>
  sum(groups.map((group) => Math.max(0, group.required - portionsIn(group))))

/** Takes a dish, or one portion more or less of it; answers with what speaks against it. */
export function changeComboItem(group: ComboGroup, item: ComboItem, step: 1 | -1) {
  if (!isAvailable(item)) return
  if (group.fixed === 1) return '无法取消固定菜品'
  const { count = 0 } = item
  if (step > 0) {
    const kinds = group.list.filter((one) => one.count).length + (count ? 0 : 1)
    if (portionsIn(group) >= group.required || kinds > group.required) return '菜品选择数量已达套餐上限'
  }
  item.count = Math.max(0, count + step)
}

export interface ComboDish {
  name: string
  sku?: { name: string }
  action?: { name: string }[]
  material?: { name: string }[]
  other?: Record<'sku' | 'action' | 'material', { name: string }[]>
}

/** How a dish of a set meal is made, such as "大份、微辣"; empty where there is nothing to say. */
export function comboDishOptions({ sku, action = [], material = [], other }: ComboDish) {
  const [size, extras] = other ? [other.sku[0], [...other.action, ...other.material]] : [sku, [...action, ...material]]
  return size?.name || extras.length ? [size?.name || '常规', ...extras.map(({ name }) => name)].join('、') : ''
}
