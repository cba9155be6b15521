import { diffIndices } from 'node-diff3'
import { lazily } from '../../lib/lazily'
import { canBeMadeOf, commonLines, itemOf, mergeText } from '../../lib/mergeText'
import { setProjectField } from '../grammar/lineMetadata'
import { readTaskLines } from '../grammar/taskLines'
import { blockTaskId, computeBlockId } from '../grammar/vaultTaskIds'
import { whenOf } from './lineState'
import {
  type FormerFile,
  type MatchedLine,
  matchLines,
  type PresentId,
  type Side,
  withoutCompletion,
} from './matchLines'
import { isTaskNoteLine, type NoteLine, noteLines, type TaskNoteLine } from './noteLines'

// A note's text out of its versions. Task lines keep their places here; what becomes of each is settled with its task.

/** A task line as it stands in each text, if it does. */
export interface LineVersions extends MatchedLine {
  /** Whose title both sides began with, where that isn't the agreed one; null for none. */
  origin?: TaskNoteLine | null
  /** Out of several planners, a text may have a line in more than one form: those that don't count. */
  others?: TaskNoteLine[]
}

export interface NoteTexts {
  date: string
  /** Null for a note that is met for the first time. */
  agreed: string | null
  planned: string | null
  plannedLines: readonly NoteLine[]
  typed: string
  file: string
  /** What the file held before, as far as that is known. */
  formerFiles?: readonly string[]
}

export interface MergedNote {
  parts: (string | LineVersions)[]
  /** Lines that the planner had, and whether they went in the file. */
  gone: { line: TaskNoteLine; isInFile: boolean }[]
}

const isSameLine = (one: NoteLine | undefined, other: NoteLine | undefined) => one?.raw === other?.raw

/** Whoever typed before the line got its reference has changed nothing there. */
const isUnchanged = (line: TaskNoteLine, before: TaskNoteLine | undefined) =>
  isSameLine(line, before) || line.raw === before?.raw.replace(/ \^tl-\w+$/, '')

const hasOtherTitle = (line: TaskNoteLine, other: TaskNoteLine | undefined) =>
  other !== undefined && withoutCompletion(line) !== withoutCompletion(other)

const wordsOf = (lines: string[]) => lines.flatMap(line => line.split(/\s+/).filter(Boolean))

/** Whether all of a line still stands in another one: somebody has written on in it. */
function isContinued(line: string, other: string): boolean {
  if (!line || other.length < line.length) return false
  let head = 0
  while (head < line.length && line[head] === other[head]) head++
  return other.endsWith(line.slice(head)) && canBeMadeOf(other, line)
}

/** How many lines and words differ between two texts, and how many lines of the first are missing. */
function distance(one: string, other: string): { lines: number; missing: number; words: number } {
  const changed = ({ buffer1, buffer2 }: ReturnType<typeof diffIndices<string>>[number]) => buffer1[1] + buffer2[1]
  const total = (counts: number[]) => counts.reduce((sum, count) => sum + count, 0)
  const [before, after] = [one, other].map(text => (text ? text.split('\n') : []))
  const changes = diffIndices(before ?? [], after ?? [])
  const words = changes.flatMap(({ buffer1Content, buffer2Content }) =>
    diffIndices(wordsOf(buffer1Content), wordsOf(buffer2Content)).map(changed),
  )
  const others = changes.map(({ buffer1Content, buffer2Content }) => {
    const [lines, instead] = [buffer1Content.map(itemOf), buffer2Content.map(itemOf)]
    return [
      lines.filter(line => !instead.some(next => isContinued(line, next))).length,
      instead.filter(next => !lines.some(line => isContinued(line, next))).length,
    ]
  })
  const [missing, added] = [total(others.map(([gone = 0]) => gone)), total(others.map(([, come = 0]) => come))]
  // Of as many lines, those that are only missing tell the least.
  return { lines: missing + added + (added === 0 ? 0.5 : 0), missing, words: total(words) }
}

/** The text that another one was made of; of several that are as near the last, which its editor is more likely to show. */
export function nearestText(texts: readonly string[], text: string): string | undefined {
  if (texts.includes(text)) return text
  const distances = texts.map(base => ({ base, ...distance(base, text) }))
  const fewestLines = Math.min(...distances.map(({ lines }) => lines))
  const near = distances.filter(({ lines }) => lines === fewestLines)
  // Where lines are only missing, the first one is sure to hold none that somebody has yet to see.
  if (near[0] && commonLines(near[0].base, text) === text) return near[0].base
  const fewestMissing = Math.min(...near.map(({ missing }) => missing))
  const whole = near.filter(({ missing }) => missing === fewestMissing)
  const fewestWords = Math.min(...whole.map(({ words }) => words))
  return whole.findLast(({ words }) => words === fewestWords)?.base
}

/**
 * A text that was only just written, as far as whoever has saved `text` since can have seen it: words of which that has no
 * trace are no deletion. `before`: what stood there until then.
 */
export function seenText(written: string, before: string, text: string): string {
  const [lines, saved] = [written.split('\n'), text.split('\n')]
  const standing = new Set([...before.split('\n'), ...saved])
  const tasks = readTaskLines(lines)
  const unseen = diffIndices(lines, saved).flatMap(({ buffer1: [from], buffer1Content, buffer2Content }) => {
    const instead = buffer2Content.join('\n').trim()
    const isUnseen = (line: string) => !standing.has(line) && !(instead && canBeMadeOf(instead, line))
    return buffer1Content.flatMap((line, index) => (!tasks[from + index] && isUnseen(line) ? from + index : []))
  })
  return lines.filter((_, index) => !unseen.includes(index)).join('\n')
}

/** Met for the first time, the file may have a line by the reference that was made of its title here, and by a new title. */
function presentInFile(
  { typed, file }: Record<Side, readonly NoteLine[]>,
  date: string,
  presentId: PresentId,
): PresentId {
  const idsInFile = new Set(file.flatMap(({ task }) => (task?.obsidianBlockId ? String(task.id) : [])))
  if (idsInFile.size === 0) return presentId
  const referred = typed.filter(isTaskNoteLine).flatMap(line => {
    const id = blockTaskId(computeBlockId(date, withoutCompletion(line)))
    return line.task.obsidianBlockId || !idsInFile.has(id) ? [] : [[String(line.task.id), id] as const]
  })
  const known = new Map(referred)
  return id => known.get(id) ?? presentId(id)
}

export function mergeVersions(
  { date, agreed, planned, plannedLines, typed, file, formerFiles = [] }: NoteTexts,
  presentId: PresentId,
  formerFile?: FormerFile,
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
  const present = agreed === null ? presentInFile(texts, date, presentId) : presentId
  const known = matchLines(texts, present, formerFile)
  const versions = [...new Set(Object.values(known).flatMap(lines => [...lines.values()]))] as LineVersions[]

  const formerLines = lazily(() => new Set(formerFiles.flatMap(text => text.split('\n'))))
  const isNewForm = (form: TaskNoteLine, { agreed: before, planned: left, file: theirs }: LineVersions) =>
    ![before, left, theirs].some(other => isSameLine(form, other)) && !formerLines().has(form.raw)
  // Out of several planners, a text may have a line in more than one form: as it stood, and under the id that it has got since.
  const forms = new Set<LineVersions>()
  const standing = new Map<string | null, LineVersions>()
  for (const version of versions) {
    if (version.typed && (version.agreed || version.planned || version.file))
      standing.set(present(String(version.typed.task.id)), version)
  }
  for (const version of versions) {
    const { typed: form, agreed: before, planned: left, file: theirs } = version
    const line = !form || before || left ? undefined : standing.get(String(form.task.id))
    const isOther = form?.task.obsidianBlockId || line?.typed?.task.id !== form?.task.id
    if (!form || !line?.typed || !isOther || (theirs && line.file)) continue
    const isFormNew = isNewForm(form, line)
    const [counting, other] = isFormNew && !isNewForm(line.typed, line) ? [form, line.typed] : [line.typed, form]
    line.typed = counting
    if (isFormNew) line.others = [...(line.others ?? []), other]
    if (theirs) {
      line.file = theirs
      known.file.set(theirs, line)
    }
    forms.add(version)
  }

  // Typed on another device, it has come to the file by now, too, as a new title of a line that was there before. That one may
  // also have got its project.
  const titleOf = (line: TaskNoteLine, title = withoutCompletion(line)) => `${whenOf(line.task, date)} ${title}`
  const titlesOf = (line: TaskNoteLine) => [withoutCompletion(line), setProjectField(withoutCompletion(line), '')]
  const newTitles = lazily(
    () =>
      new Set(
        versions.flatMap(({ agreed: before, file: theirs }) => {
          if (!before || !theirs || !hasOtherTitle(theirs, before)) return []
          const former = titlesOf(before)
          return titlesOf(theirs).flatMap(title => (former.includes(title) ? [] : titleOf(theirs, title)))
        }),
      ),
  )
  for (const version of versions) {
    const { typed: form, agreed: before, planned: left, file: theirs } = version
    if (!form || before || left || theirs || form.task.obsidianBlockId) continue
    if (newTitles().has(titleOf(form))) forms.add(version)
  }

  // Met for the first time, a line that was renamed since then tells what the other was before.
  const wasRenamed = ({ task }: TaskNoteLine) => present(String(task.id)) !== task.id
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
    if (own) return !before || !isUnchanged(own, left) || hasOtherTitle(own, before)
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
