/** How far the clock of tests and walks is ahead of the machine's, in ms: they begin on a Wednesday morning in China. */
export const aheadFor = (moment = '2026-09-16T10:00') => Date.parse(`${moment}+08:00`) - Date.now()

/** Moves the clock of the browser or process that calls it. It goes on from there, and timers don't notice. */
export function moveClock(ahead: number) {
  const { now } = Date
  Date.now = () => now() + ahead
  globalThis.Date = new Proxy(Date, {
    construct: (Real, given, type) => Reflect.construct(Real, given.length ? given : [Date.now()], type),
  })
}
