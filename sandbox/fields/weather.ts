import { calendar, chance, dateTime, day, now } from '../domain.ts'

/** Code and word; the picture of light snow showers is one that the app doesn't have. */
const skies: [icon: string, text: string][] = [
  ['100', '晴'],
  ['101', '多云'],
  ['104', '阴'],
  ['305', '小雨'],
  ['306', '中雨'],
  ['501', '雾'],
]

/** What the sky does over an area, from today and this hour on. */
export function forecast(area: number) {
  const luck = chance(`weather ${area}`)
  const sky = () => skies[luck(skies.length)]!
  const base = 4 + luck(8)
  const [icon, text] = skies[area % skies.length]!
  return {
    now: {
      temp: String(base + 4),
      text,
      icon,
      humidity: String(55 + luck(40)),
      precip: '0.0',
      windDir: ['东南风', '北风', '西风'][area % 3]!,
      windSpeed: String(3 + luck(12)),
      pressure: String(1005 + luck(15)),
    },
    hourly: Array.from({ length: 24 }, (_, i) => {
      const time = now() + i * 3600
      const { hour } = calendar(time)
      const isNight = hour < 7 || hour > 18
      return {
        fxTime: `${dateTime(time).slice(0, 13).replace(' ', 'T')}:00+08:00`,
        icon: isNight ? '153' : sky()[0],
        temp: String(base + (isNight ? 0 : 5)),
      }
    }),
    daily: Array.from({ length: 7 }, (_, i) => {
      const [iconDay, textDay] = sky()
      const tempMin = base - luck(4)
      return {
        fxDate: dateTime(now() + i * day).slice(0, 10),
        iconDay,
        textDay,
        tempMin: String(tempMin),
        tempMax: String(tempMin + 8),
      }
    }),
  }
}
