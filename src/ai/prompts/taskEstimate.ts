/*
 * Asks a model for the duration and tags of a task by its title, and reads both from the reply.
 * The duration decides whether the reply counts at all, while unusable tags are merely dropped.
 */
import { type Kind, listOf, record } from '../../lib/recordKinds'
import { isTagName } from '../../lib/titleText'
import { readReply } from '../providers/jsonReply'
import { promptLines } from './lines'
import { wholeMinutes } from './wholeMinutes'

export const durationTagsSystemPrompt = `You are a duration estimator for a day planner. You receive the title of a task and the tags that the user has, and estimate how long the task takes and which tags fit.

- "duration": one of 15, 30, 45, 60, 90, 120, 180, 240 (minutes)
- "tags": one or two best-fitting tags. Prefer known ones; otherwise use short lower-case words, single or hyphenated.

Reply with ONLY a JSON object, such as:
{"duration": 30, "tags": ["errands"]}`

export const durationTagsPrompt = (title: string, knownTags: string[]) =>
  promptLines(`Task: "${title}"`, `Known tags: ${knownTags.join(', ') || 'none yet'}`)

/** Without its "#", as a title can hold it. */
export const tagKind: Kind<string> = value => {
  // Spaces go first, so that a "#" behind them is still found at the start; only one "#" is
  // removed. Anything but a string becomes empty text and is left to `isTagName`.
  const name = typeof value === 'string' ? value.trim().replace(/^#/, '') : ''
  return isTagName(name) ? name : undefined
}

const estimateKind = record({ duration: wholeMinutes, tags: listOf(tagKind) }, ['duration'])

export interface TaskEstimate {
  minutes: number
  tags: string[]
}

export function readTaskEstimate(reply: unknown): TaskEstimate {
  const { duration, tags } = readReply(estimateKind, reply)
  // Renames `duration` to `minutes` and gives an empty list where tags are missing or are no list.
  return { minutes: duration, tags: tags ?? [] }
}
