import { submit } from '@/utils/api'
import { mayBeDone } from '@/utils/sendOnce'

declare module '@/utils/api' {
  interface Answers {
    '/api/itemSlicing': void
  }
}

export const fewest = 2
export const most = 10

/** Splits a plot into shares; nothing when no answer came, and it may have been split all the same. */
export const splitPlot = (plot: { project_id: number; item_id: number }, number: number) =>
  submit('/api/itemSlicing', { ...plot, number }).catch((error) => {
    if (!mayBeDone(error)) throw error
  })
