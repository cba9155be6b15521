/*
 * Asks the model for one briefing: the feature picks the system prompt and the function that turns
 * the day into a prompt, and the reply comes back with its date and language.
 */
import { toDateKey } from '../../lib/civilDate'
import type { AiConfig } from '../aiConfig'
import { eveningReflectionPrompt, eveningReflectionSystemPrompt } from '../prompts/eveningReflection'
import { morningBriefingPrompt, morningBriefingSystemPrompt } from '../prompts/morningBriefing'
import { callAi, currentAiLanguage } from '../providers/callAi'
import { type BriefingDay, eveningData, morningData } from './briefingData'
import type { Briefing, BriefingFeature } from './keptBriefing'

const requests: Record<BriefingFeature, { system: string; prompt(day: BriefingDay): string }> = {
  morningSummary: { system: morningBriefingSystemPrompt, prompt: day => morningBriefingPrompt(morningData(day)) },
  eveningReflection: {
    system: eveningReflectionSystemPrompt,
    prompt: day => eveningReflectionPrompt(eveningData(day)),
  },
}

export async function writeBriefing(feature: BriefingFeature, day: BriefingDay, config: AiConfig): Promise<Briefing> {
  const { system, prompt } = requests[feature]
  // Noted before the wait, so a reply that arrives after midnight still carries the day that it
  // tells of.
  const asked = { date: toDateKey(day.now), language: currentAiLanguage() }
  return { ...asked, text: await callAi(system, prompt(day), config) }
}
