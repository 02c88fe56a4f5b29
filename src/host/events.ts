import { onUnmounted } from 'vue'

/** App-wide events: what one page tells all others. Whoever raises one adds its payload with `declare module '@/host/events'`. */
export interface Events {}
type Name = keyof Events & string

const bus = new EventTarget()

export const tellAll = <Key extends Name>(name: Key, ...[detail]: Events[Key] extends undefined ? [] : [Events[Key]]) =>
  void bus.dispatchEvent(new CustomEvent(name, { detail }))

/** Listens until the returned function is called. */
export function listen<Key extends Name>(name: Key, run: (detail: Events[Key]) => void) {
  const hear = (event: Event) => run((event as CustomEvent<Events[Key]>).detail)
  bus.addEventListener(name, hear)
  return () => bus.removeEventListener(name, hear)
}

/** Listens as long as the page or component lives; to be called in its setup. */
export const onEvent: typeof listen = (name, run) => {
  const stop = listen(name, run)
  onUnmounted(stop)
  return stop
}
