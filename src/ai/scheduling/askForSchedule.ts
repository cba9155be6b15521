/*
 * Turns tasks and free slots into a question, sends it to the model and reads the reply as a
 * proposal. The two features differ only in their prompts and in the days offered. The reply isn't
 * compared with the calendar here; checkProposal does that whenever the proposal is drawn.
 */
import { i18n } from '../../core'
import { displayTitle, extractTags } from '../../lib/titleText'
import type { Task } from '../../tasks'
import type { AiConfig } from '../aiConfig'
import {
  inboxSchedulingPrompt,
  inboxSchedulingSystemPrompt,
  readScheduleProposal,
  reschedulePrompt,
  rescheduleSystemPrompt,
  type ScheduleProposal,
  type SchedulingTask,
} from '../prompts/scheduling'
import { callAiForJson } from '../providers/callAi'
import { minutesFor } from './proposal'
import type { SchedulingFeature } from './schedulableTasks'
import { type FrameDays, offeredSlots } from './scheduleSlots'

const requests = {
  smartScheduling: {
    system: inboxSchedulingSystemPrompt,
    prompt: inboxSchedulingPrompt,
  },
  aiReschedule: {
    system: rescheduleSystemPrompt,
    prompt: reschedulePrompt,
  },
}

/**
 * The length comes from minutesFor, which checkProposal uses too, so the model is told the same
 * minutes that its placement is later measured by.
 */
const asSchedulingTask = (task: Task): SchedulingTask => ({
  id: task.id,
  title: displayTitle(task.title),
  duration: minutesFor(task),
  priority: task.priority ?? 0,
  deadline: task.deadline ?? null,
  tags: extractTags(task.title),
})

export async function askForSchedule(
  feature: SchedulingFeature,
  tasks: Task[],
  days: FrameDays,
  config: AiConfig,
): Promise<ScheduleProposal> {
  const { system, prompt } = requests[feature]
  const slots = offeredSlots(feature, days)
  // With no free slot the model isn't asked at all, and the caller gets this translated text as
  // the error.
  if (slots.length === 0) throw new Error(i18n.t(`ai.${feature}.nothingFree`))
  const question = prompt({ todayDate: days.today, slots, tasks: tasks.map(asSchedulingTask) })
  return readScheduleProposal(await callAiForJson(system, question, config))
}
