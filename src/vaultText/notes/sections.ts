import { codeLines } from '../grammar/codeLines'
import { hasFrontmatter } from '../grammar/frontmatter'

// The description of a goal or project is the opening text of its note: below frontmatter and title, and above the next
// heading.

export const normalizeNewlines = (text: string) => text.replace(/\r\n?/g, '\n')

/** Tells whether a text is still the one that an edit began with. */
export function noteTextHash(text: string): string {
  const clean = normalizeNewlines(text)
  let hash = 0x811c9dc5
  for (let index = 0; index < clean.length; index++) hash = Math.imul(hash ^ clean.charCodeAt(index), 0x01000193)
  return (hash >>> 0).toString(16).padStart(8, '0')
}

const isBlank = (line: string | undefined) => !line?.trim()

interface NoteParts {
  head: string
  section: string
  tail: string
}

export function noteSectionParts(text: string): NoteParts {
  const clean = normalizeNewlines(text)
  const lines = clean.split('\n')
  let start = 0
  if (hasFrontmatter(clean)) {
    const closing = lines.indexOf('---', 1)
    start = closing < 0 ? lines.length : closing + 1
  }
  while (start < lines.length && isBlank(lines[start])) start++
  if (/^#\s/.test(lines[start] ?? '')) start++
  const rest = lines.slice(start)
  const code = codeLines(rest)
  const heading = rest.findIndex((line, index) => /^#{1,6}\s/.test(line) && !code.has(index))
  const end = heading < 0 ? lines.length : start + heading
  let [from, to] = [start, end]
  while (from < to && isBlank(lines[from])) from++
  while (to > from && isBlank(lines[to - 1])) to--
  return {
    head: lines.slice(0, start).join('\n') + (start > 0 ? '\n' : ''),
    section: lines.slice(from, to).join('\n'),
    tail: lines.slice(end).join('\n'),
  }
}

// A heading would end the description. One blank further in, it remains a heading, and its section part of the text.
const withInnerHeadings = (description: string) => changeHeadings(description, /^(?= *#{1,6}\s)/, ' ')
const asTyped = (section: string) => changeHeadings(section, /^ (?= *#{1,6}\s)/, '')

function changeHeadings(text: string, start: RegExp, indentation: string): string {
  const lines = text.split('\n')
  const code = codeLines(lines)
  return lines.map((line, index) => (code.has(index) ? line : line.replace(start, indentation))).join('\n')
}

export const readNoteDescription = (text: string) => asTyped(noteSectionParts(text).section)

export function replaceNoteDescription(text: string, content: string): string {
  const { head, tail } = noteSectionParts(text)
  const description = withInnerHeadings(normalizeNewlines(content).trim())
  const block = description && `${description}\n`
  return head + block + (tail && block && '\n') + tail
}

/** What is parted by blank lines. */
export const paragraphBlocks = (text: string) =>
  normalizeNewlines(text)
    .replace(/[^\S\n]+$/gm, '')
    .split(/\n{2,}/)
    .map(block => block.replace(/^\n+|\n+$/g, ''))
    .filter(Boolean)

/** Whether a text has these paragraphs one after the other. */
export function containsBlockRun(haystack: string, needle: string): boolean {
  const [blocks, run] = [paragraphBlocks(haystack), paragraphBlocks(needle)]
  return run.length === 0 || blocks.some((_, start) => run.every((block, index) => blocks[start + index] === block))
}

export interface ChangedText {
  text: string
  changed: boolean
}

/** What templates say where a description will stand. */
const placeholders = ['One line on what done looks like.', 'Why this matters, and what finished looks like.']

function withParagraph(text: string, paragraph: string): ChangedText {
  const description = readNoteDescription(text)
  if (containsBlockRun(description, paragraph)) return { text: normalizeNewlines(text), changed: false }
  const joined = description ? `${description}\n\n${paragraph}` : paragraph
  return { text: replaceNoteDescription(text, joined), changed: true }
}

export function mergeNoteDescription(text: string, addition: string): ChangedText {
  const paragraph = normalizeNewlines(addition).trim()
  const isReplaced = paragraph && placeholders.includes(readNoteDescription(text).trim())
  return isReplaced ? { text: replaceNoteDescription(text, paragraph), changed: true } : withParagraph(text, paragraph)
}

/** Keeps the vault's description, and sets below it what was written here meanwhile. `at` is told in UTC. */
export function appendEditedInCallout(text: string, content: string, at: string): ChangedText {
  const edited = normalizeNewlines(content).trim()
  if (containsBlockRun(readNoteDescription(text), edited)) return { text: normalizeNewlines(text), changed: false }
  const title = `> [!note] Edited in Tolvane ${at.trim()}`.trimEnd()
  return withParagraph(text, [title, ...edited.split('\n').map(line => `> ${line}`)].join('\n'))
}
