import { collapseSpaces } from '../../lib/titleText'
import { followsWord, hideLinks, wordCharacter } from './hiddenText'
import { cutOut, hasName, stripSpans } from './parser'
import type { QuickEntrySpan } from './span'

// While a title is edited, the words and notations that have set a field stay in it. When it is stored, they go.

const goesOn = new RegExp(`^(?:[!_]|[-/:,]?${wordCharacter})`, 'u')

/** Where a fragment stands in a title as a whole: "@tod" does not stand in "@todo". */
function findFragment(title: string, fragment: string) {
  const readable = hideLinks(title)
  for (let start = readable.indexOf(fragment); start >= 0; start = readable.indexOf(fragment, start + 1)) {
    const end = start + fragment.length
    if (!followsWord(title, start) && !goesOn.test(title.slice(end))) return { start, end }
  }
  return null
}

export const standsInTitle = (title: string, fragment: string) => findFragment(title, fragment) !== null

function cutFragment(title: string, fragment: string): string {
  const found = findFragment(title, fragment)
  return found ? cutOut(title, found) : title
}

/**
 * A title as it is stored: without the spans and the notations that have set a field, and without any others, so that
 * the "$50" of a price stays. When nothing but tags would remain, the typed text is the title.
 */
export function normalizeTaskTitle(title: string, fragments: string[] = [], spans: QuickEntrySpan[] = []): string {
  // The longest first: "~5" is also the beginning of "~5 pm".
  const longestFirst = fragments.toSorted((a, b) => b.length - a.length)
  const rest = collapseSpaces(longestFirst.reduce(cutFragment, stripSpans(title, spans)))
  return hasName(rest) ? rest : collapseSpaces(title)
}
