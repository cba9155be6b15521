/** Chance that falls the same way at every run. */
export function seededChance(seed: number) {
  // The state stays an unsigned 32-bit whole number: Math.imul keeps the low 32 bits of the
  // product, and the shift by zero takes away the sign. Its division by 2 ** 32 is thus at least 0
  // and below 1.
  let state = seed
  function share() {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0
    return state / 2 ** 32
  }
  const between = (least: number, most: number) => least + Math.floor(share() * (most - least + 1))
  const pick = <T>(list: readonly T[]) => list[between(0, list.length - 1)] as T
  const hex = (length: number) => times(length, () => between(0, 15).toString(16)).join('')
  return {
    between,
    pick,
    // As the share stays below 1, 0 never holds and 100 holds at each draw.
    percent: (percent: number) => share() * 100 < percent,
    id: () => [8, 4, 4, 4, 12].map(hex).join('-'),
  }
}

export type Chance = ReturnType<typeof seededChance>

export const times = <T>(count: number, make: (index: number) => T) =>
  Array.from({ length: count }, (_, index) => make(index))
