import { displayTitle } from '../../lib/titleText'
import type { AiConfig } from '../aiConfig'
import { readSubtasks, subtasksPrompt, subtasksSystemPrompt } from '../prompts/subtasks'
import { callAiForJson } from '../providers/callAi'

export async function askForSubtasks({ title, notes }: { title: string; notes?: string }, config: AiConfig) {
  const prompt = subtasksPrompt(displayTitle(title), notes)
  return readSubtasks(await callAiForJson(subtasksSystemPrompt, prompt, config))
}
