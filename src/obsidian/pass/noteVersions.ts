import { diffIndices } from 'node-diff3'
import { commonLines, mergeText } from '../../lib/mergeText'
import { type KnownLine, knownLines, type PresentId, type Side, withoutCompletion } from './knownLines'
import { isTaskNoteLine, type NoteLine, noteLines, type TaskNoteLine } from './noteLines'

// A note's text out of its versions. Task lines keep their places here; what becomes of each is settled with its task.

/** A task line as it stands in each text, if it does. */
export interface LineVersions extends KnownLine {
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

/** The text that another one was made of; of several that are as near the last, which its editor is more likely to show. */
export function nearestText(texts: readonly string[], text: string): string | undefined {
  if (texts.includes(text)) return text
  const distances = texts.map(other => distance(other, text))
  const nearest = texts.filter((_, index) => distances[index] === Math.min(...distances))
  const last = nearest.at(-1)
  // Where lines are only missing, the first one is sure to hold none that somebody has yet to see.
  return last !== undefined && commonLines(last, text) === text ? nearest[0] : last
}

export function mergeVersions(
  { date, agreed, planned, plannedLines, typed, file }: NoteTexts,
  presentId: PresentId,
  isFileOther = false,
): MergedNote {
  const parsed = new Map<string | null, readonly NoteLine[]>([[planned, plannedLines]])
  function linesOf(text: string): readonly NoteLine[] {
    const lines = parsed.get(text) ?? noteLines(text, date)
    parsed.set(text, lines)
    return lines
  }
  // Met for the first time, and nobody has typed anything: of a first reading, that is every note.
  if (agreed === null && planned === null && typed === file)
    return {
      parts: linesOf(file).map(line => (isTaskNoteLine(line) ? { typed: line, file: line } : line.raw)),
      gone: [],
    }
  const texts = {
    agreed: agreed === null ? [] : linesOf(agreed),
    planned: plannedLines,
    typed: linesOf(typed),
    file: linesOf(file),
  }
  const known = knownLines(texts, presentId, isFileOther)
  const versions = [...new Set(Object.values(known).flatMap(lines => [...lines.values()]))] as LineVersions[]

  const isUntouched = ({ agreed: before, planned: left, typed: own, file: theirs }: LineVersions) =>
    [before, left, theirs].some(other => isSameLine(own, other))
  // Out of two planners, a text may have a line in two forms: as it stood, and under the id that it has got since.
  const forms = new Set<LineVersions>()
  const standing = new Map<string | null, LineVersions>()
  for (const version of versions) {
    if (version.typed && (version.agreed || version.planned))
      standing.set(presentId(String(version.typed.task.id)), version)
  }
  for (const version of versions) {
    const { typed: form, agreed: before, planned: left, file: theirs } = version
    const line = !form || before || left || theirs ? undefined : standing.get(String(form.task.id))
    const isOther = form?.task.obsidianBlockId || line?.typed?.task.id !== form?.task.id
    if (!form || !line?.typed || line.other || !isOther) continue
    Object.assign(line, isUntouched(line) ? { typed: form, other: line.typed } : { other: form })
    forms.add(version)
  }

  // Met for the first time, a line that was renamed since then tells what the other was before.
  const wasRenamed = ({ task }: TaskNoteLine) => presentId(String(task.id)) !== task.id
  for (const version of versions) {
    const { agreed: before, typed: own, file: theirs } = version
    if (before || !own || !theirs || own.task.id === theirs.task.id) continue
    const origin = [own, theirs].find(wasRenamed)
    if (origin) version.origin = origin
  }

  /** A line that one side has deleted stays only if the other has changed it. */
  const stays = (version: LineVersions): boolean => {
    const { agreed: before, planned: left, typed: own, file: theirs } = version
    if (forms.has(version)) return false
    if (own && theirs) return true
    if (own) return !before || !isSameLine(own, left) || hasOtherTitle(own, before)
    return Boolean(theirs && !isSameLine(theirs, before))
  }
  const staying = new Map(versions.filter(stays).map((version, index) => [version, `\0${index}`]))
  const textOf = (side: Side) =>
    texts[side]
      .flatMap(line => {
        const version = known[side].get(line)
        if (!version) return line.raw
        return side === 'agreed' && !(version.typed && version.file) ? [] : (staying.get(version) ?? [])
      })
      .join('\n')
  const [own, theirs] = [textOf('typed'), textOf('file')]
  const merged = mergeText(agreed === null ? commonLines(own, theirs) : textOf('agreed'), own, theirs, true)

  const placed = new Map([...staying].map(([version, mark]) => [mark, version]))
  const parts = merged.split('\n').map(text => placed.get(text) ?? text)
  const gone = versions.flatMap(version =>
    version.planned && !staying.has(version) ? [{ line: version.planned, isInFile: Boolean(version.typed) }] : [],
  )
  return { parts, gone }
}
