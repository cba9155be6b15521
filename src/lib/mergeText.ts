import { diff3Merge, diffComm } from 'node-diff3'

const linesOf = (text: string) => text.split(/\r\n?|\n/)
const isEmpty = (lines: string[]) => lines.every(line => !line)

/**
 * One text out of two that both began as `base`, line by line. Where both changed the same lines, theirs come first and
 * mine follow below an empty line, so that no word is lost.
 */
export function mergeText(base: string, mine: string, theirs: string): string {
  if (theirs === base || theirs === mine) return mine
  if (mine === base) return theirs
  return diff3Merge(linesOf(mine), linesOf(base), linesOf(theirs))
    .flatMap(({ ok, conflict }) => {
      if (!conflict) return ok
      if (isEmpty(conflict.a)) return conflict.b
      return isEmpty(conflict.b) ? conflict.a : [...conflict.b, '', ...conflict.a]
    })
    .join('\n')
}

/** What two texts can be merged over that began as one long ago. */
export const commonLines = (one: string, other: string) =>
  diffComm(linesOf(one), linesOf(other))
    .flatMap(({ common }) => common ?? [])
    .join('\n')
