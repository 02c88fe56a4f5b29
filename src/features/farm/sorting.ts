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

/** How the services name the order: 1 and 2 for the second, 3 and 4 for the third, rising and falling. */
export const sortCode = ({ index, isRising }: Pick<Sort, 'index' | 'isRising'>) =>
  index ? index * 2 - (isRising ? 1 : 0) : undefined
