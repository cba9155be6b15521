import type { readOwnLanguage } from './ownPhrases'

let reader: typeof readOwnLanguage | undefined

/** What reads days and hours in the language of the interface, once it was fetched. */
export const ownReader = () => reader

/** English needs none. Answers whether it has just arrived. */
export async function fetchOwnReader(language: string): Promise<boolean> {
  if (reader || language === 'en') return false
  reader = (await import('./ownPhrases')).readOwnLanguage
  return true
}
