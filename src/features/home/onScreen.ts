import { computed, ref } from 'vue'
import { onHide, onShow } from '@/host'

/** Whether a feed can be seen: its page is not covered, and it is the one of several that shows. */
export function useOnScreen(isCurrent: () => boolean) {
  const isPageShown = ref(true)
  onShow(() => (isPageShown.value = true))
  onHide(() => (isPageShown.value = false))
  return computed(() => isPageShown.value && isCurrent())
}
