/*
 * Asks a model to pick one task for the time block that is running, and reads what it answers. The
 * system prompt sets the rules and the JSON to reply with, while `frameSuggestionPrompt` writes
 * the block and a line for each candidate into the user message. `readFrameSuggestion` then holds
 * the reply against `suggestionKind`. The id in a candidate's line is what the model has to send
 * back as `taskId`.
 */
import { record, recordId, text } from '../../lib/recordKinds'
import { readReply } from '../providers/jsonReply'
import { promptLines } from './lines'

export const frameSuggestionSystemPrompt = `You are a task-matching assistant. You pick the single best task for the user's active time block.

Rules:
- Tag affinity comes first. When the frame has affinity tags, only tasks whose tags field contains at least one of those exact tags qualify. Never infer tags from titles. When no task matches, ignore the affinity.
- Then energy: high energy favours deep or complex work, low energy admin or easy tasks.
- Time is a hard limit: never pick a task whose duration exceeds the minutes remaining. Tasks without a duration may be picked.

Reply with ONLY a JSON object:
{"taskId": "an id from the candidates", "taskTitle": "its title", "reason": "one short sentence"}`

export interface FrameCandidate {
  id: string | number
  title: string
  tags: string[]
  duration: number | null
  isInbox: boolean
}

export interface FrameSuggestionData {
  /** "HH:MM" */
  currentTimeStr: string
  activeFrame: { label: string; energyLevel: string; minutesRemaining: number; tagAffinity: string[] }
  candidates: FrameCandidate[]
}

/**
 * A part with nothing to tell adds no entry, so no stray " | " is left: with no tags, no duration
 * and no inbox mark, the line is just `- id: b | "Report"`. A duration of 0 is left out like null,
 * so the model sees a task without a duration.
 */
const candidateLine = ({ id, title, tags, duration, isInbox }: FrameCandidate) =>
  [
    `- id: ${id} | "${title}"`,
    ...(tags.length > 0 ? [`tags: ${tags.join(', ')}`] : []),
    ...(duration ? [`~${duration}min`] : []),
    ...(isInbox ? ['(inbox)'] : []),
  ].join(' | ')

export function frameSuggestionPrompt({ currentTimeStr, activeFrame, candidates }: FrameSuggestionData): string {
  const { label, energyLevel, minutesRemaining, tagAffinity } = activeFrame
  return promptLines(
    `Current time: ${currentTimeStr}`,
    `Active frame: "${label}" (${energyLevel} energy, ${minutesRemaining} min remaining)`,
    tagAffinity.length > 0 && `Frame tag affinity: ${tagAffinity.join(', ')}`,
    '',
    'Candidate tasks (pick one):',
    ...candidates.map(candidateLine),
  )
}

const suggestionKind = record({ taskId: recordId, reason: text })

/** Without a `taskId`, the model has found none. */
export const readFrameSuggestion = (reply: unknown) => readReply(suggestionKind, reply)
