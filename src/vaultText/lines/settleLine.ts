import { withoutBackslash } from '../../lib/titleText'
import type { Task, TaskId } from '../../tasks'
import {
  keepLineMetadata,
  type LineFormat,
  parseTaskLineMetadata,
  setProjectField,
  setScheduledDate,
} from '../grammar/lineMetadata'
import { formatTimePrefix, prefixBefore, titleBehind } from '../grammar/linePrefixes'
import { blockIdSuffix, formatCompletionSuffix, splitBlockId, splitCompletionSuffix } from '../grammar/lineSuffixes'
import { onOneLine } from '../grammar/taskLines'
import { differencesOf, type StateField, stripObsidianTag, whenOf } from './lineState'
import { knownTitleOf } from './matchLines'
import { isDailyNote, noteLine, rawTitleOf, type TaskNoteLine } from './noteLines'
import type { LineVersions } from './noteVersions'

// What a line says once planner and note are brought together. Whoever differs from the agreement has changed.

export const titleInNote = (rawTitle: string) =>
  stripObsidianTag(withoutBackslash(parseTaskLineMetadata(rawTitle).text))

/** What the planner has made of a title; null when nobody has renamed the task. */
export function newTitleOf(task: Task, rawTitle: string): string | null {
  const title = stripObsidianTag(task.title)
  if (title === titleInNote(rawTitle)) return null
  return onOneLine(keepLineMetadata(title, rawTitle)).trim() || null
}

type Parsed = ReturnType<typeof parseTaskLineMetadata>

/** Where both have changed, `mine` counts. */
const merged = <T>(base: T, mine: T, theirs: T, isSame = (one: T, other: T) => one === other) =>
  isSame(mine, base) ? theirs : mine

/** Of two new titles the note's counts; dates and fields behind it are no part of that. */
function mergedTitle(base: string, mine: string, theirs: string): { rawTitle: string; isLost: boolean } {
  const [before, own, other] = [base, mine, theirs].map(parseTaskLineMetadata) as [Parsed, Parsed, Parsed]
  const isSameTitle = (one: Parsed, two: Parsed) =>
    withoutBackslash(one.text.trim()) === withoutBackslash(two.text.trim())
  const isTheirs = isSameTitle(own, before) || !isSameTitle(other, before)
  const title = isTheirs ? other : own
  const metadata = other.metaText === before.metaText ? own : other
  return {
    rawTitle: title === metadata ? (title === own ? mine : theirs) : title.text.trimEnd() + metadata.metaText,
    isLost: isTheirs && !isSameTitle(own, before) && !isSameTitle(own, other),
  }
}

/** What a planner knows of the marks in a line: how it writes them, and what they mean. */
export interface WritingSettings {
  /** Which device this is. */
  device: string
  /** How the day of completion is written; null when it isn't. */
  completionFormat: LineFormat | null
  /** The project's name, or a link to its note. */
  projectReference(id: TaskId | null | undefined): string | null
  /** The project that such a reference means. */
  projectOf(reference: string): string | null
  /** How the day of a task is written in notes that are no daily ones. */
  scope?: { dateFormat: LineFormat }
}

export interface LineSetting {
  date: string
  settings: WritingSettings
  /** Since when the line is as it is, in ms. */
  changedAt: number
  /** A reference that no other task has. It is made of the title before any change, which every device knows. */
  newBlockId(rawTitle: string): string
}

export interface SettledLine {
  line: TaskNoteLine
  /** What somebody has called the task, where another title has won. */
  lostTitles: string[]
  /** The planner has changed it by way of the task. */
  isRewritten: boolean
  /** What the task knows better, from another vault. */
  ahead: ReadonlySet<StateField>
}

const projectOf = (rawTitle: string) => parseTaskLineMetadata(rawTitle).fields.project

/** The title with the project that the task was given here. */
export function withProject(
  rawTitle: string,
  task: Task,
  { projectOf: idOf, projectReference }: WritingSettings,
): string {
  const reference = projectOf(rawTitle)
  const id = reference && idOf(reference)
  // A name that means no project here stays, and so does one that has only just been written there.
  if ((reference && !id) || reference !== projectOf(String(task.obsidianRawTitle ?? rawTitle))) return rawTitle
  if (String(id ?? '') === String(task.projectId ?? '')) return rawTitle
  const name = projectReference(task.projectId)?.trim() || null
  const named = setProjectField(rawTitle, name ?? '')
  // A name with brackets could not be read again, and would be added each time.
  return projectOf(named) === name ? named : rawTitle
}

interface LineValues {
  completed: boolean
  /** Whose date and time it takes. */
  timed: Task
  rawTitle: string
}

/** The line with these values; what doesn't change stays to the letter. `formerTitle`: before any change. */
function writeLine(
  line: TaskNoteLine,
  task: Task | undefined,
  values: LineValues,
  formerTitle: string,
  { date, settings, newBlockId }: LineSetting,
): TaskNoteLine {
  const { completed, timed } = values
  const [, head = '', mark = '', gap = '', rest = ''] = /^(\s*- \[)(.)(\]\s+)(.*)$/s.exec(line.raw) ?? []
  const before = splitBlockId(rest.trim())
  const bare = splitCompletionSuffix(before.text).text
  const text = before.blockId ? bare : before.text
  let prefix = text.slice(0, text.length - rawTitleOf(line).length)
  const blockId = before.blockId ?? (task && String(task.obsidianBlockId ?? newBlockId(formerTitle)))
  // Behind a reference of its own a line says by itself when it was done.
  let rawTitle = blockId ? splitCompletionSuffix(values.rawTitle).text.trimEnd() : values.rawTitle
  if (whenOf(timed, date) !== whenOf(line.task, date)) {
    const { scheduled } = parseTaskLineMetadata(rawTitle).fields
    const ownDate = timed.date && timed.date !== date ? timed.date : null
    const isMarked = Boolean(scheduled) || !isDailyNote(date)
    if (isMarked) {
      const format = scheduled ? (rawTitle.includes('⏳') ? 'tasks' : 'dataview') : settings.scope?.dateFormat
      rawTitle = setScheduledDate(rawTitle, timed.date ?? null, format)
    }
    const time = !timed.date || timed.isAllDay ? '' : formatTimePrefix(timed.startTime, timed.duration)
    prefix = (ownDate && !isMarked ? `${ownDate} ` : '') + time
  }
  rawTitle = titleBehind(prefix, rawTitle)
  const reference = blockIdSuffix(blockId, rawTitle)
  const isStillDone = blockId && completed && line.task.completed
  const done = isStillDone
    ? before.text.slice(bare.length)
    : reference && formatCompletionSuffix(completed, (task ?? timed).completedAt, settings.completionFormat, rawTitle)
  const box = completed === line.task.completed ? mark : completed ? 'x' : ' '
  const written = noteLine(`${head}${box}${gap}${prefixBefore(prefix, rawTitle)}${rawTitle}${done}${reference}`, date)
  return written.task ? (written as TaskNoteLine) : line
}

const nothingDiffers = { edited: new Set<StateField>(), ahead: new Set<StateField>() }

/** `task`: the planner's own, if it has one. */
export function settleLine(versions: LineVersions, task: Task | undefined, setting: LineSetting): SettledLine {
  const { agreed, planned: stood, typed, file } = versions
  const own = typed ?? stood ?? file
  const theirs = file ?? agreed ?? own
  if (!own || !theirs) throw new TypeError('A line without a text')
  const { date, changedAt } = setting
  const isSameTime = (one: Task, other: Task) => whenOf(one, date) === whenOf(other, date)

  const mine: LineValues = { completed: Boolean(own.task.completed), timed: own.task, rawTitle: rawTitleOf(own) }
  // Without an agreement, a line of the planner's that stands in the file was written by it.
  const isFirst = !agreed && !stood && typed !== undefined && file !== undefined
  const before = agreed ?? (file && stood) ?? (isFirst ? typed : theirs)
  const base = {
    completed: !isFirst && Boolean(before.task.completed),
    timed: before.task,
    // What the task has read in its line before, nobody has typed here.
    rawTitle: isFirst ? String((task?.obsidianRead && task.obsidianRawTitle) ?? '') : rawTitleOf(before),
  }
  const { edited, ahead } = task
    ? differencesOf(task, (stood ?? theirs).task, date, changedAt, setting.settings.device)
    : nothingDiffers
  if (task) {
    if (edited.has('when')) mine.timed = task
    // At their first meeting, one who has ticked it is enough.
    if (edited.has('completed'))
      mine.completed = stood ? Boolean(task.completed) : mine.completed || Boolean(task.completed)
    if (edited.has('title')) {
      const known = String(task.obsidianRawTitle ?? rawTitleOf(stood ?? own))
      const renamed = newTitleOf(task, known)
      mine.rawTitle = renamed ?? known
      if (isFirst && renamed) base.rawTitle = known
    }
    if (own.task.obsidianBlockId) mine.rawTitle = withProject(mine.rawTitle, task, setting.settings)
  }

  // Who has not seen the other title has not replaced it.
  const { origin } = versions
  const title = mergedTitle(
    origin ? rawTitleOf(origin) : origin === null ? '' : base.rawTitle,
    mine.rawTitle,
    rawTitleOf(theirs),
  )
  const values = {
    completed: merged(base.completed, mine.completed, Boolean(theirs.task.completed)),
    timed: merged(base.timed, mine.timed, theirs.task, isSameTime),
    rawTitle: title.rawTitle,
  }
  const typedTitle = typed && rawTitleOf(typed)
  // Typed into the day's text, while the task got another one.
  const isTypedLost = edited.has('title') && typedTitle !== (stood?.task ?? task)?.obsidianRawTitle
  const others = [title.isLost && mine.rawTitle, isTypedLost && typedTitle, ...(versions.others ?? []).map(rawTitleOf)]
  const lostTitles = [...new Set(others.flatMap(other => (other ? titleInNote(other) : [])))].filter(
    other => other !== titleInNote(title.rawTitle),
  )
  const reference = theirs.task.obsidianBlockId
  const says = (line: TaskNoteLine) =>
    (!reference || line.task.obsidianBlockId === reference) &&
    line.task.completed === values.completed &&
    isSameTime(line.task, values.timed) &&
    rawTitleOf(line) === values.rawTitle
  const isTyped = own !== stood && own.raw !== (agreed ?? theirs).raw && theirs.raw === agreed?.raw
  for (const line of isTyped ? [own, theirs] : [theirs, own])
    if (says(line)) return { line, lostTitles, isRewritten: false, ahead }
  // Where the other laptop has read another title, it makes the reference of that.
  const formerTitle = knownTitleOf(task && ahead.has('title') ? task : (file ?? agreed ?? stood ?? theirs).task)
  const line = writeLine(theirs, task, values, formerTitle, setting)
  return { line, lostTitles, isRewritten: line.raw !== theirs.raw, ahead }
}
