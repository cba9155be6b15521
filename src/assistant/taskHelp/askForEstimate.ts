/*
 * Sends a title and the known tags to the model and reads its JSON reply as an estimate; if the
 * call rejects, so does this.
 */
import type { AiConfig } from '../aiConfig'
import { durationTagsPrompt, durationTagsSystemPrompt, readTaskEstimate } from '../prompts/taskEstimate'
import { callAiForJson } from '../providers/callAi'

export const askForEstimate = async (title: string, knownTags: string[], config: AiConfig) =>
  readTaskEstimate(await callAiForJson(durationTagsSystemPrompt, durationTagsPrompt(title, knownTags), config))
