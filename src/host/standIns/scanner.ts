/*
 * Shows the scanner screen and turns leaving it without a code into a rejection.
 */
import type { ScannedCode } from '../device'
import { DeviceError } from '../deviceError'
import { showStandIn } from './show'

export async function scan() {
  const code = await showStandIn<ScannedCode>(() => import('./Scanner.vue'))
  if (!code) throw new DeviceError('scanCode:fail cancel')
  return code
}
