import { reactive } from 'vue'

/** Which of three orders a list is in: as it comes, by what is liked most, or by price. */
export function useSort(resort: () => unknown) {
  const sort = reactive({
    index: 0,
    isRising: true,
    /** Sorts anew: the order that holds already turns round, and the second one begins with the most. */
    choose(index: number) {
      sort.isRising = index === sort.index ? !sort.isRising : index !== 1
      sort.index = index
      resort()
    },
  })
  return sort
}
export type Sort = ReturnType<typeof useSort>

/** How the services name each order, falling and rising. */
const codes = [[], [2, 1], [4, 3]] as const
export type SortCode = (typeof codes)[1 | 2][number]
export const sortCode = ({ index, isRising }: Pick<Sort, 'index' | 'isRising'>): SortCode | undefined =>
  codes[index]?.[Number(isRising)]
