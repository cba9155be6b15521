import { addedLines } from '../../lib/addedLines'
import { mergeText } from '../../lib/mergeText'
import { codeLines } from '../grammar/codeLines'
import { ensureFrontmatter, withoutFrontmatter } from '../grammar/frontmatter'
import { splitBlockId } from '../grammar/lineSuffixes'
import { findSection, orderOfTasks, withNewTask } from '../grammar/sortTasks'
import { formatTaskLine, type LineRewrite, readTaskLines, rewriteTaskLine, splitLines } from '../grammar/taskLines'
import { normalizeNotePath } from '../grammar/vaultTaskIds'
import { joinTexts } from '../lines/joinTexts'
import { type NameFault, noteNameProblem } from './noteNames'
import { fillDailyNoteTemplate } from './noteTemplate'
import {
  appendEditedInCallout,
  type ChangedText,
  containsBlockRun,
  mergeNoteDescription,
  normalizeNewlines,
  noteTextHash,
  readNoteDescription,
  replaceNoteDescription,
} from './sections'

// What each edit of the planner does to a note's text, whoever writes the vault.

/** Which note is meant: a daily note by its date, any other by its path or name. */
export interface NoteAddress {
  date?: string | null
  path?: string | null
}

interface LineState extends Omit<LineRewrite, 'newRawTitle' | 'noteDate' | 'onTitleConflict'> {
  /** That of the daily note. */
  date: string | null
  taskHeading?: string | null
}

interface NewDailyNote {
  date: string | null
  template?: string | null
  path?: string | null
}

interface TaskAppend extends NewDailyNote {
  type: 'task_append'
  task: Parameters<typeof formatTaskLine>[0]
  heading?: string | null
  /** The note is no daily note, and isn't made for a task. */
  noteTask?: boolean
}

interface TaskRemoval {
  type: 'task_remove'
  blockId?: string | null
  obsidianRawTitle: string
  /** The whole line as the planner knows it. One that somebody has changed since stays. */
  line?: string
}

interface LogEntryAppend extends NewDailyNote {
  type: 'completion_log_append'
  entry: string
  heading?: string | null
}

interface WholeText {
  content?: string | null
  /** What the typing began with: what has changed in the vault since is joined with it. */
  origin?: string | null
}

interface WikiNoteWrite extends WholeText {
  type: 'wiki_note_write'
  noteName: string
  mode?: string | null
  /** The hash of the text that the edit began with. */
  base?: string | null
}

interface DescriptionWrite extends WholeText {
  type: 'project_note_description'
  mode?: string | null
  /** The hash of the description that the edit began with. */
  base?: string | null
  /** When it was written, in UTC. */
  at?: string | null
  path?: string | null
}

export type NoteOperation = NoteAddress &
  (
    | ({ type: 'task_state' } & LineState)
    | ({ type: 'task_retitle'; newRawTitle: string } & LineState)
    | TaskAppend
    | TaskRemoval
    | LogEntryAppend
    | ({ type: 'daily_note_write' } & WholeText)
    | WikiNoteWrite
    | DescriptionWrite
  )

type Applied = { text: string | null; changed: boolean }
export type NoteOperationResult = Applied | { error: 'unportable_name'; reason: NameFault } | { unsupported: true }

/** Answers the note itself, to the last byte, when no line has changed. */
function changeLines(text: string, change: (lines: string[]) => string[] | null): Applied {
  const { lines, eol } = splitLines(text)
  const changed = change([...lines])
  if (!changed || (changed.length === lines.length && changed.every((line, index) => line === lines[index]))) {
    return { text, changed: false }
  }
  return { text: changed.join(eol), changed: true }
}

/** Whether a line stands in the note, and not as an example. */
function hasLine(lines: string[], isWanted: (line: string) => boolean): boolean {
  const code = codeLines(lines)
  return lines.some((line, index) => isWanted(line) && !code.has(index))
}

const withBlankEnd = (lines: string[]) => (lines.at(-1)?.trim() ? [...lines, ''] : lines)

/** Below the last line of the heading's section that says something; below a new heading where there is none. */
function addToSection(lines: string[], heading: string, line: string): string[] {
  const section = findSection(lines, heading, 6)
  if (!section) return [...withBlankEnd(lines), heading, line, '']
  let { end } = section
  while (end > section.start + 1 && !lines[end - 1]?.trim()) end--
  return lines.toSpliced(end, 0, line)
}

function rewriteLine(text: string | null, operation: LineState, newRawTitle?: string): Applied {
  if (text === null) return { text, changed: false }
  return changeLines(text, lines => {
    const before = [...lines]
    rewriteTaskLine(lines, { ...operation, newRawTitle, noteDate: operation.date })
    const heading = operation.taskHeading?.trim()
    return heading ? orderOfTasks(lines, before, heading, operation.date).map(index => lines[index] ?? '') : lines
  })
}

function appendTask(text: string | null, { task, date, heading, template, path, noteTask }: TaskAppend): Applied {
  if (text === null && noteTask) return { text, changed: false }
  const line = formatTaskLine(task, date)
  const reference = task.blockId && line.endsWith(` ^tl-${task.blockId}`) ? ` ^tl-${task.blockId}` : null
  const stands = (other: string) =>
    reference ? other.trimEnd().endsWith(reference) : other.trimEnd() === line.trimEnd()
  const section = heading?.trim()
  const applied = changeLines(text ?? fillDailyNoteTemplate(template, date ?? '', path), lines => {
    if (text !== null && hasLine(lines, stands)) return null
    if (!section) return [...withBlankEnd(lines), line]
    return (!noteTask && withNewTask(lines, section, line, date)) || addToSection(lines, section, line)
  })
  return text === null ? { ...applied, changed: true } : applied
}

function removeTask(text: string | null, { blockId, obsidianRawTitle: rawTitle, line: known }: TaskRemoval): Applied {
  if (text === null) return { text, changed: false }
  return changeLines(text, lines => {
    const index = readTaskLines(lines).findIndex((task, place) => {
      if (!task || (known !== undefined && lines[place]?.trimEnd() !== known.trimEnd())) return false
      const reference = splitBlockId(task.rest).blockId
      return blockId ? reference === blockId : !reference && task.rest.trim() === rawTitle.trim()
    })
    return index < 0 ? null : lines.toSpliced(index, 1)
  })
}

function appendLogEntry(text: string | null, operation: LogEntryAppend): Applied {
  const entry = operation.entry.trim()
  const heading = operation.heading?.trim()
  if (!entry || /[\r\n]/.test(entry) || !heading) return { text, changed: false }
  const note = text ?? fillDailyNoteTemplate(operation.template, operation.date ?? '', operation.path)
  return changeLines(note, lines =>
    text !== null && hasLine(lines, line => line.trimEnd() === entry) ? null : addToSection(lines, heading, entry),
  )
}

/** A text that was typed whole. It knows only line feeds, so the note's own line ends come back. */
function writeWhole(text: string | null, { content, origin }: WholeText): Applied {
  const typed = content ?? ''
  if (text === null) return { text: typed, changed: true }
  const present = normalizeNewlines(text)
  const joined = origin == null ? typed : mergeText(normalizeNewlines(origin), normalizeNewlines(typed), present)
  if (normalizeNewlines(joined) === present) return { text, changed: false }
  return { text: normalizeNewlines(joined).replaceAll('\n', splitLines(text).eol), changed: true }
}

/**
 * A task's line stays one, whoever has changed it. Of a day's note that has gone meanwhile, only what was added comes back. A
 * note without a date is one that tasks were read from; without it, they are over.
 */
function writeDay(text: string | null, operation: NoteAddress & WholeText): Applied {
  const { content, origin } = operation
  const date = operation.date || normalizeNotePath(operation.path ?? '')
  if (!date || origin == null) return writeWhole(text, operation)
  const [before, typed] = [normalizeNewlines(origin), normalizeNewlines(content ?? '')]
  if (text === null && !operation.date) return { text, changed: false }
  if (text === null) {
    const left = addedLines(before, typed)
    return left.trim() ? { text: left, changed: true } : { text, changed: false }
  }
  const present = normalizeNewlines(text)
  if (present === before) return writeWhole(text, { content: typed })
  const joined = typed === present ? present : joinTexts(date, before || null, typed, present)
  return joined === present ? { text, changed: false } : writeWhole(text, { content: joined })
}

function writeWikiNote(text: string | null, operation: WikiNoteWrite): NoteOperationResult {
  const { noteName, content, mode, base, origin } = operation
  if (text === null) {
    const reason = noteNameProblem(noteName)
    return reason ? { error: 'unportable_name', reason } : { text: ensureFrontmatter(content ?? ''), changed: true }
  }
  if (mode === 'create_or_append') {
    const addition = (content ?? '').trim()
    if (!addition) return { text, changed: false }
    if (containsBlockRun(withoutFrontmatter(text), addition)) {
      console.info(`Tolvane bridge: notes already present in ${noteName}, not appended`)
      return { text, changed: false }
    }
    const eol = splitLines(text).eol
    const lines = ['', '', ...splitLines(addition).lines, '']
    return { text: text.trimEnd() + lines.join(eol), changed: true }
  }
  if (origin == null && base && noteTextHash(text) !== base) {
    console.info(`Tolvane bridge: ${noteName} changed since Tolvane loaded it; not overwritten`)
    return { text, changed: false }
  }
  return writeWhole(text, { content, origin })
}

function writeDescription(text: string | null, operation: DescriptionWrite): Applied {
  if (text === null) return { text, changed: false }
  const { mode, base, at, path, origin } = operation
  const content = operation.content ?? ''
  const { eol } = splitLines(text)
  const written = ({ text: result, changed }: ChangedText): Applied =>
    changed ? { text: result.replaceAll('\n', eol), changed } : { text, changed }

  if (mode === 'merge') return written(mergeNoteDescription(text, content))
  if (origin != null) {
    const present = readNoteDescription(text)
    const joined = mergeText(origin, normalizeNewlines(content).trim(), present)
    return written({ text: replaceNoteDescription(text, joined), changed: joined !== present })
  }
  if (base && noteTextHash(readNoteDescription(text)) !== base) {
    console.info(
      `Tolvane bridge: the description of ${path} changed since Tolvane loaded it; the vault's text kept, the Tolvane text added below it`,
    )
    return written(appendEditedInCallout(text, content, at ?? ''))
  }
  const replaced = replaceNoteDescription(text, content)
  return written({ text: replaced, changed: replaced !== normalizeNewlines(text) })
}

/** The note after the edit. A `text` of null is a note that isn't there. */
export function applyNoteOperation(text: string | null, operation: NoteOperation): NoteOperationResult {
  switch (operation.type) {
    case 'task_state':
      return rewriteLine(text, operation)
    case 'task_retitle':
      return rewriteLine(text, operation, operation.newRawTitle)
    case 'task_append':
      return appendTask(text, operation)
    case 'task_remove':
      return removeTask(text, operation)
    case 'completion_log_append':
      return appendLogEntry(text, operation)
    case 'daily_note_write':
      return writeDay(text, operation)
    case 'wiki_note_write':
      return writeWikiNote(text, operation)
    case 'project_note_description':
      return writeDescription(text, operation)
    default:
      return { unsupported: true }
  }
}
