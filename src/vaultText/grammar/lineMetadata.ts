import { isValidCivilDate } from '../../lib/civilDate'
import type { TaskPriority } from '../../tasks'

// Dates, priority and fields at the end of a task's line, as the vault's own plugins write them: "📅 2026-03-10",
// "[project:: Garden]". They count only where nothing but more of them follows.

/** How dates are written on a line: by the signs of the Tasks plugin, or as Dataview fields. */
export type LineFormat = 'tasks' | 'dataview'

const priorityOfSign: Record<string, TaskPriority> = { '🔺': 3, '⏫': 3, '🔼': 2, '🔽': 1, '⏬': 1 }
const priorityOfWord: Record<string, TaskPriority> = { highest: 3, high: 3, medium: 2, low: 1, lowest: 1 }
const datedSigns = '📅⏳🛫✅➕❌'
const prioritySigns = Object.keys(priorityOfSign).join('')

const pieceForm = new RegExp(
  [
    `([${datedSigns}])\\uFE0F?\\s*(\\d{4}-\\d\\d-\\d\\d)`,
    `([${prioritySigns}])\\uFE0F?`,
    `(🔁)\\uFE0F?[^${datedSigns}${prioritySigns}🔁[\\]]*`,
    '\\[([A-Za-z][\\w-]*)::((?:[^[\\]]|\\[\\[[^\\]]*\\]\\])*)\\]',
  ].join('|'),
  'uy',
)
const firstPieces = new RegExp(`\\s+(?=[${datedSigns}${prioritySigns}🔁[])`, 'gu')

interface Piece {
  /** With the blanks before it. */
  text: string
  /** A sign, or the key of a field. */
  name: string
  value: string
}

/** The pieces from here to the end of the title; otherwise where they break off. */
function readPieces(title: string, start: number): Piece[] | number {
  const pieces: Piece[] = []
  const end = title.trimEnd().length
  let from = start
  while (from < end) {
    const at = from + (title.slice(from).match(/^\s+/)?.[0].length ?? 0)
    pieceForm.lastIndex = at
    const match = at > from && pieceForm.exec(title)
    if (!match) return at
    const [whole, datedSign, date, prioritySign, recurrenceSign, key, value] = match
    const to = at + whole.trimEnd().length
    pieces.push({
      text: title.slice(from, to),
      name: datedSign ?? prioritySign ?? recurrenceSign ?? key ?? '',
      value: (date ?? value ?? '').trim(),
    })
    from = to
  }
  return pieces
}

/** The title's text, and the pieces behind it. */
function splitMetadata(title: string): { text: string; pieces: Piece[] } {
  firstPieces.lastIndex = 0
  for (let match = firstPieces.exec(title); match; match = firstPieces.exec(title)) {
    const pieces = readPieces(title, match.index)
    if (typeof pieces !== 'number') {
      const text = title.slice(0, match.index)
      return text.trim() ? { text, pieces } : { text: title, pieces: [] }
    }
    // What broke off here breaks off there from each of its pieces.
    firstPieces.lastIndex = Math.max(firstPieces.lastIndex, pieces)
  }
  return { text: title, pieces: [] }
}

export interface LineMetadata {
  due: string | null
  scheduled: string | null
  priority: TaskPriority | null
  recurrence: boolean
  /** A title, or a link to the project's note. */
  project: string | null
}

export function parseTaskLineMetadata(title: string): { text: string; metaText: string; fields: LineMetadata } {
  const { text, pieces } = splitMetadata(title)
  const fieldOf = (name: string) => pieces.find(piece => piece.name === name)?.value
  const dateOf = (sign: string, key: string) =>
    pieces
      .filter(({ name }) => name === sign || name === key)
      .map(({ value }) => value.slice(0, 10))
      .find(isValidCivilDate) ?? null
  const priorities = [
    ...pieces.map(({ name }) => priorityOfSign[name]),
    ...pieces.map(({ name, value }) => (name === 'priority' ? priorityOfWord[value.toLowerCase()] : undefined)),
  ]
  return {
    text,
    metaText: title.slice(text.length),
    fields: {
      due: dateOf('📅', 'due'),
      scheduled: dateOf('⏳', 'scheduled'),
      priority: priorities.find(Boolean) ?? null,
      recurrence: pieces.some(({ name }) => name === '🔁' || name === 'repeat'),
      project: fieldOf('project') || null,
    },
  }
}

const without = (title: string, names: string[]) => {
  const { text, pieces } = splitMetadata(title)
  const left = pieces.filter(({ name }) => !names.includes(name)).map(piece => piece.text)
  return (text.trimEnd() + left.join('')).trimEnd()
}

export function setScheduledDate(rawTitle: string, date: string | null, format: LineFormat = 'tasks'): string {
  const bare = without(rawTitle, ['⏳', 'scheduled'])
  if (!date) return bare
  return format === 'tasks' ? `${bare} ⏳ ${date}` : `${bare} [scheduled:: ${date}]`
}

export function setProjectField(rawTitle: string, projectReference: string): string {
  const reference = projectReference.trim()
  return without(rawTitle, ['project']) + (reference && ` [project:: ${reference}]`)
}

/** A renamed task keeps the dates, the priority and the fields of its line. */
export function keepLineMetadata(newTitle: string, oldRawTitle: string): string {
  const { metaText } = parseTaskLineMetadata(oldRawTitle)
  return metaText ? splitMetadata(newTitle).text.trimEnd() + metaText : newTitle
}
