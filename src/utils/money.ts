// Money is a whole number of fen everywhere; yuan exist only as text on the screen.

/**
 * The plain figures of an amount: "¥1,280.5", as it is copied elsewhere, is "1280.5", and so is "1280。5", as a Chinese
 * keyboard has it. In "6,5" the comma stays: it may mean 6.5 or 65.
 */
export const plainAmount = (typed: string) =>
  typed
    .normalize('NFKC')
    .replace(/^\s*¥?\s*|\s*元?\s*$/g, '')
    .replaceAll('。', '.')
    .replace(/,(?=\d{3}(?!\d))/g, '')

/** The fen of an amount that somebody typed in yuan, or undefined when the text is no such amount. */
export function toFen(typed: string) {
  const [, yuan, cents] = /^(?=\.?\d)(\d*)\.?(\d{0,2})0*$/.exec(plainAmount(typed)) ?? []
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
