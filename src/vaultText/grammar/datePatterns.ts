import { isValidCivilDate } from '../../lib/civilDate'
import { monthNames } from '../../tasks'
import { normalizeNotePath } from './vaultTaskIds'

// The names of daily notes, as the vault's own settings form them: "dd-MM-yyyy", "MMMM d, yyyy".

export const defaultDatePattern = 'yyyy-MM-dd'

type Part = 'year' | 'month' | 'day'

interface Token {
  part: Part
  write(value: number): string
  /** What it may look like in a file's name. */
  form: string
  read(text: string): number
}

const padded = (value: number) => String(value).padStart(2, '0')
/** 0 for what is no month. */
const monthOf = (text: string, length?: number) =>
  monthNames.findIndex(name => name.slice(0, length).toLowerCase() === text.toLowerCase()) + 1

const tokens: Record<string, Token> = {
  yyyy: { part: 'year', write: String, form: '\\d{4}', read: Number },
  yy: { part: 'year', write: year => String(year).slice(-2), form: '\\d{2}', read: text => 2000 + Number(text) },
  MMMM: { part: 'month', write: month => monthNames[month - 1] ?? '', form: '[a-z]+', read: text => monthOf(text) },
  MMM: {
    part: 'month',
    write: month => monthNames[month - 1]?.slice(0, 3) ?? '',
    form: '[a-z]+',
    read: text => monthOf(text, 3),
  },
  MM: { part: 'month', write: padded, form: '\\d{1,2}', read: Number },
  M: { part: 'month', write: String, form: '\\d{1,2}', read: Number },
  dd: { part: 'day', write: padded, form: '\\d{1,2}', read: Number },
  d: { part: 'day', write: String, form: '\\d{1,2}', read: Number },
}
const tokenForms = /yyyy|yy|MMMM|MMM|MM|M|dd|d/g

export function formatDatePattern(date: Date, pattern = defaultDatePattern): string {
  const parts: Record<Part, number> = { year: date.getFullYear(), month: date.getMonth() + 1, day: date.getDate() }
  return pattern.replace(tokenForms, name => {
    const token = tokens[name]
    return token ? token.write(parts[token.part]) : name
  })
}

export interface CompiledPattern {
  regex: RegExp
  tokenOrder: string[]
}

/** For the names of many files. */
export function compileDatePattern(pattern: string): CompiledPattern {
  const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\/-]/g, '\\$&')
  const tokenOrder = pattern.match(tokenForms) ?? []
  const literals = pattern.split(tokenForms).map(escaped)
  const forms = tokenOrder.map(name => `(${tokens[name]?.form})`)
  const source = literals.map((literal, index) => literal + (forms[index] ?? '')).join('')
  return { regex: new RegExp(`^${source}\\.md$`, 'i'), tokenOrder }
}

/** The date that a file's name tells; its numbers may be those of no day. */
export function parseDatePatternName(fileName: string, { regex, tokenOrder }: CompiledPattern): string | null {
  const match = regex.exec(fileName)
  if (!match) return null
  const parts: Partial<Record<Part, number>> = {}
  tokenOrder.forEach((name, index) => {
    const token = tokens[name]
    if (token) parts[token.part] ??= token.read(match[index + 1] ?? '')
  })
  const { year, month, day } = parts
  return year && month && day ? `${year}-${padded(month)}-${padded(day)}` : null
}

export function dailyNoteFileName(date: string, pattern = defaultDatePattern): string {
  if (!pattern || pattern === defaultDatePattern) return `${date}.md`
  const [year = 0, month = 1, day = 1] = date.split('-').map(Number)
  return `${formatDatePattern(new Date(year, month - 1, day), pattern)}.md`
}

/** Whether each day has a name of its own: "YYYY-MM-DD" would put a whole month into one file, and "dd-MM" every year. */
export function hasOwnNames(pattern = defaultDatePattern): boolean {
  // A day that "yyyyMd" takes for another.
  const date = '2026-01-11'
  return parseDatePatternName(dailyNoteFileName(date, pattern), compileDatePattern(pattern)) === date
}

export function dailyNotePath(folder: string, date: string, pattern?: string): string {
  const place = folder.replace(/\/+$/, '')
  return (place && `${place}/`) + dailyNoteFileName(date, pattern)
}

/** By the path of a note, its date if it is a daily one. A day has only the one file that the planner would write. */
export function dailyNoteDates(folder: string, pattern?: string): (path: string) => string | null {
  const compiled = compileDatePattern(pattern || defaultDatePattern)
  return path => {
    const note = normalizeNotePath(path)
    const date = parseDatePatternName(note.split('/').at(-1) ?? '', compiled)
    return isValidCivilDate(date) && normalizeNotePath(dailyNotePath(folder, date, pattern)) === note ? date : null
  }
}

/** Throws for what is no date, before it becomes part of a path. */
export function assertDateString(text: unknown): asserts text is string {
  if (!isValidCivilDate(text)) throw new Error(`Obsidian: invalid date string "${text}"`)
}
