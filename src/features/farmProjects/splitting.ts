import type { PlotItem } from '@/features/plots/project'
import { padTwo } from '@/utils/format'

declare module '@/utils/api' {
  interface Services {
    '/api/itemSlicing': (sent: { project_id: number; item_id: number; number: number }) => void
  }
}

export const fewestShares = 2
export const mostShares = 10

/** A split plot shows that it is, whatever its own status. */
export const splitStatus = ({ break_info }: PlotItem) => (break_info?.length ? 2 : undefined)

/** How many shares of a split plot are left, or where a whole one stands. */
export const plotLabel = ({ break: isSplit, break_info = [] }: PlotItem, index: number) =>
  isSplit ? `${break_info.filter(({ status }) => status === 1).length}/${break_info.length}` : padTwo(index + 1)

export const canSplit = ({ status }: PlotItem) => status !== 0 && status !== 3
/** Some people rent it together, and more may join them. */
export const isFilling = ({ status, spell_num, spell_max }: PlotItem) => status === 2 && spell_num !== spell_max

/** How many shares the counter begins with. */
export const firstCount = ({ break: isSplit, spell_num = 0 }: PlotItem) =>
  isSplit && spell_num >= fewestShares && spell_num <= mostShares ? spell_num : fewestShares
