import { diff3Merge, diffComm } from 'node-diff3'

const linesOf = (text: string) => text.split(/\r\n?|\n/)
const isEmpty = (lines: string[]) => lines.every(line => !line)

function countLines(lines: string[]): Map<string, number> {
  const counts = new Map<string, number>()
  for (const line of lines) counts.set(line, (counts.get(line) ?? 0) + 1)
  return counts
}

/** Whether theirs has what an edit added, and lacks what it took away. Moved lines are no such edit. */
function hasEdit(theirs: string[], base: string[], mine: string[]): boolean {
  const [present, before, after] = [theirs, base, mine].map(countLines)
  const changed = [...new Set([...base, ...mine])].filter(line => line && before?.get(line) !== after?.get(line))
  return (
    changed.length > 0 &&
    changed.every(line => {
      const [had = 0, has = 0, count = 0] = [before?.get(line), after?.get(line), present?.get(line)]
      return has > had ? count >= has : count <= has
    })
  )
}

/**
 * One text out of two that both began as `base`, line by line. Where both changed the same lines, theirs come first, and
 * those of mine that theirs lack follow below an empty line: no word is lost, and joining the same edit again changes
 * nothing.
 */
export function mergeText(base: string, mine: string, theirs: string): string {
  if (theirs === base || theirs === mine) return mine
  if (mine === base) return theirs
  const [own, former, other] = [mine, base, theirs].map(linesOf) as [string[], string[], string[]]
  if (hasEdit(other, former, own)) return theirs
  const regions = diff3Merge(own, former, other)
  const joined = countLines(regions.flatMap(({ ok, conflict }) => ok ?? conflict?.b ?? []))
  const wanted = countLines(own)
  function isMissing(line: string) {
    const count = joined.get(line) ?? 0
    if (count >= (wanted.get(line) ?? 0)) return false
    joined.set(line, count + 1)
    return true
  }
  return regions
    .flatMap(({ ok, conflict }) => {
      if (!conflict) return ok
      const missing = new Set(conflict.a.filter(line => line && isMissing(line)))
      if (missing.size === 0) return conflict.b
      if (isEmpty(conflict.b)) return conflict.a
      return [...conflict.b, '', ...conflict.a.filter(line => !line || missing.has(line))]
    })
    .join('\n')
}

/** What two texts can be merged over that began as one long ago. */
export const commonLines = (one: string, other: string) =>
  diffComm(linesOf(one), linesOf(other))
    .flatMap(({ common }) => common ?? [])
    .join('\n')
