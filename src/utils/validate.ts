/** A mainland mobile number. */
export const isPhone = (text: string | number) => /^1[3-9]\d{9}$/.test(String(text))

/** A resident identity number of 18 characters, by GB 11643-1999. */
export function isIdCard(text: string) {
  const [, year, month, day] = /^[1-9]\d{5}((?:19|20)\d\d)(\d\d)(\d\d)\d{3}[\dXx]$/.exec(text) ?? []
  if (!year) return false
  const date = new Date(Date.UTC(+year, +month! - 1, +day!))
  if (date.toISOString().slice(0, 10) !== `${year}-${month}-${day}`) return false // 30 February rolls over into March
  const sum = [...text.slice(0, 17)].reduce((total, digit, index) => total + +digit * (2 ** (17 - index) % 11), 0)
  return text[17]!.toUpperCase() === '10X98765432'[sum % 11]
}

/** 8 to 16 visible ASCII characters with at least one letter and one digit. */
export const isValidPassword = (text: string) => /^(?=.*[a-z])(?=.*\d)[!-~]{8,16}$/i.test(text)

/** Curly quotes, dashes, the ellipsis and circled numbers count as emoji too. */
export const hasEmoji = (text: string) => /[\u2011-\u27bf\ud83c-\uf8ff]/.test(text)

/** How long a text is where a Chinese character counts as two. */
export const textWeight = (text: string) => text.length + (text.match(/[\u4e00-\u9fa5]/g)?.length ?? 0)

/** The longest beginning of a text that weighs no more than `limit`. */
export function cutToWeight(text: string, limit: number) {
  let end = 0
  for (let weight = 0; end < text.length; end++) {
    weight += textWeight(text[end]!)
    if (weight > limit) break
  }
  return text.slice(0, end)
}
