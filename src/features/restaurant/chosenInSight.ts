import { watch, type ShallowRef } from 'vue'

const middleOf = (one: Element) => {
  const { left, width } = one.getBoundingClientRect()
  return left + width / 2
}

/** Brings what is chosen in a row into sight whenever the row shows, or is `filled` anew. Taps move nothing. */
export function useChosenInSight(row: Readonly<ShallowRef<HTMLElement | null>>, filled: () => unknown) {
  function showChosen() {
    const chosen = row.value?.querySelector('[aria-checked=true]')
    if (chosen) row.value!.scrollBy(middleOf(chosen) - middleOf(row.value!), 0)
  }
  watch([row, filled], showChosen, { flush: 'post' })
}
