import { isMap } from './isMap'

// Data of two devices hold the same when their texts are the same in this form, in whatever order the keys were written.

/** JSON with sorted keys, without those that have no value. */
export function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonicalJson)}]`
  if (!isMap(value)) return JSON.stringify(value) ?? 'null'
  const keys = Object.keys(value).filter(key => value[key] !== undefined)
  return `{${keys.sort().map(key => `${JSON.stringify(key)}:${canonicalJson(value[key])}`)}}`
}

/** Whether the canonical texts are the same, without making them: that takes too long for all years. */
export function sameData(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (Array.isArray(one) && Array.isArray(other))
    return one.length === other.length && one.every((entry, index) => sameData(entry, other[index]))
  if (!isMap(one) || !isMap(other)) return false
  let surplus = 0
  for (const key in one) {
    const value = one[key]
    const twin = other[key]
    if (value === undefined) continue
    if (value !== twin && !sameData(value, twin)) return false
    surplus++
  }
  for (const key in other) if (other[key] !== undefined) surplus--
  return surplus === 0
}
