/*
 * Takes the marks off the end of a task's text and writes them anew. Both splitters match only at
 * the very end, where the `^tl-` reference stands last, so `splitBlockId` has to run first and
 * hand its `text` on to `splitCompletionSuffix`. The formatters return an empty string when there
 * is nothing to add.
 */
import type { LineFormat } from './lineMetadata'

// What stands behind the title on a task's line: when it was done, and the reference by which it is known.

const blockReference = /\s\^tl-([0-9a-z]+)\s*$/

export function splitBlockId(text: string): { text: string; blockId: string | null } {
  const match = blockReference.exec(text)
  return match ? { text: text.slice(0, match.index).trimEnd(), blockId: match[1] ?? null } : { text, blockId: null }
}

/** A reference of any kind: nothing may follow it, or it is none any more. */
export const endsWithBlockReference = (title: string) => /(^|\s)\^[A-Za-z0-9-]+$/.test(title.trimEnd())

export const blockIdSuffix = (blockId: string | null | undefined, title: string) =>
  !blockId || title.includes('^tl-') || endsWithBlockReference(title) ? '' : ` ^tl-${blockId}`

const beginsWithDate = (text: string) => /^\d{4}-\d\d-\d\d/.test(text)

export function splitCompletionSuffix(text: string): { text: string; completedAt: string | null } {
  const signed = /\s✅\s*(\d{4}-\d\d-\d\d)\s*$/.exec(text)
  if (signed) return { text: text.slice(0, signed.index).trimEnd(), completedAt: signed[1] ?? null }
  const field = /\s\[completed::([^\]]*)\]\s*$/.exec(text)
  if (!field) return { text, completedAt: null }
  const value = (field[1] ?? '').trim()
  // "[completed:: soon]" is cut off as well, but as it begins with no date, `completedAt` is null.
  return { text: text.slice(0, field.index).trimEnd(), completedAt: beginsWithDate(value) ? value : null }
}

export function formatCompletionSuffix(
  completed: boolean,
  completedAt: string | null | undefined,
  format: LineFormat | null | undefined,
  title: string,
): string {
  // Behind "Essay ^para1" a mark would end that reference, so the completion date is left out.
  if (!completed || !completedAt || !format || endsWithBlockReference(title)) return ''
  return format === 'tasks' ? ` ✅ ${completedAt.slice(0, 10)}` : ` [completed:: ${completedAt}]`
}

export const lineCompletionDate = (text: string) => splitCompletionSuffix(text).completedAt?.slice(0, 10) ?? null

export function completedOnOrAfter(text: string, date: string): boolean {
  const completed = lineCompletionDate(text)
  // Dates in this form sort as text. A line without one counts as not completed since `date`.
  return completed !== null && completed >= date
}
