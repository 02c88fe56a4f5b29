import { createApp, type Component } from 'vue'
import { onTestFinished } from 'vitest'
import '@/app/theme.css'
import { hideToast, topPage } from '@/host'
import { pageKey } from '@/host/pageEvents'

/** Shows one component by itself, as a part of the open page if there is one; answers with what it exposes. */
export function mount<Exposed>(component: Component<Exposed>, props: Record<string, unknown> = {}) {
  const place = document.body.appendChild(document.createElement('div'))
  place.style.isolation = 'isolate' // as in a page, whose popups lie under the host's dialogs
  const app = createApp(component, props)
  app.config.errorHandler = () => {} // what fails in a component is the app's to tell
  if (topPage.value) app.provide(pageKey, topPage.value)
  onTestFinished(() => {
    app.unmount()
    place.remove()
    hideToast()
  })
  return app.mount(place) as Exposed
}
