import { toDateKey } from '../../../lib/civilDate'
import { breathe } from '../../../platform/pageTime'
import type { AiConfig } from '../../aiConfig'
import { type OwnPlans, ownTags } from '../../ownTags'
import { voiceParsePrompt, voiceParseSystemPrompt } from '../../prompts/voiceParse'
import { callAiForJson } from '../../providers/callAi'
import type { VoiceEdit } from '../voiceTypes'
import { buildTaskContextForAI, type KnownTasks, resolveTaskMatch } from './knownTasks'
import { normalizeAiTaskReply } from './taskReply'

interface Question {
  text: string
  /** The tasks as they are: while the model thinks, they may change. */
  known(): KnownTasks & OwnPlans
  calledOff: AbortSignal
}

function withMatch(edit: VoiceEdit, present: KnownTasks) {
  const match = resolveTaskMatch(edit.taskMatch, present, edit.action === 'uncomplete')
  // In the inbox a time would be lost.
  const isToday = edit.action === 'move' && !edit.date && match.source === 'inbox'
  return { ...edit, ...match, ...(isToday && { date: present.today }) }
}

/** The titles of many years are read between the frames in which the page draws the question and its answer. */
export async function askModel({ text, known, calledOff }: Question, config: AiConfig) {
  await breathe()
  const system = voiceParseSystemPrompt({
    todayDate: toDateKey(new Date()),
    existingTags: ownTags(known()),
    timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    existingTasks: buildTaskContextForAI(known()),
  })
  const reply = await callAiForJson(system, voiceParsePrompt(text), config, calledOff)
  const present = known()
  const { newTasks, edits } = normalizeAiTaskReply(reply, present.today)
  const matched = []
  for (const edit of edits) {
    matched.push(withMatch(edit, present))
    await breathe()
  }
  return { tasks: newTasks, edits: matched }
}
