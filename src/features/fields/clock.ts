const two = (number: number) => String(number).padStart(2, '0')

/** Such as "2027年01月01日 星期五 09:10:05". */
export function clockText(time: Date) {
  const day = `${time.getFullYear()}年${two(time.getMonth() + 1)}月${two(time.getDate())}日`
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(':')
  return `${day} 星期${'天一二三四五六'[time.getDay()]} ${clock}`
}
