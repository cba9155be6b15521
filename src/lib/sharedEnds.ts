function sharedHead<T>(one: readonly T[], other: readonly T[], most: number): number {
  let count = 0
  while (count < most && Object.is(one[count], other[count])) count++
  return count
}

function sharedTail<T>(one: readonly T[], other: readonly T[], most: number): number {
  let count = 0
  while (count < most && Object.is(one[one.length - 1 - count], other[other.length - 1 - count])) count++
  return count
}

/**
 * Versions of a long list mostly begin and end with the very same records. Gives the part of a version between these
 * ends, and puts the ends around a new middle.
 */
export function sharedEnds<T>(first: readonly T[], ...others: (readonly T[])[]) {
  const shortest = Math.min(first.length, ...others.map(other => other.length))
  const head = others.reduce((most, other) => sharedHead(first, other, most), shortest)
  const tail = others.reduce((most, other) => sharedTail(first, other, most), shortest - head)
  return {
    middleOf: (version: readonly T[]) => version.slice(head, version.length - tail),
    around: (middle: readonly T[]) => first.slice(0, head).concat(middle, first.slice(first.length - tail)),
  }
}
