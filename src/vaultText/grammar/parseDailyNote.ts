/*
 * Reads a note's text into tasks, parted by whether they have a date. Each line is peeled from
 * both ends: the reference and the completion mark from behind, then date and time from the front;
 * what remains is the raw title, which still holds its metadata. `seenBlockIds` grows while lines
 * are read, so the order of lines and notes decides which of two equal references counts.
 */
import { withoutBackslash } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { parseTaskLineMetadata } from './lineMetadata'
import { parseTaskLineTimePrefix, splitDate } from './linePrefixes'
import { completedOnOrAfter, splitBlockId, splitCompletionSuffix } from './lineSuffixes'
import { readTaskLines, splitLines, type TaskLine } from './taskLines'
import { blockTaskId, legacyTaskId, normalizeNotePath, noteTaskId } from './vaultTaskIds'

interface NoteKind {
  /** Of a note that is no daily note. */
  notePath?: string | null
  /** Older completed lines of such a note are left out. */
  completedSince?: string | null
}

interface ParsedTasks {
  scheduledTasks: Task[]
  inboxTasks: Task[]
}

const titleOf = (text: string) => (text.includes('#obsidian') ? text : `${text} #obsidian`)

function parseLine(line: TaskLine, noteDate: string | null, seenBlockIds: Set<string>, notePath: string | null): Task {
  const referenced = splitBlockId(line.rest.trim())
  // Without a `^tl-` reference the completion mark stays in the text, and so in `rawTitle` and in
  // the id made from it.
  const { text, completedAt } = referenced.blockId
    ? splitCompletionSuffix(referenced.text)
    : { text: referenced.text, completedAt: null }
  // Copied with its line, a reference says nothing about the copy.
  const isNew = referenced.blockId && !seenBlockIds.has(referenced.blockId)
  const blockId = isNew ? referenced.blockId : null
  if (blockId) seenBlockIds.add(blockId)

  const dated = splitDate(text)
  const time = parseTaskLineTimePrefix(dated.rest)
  const rawTitle = time?.rest ?? dated.rest
  const { text: bareTitle, fields } = parseTaskLineMetadata(rawTitle)
  // A date in front of the title wins over the scheduled one behind it. Only a daily note lends
  // its own date to a line that has neither.
  const ownDate = dated.date ?? fields.scheduled
  const date = ownDate ?? (notePath ? null : noteDate)
  const lineId = notePath ? noteTaskId(notePath, rawTitle) : legacyTaskId(date ?? '', rawTitle)

  // The note's date alone schedules nothing: "Buy milk" in a daily note goes to the inbox, "9:00
  // Buy milk" to that day. A date without a time makes an all-day task.
  const when =
    date && (time || ownDate)
      ? { date, startTime: time?.startTime ?? '00:00', duration: time?.duration ?? 30, isAllDay: !time }
      : { priority: 0 as const, duration: 30 }
  return {
    ...when,
    id: blockId ? blockTaskId(blockId) : lineId,
    title: titleOf(withoutBackslash(bareTitle)),
    completed: line.completed,
    notes: '',
    subtasks: [],
    color: 'bg-purple-600',
    importSource: 'obsidian',
    obsidianRawTitle: rawTitle,
    ...(notePath ? { obsidianNotePath: notePath } : { obsidianFileDate: noteDate }),
    ...(blockId && { obsidianBlockId: blockId, obsidianLegacyId: lineId }),
    ...(line.completed && completedAt && { completedAt }),
    ...(fields.due && { deadline: fields.due }),
    ...(fields.priority && { priority: fields.priority }),
    ...(fields.recurrence && { obsidianRecurrence: true }),
  } as Task
}

/** The tasks that stand as lines in a note. `seenBlockIds` is shared by all notes of one scan. */
export function parseDailyNoteTasks(
  text: string | null | undefined,
  noteDate: string | null,
  seenBlockIds = new Set<string>(),
  { notePath = null, completedSince = null }: NoteKind = {},
): ParsedTasks {
  const path = notePath === null ? null : normalizeNotePath(notePath)
  // For notes with a path, a completed line without a date counts as old, too. A line with a
  // reference is kept whatever its age.
  const tasks = readTaskLines(splitLines(text).lines).flatMap(read => {
    if (!read) return []
    const isOld = path && completedSince && read.completed && !completedOnOrAfter(read.rest, completedSince)
    return isOld && !splitBlockId(read.rest).blockId ? [] : [parseLine(read, noteDate, seenBlockIds, path)]
  })
  return { scheduledTasks: tasks.filter(task => task.date), inboxTasks: tasks.filter(task => !task.date) }
}
