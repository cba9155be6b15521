/**
 * Versions of a long list mostly begin and end with the very same records. Gives the part of a version between these
 * ends, and puts the ends around a new middle.
 */
export function sharedEnds<T>(first: T[], ...others: T[][]) {
  const shortest = Math.min(first.length, ...others.map(other => other.length))
  let head = 0
  while (head < shortest && others.every(other => other[head] === first[head])) head++
  let tail = 0
  while (head + tail < shortest && others.every(other => other.at(-1 - tail) === first.at(-1 - tail))) tail++
  return {
    middleOf: (version: T[]) => version.slice(head, version.length - tail),
    around: (middle: T[]) => first.slice(0, head).concat(middle, first.slice(first.length - tail)),
  }
}
