import { reactive } from 'vue'
import { getStore } from '@/host'

declare module '@/host/storage' {
  interface Stored {
    /** The cart as it was last seen. */
    goods: unknown[]
  }
}

/** What all pages share while the app runs. */
export const goodsStore = reactive({
  goods: [] as unknown[],
  /** Shows every feature; the home page asks the server for itself. */
  IsDevelop: true,
  /** "vi" on the install channel that hides projects and assets. */
  platformValue: 'wc' as 'wc' | 'app' | 'vi',
  addGoods(list: unknown[]) {
    this.goods = list
  },
  getPlatform(value: 'app' | 'vi') {
    this.platformValue = value
  },
})

export function startStore() {
  goodsStore.goods = getStore('goods') || []
  goodsStore.getPlatform('app')
}
