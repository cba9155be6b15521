import { diffIndices } from 'node-diff3'
import { parseTaskLineMetadata } from '../grammar/lineMetadata'
import { splitCompletionSuffix } from '../grammar/lineSuffixes'
import { isTaskNoteLine, type NoteLine, rawTitleOf, type TaskNoteLine } from './noteLines'

// Which line of one text is which line of another.

/** The texts of a note: on which file and planner last agreed, as the planner left it, as somebody has typed it there. */
const sides = ['agreed', 'planned', 'typed', 'file'] as const
export type Side = (typeof sides)[number]
/** A task's line in each text that has it. */
export type KnownLine = Partial<Record<Side, TaskNoteLine>>

const madeOf: [Side, Side][] = [
  ['agreed', 'planned'],
  ['planned', 'typed'],
  ['agreed', 'file'],
]
/** What the planner has taken out may have come back, and both may have got the same by different roads. */
const related: [Side, Side][] = [...madeOf, ['agreed', 'typed'], ['typed', 'file']]

/** What became of a task's id since; null when it must not be given again. A line is still the one that it was renamed from. */
export type PresentId = (id: string) => string | null

const referenceOf = ({ task }: TaskNoteLine) => task.obsidianBlockId as string | undefined
/** The Tasks plugin adds the day of completion to a line that it ticks. */
export const withoutCompletion = (line: TaskNoteLine) => splitCompletionSuffix(rawTitleOf(line)).text.trimEnd()

/** What a line is known by, the surest first. */
const signs: ((line: TaskNoteLine) => string | null | undefined)[] = [
  referenceOf,
  line => line.raw.trim(),
  withoutCompletion,
  line => parseTaskLineMetadata(rawTitleOf(line)).text.trim(),
]

/**
 * The surest goes first: lines that haven't changed, then those with a sign, then those that took the place of as many.
 * `isFileOther`: that text was not made of the agreed one, so places tell nothing.
 */
export function knownLines(
  texts: Record<Side, readonly NoteLine[]>,
  presentId: PresentId,
  isFileOther = false,
): Record<Side, Map<NoteLine, KnownLine>> {
  const known = { agreed: new Map(), planned: new Map(), typed: new Map(), file: new Map() } as Record<
    Side,
    Map<NoteLine, KnownLine>
  >
  for (const side of sides) {
    for (const line of texts[side]) if (isTaskNoteLine(line)) known[side].set(line, { [side]: line })
  }

  function join(one: KnownLine | undefined, other: KnownLine | undefined): void {
    if (!one || !other || sides.some(side => one[side] && other[side])) return
    const references = [one, other].flatMap(line => Object.values(line).flatMap(form => referenceOf(form) ?? []))
    if (new Set(references).size > 1) return
    for (const side of sides) {
      const form = other[side]
      if (!form) continue
      one[side] = form
      known[side].set(form, one)
    }
  }
  const open = (side: Side, lines: readonly NoteLine[], other: Side) =>
    lines.flatMap(line => {
      const own = known[side].get(line)
      return own && !own[other] ? own : []
    })

  const regions = madeOf.flatMap(([before, after]) => {
    const [earlier, later] = [texts[before], texts[after]]
    if (earlier === later) {
      for (const line of earlier) join(known[before].get(line), known[after].get(line))
      return []
    }
    let [from, to] = [0, 0]
    const changes = diffIndices(
      earlier.map(({ raw }) => raw),
      later.map(({ raw }) => raw),
    )
    function joinUntil(end: number) {
      for (; from < end; from++, to++)
        join(known[before].get(earlier[from] as NoteLine), known[after].get(later[to] as NoteLine))
    }
    const found = changes.map(({ buffer1, buffer2 }) => {
      joinUntil(buffer1[0])
      ;[from, to] = [buffer1[0] + buffer1[1], buffer2[0] + buffer2[1]]
      return { before, after, removed: earlier.slice(buffer1[0], from), added: later.slice(buffer2[0], to) }
    })
    joinUntil(earlier.length)
    return found
  })

  for (const signOf of [...signs, ({ task }: TaskNoteLine) => presentId(String(task.id))]) {
    for (const [before, after] of related) {
      const bySign = new Map<string, KnownLine[]>()
      for (const line of open(before, texts[before], after)) {
        const sign = signOf(line[before] as TaskNoteLine)
        if (sign) bySign.set(sign, [...(bySign.get(sign) ?? []), line])
      }
      if (bySign.size === 0) continue
      for (const line of open(after, texts[after], before)) {
        const candidates = bySign.get(signOf(line[after] as TaskNoteLine) ?? '') ?? []
        for (const candidate of candidates) if (!line[before] && !candidate[after]) join(candidate, line)
      }
    }
  }
  for (const { before, after, removed, added } of regions) {
    if (isFileOther && after === 'file') continue
    const [earlier, later] = [open(before, removed, after), open(after, added, before)]
    if (earlier.length === later.length) earlier.forEach((line, index) => void join(line, later[index]))
  }
  return known
}
