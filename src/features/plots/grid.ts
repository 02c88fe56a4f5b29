import { padTwo } from '@/utils/format'
import type { PlotItem } from './project'

/** Who looks at the plots: people who rent them, farms that invest in them, or the farm that lets them. */
export type Viewer = 'buyer' | 'investor' | 'farm'
export type PlotColour = 'green' | 'blue' | 'gray'

/** What the colours mean, and which one a plot has by its status, from 0 to 4. */
export const plotLooks: Record<Viewer, { legend: [PlotColour, string][]; colours: PlotColour[] }> = {
  buyer: {
    legend: [
      ['green', '可选'],
      ['blue', '拼单'],
      ['gray', '不可选'],
    ],
    colours: ['gray', 'green', 'blue', 'gray', 'gray'],
  },
  investor: {
    legend: [
      ['green', '可选'],
      ['gray', '不可选'],
    ],
    colours: ['gray', 'green', 'blue', 'gray', 'gray'],
  },
  farm: {
    legend: [
      ['green', '可选'],
      ['blue', '拆分'],
      ['gray', '不可选'],
    ],
    colours: ['gray', 'green', 'blue', 'gray', 'blue'],
  },
}

/** A square of the grid: a plot, or one share of a split plot. `number` is its place, by which people know it. */
export interface Cell extends Pick<
  PlotItem,
  'project_id' | 'item_id' | 'name' | 'price' | 'status' | 'type' | 'spell_num' | 'spell_max' | 'yield_unit'
> {
  yield_number: number | string
  slicing_id?: number
  number: string
}

const inOrder = (cells: Omit<Cell, 'number'>[]): Cell[] =>
  cells.map((cell, index) => ({ ...cell, number: padTwo(index + 1) }))

/** The plots as people rent them: whole, or in shares where they were split. */
export const toCells = (plots: PlotItem[]) =>
  inOrder(
    plots.flatMap((plot): Omit<Cell, 'number'>[] => {
      const shares = plot.break_info ?? []
      if (!shares.length) return [plot]
      return shares.map((share) => ({
        ...plot,
        ...share,
        type: 0,
        status: share.status === 3 ? 3 : 2,
        yield_number: (Number(plot.yield_number) / shares.length).toFixed(2),
      }))
    }),
  )
/** The plots as farms invest in them: always whole, and without those that several people share. */
export const toWholeCells = (plots: PlotItem[]) => inOrder(plots.filter(({ status }) => status !== 2))

/** What stands on a square: how many rent it together, or its place. */
export const cellLabel = ({ type, spell_num = 0, spell_max, number }: Cell) =>
  type === 1 && spell_max ? `${spell_num}/${spell_max}` : number
/** Whether it can be rented right now. */
export const isFree = ({ status }: Cell) => status === 1 || status === 2
