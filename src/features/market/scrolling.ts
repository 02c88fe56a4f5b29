import { ref, watch, type Ref } from 'vue'

/**
 * Lists side by side in one scroll area, under a head that they share. Each keeps its place: while another one is
 * chosen, it is shifted to where it will stand when its turn comes.
 */
export function usePlaces(index: Ref<number>, scrollTo: (top: number) => void) {
  const top = ref(0)
  const head = ref(0)
  const places: number[] = []
  /** How far the area is scrolled when a list is chosen; what shows of the head stays as it is. */
  const placeOf = (list: number) => (top.value < head.value ? top.value : Math.max(head.value, places[list] ?? 0))

  watch(index, (chosen, before) => {
    places[before] = top.value
    top.value = placeOf(chosen)
    scrollTo(top.value)
  })
  const shift = (list: number) => (list === index.value ? 0 : top.value - placeOf(list))
  return { top, head, shift }
}

/**
 * How the category bar is drawn. Moving up with the head above it, it fades from the colours for the page's ground
 * to those for green.
 */
export function barColours(top: number, head: number, bar = 40) {
  const turn = head - bar / 2
  const left = 1 - top / turn
  if (head && left > 0) return { isGreen: false, chosen: '254 167 56', others: '140 140 140', alpha: left + 0.5 }
  const alpha = head ? (top - turn) / bar + 0.5 : 1
  return { isGreen: true, chosen: '255 255 255', others: '175 223 175', alpha }
}
