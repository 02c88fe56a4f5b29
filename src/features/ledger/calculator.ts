const operators = { '+': 1, '-': 1, x: 2, '÷': 2 } as const
type Operator = keyof typeof operators

const calculate = (one: number, operator: Operator, other: number) =>
  ({ '+': one + other, '-': one - other, x: one * other, '÷': one / other })[operator]

/** An operator somewhere behind the start: a minus in front only makes the number negative. */
export const hasOperator = (text: string) => /.[-+x÷]/.test(text)

/** What a text comes to when it is typed on: an operator replaces nothing and follows no plus or minus. */
export function typeKey(text: string, key: string) {
  return key in operators && /[-+]$/.test(text) ? text : text + key
}

function split(text: string) {
  const numbers = text.split(/[-+x÷]/)
  const between = (text.match(/[-+x÷]/g) ?? []) as Operator[]
  return { numbers: numbers.map((number) => (number === '' ? undefined : Number(number))), between }
}

/** The value of what was typed for a record: x and ÷ first, an operator at the end left out, nothing below 0. */
export function evaluate(text: string) {
  const { numbers, between } = split(text.replace(/[-+x÷]$/, ''))
  const given = numbers.filter((number) => number !== undefined)
  for (let i = 0; i < between.length;) {
    if (operators[between[i]!] === 1) i++
    else given.splice(i, 2, calculate(given[i]!, between.splice(i, 1)[0]!, given[i + 1]!))
  }
  const result = between.reduce((sum, operator, i) => calculate(sum, operator, given[i + 1]!), given[0] ?? 0)
  return result < 0 ? 0 : result
}

/** The value of what was typed for a budget: from left to right, a missing number being 0. */
export function evaluateInTurn(text: string) {
  const { numbers, between } = split(text)
  return between.reduce((sum, operator, i) => calculate(sum, operator, numbers[i + 1] ?? 0), numbers[0] ?? 0)
}

/** A calculated number as the next text: exact enough to be calculated on, without an exponent or a needless sign. */
export const resultText = (value: number) => value.toFixed(10).replace(/^-(?=0\.0+$)|\.?0+$/g, '')
