import { onEvent, onShow, useOnTop } from '@/host'
import { quietly } from './failures'

declare module '@/host/events' {
  interface Events {
    /** Some time has passed since a payment, of which servers mostly hear late. */
    paidBefore: undefined
  }
}

/**
 * Reads what a page shows whenever it comes to the screen, and again some seconds after a payment. To be called in a
 * setup.
 */
export function keepCurrent(read: () => unknown) {
  const isOnTop = useOnTop()
  let reading: unknown
  const begin = () => void (reading = read())
  onShow(begin)
  onEvent('paidBefore', async () => {
    await Promise.allSettled([reading]) // or a slow line would lose each answer to the next question
    if (isOnTop()) quietly(begin)
  })
}
