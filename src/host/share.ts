import { usePage } from './pageEvents'
import { topPage, type Page } from './pages'

export interface ShareRequest {
  /** A chat, or the timeline that all friends see. */
  to: 'chat' | 'timeline'
  /** Missing when the phone's own menu shares the page; else what the page's share button hands over. */
  button?: { item?: unknown }
}
const handlers = new WeakMap<Page, (request: ShareRequest) => void>()

/** Runs when this page is about to be shared, so that it can prepare a card of its own. */
export const onShare = (run: (request: ShareRequest) => void) => void handlers.set(usePage(), run)

export const prepareShare = (request: ShareRequest) => handlers.get(topPage.value!)?.(request)
