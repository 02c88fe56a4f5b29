import { defineAsyncComponent, type Component } from 'vue'
import PageFailed from './PageFailed.vue'
import PageLoading from './PageLoading.vue'

/** A page, or a large part of one, that is loaded when it is first shown. */
export const later = (loader: () => Promise<{ default: Component }>) =>
  defineAsyncComponent({ loader, loadingComponent: PageLoading, errorComponent: PageFailed })
