import {
  alert,
  back,
  forget,
  getStore,
  hideToast,
  open,
  openPages,
  removeStore,
  replace,
  RequestError,
  setStore,
  topPage,
  whileSent,
  withQuery,
  type Address,
  type Page,
  type Query,
} from '@/host'
import { mayBeDone, missing } from './failures'

/** What must not be done twice, such as an order, and where its user finds out whether it was done. */
export interface Deed {
  name: string
  records: string
  address: Address
  query?: Query
  /** It was written on a sheet: what its page holds besides stays there. */
  isPart?: boolean
  /** Money is at stake, and hardly anything was typed: the records take the place of the page, not one above it. */
  replacesPage?: boolean
}

/** What shows nowhere, or not yet, such as a message to many people: its user can only be told. */
interface Untraced extends Pick<Deed, 'name' | 'isPart'> {
  /** What to do instead of sending it again; it ends the sentence. */
  advice?: string
}

declare module '@/host/storage' {
  interface Stored {
    /** What was sent and has not been answered yet, or whose user has not read so. */
    unanswered: Deed | Untraced
  }
}

const after = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))

/**
 * For work whose answer got lost: looks at what has become of it. The line has just broken, so it tries several times,
 * some seconds apart.
 */
async function lookAfter<Found>(read: () => Promise<Found>): Promise<Found> {
  for (let tries = 1; ; tries++) {
    try {
      return await read()
    } catch (error) {
      if (tries === 4 || !(error instanceof RequestError)) throw error
      await after(3000)
    }
  }
}

const longestLook = 15_000

/**
 * For the `catch` of something that is added: when its answer got lost, `find` looks for it. What is found is done, as if
 * the answer had come. When it isn't there, some seconds later either, nothing was sent, and the next tap sends it. It
 * stays in doubt where `find` gives undefined, as `ask` does when it is refused.
 */
export const unlessFound =
  <Found>(find: () => Promise<Found | false | null | undefined>) =>
  async (error: unknown): Promise<Found> => {
    if (!mayBeDone(error)) throw error
    const found = await Promise.race([lookTwice(find), after(longestLook)]).catch(() => {})
    if (found) return found
    throw found === undefined ? error : new RequestError(missing)
  }

async function lookTwice<Found>(find: () => Promise<Found>) {
  const found = await lookAfter(find)
  if (found || found === undefined) return found
  await after(3000) // it may still be on its way
  return lookAfter(find)
}

/** Some servers keep texts without the spaces around them. */
const bare = (value: unknown) => String(value ?? '').trim()

/**
 * What `unlessFound` looks for in a list of what its author has sent, by some fields. What isn't there stays in doubt, for
 * lists that don't show everything.
 */
export const findIn = <Sent extends object>(rows: Partial<Sent>[] | null | undefined, sent: Sent) =>
  rows?.find((one) => Object.entries(sent).every(([name, value]) => bare(one[name as keyof Sent]) === bare(value)))

/** Nobody needs to be reminded of it. What was sent since, as its user didn't wait for the answer, still is to be. */
function settle(deed: Deed | Untraced) {
  if (JSON.stringify(getStore('unanswered')) === JSON.stringify(deed)) removeStore('unanswered')
}

/** Tells that something may have been done, and leads to where it then shows. */
async function tellUnanswered(deed: Deed | Untraced, reason: string, from?: Page) {
  hideToast() // the client's own word on a line that hangs
  const words = `${reason}，${deed.name}可能已经提交`
  if (!('records' in deed)) {
    await alert('提示', `${words}${deed.advice ?? '。\n再提交一次可能会重复。'}`, '知道了')
    return settle(deed)
  }
  const { records, address, query, replacesPage } = deed
  await alert('提示', `${words}。\n请先在${records}里查看，以免重复提交。`, `查看${records}`)
  settle(deed)
  await (replacesPage && from === topPage.value ? showInstead : open)(address, query)
}

/** In place of a page that closes. The records may lie below it already. */
const showInstead: typeof open = (address, query) => {
  const pages = openPages()
  const place = pages.map(({ fullPath }) => fullPath).lastIndexOf(withQuery(address, query))
  return place < 0 ? replace(address, query) : back(pages.length - 1 - place)
}

/**
 * Has something done that must not be done twice. When no answer came it may have been done: then the user reads so, is
 * led to the records, and the caller gets nothing; what was filled in stays on its page. Where nothing was sent it fails
 * as every request does. `isDone` knows an answer that refuses.
 */
export async function sendOnce<Answer>(
  deed: Deed | Untraced,
  send: () => Promise<Answer>,
  isDone: (answer: Answer) => boolean = Boolean,
) {
  const page = topPage.value
  setStore('unanswered', deed)
  try {
    const answer = await whileSent(send(), isDone)
    settle(deed)
    if (isDone(answer) && page && !deed.isPart) forget(page)
    return answer
  } catch (error) {
    if (mayBeDone(error)) return void (await tellUnanswered(deed, '网络中断', page))
    settle(deed)
    throw error
  }
}

/** Tells what may have been done to whoever comes back to an app that was closed, or loaded anew, before they read it. */
export async function recallUnanswered() {
  const deed = getStore('unanswered')
  const page = topPage.value
  if (deed) await tellUnanswered(deed, '上次离开应用时', page?.isRestored ? page : undefined)
}
