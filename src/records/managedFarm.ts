import { getStore, setStore } from '@/host'
import { ask } from '@/utils/api'
import { isSignedIn, sameSignIn } from '@/utils/session'

declare module '@/host/storage' {
  interface Stored {
    /** The farm that the user manages. */
    changeRuleid: { farm_id: number }
  }
}
declare module '@/utils/api' {
  interface Answers {
    /** The farms that the caller manages. */
    '/api/ally/isFarmMaster': { farmIds?: number[] }
  }
}

/** The farm that the user manages, as far as the device knows it. */
export const knownFarm = () => (getStore('changeRuleid') || undefined)?.farm_id

/**
 * The farm that the user manages, asked for where the device doesn't know it; nothing for everybody else.
 * That there is none is not remembered: a farm may be approved at any time.
 */
export async function managedFarm() {
  if (knownFarm() || !isSignedIn()) return knownFarm()
  const isSame = sameSignIn()
  const farm_id = (await ask('/api/ally/isFarmMaster'))?.farmIds?.[0]
  if (!isSame()) return
  if (farm_id) setStore('changeRuleid', { farm_id })
  return farm_id
}
