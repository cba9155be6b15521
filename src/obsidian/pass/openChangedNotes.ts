import { addDays, toDateKey } from '../../lib/civilDate'
import { canBeMadeOf } from '../../lib/mergeText'
import { type DailyNote, dailyNoteText, type Task, withoutTemplate } from '../../tasks'
import { differencesOf, lineStateOf, type StateField } from '../../vaultText/lines/lineState'
import { type FormerFile, withoutCompletion } from '../../vaultText/lines/matchLines'
import {
  isDailyNote,
  isTaskNoteLine,
  type NoteLine,
  noteLines,
  rawTitleOf,
  type TaskNoteLine,
} from '../../vaultText/lines/noteLines'
import { type LineVersions, mergeVersions, nearestText, seenText } from '../../vaultText/lines/noteVersions'
import { withProject } from '../../vaultText/lines/settleLine'
import { normalizeNewlines } from '../../vaultText/notes/sections'
import { type DatedLines, lineIds } from './lineIds'
import { settingsIn } from './noteScope'
import { basesOf, fileTextOf, hasRested, plannedTextOf, typedText } from './noteTexts'
import type { AgreedNote, Agreement, FoldInput, FoldSettings, ReadNote } from './passTypes'
import type { PlannerTasks } from './plannerTasks'

// The notes in which something has changed, be it in the file, in the planner's text or in a task.

/** A pass looks through the notes of so many days. */
export const vaultScanDays = 90

export interface OpenLine {
  versions: LineVersions
  /** As it stands before it is settled. */
  line: TaskNoteLine
}

export const isOpenLine = (part: string | OpenLine): part is OpenLine => typeof part !== 'string'

export interface OpenNote {
  date: string
  read: ReadNote | undefined
  agreed: AgreedNote | undefined
  /** What the file holds. */
  file: string | null
  parts: (string | OpenLine)[]
  /** Lines that the planner had, and whether they went in the file. */
  gone: { line: TaskNoteLine; isInFile: boolean }[]
}

/** A note stays the same record until something happens to it. */
const parsedNotes = new WeakMap<AgreedNote, readonly NoteLine[]>()

export function plannedLinesOf(date: string, note: AgreedNote): readonly NoteLine[] {
  const lines = parsedNotes.get(note) ?? noteLines(plannedTextOf(note), date)
  parsedNotes.set(note, lines)
  return lines
}

export const keepParsed = (note: AgreedNote, lines: readonly NoteLine[]) => parsedNotes.set(note, lines)

export type LineIds = ReadonlyMap<NoteLine, string>

/** Answers the ids of all lines, with other lines for the notes that are given. */
export function idsOfNotes({ notes }: Agreement, { present, live, ownId }: PlannerTasks) {
  const known = Object.entries(notes).map(([date, note]) => [date, plannedLinesOf(date, note)] as const)
  return (changed: readonly DatedLines[] = []): LineIds => {
    const all = new Map([...known, ...changed.map(({ date, lines }) => [date, lines] as const)])
    const dates = [...all.keys()].sort()
    return lineIds(
      dates.map(date => ({ date, lines: all.get(date) ?? [] })),
      present,
      id => live.get(id),
      ownId,
    )
  }
}

/** Neither a task nor a line changes as long as it is the same record. */
const toldTo = new WeakMap<Task, TaskNoteLine>()

/** Whether there is nothing that the task and its line have to tell each other. */
function isTold(task: Task, line: TaskNoteLine, date: string, changedAt: number, settings: FoldSettings): boolean {
  if (toldTo.get(task) === line) return true
  const [own, told] = [lineStateOf(task, date), lineStateOf(line.task, date)]
  const { edited, ahead } = differencesOf(task, line.task, date, changedAt, settings.device)
  const isSame = (field: StateField) => own[field] === told[field] || ahead.has(field)
  const isSameTitle = task.obsidianRawTitle === line.task.obsidianRawTitle || ahead.has('title')
  const rawTitle = rawTitleOf(line)
  const isSameProject = !line.task.obsidianBlockId || withProject(rawTitle, task, settings) === rawTitle
  const isDone =
    isSameProject && edited.size === 0 && isSameTitle && isSame('completed') && isSame('when') && isSame('title')
  if (isDone && ahead.size === 0) toldTo.set(task, line)
  return isDone
}

/** These notes have no file any more. */
export function missingFiles({ agreement, notes, scan, now }: FoldInput): string[] {
  const reads = new Map(notes.map(read => [read.date, read]))
  const seen = new Set(scan)
  const horizon = addDays(toDateKey(now), -vaultScanDays)
  return Object.keys(agreement.notes).filter(date => {
    if (agreement.notes[date]?.text == null) return false
    const read = reads.get(date)
    if (read) return read.text === null
    // A folder without any note is one that can't be read, or is yet to be filled.
    return isDailyNote(date) && seen.size > 0 && date >= horizon && !seen.has(date)
  })
}

/** Of a file that may have been made of an older text: with which title each line began on both sides. */
function originsIn(date: string, agreed: AgreedNote): (part: LineVersions) => LineVersions {
  const planned = plannedTextOf(agreed)
  const linesOf = (text: string) => (text === planned ? plannedLinesOf(date, agreed) : noteLines(text, date))
  const [seen, former] = [[agreed.text ?? ''], [...basesOf(agreed), planned]].map(
    texts => new Set([...new Set(texts)].flatMap(linesOf).filter(isTaskNoteLine).map(withoutCompletion)),
  )
  return part => {
    if (part.origin || (part.agreed && seen?.has(withoutCompletion(part.agreed)))) return part
    // A title that stood here before is no news.
    const isFormer = part.file && former?.has(withoutCompletion(part.file))
    return { ...part, origin: isFormer ? part.file : null }
  }
}

/** A file that is met for the first time: what was typed here, and the text with which both may have begun. */
function meetFile(
  note: DailyNote | undefined,
  file: string | null,
  template = '',
): { typed: string | null; planned: string | null } {
  if (!note || note.fromObsidian) return { typed: null, planned: null }
  const [text, before] = [dailyNoteText(note), note.typedOver]
  if (file === null || !before) return { typed: withoutTemplate(text, template, file ?? ''), planned: null }
  return { typed: text === before ? null : text, planned: canBeMadeOf(file, before) ? before : null }
}

interface FileOrigin {
  /** What the file can have been made of. */
  formerFiles: string[]
  /** The nearest of them, as far as whoever saved the file has seen it. */
  base: string | null
  formerFile: FormerFile | undefined
}

function originOfFile(agreed: AgreedNote, file: string | null, read: ReadNote | undefined, now: Date): FileOrigin {
  // Written, but the page was closed before that could be kept.
  const isWritten = file !== null && file === plannedTextOf(agreed)
  const formerFiles = isWritten ? [file] : basesOf(agreed)
  const [text, before] = [file ?? '', agreed.text ?? '']
  const nearest = nearestText(formerFiles, text) ?? before
  if (hasRested(agreed, read, now)) return { formerFiles, base: nearest, formerFile: 'planned' }
  const base = nearest === before ? nearest : seenText(nearest, before, text)
  // While something is still to be written here, another laptop may have begun a note of its own for that day.
  const isOther = agreed.planned !== undefined && !formerFiles.some(other => other && canBeMadeOf(text, other))
  return { formerFiles, base, formerFile: isOther ? 'other' : base === agreed.text ? 'agreed' : undefined }
}

function openNote(input: FoldInput, { present }: PlannerTasks, date: string, read: ReadNote | undefined): OpenNote {
  const agreed = input.agreement.notes[date]
  const file = read ? read.text && normalizeNewlines(read.text) : agreed ? fileTextOf(agreed) : null
  const note = input.dailyNotes[date]
  const { typed, planned } = agreed
    ? { typed: typedText(note, date, agreed, input.settings, present), planned: plannedTextOf(agreed) }
    : meetFile(note, file, input.settings.templateOf?.(date))
  const { base, formerFile, formerFiles } = agreed
    ? originOfFile(agreed, file, read, input.now)
    : { base: planned, formerFile: undefined, formerFiles: [] }
  const { parts, gone } = mergeVersions(
    {
      date,
      agreed: base,
      planned,
      plannedLines: agreed ? plannedLinesOf(date, agreed) : planned ? noteLines(planned, date) : [],
      typed: typed ?? planned ?? file ?? '',
      file: file ?? '',
      formerFiles,
    },
    present,
    formerFile,
  )
  const withOrigin =
    agreed && !formerFiles.includes(file ?? '') ? originsIn(date, agreed) : (part: LineVersions) => part
  const opened = parts.map(part => {
    if (typeof part === 'string') return part
    const lines = [part.file, part.typed, part.planned].filter(line => line !== undefined)
    const line = lines.find(({ task }) => task.obsidianBlockId) ?? lines[0]
    const versions = agreed ? withOrigin(part) : { ...part, planned: undefined }
    return line ? { versions, line } : ''
  })
  return { date, read, agreed, file, parts: opened, gone: agreed ? gone : [] }
}

/** `isMissed`: whether a line that has no task, by its id, should have one. */
export function openChangedNotes(
  input: FoldInput,
  planner: PlannerTasks,
  ids: LineIds,
  isMissed: (id: string, line: TaskNoteLine) => boolean,
): OpenNote[] {
  const { agreement, dailyNotes, settings } = input
  const { live, present } = planner
  const hasNews = (date: string, note: AgreedNote) => {
    const ownSettings = settingsIn(date, settings)
    const typed = typedText(dailyNotes[date], date, note, settings, present)
    if (typed !== null && typed !== plannedTextOf(note)) return true
    return plannedLinesOf(date, note).some(line => {
      if (!isTaskNoteLine(line)) return false
      const id = ids.get(line) ?? ''
      const task = live.get(id)
      return task ? !isTold(task, line, date, note.changedAt?.[id] ?? 0, ownSettings) : isMissed(id, line)
    })
  }
  const missing = new Set(missingFiles(input))
  const reads = new Map(input.notes.map(read => [read.date, read]))
  const changed = Object.entries(agreement.notes).filter(([date, note]) => !reads.has(date) && hasNews(date, note))
  return [...reads.keys(), ...changed.map(([date]) => date)]
    .filter(date => !missing.has(date))
    .sort()
    .map(date => openNote(input, planner, date, reads.get(date)))
}
