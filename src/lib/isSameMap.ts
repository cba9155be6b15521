/** Whether two maps hold the very same entries. */
export function isSameMap<T>(one: Record<string, T>, other: Record<string, T>): boolean {
  const keys = Object.keys(one)
  return keys.length === Object.keys(other).length && keys.every(key => one[key] === other[key])
}
