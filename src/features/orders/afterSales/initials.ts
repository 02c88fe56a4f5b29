/** The first character of each letter, as the phone sorts Chinese words by their sound. */
const borders = Array.from('阿八嚓哒妸发旮哈讥咔垃妈拏噢妑七呥仨他穵夕丫帀')
const letters = Array.from('ABCDEFGHJKLMNOPQRSTWXYZ')
const { compare } = new Intl.Collator('zh-CN-u-co-pinyin')

/** The letter under which a name is looked for; "#" for what has none. */
function initialOf(name: string) {
  const first = name.charAt(0)
  if (/[a-z]/i.test(first)) return first.toUpperCase()
  if (!/\p{Script=Han}/u.test(first)) return '#'
  return letters[borders.filter((border) => compare(border, first) <= 0).length - 1] ?? '#'
}

/** Named things by their letters, A to Z. */
export function byInitial<One extends { name: string }>(all: One[]) {
  const initials = [...new Set(all.map(({ name }) => initialOf(name)))]
  const inOrder = initials.sort((one, other) => (one === '#' ? 1 : other === '#' ? -1 : one < other ? -1 : 1))
  return inOrder.map((initial) => ({ initial, members: all.filter(({ name }) => initialOf(name) === initial) }))
}
