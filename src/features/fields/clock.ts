import { formatTime } from '@/utils/format'

/** Such as "2027年01月01日 星期五 09:10:05". */
export const clockText = (time: Date) =>
  formatTime(Number(time) / 1000, `Y年M月D日 星期${'天一二三四五六'[time.getDay()]} h:m:s`)
