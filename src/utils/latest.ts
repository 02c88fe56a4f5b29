/**
 * For work that may begin anew before its last answer is there: `const isLast = begin()` before asking, and whoever
 * is not `isLast()` any more when the answer comes changes nothing.
 */
export function lastOnly() {
  let round = 0
  return function begin() {
    const mine = ++round
    return () => mine === round
  }
}
