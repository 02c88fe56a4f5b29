/** What stands in a pasted text; what it does not say is empty. */
export interface RecognisedAddress {
  name: string
  mobile: string
  region: string
  /** Street, number and door. */
  address: string
}

/** Mobile numbers, also with the country code or in groups, but no piece of a longer number. */
const numbers = /(^|\D)(?:\+?86[-\s)）]*)?(1[3-9]\d[- ]?\d{4}[- ]?\d{4})(?!\d)/g
/** Bounded, and each label to be read in one way only: a copied text can be long, and made to freeze the app. */
const labels =
  /[\s,，;；、]{0,9}((?:收货|收件|寄件|联系|详细|所在)?(?:人|姓名|号码|手机号?|电话|地区|所在地|地址){1,4})\s*[：:]/g
const between = /[\s,，;；、]+/
const wordsOf = (text: string) => text.split(between).filter(Boolean)
const isPlace = (word: string) => /\d|[省市区县旗州盟镇乡村街路巷道号楼室园苑]$/.test(word)

const regionEnds = [
  ['省', '自治区', '特别行政区'],
  ['市', '州', '盟', '地区'],
  ['区', '县', '旗', '市'],
]

/** The beginning of a text that names a province, a city and a district. */
export function normalizeRegion(text: string) {
  let length = 0
  for (const ends of regionEnds) {
    const rest = text.slice(length)
    const end = ends.find((one) => rest.includes(one))
    if (end) length += rest.indexOf(end) + end.length
  }
  return text.slice(0, length)
}

/** The words of a text that no label explains begin or end with the name; the others are the address. */
function readUnlabelled(words: string[], hasName: boolean) {
  const at = [0, words.length - 1].find((i) => words[i] && !isPlace(words[i]!))
  const name = hasName || at === undefined ? '' : words.splice(at, 1)[0]!
  return { name, address: words.join('') }
}

/** Reads a receiver out of a text, with labels or without; a text without a mobile number has none. */
export function parseAddressText(text: string): RecognisedAddress {
  const mobile = [...text.matchAll(numbers)][0]?.[2]?.replace(/\D/g, '')
  if (!mobile) return { name: '', mobile: '', region: '', address: '' }

  const [start = '', ...labelled] = text.replace(numbers, '$1\n').split(labels)
  const unlabelled = wordsOf(start)
  let name = ''
  let region = ''
  let address = ''
  for (let i = 0; i < labelled.length; i += 2) {
    const label = labelled[i]!
    const [line = '', ...others] = labelled[i + 1]!.split('\n')
    const words = wordsOf(line)
    if (label.includes('地址')) address = line.trim()
    else if (label.includes('地')) region = words.join('')
    else if (/人|姓名/.test(label) && !words.slice(1).some(isPlace)) name = line.trim()
    else unlabelled.push(...words) // the address goes on where the name or the number ends
    unlabelled.push(...wordsOf(others.join(' ')))
  }
  const read = readUnlabelled(unlabelled, !!name)
  name ||= read.name
  address ||= read.address

  const whole = region || address
  const known = normalizeRegion(whole)
  const rest = whole.slice(known.length).trim()
  return { name, mobile, region: wordsOf(known).join(''), address: region ? rest + address : rest }
}

/** An address without the regions at its beginning. */
export const withoutRegions = (address: string, names: string[]) =>
  names.reduce((rest, name) => (rest.startsWith(name) ? rest.slice(name.length).trim() : rest), address)
