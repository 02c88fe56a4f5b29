// Money is a whole number of fen everywhere; yuan exist only as text on the screen.

/** The fen of an amount that somebody typed in yuan, or undefined when the text is no such amount. */
export function toFen(typed: string) {
  const [, yuan, cents] = /^(?=\.?\d)(\d*)\.?(\d{0,2})0*$/.exec(typed.trim()) ?? []
  if (yuan === undefined) return undefined
  const fen = Number(yuan + cents!.padEnd(2, '0'))
  return Number.isSafeInteger(fen) ? fen : undefined
}

/** What costs nothing may have no price. Some servers write their figures as texts. */
export const sum = (numbers: (number | undefined)[]) =>
  numbers.reduce<number>((total, number = 0) => total + Number(number), 0)

/** 1230 fen are "12.30". */
export const yuan = (fen?: number | null) => ((fen ?? 0) / 100).toFixed(2)

/** 1230 fen are "12.3", 1200 are "12". */
export const plainYuan = (fen?: number | null) => String((fen ?? 0) / 100)

/** "/亩" behind a price, where its unit is told. */
export const perUnit = (unit?: string) => (unit ? `/${unit}` : '')
