import { settings } from '@/utils/settings'

declare module '@/utils/api' {
  interface Services {
    '/api/groupList': () => MonitorArea[]
    '/api/groupAdd': (sent: Omit<MonitorArea, 'group_id'>) => void
    '/api/groupEdit': (sent: MonitorArea) => void
    '/api/groupDelete': (sent: { group_id: number }) => void
    /** The user's devices of one kind in an area. */
    '/api/deviceList': (sent: { group_id: number; type: DeviceType }) => DeviceRecord[]
    '/api/deviceAdd': (sent: Pick<DeviceRecord, 'name' | 'group_id' | 'type' | 'device_sn'>) => void
    '/api/deviceOrder': (sent: DeviceOrder) => void
    /** The live level at a sensor, 0 to 10. */
    '/api/monitor': (sent: { device_id: number }) => { value?: number }
    '/api/farmCamera': (sent: { farm_id: string }) => DeviceRecord[]
    '/api/ptzcontrol': (sent: { device_id: number; command: CameraCommand }) => void
  }
}

/** A point that was chosen on the map of the fields. */
interface ChosenPoint {
  id: number
  longitude: number
  latitude: number
}
declare module '@/host/storage' {
  interface Stored {
    /** Where the camera has its page whose area has just opened it: no link can bring another one. */
    openedCamera: string
    /** For the form that has opened the map. */
    location: ChosenPoint
  }
}

/** A place in the fields with its devices. */
export interface MonitorArea {
  group_id: number
  name: string
  /** Longitude and latitude, joined by a comma, as they were typed. */
  location: string
}

export const deviceTypes = { gate: 1, sensor: 2, camera: 3, pump: 4 } as const
export type DeviceType = (typeof deviceTypes)[keyof typeof deviceTypes]
/** What the kinds are called, by their number less one. */
export const deviceWords = ['阀门', '水位感应器', '摄像头', '水泵']

export interface DeviceRecord {
  device_id: number
  name: string
  group_id: number
  type: DeviceType
  device_sn: string
  /** Of a camera: the page that plays its picture. */
  radio_url?: string
  /** Of a sensor: the band that the water should keep to, 0 to 10. Of a gate: how far it is open. */
  min?: number
  max?: number
  /** Of a pump: 1 it runs. */
  value?: number
}

/** What a device is to do. All three values are sent, and are 0 where they mean nothing to its kind. */
interface DeviceOrder {
  device_id: number
  type: Exclude<DeviceType, 3>
  min: number
  max: number
  value: number
}

/** "zoomout" brings the picture closer, "zoomin" shows more of it. */
export type CameraCommand = 'left' | 'up' | 'down' | 'right' | 'stop' | 'zoomin' | 'zoomout'

declare module '@/host/events' {
  interface Events {
    /** An area was added or changed. */
    upload: undefined
    /** The point that was chosen on the map, for whatever else is open; the form finds it in the storage. */
    location: ChosenPoint
  }
}

const cameraHosts = [location.origin, ...[settings.BASE_URL, ...settings.CAMERA_URLS].map((url) => new URL(url).origin)]

/** The address of a camera's page; nothing for what must not run inside the app. */
export function streamAddress(address: unknown) {
  try {
    const { href, origin } = new URL(String(address))
    return cameraHosts.includes(origin) ? href : ''
  } catch {
    return ''
  }
}
