import { createApp, type App, type Component } from 'vue'
import { withLoading } from '../dialogs'
import { loadPart } from '../parts'

/** Puts a screen of the phone over the app and waits for what it answers; nothing when the user leaves it. */
export async function showStandIn<Answer = void>(load: () => Promise<{ default: Component }>, props: object = {}) {
  const { default: screen } = await withLoading(loadPart(load))
  const place = document.body.appendChild(document.createElement('div'))
  let app: App
  const answer = await new Promise<Answer | undefined>((onAnswer) => {
    app = createApp(screen, { ...props, onAnswer })
    app.mount(place)
  })
  app!.unmount()
  place.remove()
  return answer
}
