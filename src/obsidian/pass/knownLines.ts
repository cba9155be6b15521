import { diffIndices } from 'node-diff3'
import { parseTaskLineMetadata } from '../grammar/lineMetadata'
import { splitCompletionSuffix } from '../grammar/lineSuffixes'
import { isTaskNoteLine, type NoteLine, rawTitleOf, type TaskNoteLine } from './noteLines'

// Which line of a note is which line of its earlier text.

type KnownLines = Map<TaskNoteLine, TaskNoteLine>

const referenceOf = ({ task }: TaskNoteLine) => task.obsidianBlockId as string | undefined
/** The Tasks plugin adds the day of completion to a line that it ticks. */
export const withoutCompletion = (line: TaskNoteLine) => splitCompletionSuffix(rawTitleOf(line)).text.trimEnd()

/** What a line is known by, the surest first. */
const signs: ((line: TaskNoteLine) => string | undefined)[] = [
  referenceOf,
  line => line.raw.trim(),
  withoutCompletion,
  line => parseTaskLineMetadata(rawTitleOf(line)).text.trim(),
]

const haveOtherReferences = (one: TaskNoteLine, other: TaskNoteLine) => {
  const [own, theirs] = [referenceOf(one), referenceOf(other)]
  return Boolean(own && theirs && own !== theirs)
}

/** The lines that some sign tells, added to those that are known: by later line, the earlier one. */
export function linesBySigns(before: TaskNoteLine[], after: TaskNoteLine[], known: KnownLines = new Map()): KnownLines {
  const claimed = new Set(known.values())
  for (const signOf of signs) {
    const open = new Map<string, TaskNoteLine[]>()
    for (const line of before) {
      const sign = claimed.has(line) ? undefined : signOf(line)
      if (sign) open.set(sign, [...(open.get(sign) ?? []), line])
    }
    if (open.size === 0) continue
    for (const line of after) {
      const candidates = known.has(line) ? undefined : open.get(signOf(line) ?? '')
      const index = candidates?.findIndex(other => !haveOtherReferences(line, other)) ?? -1
      const earlier = index < 0 ? undefined : candidates?.splice(index, 1)[0]
      if (!earlier) continue
      known.set(line, earlier)
      claimed.add(earlier)
    }
  }
  return known
}

/**
 * By task line of the later text, the line that it was. Where no sign tells, its place does: lines that took the place of as
 * many others are those, but for strangers.
 */
export function knownLines(
  before: readonly NoteLine[],
  after: readonly NoteLine[],
  strangers: ReadonlySet<NoteLine> = new Set(),
): KnownLines {
  const known: KnownLines = new Map()
  if (before === after) {
    for (const line of before) if (isTaskNoteLine(line)) known.set(line, line)
    return known
  }
  const rawOf = ({ raw }: NoteLine) => raw
  const regions: [TaskNoteLine[], TaskNoteLine[]][] = []
  let [from, to] = [0, 0]
  function knowUntil(end: number) {
    for (; from < end; from++, to++) {
      const [earlier, line] = [before[from], after[to]]
      if (earlier && line && isTaskNoteLine(earlier) && isTaskNoteLine(line)) known.set(line, earlier)
    }
  }
  for (const { buffer1, buffer2 } of diffIndices(before.map(rawOf), after.map(rawOf))) {
    knowUntil(buffer1[0])
    ;[from, to] = [buffer1[0] + buffer1[1], buffer2[0] + buffer2[1]]
    regions.push([
      before.slice(buffer1[0], from).filter(isTaskNoteLine),
      after.slice(buffer2[0], to).filter(isTaskNoteLine),
    ])
  }
  knowUntil(before.length)

  const changed = [0, 1].map(side => regions.flatMap(region => region[side as 0 | 1])) as [
    TaskNoteLine[],
    TaskNoteLine[],
  ]
  linesBySigns(...changed, known)
  const claimed = new Set(known.values())
  for (const [removed, added] of regions) {
    const earlier = removed.filter(line => !claimed.has(line))
    const later = added.filter(line => !known.has(line) && !strangers.has(line))
    if (earlier.length !== later.length) continue
    later.forEach((line, index) => {
      const former = earlier[index]
      if (former && !haveOtherReferences(line, former)) known.set(line, former)
    })
  }
  return known
}
