import { ref, watch, type Ref } from 'vue'
import { remember } from '@/host'

/** Keeps the chosen category over a reload. It comes later than the first one, and maybe not at all. */
export function keepCategory(categories: Ref<{ name: string }[]>, index: Ref<number>) {
  const chosen = ref<string>()
  remember('category', chosen)
  watch(categories, () => {
    index.value = Math.max(
      0,
      categories.value.findIndex(({ name }) => name === chosen.value),
    )
  })
  watch(index, () => (chosen.value = categories.value[index.value]!.name))
}
