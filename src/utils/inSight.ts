import { watch, type ShallowRef } from 'vue'

/** Keeps the chosen one of a row that scrolls sideways in sight. The row must be positioned. */
export function useInSight(row: Readonly<ShallowRef<HTMLElement | null>>, place: () => number) {
  function showChosen() {
    const { children, clientWidth } = row.value!
    const chosen = children[place()] as HTMLElement | undefined
    if (chosen) row.value!.scrollTo({ left: chosen.offsetLeft - (clientWidth - chosen.offsetWidth) / 2 })
  }
  watch(place, () => row.value && showChosen(), { flush: 'post' })

  // The first choice may stand further on, and the row may show later than it exists.
  watch(row, (shown, _, whenGone) => {
    if (!shown) return
    const size = new ResizeObserver(showChosen)
    size.observe(shown)
    whenGone(() => size.disconnect())
  })
}
