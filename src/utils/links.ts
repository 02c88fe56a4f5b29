/** The id that a scanned link carries in its first value, such as "12" of "…?id=12&from=share". Links come encoded once or twice. */
export function idInLink(link = '') {
  try {
    const text = link.includes('=') ? link : decodeURIComponent(link)
    return /^[^=]*=(\d+)(?:[&#].*)?$/s.exec(text.includes('=') ? text : decodeURIComponent(text))?.[1]
  } catch {
    return undefined // no link at all
  }
}
