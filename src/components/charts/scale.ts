/** Round steps from below the least to above the greatest of some values, 0 included; at least one step. */
export function roundSteps(values: number[], count = 5) {
  const least = Math.min(0, ...values)
  const greatest = Math.max(0, ...values)
  const rough = (greatest - least || 1) / count
  const power = 10 ** Math.floor(Math.log10(rough))
  const step = [1, 2, 2.5, 5, 10].map((one) => one * power).find((one) => one >= rough)!
  const first = Math.floor(least / step)
  const last = Math.max(Math.ceil(greatest / step), first + 1)
  return Array.from({ length: last - first + 1 }, (_, i) => Number(((first + i) * step).toPrecision(12)))
}
