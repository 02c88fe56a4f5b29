import { reactive } from 'vue'
import { remember } from '@/host'
import { ask, change } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { lastOnly } from '@/utils/latest'
import { askList } from '@/utils/pager'
import { deviceTypes, type DeviceRecord, type MonitorArea } from './fields'
import { loadDays, loadHours, type WeatherDay, type WeatherHour, type WeatherNow } from './weather'

/** The devices of one kind in an area, once they are known, and the one that is chosen. */
export interface Devices {
  all?: DeviceRecord[]
  chosen?: DeviceRecord
}
type Kind = keyof typeof deviceTypes

const nothingYet = () => ({
  gate: {} as Devices,
  sensor: {} as Devices,
  camera: {} as Devices,
  pump: {} as Devices,
  /** The water at the chosen sensor, 0 to 10, once it is known. */
  level: undefined as number | undefined,
  now: undefined as WeatherNow | undefined,
  hours: [] as WeatherHour[],
  days: [] as WeatherDay[],
})

/** What the devices of an area show, and what makes them move. */
export function useArea(start: Pick<MonitorArea, 'group_id' | 'name'>) {
  const picked: typeof start & Partial<Record<Kind, number>> = reactive({ ...start })
  remember('picked', picked)
  const area = reactive({ group_id: picked.group_id, name: picked.name, ...nothingYet() })
  const begin = lastOnly()
  const beginLevel = lastOnly()

  async function loadDevices(kind: Kind, isLast: () => boolean) {
    const wanted = { group_id: area.group_id, type: deviceTypes[kind] }
    const found = await askList('/api/deviceList', wanted)
    const all = found?.map((device) => ({ min: 0, max: 0, value: 0, ...device }))
    if (!all || !isLast()) return Boolean(all)
    const known = all.find(({ device_id }) => device_id === picked[kind])
    area[kind] = { all, chosen: known ?? all[0] }
    if (kind === 'sensor') loadLevel()
    return true
  }

  async function loadLevel() {
    const isLast = beginLevel()
    const device_id = area.sensor.chosen?.device_id
    const level = device_id && (await ask('/api/monitor', { device_id }))
    if (level && isLast()) area.level = level.value ?? 0
  }

  /** Shows an area; nothing of the one before stays under its name. */
  async function load({ group_id, name }: Pick<MonitorArea, 'group_id' | 'name'>) {
    if (!isSameId(group_id, area.group_id)) {
      Object.assign(area, nothingYet(), { group_id, name })
      Object.assign(picked, { group_id, name })
      beginLevel()
    }
    const isLast = begin()
    const fill = (part: object) => isLast() && Object.assign(area, part)
    await Promise.all([
      loadDays(group_id).then((days) => days && fill({ days })),
      loadHours(group_id).then((hours) => hours && fill({ hours })),
      ask('/api/weather', { group_id }).then((weather) => weather && fill({ now: weather.now })),
      ...(['gate', 'sensor', 'pump', 'camera'] as const).map((kind) => loadDevices(kind, isLast)),
    ])
  }

  function choose(kind: 'gate' | 'sensor', device: DeviceRecord) {
    area[kind].chosen = device
    picked[kind] = device.device_id
    if (kind === 'sensor') loadLevel()
  }

  /** Has the chosen device do something. Its record changes only when the server has agreed, or tells so afterwards. */
  async function order(kind: 'gate' | 'sensor' | 'pump', values: Partial<Record<'min' | 'max' | 'value', number>>) {
    const device = area[kind].chosen
    if (!device) return
    const { device_id, group_id } = device
    const command = { device_id, type: deviceTypes[kind], max: 0, min: 0, value: 0, ...values }
    const readAnew = () => loadDevices(kind, () => isSameId(area.group_id, group_id))
    if (await change('/api/deviceOrder', command, readAnew)) Object.assign(device, values)
  }

  return { area, load, choose, order }
}
export type Area = ReturnType<typeof useArea>['area']
