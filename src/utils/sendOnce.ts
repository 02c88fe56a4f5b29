import {
  alert,
  back,
  forget,
  open,
  openPages,
  removeStore,
  replace,
  RequestError,
  setStore,
  takeStore,
  topPage,
  withQuery,
  type Address,
  type Query,
} from '@/host'

/** What must not be done twice, such as an order, and where its user finds out whether it was done. */
export interface Deed {
  name: string
  records: string
  address: Address
  query?: Query
  /** What else one needs to know there: "审核要几分钟". */
  note?: string
}

declare module '@/host/storage' {
  interface Stored {
    /** What was sent and has not been answered yet. */
    unanswered: Deed & { /** The records take the place of the page that sent it. */ isReplaced?: boolean }
  }
}

/** Whether something that failed may have been done all the same. Without a network nothing has left the phone. */
export const mayBeDone = (error: unknown) => error instanceof RequestError && error.errMsg !== 'request:fail offline'

/** For a page that stays below the records with what was filled in, as nothing may have come of it; a reload closes it. */
export const showAbove: typeof open = (...to) => open(...to)

/**
 * For work whose answer got lost: looks at what has become of it. The line has just broken, so it tries several times,
 * some seconds apart.
 */
export async function lookAfter<Found>(read: () => Promise<Found>): Promise<Found> {
  for (let tries = 1; ; tries++) {
    try {
      return await read()
    } catch (error) {
      if (tries === 4 || !(error instanceof RequestError)) throw error
      await new Promise((resolve) => setTimeout(resolve, 3000))
    }
  }
}

/**
 * For the `catch` of something that is added: when its answer got lost, gives what `find` finds of it. Where that is
 * nothing, or can't be known, it has failed.
 */
export const unlessFound =
  <Found>(find: () => Promise<Found>) =>
  async (error: unknown) => {
    const found = mayBeDone(error) && (await lookAfter(find).catch(() => undefined))
    if (!found) throw error
    return found
  }

async function leadToRecords({ name, records, address, query, note = '' }: Deed, reason: string, show = open) {
  await alert('提示', `${reason}，${name}可能已经提交。请先在${records}里查看，以免重复提交。${note}`, `查看${records}`)
  return show(address, query)
}

/**
 * Has something done that must not be done twice. When no answer came it may have been done: then the user reads so, is
 * led to the records, and the caller gets nothing. Where nothing was sent it fails as every request does. A page that
 * closes then gives its own way there as `show`. `isDone` knows an answer that refuses, after which the form must stay.
 */
export async function sendOnce<Answer>(
  deed: Deed,
  send: () => Promise<Answer>,
  show = open,
  isDone: (answer: Answer) => boolean = Boolean,
) {
  const page = topPage.value
  const showRecords: typeof open = (...to) => (topPage.value === page ? show : open)(...to)
  setStore('unanswered', { ...deed, ...(show !== open && { isReplaced: true }) })
  try {
    const answer = await send()
    if (isDone(answer) && page) forget(page)
    return answer
  } catch (error) {
    if (!mayBeDone(error)) throw error
    await leadToRecords(deed, '网络中断', showRecords)
  } finally {
    removeStore('unanswered')
  }
}

/** In place of a page that closes. The records may lie below it already. */
const showInstead: typeof open = (address, query) => {
  const pages = openPages()
  const place = pages.map(({ fullPath }) => fullPath).lastIndexOf(withQuery(address, query))
  return place < 0 ? replace(address, query) : back(pages.length - 1 - place)
}

/** The same for whoever comes back to an app that was closed, or loaded anew, before the answer came. */
export async function recallUnanswered() {
  const deed = takeStore('unanswered')
  const isThere = deed && deed.isReplaced && topPage.value?.isRestored
  if (deed) await leadToRecords(deed, '上次离开应用时', isThere ? showInstead : open)
}
