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
  interface Services {
    /** The farms that the caller manages. */
    '/api/ally/isFarmMaster': () => { farmIds?: number[] }
  }
}

/** The farm that the user manages, as far as the device knows it. */
export const knownFarm = () => (getStore('changeRuleid') || undefined)?.farm_id

/** The farm that the user manages, asked for where the device doesn't know it: null without one, nothing after a refusal. */
export async function askForFarm() {
  if (knownFarm() || !isSignedIn()) return knownFarm() ?? null
  const isSame = sameSignIn()
  const found = await ask('/api/ally/isFarmMaster')
  if (found === undefined || !isSame()) return
  const farm_id = found?.farmIds?.[0]
  if (farm_id) setStore('changeRuleid', { farm_id }) // that there is none may change at any time
  return farm_id || null
}

/** The farm that the user manages; nothing for everybody else. */
export const managedFarm = async () => (await askForFarm()) ?? undefined
