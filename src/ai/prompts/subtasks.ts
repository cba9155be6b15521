/*
 * Asks a model to split one task into smaller ones and turns the reply into titles with optional
 * durations. `readSubtasks` is lenient with single entries but throws when none of them is usable.
 */
import { listOf, record, text } from '../../lib/recordKinds'
import { readReply, unexpectedShape } from '../providers/jsonReply'
import { promptLines } from './lines'
import { wholeMinutes } from './wholeMinutes'

export const subtasksSystemPrompt = `You are a project decomposition assistant. You split one task into 3 to 8 concrete, actionable subtasks, each of which can be done in one focused stretch of work.

Reply with ONLY a JSON object, and nothing outside it:
{"subtasks": [{"title": "2 to 8 words", "duration": 30}]}

"duration" is the estimated time in whole minutes, one of 15, 20, 30, 45, 60, 90, 120.`

export const subtasksPrompt = (title: string, notes = '') =>
  promptLines(`Task: "${title}"`, notes.trim() !== '' && `Notes: "${notes.trim()}"`)

/**
 * Only the title is required: a duration that `wholeMinutes` refuses, such as 0.5, is left out and
 * the subtask stays.
 */
const subtaskKind = record({ title: text, duration: wholeMinutes }, ['title'])
/** Some models answer with the titles alone. */
const titleOrSubtask: typeof subtaskKind = value => subtaskKind(typeof value === 'string' ? { title: value } : value)
const subtasksKind = record({ subtasks: listOf(titleOrSubtask) })

export function readSubtasks(reply: unknown): { title: string; duration?: number }[] {
  const { subtasks } = readReply(subtasksKind, reply)
  // Returning an empty array from `flatMap` removes an entry, so trimming and dropping blank
  // titles take one pass.
  const titled = (subtasks ?? []).flatMap(({ title, duration }) =>
    title.trim() ? { title: title.trim(), ...(duration && { duration }) } : [],
  )
  if (titled.length === 0) throw unexpectedShape()
  return titled
}
