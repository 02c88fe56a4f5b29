/** Ids come as numbers or as texts; one that is missing, empty or 0 is nobody's. */
export const isSameId = (one: unknown, other: unknown) => Boolean(one) && String(one) === String(other)
