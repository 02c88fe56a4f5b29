import { computed, reactive, ref, shallowRef } from 'vue'
import { remember, withLoading } from '@/host'
import { askList, type PageRequest } from '@/utils/pager'

interface Courier {
  name: string
  code: string
}
declare module '@/utils/api' {
  interface Services {
    '/api/logistics': (sent: PageRequest) => { list?: Courier[] }
  }
}

/** A line of an order that leaves, and how. */
export interface ShippedLine {
  order_id: number
  detail_id: number
  delivery_address_id: number
  recipient_address_id: number
  /** Missing where no courier brings it. */
  logistics_name?: string
  logistics_code?: string
  logistics_sn: string
  /** 1 what was bought, 2 what goes back, 3 what is sent in exchange. */
  log_type: 1 | 2 | 3
}

/** The couriers that can bring a parcel, and the one that somebody chooses; a reload keeps it. */
export function useCouriers(page_size: number) {
  const chosen = ref<Courier>()
  remember('courier', chosen)
  const all = shallowRef<Courier[]>([])
  const load = async () =>
    void (all.value = (await askList('/api/logistics', { page_size, current_page: 0 })) ?? all.value)
  load().catch(() => {}) // asked for again by whoever chooses one

  const isOpen = ref(false)
  async function open() {
    if (!all.value.length) await withLoading(load())
    isOpen.value = true
  }
  return reactive({
    all,
    chosen,
    /** Of the chosen one in the list, or the first. */
    place: computed(() =>
      Math.max(
        0,
        all.value.findIndex(({ code }) => code === chosen.value?.code),
      ),
    ),
    choose: (place: number) => void (chosen.value = all.value[place]),
    isOpen,
    open,
  })
}
