import { taskLinkPrefix } from './taskLinks'
import { shortAddressForm, trimAddress } from './titleText'

// The small markup of notes. It is for display only: the stored text never changes.

export type NotesPiece =
  | { type: 'text' | 'code' | 'bold' | 'italic' | 'underline' | 'address'; text: string }
  | { type: 'task'; text: string; id: string }

export type NotesBlock =
  | { type: 'code'; text: string }
  | { type: 'gap' }
  | { type: 'line' | 'bullet'; pieces: NotesPiece[] }
  | { type: 'heading'; level: number; pieces: NotesPiece[] }
  | { type: 'checkbox'; isDone: boolean; pieces: NotesPiece[] }

/** Each group is named after its piece; at one position the earlier form wins. */
const pieceForms = new RegExp(
  [
    '`(?<code>[^`]+)`',
    `\\[(?<task>[^[\\]\\n]+)\\]\\(${taskLinkPrefix.replace('?', '\\?')}(?<id>[^[)\\s]+)\\)`,
    '\\*\\*(?<bold>.+?)\\*\\*',
    '\\*(?<italic>.+?)\\*',
    '__(?<underline>.+?)__',
    `(?<address>${shortAddressForm})`,
  ].join('|'),
  'giu',
)

function readPiece({ 0: whole, groups = {} }: RegExpExecArray): NotesPiece {
  const { task, id, address, ...styled } = groups
  if (address) return { type: 'address', text: trimAddress(address) }
  if (task && id) {
    try {
      return { type: 'task', text: task, id: decodeURIComponent(id) }
    } catch {
      return { type: 'text', text: whole }
    }
  }
  const [type, text] = Object.entries(styled).find(([, inner]) => inner !== undefined) ?? ['text', whole]
  return { type, text } as NotesPiece
}

function parseLine(line: string): NotesPiece[] {
  const pieces: NotesPiece[] = []
  let textStart = 0
  pieceForms.lastIndex = 0
  for (let match = pieceForms.exec(line); match; match = pieceForms.exec(line)) {
    const piece = readPiece(match)
    if (match.index > textStart) pieces.push({ type: 'text', text: line.slice(textStart, match.index) })
    pieces.push(piece)
    // What follows the end of an address is read again.
    if (piece.type === 'address') pieceForms.lastIndex = match.index + piece.text.length
    textStart = pieceForms.lastIndex
  }
  if (textStart < line.length) pieces.push({ type: 'text', text: line.slice(textStart) })
  return pieces
}

function parseBlock(line: string): NotesBlock {
  const [, marks, title] = line.match(/^(#{1,6})\s+(.+)$/s) ?? []
  if (marks && title) return { type: 'heading', level: marks.length, pieces: parseLine(title) }
  const [, tick, task] = line.match(/^\s*- \[([ xX])\]\s+(.+)$/s) ?? []
  if (tick && task) return { type: 'checkbox', isDone: tick !== ' ', pieces: parseLine(task) }
  const item = line.match(/^\s*[-*]\s+(.+)$/s)?.[1]
  if (item) return { type: 'bullet', pieces: parseLine(item) }
  return line.trim() ? { type: 'line', pieces: parseLine(line) } : { type: 'gap' }
}

/** The blocks of a notes text, fenced code first. */
export function parseNotes(notes: string): NotesBlock[] {
  // Splitting at a pattern with a group gives text and code in turn. A first word is a language only on its own line.
  return notes.split(/```(?:\w*\r?\n)?([\s\S]*?)```/).flatMap((part, index): NotesBlock[] => {
    if (index % 2) return [{ type: 'code', text: part }]
    return part ? part.split(/\r?\n/).map(parseBlock) : []
  })
}
