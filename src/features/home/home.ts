import { ask } from '@/utils/api'
import { settings } from '@/utils/settings'

declare module '@/utils/api' {
  interface Services {
    '/api/getVersion': () => { version?: string }
  }
}

/** While the server names this very version, a store is reviewing it and the app shows less. */
export const asksForAllFeatures = async () => (await ask('/api/getVersion'))?.version !== settings.APP_VERSION

/**
 * How visible the two faces of the farm's label are while its feed comes or goes. `share` is how much of the
 * feed is in sight; a face stays until a quarter has moved.
 */
export function farmLabel(share: number, isCurrent: boolean) {
  const away = isCurrent ? 1 - share : share
  const [own, other] = away < 0.25 ? [1 - away, 0] : [0, Math.min(1, away * 2)]
  return isCurrent ? { active: own, plain: other } : { active: other, plain: own }
}
