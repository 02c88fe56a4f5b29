import { device, type Position } from './device'
import { DeviceError } from './deviceError'
import { loadPart } from './parts'
import { showStandIn } from './standIns/show'
import { hostSettings } from './system'

/** Where the phone is now, in WGS-84. The error's text contains "auth" when the user does not allow it. */
export const currentPosition = () =>
  Promise.race([
    device.position(),
    // Browsers don't count the time in which their question for the place stays unanswered.
    new Promise<never>((_, fail) => setTimeout(fail, 30_000, new DeviceError('getLocation:fail timeout', 3))),
  ])

/** Shows a place on a map over the whole screen. */
export async function showMap(place: Position & { name: string; scale: number }) {
  const { map } = hostSettings
  if (!map) throw new DeviceError('openLocation:fail no map')
  await loadPart(map) // fails here, not in the opened screen, when it can't be loaded
  void showStandIn(() => import('./standIns/MapScreen.vue'), { place, map })
}
