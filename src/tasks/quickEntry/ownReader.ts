import type { ListsByLanguage } from './reader/kinds'

let lists: ListsByLanguage | undefined

/** The words of the other languages, once they were fetched. */
export const ownWords = () => lists

/** English needs none. Answers whether they have just arrived. */
export async function fetchOwnReader(language: string): Promise<boolean> {
  if (lists || language === 'en') return false
  lists = (await import('./reader/words')).ownLanguages
  return true
}
