import type { AiConfig } from '../aiConfig'
import { type OwnPlans, ownTags } from '../ownTags'
import { durationTagsPrompt, durationTagsSystemPrompt, readTaskEstimate } from '../prompts/taskEstimate'
import { callAiForJson } from '../providers/callAi'

export const askForEstimate = async (title: string, plans: OwnPlans, config: AiConfig) =>
  readTaskEstimate(await callAiForJson(durationTagsSystemPrompt, durationTagsPrompt(title, ownTags(plans)), config))
