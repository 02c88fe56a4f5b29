import { DeviceError } from './device'
import { showStandIn } from './standIns/show'

/** Reads a QR code or a barcode with the camera; fails when the user leaves the scanner. */
export async function scanCode() {
  const text = await showStandIn<string>(() => import('./standIns/Scanner.vue'))
  if (text === undefined) throw new DeviceError('scanCode:fail cancel')
  return text
}
