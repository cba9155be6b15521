import { diffIndices } from 'node-diff3'
import { canBeMadeOf } from '../../lib/mergeText'
import type { Task } from '../../tasks'
import { parseTaskLineMetadata } from '../grammar/lineMetadata'
import { splitCompletionSuffix } from '../grammar/lineSuffixes'
import { isTaskNoteLine, type NoteLine, rawTitleOf, type TaskNoteLine } from './noteLines'

// Which line of one text is which line of another.

/** The texts of a note: on which file and planner last agreed, as the planner left it, as somebody has typed it there. */
const sides = ['agreed', 'planned', 'typed', 'file'] as const
export type Side = (typeof sides)[number]
/** A task's line in each text that has it. */
export type MatchedLine = Partial<Record<Side, TaskNoteLine>>

const madeOf: [Side, Side][] = [
  ['agreed', 'planned'],
  ['planned', 'typed'],
  ['agreed', 'file'],
]
/** What the planner has taken out may have come back, and both may have got the same by different roads. */
const related: [Side, Side][] = [...madeOf, ['planned', 'file'], ['agreed', 'typed'], ['typed', 'file']]

/** What became of a task's id since; null when it must not be given again. A line is still the one that it was renamed from. */
export type PresentId = (id: string) => string | null

/** The text that stood in the file before it was changed, as far as that is sure; 'other' when it came from somewhere else. */
export type FormerFile = Side | 'other'

const referenceOf = (line: TaskNoteLine | undefined) => line?.task.obsidianBlockId as string | undefined
/** The title of the task's line. The Tasks plugin adds the day of completion to a line that it ticks. */
export const knownTitleOf = (task: Task) => splitCompletionSuffix(String(task.obsidianRawTitle)).text.trimEnd()
export const withoutCompletion = ({ task }: TaskNoteLine) => knownTitleOf(task)

type Sign = (line: TaskNoteLine) => string | null | undefined

/** What a line without a reference is known by, the surest first. */
const signs: Sign[] = [
  line => line.raw.trim(),
  withoutCompletion,
  line => parseTaskLineMetadata(rawTitleOf(line)).text.trim(),
]

/** In the place of a line with a reference, one without it and without any word of its title is another. */
const isOtherLine = (line: TaskNoteLine | undefined, next: TaskNoteLine | undefined) =>
  line !== undefined &&
  next !== undefined &&
  Boolean(referenceOf(line)) &&
  !referenceOf(next) &&
  !canBeMadeOf(withoutCompletion(next), withoutCompletion(line))

/** Out of several planners, a text may have a line in more than one form: those that stand in no other text. */
function otherFormsIn(typed: Iterable<MatchedLine>): MatchedLine[] {
  const lines = [...typed].filter(line => referenceOf(line.typed))
  const isOnlyTyped = (line: MatchedLine) => Object.keys(line).length === 1
  const standing = new Set(lines.flatMap(line => (isOnlyTyped(line) ? [] : referenceOf(line.typed))))
  return lines.filter(line => isOnlyTyped(line) && standing.has(referenceOf(line.typed)))
}

/** The surest goes first: lines that haven't changed, then those with a sign, then those that took the place of as many. */
export function matchLines(
  texts: Record<Side, readonly NoteLine[]>,
  presentId: PresentId,
  formerFile?: FormerFile,
): Record<Side, Map<NoteLine, MatchedLine>> {
  const known = { agreed: new Map(), planned: new Map(), typed: new Map(), file: new Map() } as Record<
    Side,
    Map<NoteLine, MatchedLine>
  >
  for (const side of sides) {
    for (const line of texts[side]) if (isTaskNoteLine(line)) known[side].set(line, { [side]: line })
  }

  /** Answers whether they are the same line. */
  function join(one: MatchedLine | undefined, other: MatchedLine | undefined): boolean {
    if (!one || !other || sides.some(side => one[side] && other[side])) return false
    const references = [one, other].flatMap(line => Object.values(line).flatMap(form => referenceOf(form) ?? []))
    if (new Set(references).size > 1) return false
    for (const side of sides) {
      const form = other[side]
      if (!form) continue
      one[side] = form
      known[side].set(form, one)
    }
    return true
  }
  /** None of them is another line's. */
  const otherForms = new Set<MatchedLine>()
  const open = (side: Side, lines: readonly NoteLine[], other: Side) =>
    lines.flatMap(line => {
      const own = known[side].get(line)
      return own && !own[other] && !otherForms.has(own) ? own : []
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

  function joinBy(signOf: Sign): void {
    for (const [before, after] of related) {
      const bySign = new Map<string, MatchedLine[]>()
      for (const line of open(before, texts[before], after)) {
        const sign = signOf(line[before] as TaskNoteLine)
        if (sign) bySign.set(sign, [...(bySign.get(sign) ?? []), line])
      }
      if (bySign.size === 0) continue
      for (const line of open(after, texts[after], before)) {
        const candidates = bySign.get(signOf(line[after] as TaskNoteLine) ?? '') ?? []
        candidates.some(candidate => join(candidate, line))
      }
    }
  }
  joinBy(referenceOf)
  for (const form of otherFormsIn(known.typed.values())) otherForms.add(form)
  for (const signOf of [...signs, ({ task }: TaskNoteLine) => presentId(String(task.id))]) joinBy(signOf)
  for (const { before, after, removed, added } of regions) {
    const former = after === 'file' ? formerFile : before
    if (former === 'other') continue
    const [earlier, later] = [open(before, removed, after), open(after, added, before)]
    if (earlier.length !== later.length) continue
    earlier.forEach((line, index) => {
      if (!isOtherLine(former && line[former], later[index]?.[after])) join(line, later[index])
    })
  }
  return known
}
