/*
 * Asks the model for a summary of a week, with its figures written into the prompt, and returns
 * the answer of `callAi`.
 */
import type { AiConfig } from '../aiConfig'
import { type WeekStatistics, weeklySummaryPrompt, weeklySummarySystemPrompt } from '../prompts/weeklySummary'
import { callAi } from '../providers/callAi'

export const askForSummary = (week: WeekStatistics, config: AiConfig) =>
  callAi(weeklySummarySystemPrompt, weeklySummaryPrompt(week), config)
