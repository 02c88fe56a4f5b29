import { confirm, currentPosition, device, DeviceError, openUrl, showMap, toast, type Position } from '@/host'
import { isAndroid, openAppSettings } from './permissions'

const permissions = ['android.permission.ACCESS_FINE_LOCATION', 'android.permission.ACCESS_COARSE_LOCATION']

/** What a page can explain while the system asks its own question. */
export interface PermissionDialogNotice {
  type: 'system_dialog'
  message: string
  permissions?: { permission: string; granted: false; status: 'denied' }[]
  status?: string
}

/** Whether the position may be used; asks nothing. */
export async function checkLocationPermission(notify?: (notice: PermissionDialogNotice) => void) {
  const type = 'system_dialog'
  try {
    if (isAndroid()) {
      const granted = await Promise.all(permissions.map(device.hasPermission))
      const missing = permissions.filter((_, i) => !granted[i])
      if (missing.length && device.apiLevel >= 23) {
        const denied = missing.map((permission) => ({ permission, granted: false, status: 'denied' }) as const)
        notify?.({ type, message: 'Android系统正在询问位置权限', permissions: denied })
      }
      return !missing.length
    }
    const status = await device.locationStatus()
    if (status === 'notDetermined')
      notify?.({ type, message: 'iOS系统正在询问位置权限', status: '未确定，系统会询问权限' })
    return status === 'authorizedWhenInUse' || status === 'authorizedAlways'
  } catch {
    return false
  }
}

const needed = '需要位置权限才能获取定位信息，是否前往设置开启权限？'

/** Offers a page of the system's settings; goes on once it has been open, and fails when it is refused or can't open. */
async function offerSettings(page: string, title: string, message: string, refused: string, unopened: string) {
  if (!(await confirm(title, message, '去设置'))) throw new DeviceError(refused)
  await device.openSettings(page).catch(() => {
    void openAppSettings()
    throw new DeviceError(unopened)
  })
}

async function allowOnAndroid() {
  await device
    .requestPermissions(permissions)
    .catch(() => offerSettings('permissions', '权限申请失败', needed, '用户拒绝位置权限', '跳转设置页面失败'))
}

async function allowOnIos() {
  const offer = (title: string, message: string) =>
    offerSettings('App-Prefs:Privacy&path=LOCATION', title, message, '用户拒绝开启位置服务', '跳转系统设置失败')
  if (!(await device.isLocationOn().catch(() => true))) return offer('位置服务未开启', '请先在系统设置中开启位置服务')
  const status = await device.locationStatus().catch(() => 'notDetermined')
  if (status === 'denied' || status === 'restricted') await offer('位置权限被拒绝', needed)
}

export async function askOpenSettings(onConfirm?: () => void, onCancel?: () => void) {
  if (!(await confirm('', '检测到您没打开获取信息功能权限，是否去设置打开？'))) return onCancel?.()
  void openAppSettings()
  onConfirm?.()
}

async function locate() {
  await (isAndroid() ? allowOnAndroid() : allowOnIos())
  return currentPosition().catch((error: DeviceError) => {
    if (error.errMsg.includes('auth')) void askOpenSettings()
    throw error
  })
}

/** Asks for the position, and before that for the permission where it is missing. */
export const requestLocation = (found: (position: Position) => void, failed: (error: DeviceError) => void) =>
  void locate().then(found, failed)

/** The position where the user allows it: the phone asks for that, the app says nothing. */
export async function positionIfAllowed() {
  if (isAndroid()) await device.requestPermissions(permissions).catch(() => {})
  return currentPosition().catch(() => undefined)
}

const radians = (degrees: number) => (degrees * Math.PI) / 180

export function metresBetween(one: Position, other: Position) {
  const north = Math.sin(radians(other.latitude - one.latitude) / 2) ** 2
  const east = Math.sin(radians(other.longitude - one.longitude) / 2) ** 2
  const arc = north + Math.cos(radians(one.latitude)) * Math.cos(radians(other.latitude)) * east
  return 2 * 6_371_000 * Math.asin(Math.sqrt(arc))
}

/** A place to be led to; the coordinates stand in it or in `coordinate_point`. */
export interface MapPlace {
  lat?: number | string
  lng?: number | string
  coordinate_point?: { lat: number | string; lng: number | string }
  title?: string
  address_text?: string
  address?: string
}

/** Opens a place in the phone's map app, or on a map of our own where there is none. */
export async function navigateToPlace(place: MapPlace, success?: () => void, failed?: (error: DeviceError) => void) {
  const stop = (message: string, error: unknown = new DeviceError(message)) => {
    toast(message)
    failed?.(error as DeviceError)
  }
  const { title, address_text, address, coordinate_point: point } = place
  if (isAndroid()) await device.requestPermissions(permissions).catch(() => {})
  const latitude = parseFloat(String(place.lat ?? point?.lat))
  const longitude = parseFloat(String(place.lng ?? point?.lng))
  if (Number.isNaN(latitude) || Number.isNaN(longitude)) return stop('位置信息无效')

  // eslint-disable-next-line no-control-regex
  const name = (title || `${address_text ?? ''}${address ?? ''}`).replace(/[-\u0000-\u001f\u007f]/g, '').trim()
  let fault = '地图导航异常'
  try {
    const [byName, byPoint] = isAndroid() ? ['geo:0,0?q=', 'geo:'] : ['maps://?q=', 'maps://?ll=']
    await openUrl(name ? byName + encodeURIComponent(name) : `${byPoint}${latitude},${longitude}`).catch(() => {
      fault = '打开地图失败'
      return showMap({ latitude, longitude, name, scale: 18 })
    })
  } catch (error) {
    return stop(fault, error)
  }
  success?.()
}
