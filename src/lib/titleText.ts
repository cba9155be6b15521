// What the text of a title means: web links, wiki links and tags inside it, and the forms without them.

/** A web address, for use inside other patterns (flags "i" and "u"). */
const addressForm = (length: string) => `https?:\\/\\/[^\\s<>"{}|\\\\^\`\\[\\]]${length}`
export const webAddressForm = addressForm('+')
/** For a pattern that reads again what follows an address: without a limit, many in one word would take it minutes. */
export const shortAddressForm = addressForm('{1,4000}')
/** The name of a tag, without its "#" (flag "u"). */
export const tagName = '\\p{L}[\\p{L}\\p{N}_\\/\\-]*'

const markdownLinkForm = '\\[([^\\[\\]]+)\\]\\(((?:[^\\s()]|\\([^\\s()]*\\))+)\\)'
const webLinks = new RegExp(`${markdownLinkForm}|${webAddressForm}`, 'giu')
const wikiLinks = /\[\[([^[\]|]+)(?:\|([^[\]]*))?\]\]/g
// Addresses are matched too, so that a "#" inside one starts no tag.
const tagsAndAddresses = new RegExp(`${webAddressForm}|#(${tagName})`, 'giu')
const wholeTagName = new RegExp(`^${tagName}$`, 'u')
const wholeMarkdownLink = new RegExp(`^${markdownLinkForm}$`, 'u')
const wholeWebAddress = new RegExp(`^${webAddressForm}$`, 'iu')

export const capitalized = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)
export const collapseSpaces = (text: string) => text.replace(/\s+/g, ' ').trim()

/** In a note, a title that begins like a time or a date has a backslash there, which nobody is shown. */
export const withoutBackslash = (title: string) =>
  title.replace(/^(\d{1,2})\\(?=:\d\d)|^(\d{4})\\(?=-\d\d-\d\d)/, '$1$2')

interface TextPiece {
  text: string
}

interface WebLinkPiece {
  href: string
  label: string
}

interface WikiLinkPiece {
  note: string
  label: string
}

/** Cuts a text at the matches of a pattern; a match that `pieceOf` refuses, or its unused end, stays text. */
function splitText<Piece>(text: string, pattern: RegExp, pieceOf: (match: RegExpMatchArray) => [Piece, number] | null) {
  const pieces: (TextPiece | Piece)[] = []
  let textStart = 0
  for (const match of text.matchAll(pattern)) {
    const found = pieceOf(match)
    if (!found) continue
    const [piece, length] = found
    if (match.index > textStart) pieces.push({ text: text.slice(textStart, match.index) })
    pieces.push(piece)
    textStart = match.index + length
  }
  if (textStart < text.length) pieces.push({ text: text.slice(textStart) })
  return pieces
}

// Web links

/** An address in running text ends before the first ")" that it has not opened itself. */
export function trimAddress(address: string): string {
  let open = 0
  for (let at = 0; at < address.length; at++) {
    if (address[at] === '(') open++
    if (address[at] === ')' && --open < 0) return address.slice(0, at)
  }
  return address
}

const runsCode = (address: string) =>
  URL.canParse(address) && /^(javascript|data|vbscript):$/.test(new URL(address).protocol)

/** The text cut at its markdown links and bare web addresses. */
export const splitWebLinks = (text: string): (TextPiece | WebLinkPiece)[] =>
  splitText<WebLinkPiece>(text, webLinks, ([whole, label, target]) => {
    if (label !== undefined && target !== undefined) {
      return runsCode(target) ? null : [{ href: target, label }, whole.length]
    }
    const href = trimAddress(whole)
    return [{ href, label: href.replace(/^https?:\/\//i, '').replace(/\/$/, '') }, href.length]
  })

export const isSingleWebAddress = (text: string) => wholeWebAddress.test(text.trim())

/** Markdown links give way to their labels, bare addresses stay. */
const withoutMarkdown = (text: string) =>
  text.replace(webLinks, (whole, label?: string, target?: string) =>
    label !== undefined && target !== undefined && !runsCode(target) ? label : whole,
  )

// Wiki links: [[note]], [[folder/note#heading]], [[note|shown name]]

function wikiLinkLabel(note: string, alias: string | undefined): string {
  const fileName = note.split('#')[0]?.split('/').at(-1)
  return alias?.trim() || fileName?.trim() || note
}

/** The text cut at its wiki links. */
export const splitWikiLinks = (text: string): (TextPiece | WikiLinkPiece)[] =>
  splitText<WikiLinkPiece>(text, wikiLinks, ([whole, target = '', alias]) => {
    const note = target.trim()
    return note ? [{ note, label: wikiLinkLabel(note, alias) }, whole.length] : null
  })

/** The notes that a title links to. */
export const titleWikiLinks = (title: string) =>
  splitWikiLinks(title).flatMap(piece => ('note' in piece ? [piece.note] : []))

// Tags

const tagNames = (matches: string[]) => matches.filter(found => found.startsWith('#')).map(found => found.slice(1))

/** The names of the tags as written, without "#". */
export const writtenTags = (text: string) => tagNames(text.match(tagsAndAddresses) ?? [])

/** The tags of a text in their order, lower-cased and without "#". */
export const extractTags = (text: string) => writtenTags(text).map(tag => tag.toLowerCase())

/** The tags of many titles, lower-cased. No tag reaches beyond its line, and one search is far quicker than many. */
export const tagsOfTitles = (titles: string[]) =>
  tagNames([...new Set(titles.join('\n').match(tagsAndAddresses))]).map(tag => tag.toLowerCase())

export const stripTagWords = (text: string) =>
  text.replace(tagsAndAddresses, (whole, name?: string) => (name === undefined ? whole : ''))

const tagsAtEnd = new RegExp(`(\\s#${tagName})*$`, 'u')
/** Where a title's words end and its last tags begin: what is typed behind those would become a part of them. */
export const endOfWords = (title: string) => title.search(tagsAtEnd)

/** Takes one tag out of a title, whatever its letter case. */
export function stripTagFromTitle(title: string, tag: string): string {
  const unwanted = tag.toLowerCase()
  return collapseSpaces(
    title.replace(tagsAndAddresses, (whole, name?: string) => (name?.toLowerCase() === unwanted ? '' : whole)),
  )
}

const linksAndTags = new RegExp(`${wikiLinks.source}|${webLinks.source}|#${tagName}`, 'giu')
const writtenLinksAndTags = (title: string): string[] => title.match(linksAndTags) ?? []

/** The label of a link belongs to the words, and goes with them. */
const withoutLabel = (link: string) =>
  link.replace(wholeMarkdownLink, (whole, _label, target: string) => (isSingleWebAddress(target) ? target : whole))

/** A title in other words: its links and tags stay. */
export function withOtherWords(title: string, words: string): string {
  const written = writtenLinksAndTags(words.toLowerCase())
  const kept = writtenLinksAndTags(title).map(withoutLabel)
  return [words, ...new Set(kept.filter(part => !written.includes(part.toLowerCase())))].join(' ')
}

export const isTagName = (text: string) => wholeTagName.test(text)

// Titles as they are shown

/** A title without link notation. Wiki links go, unless nothing but tags would remain. */
export function displayTitle(title: string): string {
  if (!title.includes('[')) return collapseSpaces(title)
  const pieces = splitWikiLinks(withoutMarkdown(title))
  const text = collapseSpaces(pieces.map(piece => ('text' in piece ? piece.text : '')).join(' '))
  const link = pieces.find(piece => 'note' in piece)
  return link && !stripTagWords(text).trim() ? `${link.label} ${text}`.trim() : text
}

/** The display title without its tags. */
export const plainTitle = (title: string) => collapseSpaces(stripTagWords(displayTitle(title)))

/** The title's words with every link, of the web or of the vault, shown by its label. */
export const plainLinkTitle = (title: string) =>
  collapseSpaces(
    stripTagWords(
      splitWikiLinks(withoutMarkdown(title))
        .map(piece => ('text' in piece ? piece.text : piece.label))
        .join(''),
    ),
  )

/** The display title and the tag that ends it, if one does. */
export function splitTrailingTag(title: string): [string, string | null] {
  const shown = displayTitle(title)
  const [, text, tag] = shown.match(/^(.*) (#\p{L}[\p{L}\p{N}_]*)$/su) ?? []
  return text === undefined || tag === undefined ? [shown, null] : [text, tag]
}

/** The plain title in at most 48 characters. */
export function shortLabel(title: string): string {
  const characters = [...plainTitle(title)]
  return characters.length > 48 ? `${characters.slice(0, 47).join('').trimEnd()}…` : characters.join('')
}
