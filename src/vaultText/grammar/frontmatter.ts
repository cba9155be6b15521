/*
 * Detects, adds and removes the block between "---" lines that opens a note.
 */
import { toDateKey } from '../../lib/civilDate'

export const hasFrontmatter = (text: string) => /^---\r?\n/.test(text)

/** New notes tell where they come from. */
export const ensureFrontmatter = (text: string, date = toDateKey(new Date())) =>
  hasFrontmatter(text) ? text : `---\ncreated: ${date}\nsource: Tolvane\n---\n${text}`

/**
 * A block that is never closed stays in the text.
 */
export const withoutFrontmatter = (text: string) => text.replace(/^---\r?\n(.*?\r?\n)??---\r?(\n|$)/s, '')
