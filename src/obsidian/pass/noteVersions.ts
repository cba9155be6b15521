import { diffIndices } from 'node-diff3'
import { commonLines, mergeText } from '../../lib/mergeText'
import { knownLines, linesBySigns, withoutCompletion } from './knownLines'
import { isTaskNoteLine, type NoteLine, noteLines, type TaskNoteLine } from './noteLines'

// A note's text out of its versions. Task lines keep their places here; what becomes of each is settled with its task.

/** A task line as it stands in each text, if it does. */
export interface LineVersions {
  /** On which file and planner last agreed. */
  agreed?: TaskNoteLine
  /** As the planner left it. */
  planned?: TaskNoteLine
  /** As somebody has typed it in the planner. */
  typed?: TaskNoteLine
  file?: TaskNoteLine
  /** Whose title both sides began with, where that isn't the agreed one; null for none. */
  origin?: TaskNoteLine | null
  /** Out of two planners, a text may have a line in two forms: the one that doesn't count. */
  other?: TaskNoteLine
}

export interface NoteTexts {
  date: string
  /** Null for a note that is met for the first time. */
  agreed: string | null
  planned: string | null
  plannedLines: readonly NoteLine[]
  typed: string
  file: string
}

export interface MergedNote {
  parts: (string | LineVersions)[]
  /** Lines that the planner had, and whether they went in the file. */
  gone: { line: TaskNoteLine; isInFile: boolean }[]
}

const isSameLine = (one: NoteLine | undefined, other: NoteLine | undefined) => one?.raw === other?.raw

const hasOtherTitle = (line: TaskNoteLine, other: TaskNoteLine | undefined) =>
  other !== undefined && withoutCompletion(line) !== withoutCompletion(other)

const wordsOf = (lines: string[]) => lines.flatMap(line => line.split(/\s+/).filter(Boolean))

/** How many lines differ between two texts; behind the point, how many words of them. */
function distance(one: string, other: string): number {
  const changed = ({ buffer1, buffer2 }: ReturnType<typeof diffIndices<string>>[number]) => buffer1[1] + buffer2[1]
  const total = (counts: number[]) => counts.reduce((sum, count) => sum + count, 0)
  const [before, after] = [one, other].map(text => (text ? text.split('\n') : []))
  const changes = diffIndices(before ?? [], after ?? [])
  const words = changes.flatMap(({ buffer1Content, buffer2Content }) =>
    diffIndices(wordsOf(buffer1Content), wordsOf(buffer2Content)).map(changed),
  )
  return total(changes.map(changed)) + total(words) / 1e6
}

/** The text that another one was made of; the last of several that are as near. */
export const nearestText = (texts: readonly string[], text: string): string | undefined => {
  if (texts.includes(text)) return text
  const distances = texts.map(other => distance(other, text))
  return texts[distances.lastIndexOf(Math.min(...distances))]
}

export function mergeVersions({ date, agreed, planned, plannedLines, typed, file }: NoteTexts): MergedNote {
  const parsed = new Map<string | null, readonly NoteLine[]>([[planned, plannedLines]])
  function linesOf(text: string): readonly NoteLine[] {
    const lines = parsed.get(text) ?? noteLines(text, date)
    parsed.set(text, lines)
    return lines
  }
  const sides = {
    agreed: agreed === null ? [] : linesOf(agreed),
    planned: plannedLines,
    typed: linesOf(typed),
    file: linesOf(file),
  }

  const versions: LineVersions[] = []
  const marks = { agreed: new Map(), planned: new Map(), typed: new Map(), file: new Map() } as Record<
    keyof typeof sides,
    Map<NoteLine, string>
  >
  function add(side: keyof typeof sides, line: TaskNoteLine, mark = `\0${versions.push({}) - 1}`): void {
    marks[side].set(line, mark)
    const version = versions[Number(mark.slice(1))]
    if (version) version[side] = line
  }
  // What was added on both sides at once
  const addedIn = (side: 'typed' | 'file') => {
    if (sides[side] === sides.agreed) return []
    const lines = sides[side].filter(isTaskNoteLine)
    const known = linesBySigns(sides.agreed.filter(isTaskNoteLine), lines)
    return lines.filter(line => !known.has(line))
  }
  const twins = linesBySigns(addedIn('typed'), addedIn('file'))
  const strangers = new Set<NoteLine>([...twins].flat())

  /** Lines of one side become versions of those that they were on an earlier side. */
  function take(side: keyof typeof sides, earlier?: keyof typeof sides) {
    const lines = sides[side].filter(isTaskNoteLine)
    const before = earlier && knownLines(sides[earlier], sides[side], strangers)
    // What the planner has taken out may have come back.
    const isOut = (line: TaskNoteLine) => !versions[Number(marks.agreed.get(line)?.slice(1))]?.planned
    const back = linesBySigns(
      side === 'typed' ? sides.agreed.filter(isTaskNoteLine).filter(isOut) : [],
      lines.filter(line => !before?.has(line)),
    )
    for (const line of lines) {
      const [former, agreedLine] = [before?.get(line), back.get(line)]
      const twin = side === 'file' ? twins.get(line) : undefined
      const mark = (former && earlier && marks[earlier].get(former)) ?? (agreedLine && marks.agreed.get(agreedLine))
      add(side, line, mark ?? (twin && marks.typed.get(twin)))
    }
  }
  take('agreed')
  take('planned', 'agreed')
  take('typed', 'planned')
  take('file', 'agreed')

  const isUntouched = ({ agreed: before, planned: left, typed: own, file: theirs }: LineVersions) =>
    [before, left, theirs].some(other => isSameLine(own, other))
  const forms = new Set<LineVersions>()
  const withReference = new Map<unknown, LineVersions>()
  for (const version of versions)
    if (version.typed?.task.obsidianBlockId && (version.agreed || version.planned))
      withReference.set(version.typed.task.obsidianBlockId, version)
  for (const version of versions) {
    const { typed: form, agreed: before, planned: left, file: theirs } = version
    const isAlone = !before && !left && !theirs
    const known = isAlone ? withReference.get(form?.task.obsidianBlockId) : undefined
    if (!form || !known?.typed || known.other) continue
    Object.assign(known, isUntouched(known) ? { typed: form, other: known.typed } : { other: form })
    forms.add(version)
  }

  /** Gone on one side, but written anew on the other. */
  const isWrittenAnew = ({ agreed: before, planned: left, typed: own, file: theirs }: LineVersions) =>
    own
      ? !theirs && (!isSameLine(own, left) || hasOtherTitle(own, before))
      : Boolean(theirs && !isSameLine(theirs, before))
  const textOf = (side: keyof typeof sides) =>
    sides[side]
      .map(line => {
        const mark = marks[side].get(line)
        if (!mark) return line.raw
        const isOld = side === 'agreed' && isWrittenAnew(versions[Number(mark.slice(1))] ?? {})
        return isOld ? `${mark}-` : mark
      })
      .join('\n')
  const [own, theirs] = [textOf('typed'), textOf('file')]
  const merged = mergeText(agreed === null ? commonLines(own, theirs) : textOf('agreed'), own, theirs, true)

  const placed = new Set<LineVersions>()
  const parts = merged.split('\n').flatMap((text): (string | LineVersions)[] => {
    const version = text.startsWith('\0') ? versions[Number(text.slice(1))] : undefined
    if (!version) return [text]
    const isGone = version.agreed && !(version.typed && version.file) && !isWrittenAnew(version)
    if (isGone || placed.has(version) || forms.has(version)) return []
    placed.add(version)
    return [version]
  })
  const gone = versions.flatMap(version =>
    version.planned && !placed.has(version) ? [{ line: version.planned, isInFile: Boolean(version.typed) }] : [],
  )
  return { parts, gone }
}
