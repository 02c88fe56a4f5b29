import { reactive } from 'vue'
import { withLoading } from '@/host'
import { ask, submit, tellFailure } from '@/utils/api'
import { lastOnly } from '@/utils/latest'
import { mayBeDone } from '@/utils/sendOnce'
import { deviceTypes, type DeviceRecord, type MonitorArea } from './fields'
import type { WeatherDay, WeatherHour, WeatherNow } from './weather'

/** The devices of one kind in an area, and the one that is chosen. */
interface Devices {
  all: DeviceRecord[]
  chosen?: DeviceRecord
}
type Kind = keyof typeof deviceTypes

const nothingYet = () => ({
  gate: { all: [] } as Devices,
  sensor: { all: [] } as Devices,
  camera: { all: [] } as Devices,
  pump: { all: [] } as Devices,
  /** The water at the chosen sensor, 0 to 10. */
  level: 0,
  now: undefined as WeatherNow | undefined,
  hours: [] as WeatherHour[],
  days: [] as WeatherDay[],
})

/** What the devices of an area show, and what makes them move. */
export function useArea(start: Pick<MonitorArea, 'group_id' | 'name'>) {
  const area = reactive({ ...start, ...nothingYet() })
  const begin = lastOnly()
  const beginLevel = lastOnly()

  async function loadDevices(kind: Kind, isLast: () => boolean) {
    const all = await ask('/api/deviceList', { group_id: area.group_id, type: deviceTypes[kind] }, { quiet: true })
    if (!all || !isLast()) return Boolean(all)
    const known = all.find(({ device_id }) => device_id === area[kind].chosen?.device_id)
    area[kind] = { all, chosen: known ?? all[0] }
    if (kind === 'sensor') loadLevel()
    return true
  }

  async function loadLevel() {
    const isLast = beginLevel()
    const device_id = area.sensor.chosen?.device_id
    const level = device_id && (await ask('/api/monitor', { device_id }, { quiet: true }))
    if (level && isLast()) area.level = level.value
  }

  /** Shows an area; nothing of the one before stays under its name. */
  async function load({ group_id, name }: Pick<MonitorArea, 'group_id' | 'name'>) {
    if (group_id !== area.group_id) {
      Object.assign(area, nothingYet(), { group_id, name })
      beginLevel()
    }
    const isLast = begin()
    const fill = (part: object) => isLast() && Object.assign(area, part)
    await Promise.all([
      ask('/api/weekWeather', { group_id }, { quiet: true }).then((week) => week && fill({ days: week.daily })),
      ask('/api/dayWeather', { group_id }, { quiet: true }).then((day) => day && fill({ hours: day.hourly })),
      ask('/api/weather', { group_id }, { quiet: true }).then((weather) => weather && fill({ now: weather.now })),
      ...(['gate', 'sensor', 'pump', 'camera'] as const).map((kind) => loadDevices(kind, isLast)),
    ])
  }

  function choose(kind: 'gate' | 'sensor', device: DeviceRecord) {
    area[kind].chosen = device
    if (kind === 'sensor') loadLevel()
  }

  /** Has the chosen device do something. Its record changes only when the server has agreed, or tells so afterwards. */
  const order = (...command: Parameters<typeof send>) => withLoading(send(...command))
  async function send(kind: 'gate' | 'sensor' | 'pump', values: Partial<Record<'min' | 'max' | 'value', number>>) {
    const device = area[kind].chosen
    if (!device) return
    const { device_id, group_id } = device
    try {
      const command = { device_id, type: deviceTypes[kind], max: 0, min: 0, value: 0, ...values }
      if (await submit('/api/deviceOrder', command)) Object.assign(device, values)
    } catch (error) {
      // Without an answer it may have been done: only the server knows how the gate stands now.
      const isTold = mayBeDone(error) && (await loadDevices(kind, () => area.group_id === group_id).catch(() => false))
      if (!isTold) tellFailure(error)
    }
  }

  return { area, load, choose, order }
}
export type Area = ReturnType<typeof useArea>['area']
