import { DeviceError } from './device'
import { showStandIn } from './standIns/show'

export interface ScannedCode {
  text: string
  /** Such as "qr_code" or "ean_13". */
  kind: string
}

/** Reads a QR code or a barcode with the camera; fails when the user leaves the scanner. */
export async function scan() {
  const code = await showStandIn<ScannedCode>(() => import('./standIns/Scanner.vue'))
  if (!code) throw new DeviceError('scanCode:fail cancel')
  return code
}
export const scanCode = async () => (await scan()).text
