import { queryPattern } from './queryPattern'

interface TextMatch {
  before: string
  match: string
  after: string
}

const longText = 80
const shownAround = 30

/** A cut may have left half of an emoji at an end. */
const wholeCharacters = (text: string) => text.replace(/^[\uDC00-\uDFFF]|[\uD800-\uDBFF]$/g, '')

/** Where a text holds the query, cut around it when the text is long. None without a match. */
export function highlightMatch(text: string, query: string): TextMatch | null {
  const found = query && queryPattern(query).exec(text)
  if (!found) return null
  const end = found.index + found[0].length
  const isCut = text.length > longText
  const from = isCut ? Math.max(0, found.index - shownAround) : 0
  const to = isCut ? end + shownAround : text.length
  return {
    before: (from > 0 ? '…' : '') + wholeCharacters(text.slice(from, found.index)),
    match: found[0],
    after: wholeCharacters(text.slice(end, to)) + (to < text.length ? '…' : ''),
  }
}
