/*
 * Turns the parsed JSON of a model's reply into task drafts and edits. `entriesOf` first finds the
 * two lists in whatever shape came, or throws; then each entry is read by itself through a record
 * kind, and completed or checked by `readTask` or `readEdit`. These return a list of one or none,
 * so an unusable entry vanishes when the lists are flattened and the others stay.
 */
import { clockMinutes } from '../../../lib/civilDate'
import { isMap } from '../../../lib/isMap'
import { civilDate, type Kind, listOf, record, text } from '../../../lib/recordKinds'
import { capitalized, collapseSpaces, extractTags } from '../../../lib/titleText'
import { usualMinutes } from '../../../lib/usualMinutes'
import { priorities, type TaskDraft, type TaskPriority } from '../../../tasks'
import { tagKind } from '../../prompts/taskEstimate'
import { wholeMinutes } from '../../prompts/wholeMinutes'
import type { VoiceEdit } from '../voiceTypes'

// Models don't always keep to the form that they were asked for. What can be read of a reply is taken, field by field, so
// that the review shows what will be stored.

const firstKeys = 6

/**
 * Names the kind and some keys but no values, so the error doesn't repeat what the reply says.
 */
function describeReplyShape(reply: unknown): string {
  if (reply === null) return 'null'
  if (Array.isArray(reply)) return `array of ${reply.length}`
  if (!isMap(reply)) return typeof reply
  const keys = Object.keys(reply)
  return keys.length > 0 ? `object with keys ${keys.slice(0, firstKeys).join(', ')}` : 'empty object'
}

export class VoiceParseShapeError extends Error {
  override readonly name = 'VoiceParseShapeError'
  readonly code = 'VOICE_PARSE_SHAPE'

  constructor(readonly received: string) {
    super(`unexpected AI response shape: ${received}`)
  }
}

/** The entries of both lists, still unchecked. */
function entriesOf(reply: unknown): { newTasks?: unknown; edits?: unknown } {
  if (Array.isArray(reply)) return { newTasks: reply }
  if (isMap(reply)) {
    const { newTasks, edits, tasks, title, action, taskMatch } = reply
    // One real list is enough; `readAll` takes the other as empty if it is none. Two empty lists
    // are a valid answer too: nothing to do.
    if (Array.isArray(newTasks) || Array.isArray(edits)) return { newTasks, edits }
    if (Array.isArray(tasks)) return { newTasks: tasks }
    // Asked before the action, so a lone object that has both is read as a task.
    if (typeof title === 'string') return { newTasks: [reply] }
    if (typeof action === 'string' && typeof taskMatch === 'string') return { edits: [reply] }
  }
  throw new VoiceParseShapeError(describeReplyShape(reply))
}

/** "9:05" as well as "09:05". */
const clockTime: Kind<string> = value => {
  // '9:05' has four characters and becomes '09:05'. '24:00' keeps its length but is no time of
  // day, so the field counts as unreadable.
  const time = typeof value === 'string' ? value.trim().padStart(5, '0') : ''
  return clockMinutes(time) === null ? undefined : time
}

/**
 * Compared strictly: 3 is found, 'high' or 9 is not.
 */
const priority: Kind<TaskPriority> = value => priorities.find(level => level.value === value)?.value

const fields = { date: civilDate, time: clockTime, duration: wholeMinutes, priority }
/**
 * Only the title is required here. A duration of '45' is left out, and the task gets the usual
 * minutes instead.
 */
const taskKind = record({ ...fields, title: text, tags: listOf(tagKind), deadline: civilDate, notes: text }, ['title'])
const editKind = record({ ...fields, action: text, taskMatch: text, newTitle: text, tag: tagKind }, [
  'action',
  'taskMatch',
])

function readTask(entry: unknown, today: string): TaskDraft[] {
  const task = taskKind(entry)
  const title = capitalized(collapseSpaces(task?.title ?? ''))
  if (!task || !title) return []
  // Tags that stand in the title stay there and are taken off the separate list. Both sides must
  // be in lower case for this, and the set makes 'Work' and 'work' one tag.
  const written = extractTags(title)
  const tags = new Set(task.tags?.map(tag => tag.toLowerCase()))
  const time = task.time ?? null
  return [
    {
      title,
      tags: [...tags].filter(tag => !written.includes(tag)),
      // In the inbox a time would be lost.
      date: task.date ?? (time && today),
      time,
      duration: task.duration ?? usualMinutes,
      priority: task.priority ?? 0,
      deadline: task.deadline ?? null,
      notes: task.notes ?? '',
    },
  ]
}

/** None without what its action needs. */
function readEdit(entry: unknown): VoiceEdit[] {
  const edit = editKind(entry)
  const taskMatch = collapseSpaces(edit?.taskMatch ?? '')
  if (!edit || !taskMatch) return []
  const { action, date = null, time = null, duration, priority } = edit
  const newTitle = capitalized(collapseSpaces(edit.newTitle ?? ''))
  const tag = edit.tag?.toLowerCase()
  switch (action) {
    case 'move':
      // One of the two is enough. With a time alone the date stays null, since only the matched
      // task shows whether it lies in the inbox; `withMatch` then sets today.
      return date || time ? [{ taskMatch, action, date, time }] : []
    case 'changeDuration':
      return duration ? [{ taskMatch, action, duration }] : []
    case 'rename':
      return newTitle ? [{ taskMatch, action, newTitle }] : []
    case 'changePriority':
      // 0 is a priority like the others, so a plain truth test would lose the edit that resets it.
      return priority == null ? [] : [{ taskMatch, action, priority }]
    case 'addTag':
    case 'removeTag':
      return tag ? [{ taskMatch, action, tag }] : []
    case 'delete':
    case 'complete':
    case 'uncomplete':
      return [{ taskMatch, action }]
    default:
      // An action that isn't known is kept under its name instead of being dropped.
      return action.trim() ? [{ taskMatch, action: 'other', name: action.trim() }] : []
  }
}

const readAll = <T>(entries: unknown, read: (entry: unknown) => T[]) =>
  Array.isArray(entries) ? entries.flatMap(read) : []

/** Fails when nothing in the reply is what it was asked for. */
export function normalizeAiTaskReply(reply: unknown, today: string) {
  // The only step that throws by design: once a shape is accepted, bad entries just shorten the
  // lists, even to nothing.
  const { newTasks, edits } = entriesOf(reply)
  return { newTasks: readAll(newTasks, entry => readTask(entry, today)), edits: readAll(edits, readEdit) }
}
