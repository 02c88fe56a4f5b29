/** The list that a text holds as JSON; an empty one when it can't be read. */
export function jsonList<Row>(text: string | null | undefined): Row[] {
  try {
    const read: unknown = JSON.parse(text ?? '')
    return Array.isArray(read) ? read : []
  } catch {
    return []
  }
}
