import { diff3Merge, diffComm, diffIndices } from 'node-diff3'

const linesOf = (text: string) => text.split(/\r\n?|\n/)
const isEmpty = (lines: string[]) => lines.every(line => !line)

type Counts = Map<string, number>

function countLines(lines: string[]): Counts {
  const counts: Counts = new Map()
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

const beforeTitle =
  '(?:\\d{4}-\\d\\d-\\d\\d\\s+)?(?:\\d{1,2}:\\d\\d(?:\\s*[ap]m)?(?:-\\d{1,2}:\\d\\d(?:\\s*[ap]m)?)?\\s+)?'
/** When it was done, by the sign or the field of the vault's plugins, and the reference. */
const behindTitle = '(?:\\s+(?:✅\\s*[\\d-]+|\\[completed::[^\\]]*\\]))*(?:\\s+\\^[\\w-]+)?\\s*$'
const checkbox = new RegExp(`^(\\s*- \\[).\\]\\s+${beforeTitle}(.*?)${behindTitle}`, 'iu')
/** A checkbox stays the same one when it is ticked, moved to another time or gets a reference. */
export const itemOf = (line: string) => line.replace(checkbox, '$1] $2')

const reference = /\s+\^[\w-]+\s*$/

/** The one with which both began, mine and theirs. */
type Texts = [string[], string[], string[]]

/** A checkbox that has got a reference on one side has it in all texts: that alone is no change. */
function withReferences([base, mine, theirs]: Texts): Texts {
  const referring = [...new Set([...mine, ...theirs])]
    .filter(line => line.includes(' ^') && checkbox.test(line) && !base.includes(line))
    .sort()
  function referred(text: string[]) {
    const lines = [...text]
    for (const line of referring) {
      const index = lines.includes(line) ? -1 : lines.indexOf(line.replace(reference, ''))
      if (index >= 0) lines[index] = line
    }
    return lines
  }
  return [referred(base), referred(mine), referred(theirs)]
}

const project = /\s+\[project:: (?:\[\[.*?\]\]|[^\]]*)\]/
const lineEnd = new RegExp(behindTitle, 'u')

/** Where one side alone has given a checkbox another project, or none, all texts have that: it stays the same line. */
function withProjects(texts: Texts): Texts {
  const [mine, theirs] = [new Set(texts[1]), new Set(texts[2])]
  const bareItemOf = (line: string) => itemOf(line.replace(project, ''))
  const projectOf = (line = '') => line.match(project)?.[0] ?? ''
  const isChanged = (line: string) => !(mine.has(line) && theirs.has(line)) && project.test(line) && checkbox.test(line)
  const items = new Set([...mine, ...theirs].filter(isChanged).map(bareItemOf))
  return [...items].reduce((present, item) => {
    const forms = present.map(text => text.filter(line => bareItemOf(line) === item))
    const [before, own, other] = forms.map(([line]) => projectOf(line)) as [string, string, string]
    const isOne = forms.every(({ length }, side) => length === 1 || (side === 0 && length === 0))
    if (!isOne || (own !== other && own !== before && other !== before)) return present
    const field = own === before ? other : own
    const withField = (line: string) => line.replace(project, '').replace(lineEnd, end => field + end)
    const isOther = (line: string) => bareItemOf(line) === item && projectOf(line) !== field
    return present.map(text => text.map(line => (isOther(line) ? withField(line) : line))) as Texts
  }, texts)
}

/** Between what both have written at the same place, and behind it. */
const [gap, end] = ['\0', '\0\0']
const isText = (line: string | undefined) => Boolean(line) && line !== gap && line !== end

/** Without a letter or digit, a line is a mark of layout, of which a text may need as many as it has. */
const hasWords = (line: string) => /[\p{L}\p{N}]/u.test(line)

/**
 * What has come to both by different roads may stand at two places. An older form of it goes first, then an open one: whoever
 * joins keeps the same.
 */
function withoutSurplus(
  lines: string[],
  own: string[],
  other: string[],
  before: Counts,
  isByTwoRoads: boolean,
): string[] {
  const [wanted, present] = [own, other].map(side => countLines(side.map(itemOf))) as [Counts, Counts]
  const counts = countLines(lines.map(itemOf))
  const isSurplus = (line: string) => {
    const item = itemOf(line)
    const count = counts.get(item) ?? 0
    if (!(isByTwoRoads ? hasWords(line) : checkbox.test(line))) return false
    if (count <= Math.max(wanted.get(item) ?? 0, present.get(item) ?? 0)) return false
    counts.set(item, count - 1)
    return true
  }
  const rankOf = (line: string) => `${before.has(line) ? 0 : 1}${/^\s*- \[ \]/.test(line) ? 0 : 1}${line}`
  const worstFirst = [...lines.entries()].sort(([, one], [, two]) =>
    rankOf(one) < rankOf(two) ? -1 : Number(one !== two),
  )
  const surplus = new Set(worstFirst.flatMap(([index, line]) => (isSurplus(line) ? index : [])))
  return lines.filter((_, index) => !surplus.has(index))
}

/** Lines that are sure, or those of mine and theirs with the ones that both have changed. */
interface Region {
  ok?: string[]
  conflict?: { a: string[]; o: string[]; b: string[] }
}

/** Changes that only stand next to each other are no conflict. */
function takenApart(region: Region): Region[] {
  if (!region.conflict) return [region]
  const { a, o, b } = region.conflict
  // Blank lines would grow with each joining.
  if ([a, o, b].some(lines => lines.includes(''))) return [region]
  const changes = [a, b].flatMap((lines, side) =>
    diffIndices(o, lines).map(({ buffer1: [start, length], buffer2Content }) => ({
      ...{ side, start, end: start + length, lines: buffer2Content },
    })),
  )
  changes.sort((one, other) => one.start - other.start || one.end - other.end)
  const groups: { start: number; end: number; changes: typeof changes }[] = []
  for (const change of changes) {
    const { start, end } = change
    const last = groups.at(-1)
    // What has come to both by different roads stands in both changes.
    const isShared =
      last?.end === start && change.lines.some(line => last.changes.some(({ lines }) => lines.includes(line)))
    if (last && (start < last.end || end === last.start || isShared)) {
      last.end = Math.max(last.end, end)
      last.changes.push(change)
    } else groups.push({ start, end, changes: [change] })
  }
  let to = 0
  const regions = groups.flatMap(({ start, end, changes: own }): Region[] => {
    function linesOn(side: number): string[] {
      let from = start
      const changed = own.flatMap(change => {
        if (change.side !== side) return []
        const kept = o.slice(from, change.start)
        from = change.end
        return [...kept, ...change.lines]
      })
      return [...changed, ...o.slice(from, end)]
    }
    const kept = { ok: o.slice(to, start) }
    to = end
    const sides = new Set(own.map(({ side }) => side))
    if (sides.size === 1) return [kept, { ok: linesOn(sides.has(0) ? 0 : 1) }]
    return [kept, { conflict: { a: linesOn(0), o: o.slice(start, end), b: linesOn(1) } }]
  })
  return [...regions, { ok: o.slice(to) }]
}

/**
 * One text out of two that both began as `base`, line by line. Where both changed the same lines, theirs come first, and
 * those of mine that theirs lack follow below an empty line: no word is lost, and joining the same edit again changes
 * nothing. `isByTwoRoads`: the same line may have come to each by a road of its own, and then stands once.
 */
export function mergeText(base: string, mine: string, theirs: string, isByTwoRoads = false): string {
  if (theirs === base || theirs === mine) return mine
  if (mine === base) return theirs
  const texts = withReferences([linesOf(base), linesOf(mine), linesOf(theirs)])
  if (hasEdit(texts[2], texts[0], texts[1])) return theirs
  const [former, own, other] = withProjects(texts)
  const [wanted, before, present] = [own, former, other].map(countLines) as [Counts, Counts, Counts]
  const hasFewer = (side: Counts) => (line: string) => (side.get(line) ?? 0) < (before.get(line) ?? 0)
  const [isGoneHere, isGoneThere] = [hasFewer(wanted), hasFewer(present)]
  /** Nowhere in mine any more, and theirs has only what was there before. */
  const isStruckOff = (line: string) => !wanted.has(line) && (present.get(line) ?? 0) <= (before.get(line) ?? 0)
  const regions = diff3Merge(own, former, other).flatMap(takenApart)
  const joined = countLines(regions.flatMap(({ ok, conflict }) => ok ?? conflict?.b ?? []))
  function isMissing(line: string) {
    const count = joined.get(line) ?? 0
    if (count >= (wanted.get(line) ?? 0)) return false
    joined.set(line, count + 1)
    return true
  }
  const lines = regions.flatMap(({ ok, conflict }) => {
    if (!conflict) return ok ?? []
    const { a, o, b } = conflict
    const missing = new Set(a.filter(line => line && isMissing(line)))
    // Of a line that one side has changed or deleted, the other has kept the old form.
    const isOld = (line: string, isGone: (line: string) => boolean) =>
      hasWords(line) && o.includes(line) && isGone(line)
    // A text that was emptied as a whole gives way to one that wasn't.
    if (missing.size === 0) return isEmpty(own) ? b : b.filter(line => !isOld(line, isStruckOff))
    if (isEmpty(b)) {
      const kept = isEmpty(other) ? a : a.filter(line => !isOld(line, isGoneThere))
      return isEmpty(kept) ? b : kept
    }
    const theirLines = b.filter(line => !isOld(line, isGoneHere))
    const ownLines = a.filter(line => !line || (missing.has(line) && !isOld(line, isGoneThere)))
    if (isEmpty(ownLines) || isEmpty(theirLines)) return isEmpty(ownLines) ? theirLines : ownLines
    return [...theirLines, gap, ...ownLines, end]
  })
  const kept = withoutSurplus(lines, own, other, before, isByTwoRoads)
  return kept
    .flatMap((line, index) => {
      if (line !== gap) return line === end ? [] : [line]
      return isText(kept[index - 1]) && isText(kept[index + 1]) ? [''] : []
    })
    .join('\n')
}

/** What two texts can be merged over that began as one long ago. */
export const commonLines = (one: string, other: string) =>
  diffComm(linesOf(one), linesOf(other))
    .flatMap(({ common }) => common ?? [])
    .join('\n')

/** Scripts without capitals often write no blanks between words. A checkbox is known by its reference, too. */
const wordsOf = (text: string) => text.match(/\p{Lo}|(?<=^|\s)[\p{L}^]\S*/gu) ?? []

/** Whether a text can have been made of another one: not when both have words, but none in common. */
export function canBeMadeOf(text: string, base: string): boolean {
  const [words, former] = [wordsOf(text), new Set(wordsOf(base))]
  return words.length === 0 || former.size === 0 || words.some(word => former.has(word))
}
