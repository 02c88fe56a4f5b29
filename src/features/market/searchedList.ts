import { ref } from 'vue'
import { remember, withLoading } from '@/host'
import { usePager, type PageOfRows, type PageRequest } from '@/utils/pager'

/** A list that people search. What they type counts for all pages once they ask for it. */
export function useSearchedList<Row>(load: (page: PageRequest, text: string) => Promise<PageOfRows<Row> | undefined>) {
  const typed = ref('')
  const wanted = ref('')
  remember('typed', typed)
  remember('searched', wanted)
  const list = usePager(10, (page) => load(page, wanted.value))

  function search() {
    wanted.value = typed.value
    return withLoading(list.refresh())
  }
  return { typed, list, search }
}
