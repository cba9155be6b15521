/*
 * Builds the prompts that ask a model to split a task, and reads its reply into a list of
 * subtasks. The JSON shape that the system prompt demands and the record kind that reads it have
 * to change together.
 */
import { listOf, record, text } from '../../lib/recordKinds'
import { readReply } from '../providers/jsonReply'
import { promptLines } from './lines'
import { wholeMinutes } from './wholeMinutes'

export const subtasksSystemPrompt = `You are a project decomposition assistant. You split one task into 3 to 8 concrete, actionable subtasks, each of which can be done in one focused stretch of work.

Reply with ONLY a JSON object, and nothing outside it:
{"subtasks": [{"title": "2 to 8 words", "duration": 30}]}

"duration" is the estimated time in whole minutes, one of 15, 20, 30, 45, 60, 90, 120.`

export const subtasksPrompt = (title: string, notes = '') =>
  promptLines(`Task: "${title}"`, notes.trim() !== '' && `Notes: "${notes.trim()}"`)

const subtasksKind = record({ subtasks: listOf(record({ title: text, duration: wholeMinutes }, ['title'])) })

export function readSubtasks(reply: unknown): { title: string; duration?: number }[] {
  const { subtasks } = readReply(subtasksKind, reply)
  // An entry whose title is only spaces is dropped, and without a duration the key is left out,
  // not set to undefined: ' Call ' alone gives { title: 'Call' }.
  return (subtasks ?? []).flatMap(({ title, duration }) =>
    title.trim() ? { title: title.trim(), ...(duration && { duration }) } : [],
  )
}
