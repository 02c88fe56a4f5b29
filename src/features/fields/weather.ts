import { ask, type Lacking } from '@/utils/api'
import { listIn } from '@/utils/pager'

declare module '@/utils/api' {
  interface Services {
    '/api/weather': (sent: { group_id: number }) => { now?: WeatherNow }
    '/api/dayWeather': (sent: { group_id: number }) => { hourly?: Lacking<WeatherHour, 'fxTime'>[] }
    '/api/weekWeather': (sent: { group_id: number }) => { daily?: Lacking<WeatherDay, 'fxDate'>[] }
  }
}

/** A station that measures less than others leaves something out. */
export interface WeatherNow {
  temp?: string
  text?: string
  icon?: string
  humidity?: string
  precip?: string
  windDir?: string
  windSpeed?: string
  pressure?: string
}
export interface WeatherHour {
  /** Such as "2027-01-01T14:00+08:00". */
  fxTime: string
  icon: string
  temp: string
}
export interface WeatherDay {
  /** Such as "2027-01-01". */
  fxDate: string
  iconDay: string
  textDay: string
  tempMin: string
  tempMax: string
}

export const loadDays = async (group_id: number): Promise<WeatherDay[] | undefined> =>
  listIn(await ask('/api/weekWeather', { group_id }), 'daily')?.flatMap(({ fxDate, ...day }) =>
    fxDate ? { fxDate, ...day } : [],
  )
export const loadHours = async (group_id: number): Promise<WeatherHour[] | undefined> =>
  listIn(await ask('/api/dayWeather', { group_id }), 'hourly')?.flatMap(({ fxTime, ...hour }) =>
    fxTime ? { fxTime, ...hour } : [],
  )

const drawn = [100, 101, 150, 151, 300, 302, 306, 307, 311, 313, 399, 400, 401, 402, 403, 404, 406, 500, 502]

/** The picture of a weather code; one that has none shows the nearest of its kind: sun and clouds, the night's, rain, snow, haze. */
export function weatherPicture(icon?: string) {
  const code = Number(icon)
  const kind = (one: number) => Math.floor(one / (one < 200 ? 50 : 100))
  const alike = drawn.filter((one) => kind(one) === kind(code))
  const nearest = alike.sort((one, other) => Math.abs(one - code) - Math.abs(other - code))[0] ?? 101
  return `/static/icon/${nearest}.png`
}

/** A day of the forecast, which begins today. */
export function dayLabel({ fxDate }: WeatherDay, place: number) {
  const [year, month, day] = fxDate.split('-').map(Number) as [number, number, number]
  return ['今天', '明天', '后天'][place] ?? `周${'天一二三四五六'[new Date(year, month - 1, day).getDay()]}`
}

export const hourOf = ({ fxTime }: WeatherHour) => fxTime.replace(/^.*T|\+.*$/g, '')
