import { stripTagWords } from '../../lib/titleText'
import type { AiConfig } from '../aiConfig'
import type { OwnPlans } from '../ownTags'

/** What an estimate is asked for: the title without the signs of quick entry. Null when too little is left. */
export function wordsToEstimate(title: string): string | null {
  const words = stripTagWords(title)
    .replace(/#[\p{L}\p{N}_]+|[@~]\S+|%\d+|\^\S*/gu, '')
    .trim()
  return words.length < 3 ? null : words
}

/** How long a task takes, and its tags. */
export async function askForEstimate(words: string, plans: OwnPlans, config: AiConfig) {
  // Fetched with the first question: most people ask none.
  const { askForEstimate: ask } = await import('./askForEstimate')
  return ask(words, plans, config)
}
