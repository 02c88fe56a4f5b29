type Mark = 'done' | 'current' | 'ahead'
const marks = (text: string) =>
  Array.from(text, (sign): Mark => (({ x: 'done', o: 'current' })[sign] as Mark) ?? 'ahead')

/** How far a request is, by the status of its line: x done, o current, - ahead. */
const returns: Record<number, string> = { 7: 'o--', 8: 'o--', 9: 'o--', 10: 'xo-', 11: 'xxx' }
const exchanges: Record<number, string> = { 7: 'o--', 8: 'o--', 9: 'xo-', 12: 'xo-', 13: 'xxo', 14: 'xxx' }

export const stepsOf = (type: number, status: number) => {
  const isReturn = type === 2
  const names = isReturn ? ['退货审核', '商家退款', '退货完成'] : ['换货审核', '填写物流', '换货完成']
  const far = marks((isReturn ? returns : exchanges)[status] ?? 'x--')
  return names.map((name, i) => ({ name, mark: far[i]! }))
}
