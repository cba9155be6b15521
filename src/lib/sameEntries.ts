/** Whether two lists hold the very same entries in the same order. */
export const sameEntries = (one: unknown[], other: unknown[]) =>
  one.length === other.length && one.every((entry, index) => entry === other[index])
