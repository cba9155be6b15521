/*
 * Offers the fitting candidates to the model and turns its reply into a task id with a reason.
 * Titles go out in plain form, with their tags listed apart.
 */
import { minuteOfDay, minutesToTime } from '../../lib/civilDate'
import { extractTags, plainTitle } from '../../lib/titleText'
import { hasId, type TaskId } from '../../tasks'
import type { AiConfig } from '../aiConfig'
import { frameSuggestionPrompt, frameSuggestionSystemPrompt, readFrameSuggestion } from '../prompts/frameSuggestion'
import { callAiForJson } from '../providers/callAi'
import { fitsWindow, type NudgeLists, nudgeCandidates } from './nudgeRules'

export interface Nudge {
  taskId: TaskId
  reason?: string
}

interface RunningFrame {
  label: string
  energyLevel: string
  tagAffinity: string[]
}

const sentAtMost = 20

/** Null when there is nothing to choose from, or the model has chosen none of it. */
export async function askForNudge(
  frame: RunningFrame,
  window: number,
  lists: NudgeLists,
  config: AiConfig,
): Promise<Nudge | null> {
  // Filtering comes before cutting, so tasks that are too long take none of the 20 places. Inbox
  // tasks come first in the list, so a full inbox can crowd out those of today.
  const offered = nudgeCandidates(lists)
    .filter(({ task }) => fitsWindow(task, window))
    .slice(0, sentAtMost)
  if (offered.length === 0) return null
  const { label, energyLevel, tagAffinity } = frame
  const prompt = frameSuggestionPrompt({
    currentTimeStr: minutesToTime(minuteOfDay(lists.thisMinute)),
    activeFrame: { label, energyLevel, tagAffinity, minutesRemaining: window },
    candidates: offered.map(({ task: { id, title, duration }, isInbox }) => ({
      id,
      title: plainTitle(title),
      tags: extractTags(title),
      duration: duration ?? null,
      isInbox,
    })),
  })
  const { taskId, reason } = readFrameSuggestion(await callAiForJson(frameSuggestionSystemPrompt, prompt, config))
  // The model may return an id that it was never given. Looking it up among the offered tasks
  // turns such a reply into null.
  const chosen = offered.find(({ task }) => hasId(taskId)(task))
  return chosen ? { taskId: chosen.task.id, reason } : null
}
