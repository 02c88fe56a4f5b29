/*
 * Asks the device whether the album may be read, silently or with the system's own question, and
 * turns the answers of Android and of the other platform into one boolean. A request ends in
 * `granted` or `refused`, which call the caller's callback and give the result. Off Android, an
 * error from the device reaches `fail` and is thrown on.
 */
import { confirm, device, DeviceError, systemInfo } from '@/host'
import { settings } from './settings'

export const isAndroid = () => systemInfo().platform === 'android'

/** Shows the app's own page in the system's settings. */
export const openAppSettings = () =>
  device.openSettings(isAndroid() ? `package:${settings.ANDROID_PACKAGE_NAME}` : 'app-settings:').catch(() => {})

/**
 * The name depends on the API level: 33 and above ask for READ_MEDIA_IMAGES, 32 and below for
 * READ_EXTERNAL_STORAGE.
 */
const photoPermission = () =>
  `android.permission.${device.apiLevel >= 33 ? 'READ_MEDIA_IMAGES' : 'READ_EXTERNAL_STORAGE'}`
const mayUsePhotos = (status: number) => status === 3 || status === 4

export async function hasAlbumPermission() {
  try {
    return isAndroid() ? await device.hasPermission(photoPermission()) : mayUsePhotos(await device.photoStatus())
  } catch {
    return false
  }
}

interface AlbumOptions {
  success?: () => void
  fail?: (error: DeviceError) => void
  /** False: a refusal opens no question. */
  showModal?: boolean
  /** What the question after a refusal says. */
  content?: string
}
const askForSettings = '需要相册权限才能继续，是否前往设置开启？'

/** Asks for the album; true when its photos may be read. */
export async function requestAlbumPermission({
  success,
  fail,
  showModal = true,
  content = askForSettings,
}: AlbumOptions = {}) {
  const granted = () => {
    success?.()
    return true
  }
  async function refused(message = content, title = '权限提示', error = new DeviceError('用户拒绝相册权限')) {
    // `fail` waits until the question is answered, whichever way, but not for the settings to
    // open.
    if (showModal && (await confirm(title, message, '去设置'))) void openAppSettings()
    fail?.(error)
    return false
  }

  if (isAndroid()) {
    const permission = photoPermission()
    try {
      const answer = await device.requestPermissions([permission])
      // One entry in either list counts as a refusal, even beside a granted one.
      const isRefused = answer.deniedPresent.length || answer.deniedAlways.length
      return answer.granted.includes(permission) && !isRefused ? granted() : refused()
    } catch (error) {
      return refused('相册权限申请失败，是否前往设置开启？', '权限申请失败', error as DeviceError)
    }
  }
  try {
    const status = await device.photoStatus()
    if (mayUsePhotos(status)) return granted()
    // Only 0 goes on to `requestPhotos`; a 2, for instance, is refused without it.
    if (status !== 0) return refused(askForSettings)
    return mayUsePhotos(await device.requestPhotos()) ? granted() : refused()
  } catch (error) {
    fail?.(error as DeviceError)
    throw error
  }
}
