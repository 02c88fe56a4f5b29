import { startApp } from './start'

// In a task of its own: between reading the app and starting it, a slow phone can draw and hear a tap.
setTimeout(() => startApp(document.querySelector('#app')!))

/**
 * What most people open next comes ahead, while the phone has nothing else to do. Not where the browser doesn't tell
 * whether to save data: Safari and Firefox, which would remember a file that didn't come.
 */
setTimeout(() => {
  const { connection } = navigator as { connection?: { saveData: boolean } }
  if (connection?.saveData !== false) return
  requestIdleCallback(() => {
    import('@/features/goodsDetail/GoodsDetail.vue').catch(() => {})
    import('@/features/market/Market.vue').catch(() => {})
  })
}, 10_000)
