import { isComposing } from '../../lib/composition'
import type { Suggestion } from './suggestions'
import type { TitleFields, UsedFragment } from './titleMemory'

// Choosing from the suggestion list, the same in the add form and in titles that are edited in place.

function fieldsOf(suggestion: Suggestion): TitleFields {
  switch (suggestion.type) {
    case 'tag':
    case 'note':
      return {}
    case 'time':
      return { startTime: suggestion.value, isAllDay: false }
    case 'date':
      return { date: suggestion.value }
    case 'deadline':
      return { deadline: suggestion.value }
    case 'priority':
      return { priority: suggestion.value }
    case 'duration':
      return { duration: suggestion.value }
  }
}

/** Tags and links stay in the title. */
const staysInTitle = ({ type }: Suggestion) => type === 'tag' || type === 'note'

/** What the first suggestion sets while the title is being typed. A mere "%" means nothing yet. */
export function fragmentInUse(title: string, [first]: Suggestion[]): UsedFragment | null {
  if (!first || staysInTitle(first)) return null
  const text = title.slice(first.startIndex, first.endIndex).trimEnd()
  return text === '%' ? null : { text, fields: fieldsOf(first) }
}

interface ChosenTitle {
  title: string
  caret: number
  used: UsedFragment | null
}

/** Puts a suggestion into the title. A blank follows what was chosen by a key, and every tag and link. */
export function applySuggestion(title: string, suggestion: Suggestion, byKey: boolean): ChosenTitle {
  const { startIndex, endIndex, keyword } = suggestion
  const typed = title.slice(startIndex, endIndex).trimEnd()
  const text = keyword === undefined ? typed : typed.charAt(0) + keyword
  const after = title.slice(endIndex)
  const needsBlank = byKey || staysInTitle(suggestion)
  return {
    title: title.slice(0, startIndex) + text + (needsBlank && !/^\s/.test(after) ? ' ' : '') + after,
    caret: startIndex + text.length + (needsBlank ? 1 : 0),
    used: staysInTitle(suggestion) ? null : { text, fields: fieldsOf(suggestion) },
  }
}

type PressedKey = Pick<KeyboardEvent, 'key' | 'keyCode' | 'isComposing' | 'shiftKey' | 'ctrlKey' | 'altKey' | 'metaKey'>

/** Space goes on typing "@next friday", "~5 pm", "#art show" and "50 % of it". */
function spaceGoesOn(title: string, suggestion: Suggestion): boolean {
  const { type, startIndex, endIndex } = suggestion
  const partial = title
    .slice(startIndex + 1, endIndex)
    .trim()
    .toLowerCase()
  return staysInTitle(suggestion) || partial === '' || (type === 'time' ? /^\d+$/.test(partial) : partial === 'next')
}

/** What a key does to the open list: it chooses a suggestion, selects another one or, with null, is none of its business. */
export function readListKey(
  event: PressedKey,
  title: string,
  suggestions: Suggestion[],
  selectedIndex: number,
): { chosen: Suggestion } | { selectedIndex: number } | null {
  const selected = suggestions[selectedIndex]
  if (!selected || isComposing(event) || event.shiftKey || event.ctrlKey || event.altKey || event.metaKey) return null
  const count = suggestions.length
  switch (event.key) {
    case 'ArrowDown':
      return { selectedIndex: (selectedIndex + 1) % count }
    case 'ArrowUp':
      return { selectedIndex: (selectedIndex + count - 1) % count }
    case ' ':
      return spaceGoesOn(title, selected) ? null : { chosen: selected }
    case 'Tab':
      return { chosen: selected }
    default:
      return null
  }
}
