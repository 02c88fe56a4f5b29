import { defineAsyncComponent, h, type Component } from 'vue'
import { DeviceError } from './deviceError'
import PageFailed from './PageFailed.vue'
import PageLoading from './PageLoading.vue'

/** A page, or a large part of one, that is loaded when it is first shown. Until then `frame` may lead elsewhere. */
export function later(loader: () => Promise<{ default: Component }>, frame?: Component) {
  const framed = (part: Component) => (frame ? () => h(frame, () => h(part)) : part)
  const load = () =>
    loader().catch((error) => {
      console.error(error)
      throw new DeviceError('later:fail cancel') // its place on the page tells it: nobody needs to speak
    })
  return defineAsyncComponent({
    loader: load,
    loadingComponent: framed(PageLoading),
    errorComponent: framed(PageFailed),
  })
}
