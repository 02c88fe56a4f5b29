import { onMounted, onUnmounted, ref, watch, type Ref } from 'vue'

/** The height of a part of the page, in px. */
export function useHeight(part: Readonly<Ref<HTMLElement | null>>) {
  const height = ref(0)
  const sizes = new ResizeObserver(() => (height.value = part.value!.offsetHeight))
  onMounted(() => part.value && sizes.observe(part.value))
  onUnmounted(() => sizes.disconnect())
  return height
}

/**
 * Lists side by side in one scroll area, under a head that they share. Each keeps its place: while another one is
 * chosen, it is shifted to where it will stand when its turn comes.
 */
export function usePlaces(index: Ref<number>, head: Ref<number>, scrollTo: (top: number) => void) {
  const top = ref(0)
  const places: number[] = []
  /** How far the area is scrolled when a list is chosen; what shows of the head stays as it is. */
  const placeOf = (list: number) => (top.value < head.value ? top.value : Math.max(head.value, places[list] ?? 0))

  watch(index, (chosen, before) => {
    places[before] = top.value
    top.value = placeOf(chosen)
    scrollTo(top.value)
  })
  const shift = (list: number) => (list === index.value ? 'none' : `translateY(${top.value - placeOf(list)}px)`)
  return { top, shift }
}

/**
 * The colours of the category bar. Moving up with the head above it, it fades from those for the page's ground to
 * those for green.
 */
export function barColours(top: number, head: number, bar: number) {
  const turn = head - bar / 2
  const isGreen = !head || top >= turn
  const alpha = !head ? 1 : Math.min(1, 0.5 + (isGreen ? (top - turn) / bar : 1 - top / turn))
  const [ground, chosen, others] = isGreen
    ? ['var(--green-deep)', '255 255 255', '235 248 235']
    : ['var(--page)', '254 167 56', '110 110 110']
  return `--ground: ${ground}; --chosen: rgb(${chosen} / ${alpha}); --others: rgb(${others} / ${alpha})`
}
