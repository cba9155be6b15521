/*
 * Carries out edits of goals and projects whose description is kept in a linked note. `noteEditOf`
 * splits the request into the note's text and the rest; `editNoteDescription` writes the note,
 * passes the rest to the planner and joins both into one answer with one undo record. The note
 * goes first, so if it can't be written the planner stays untouched. The planner may still refuse
 * after that, and then the error carries the undo for the note. `undoNoteDescriptions` works
 * through such records later.
 */
import { type NoteLink, noteLinkOf, routesThroughBridge } from '../../obsidian'
import { noteTextHash } from '../../vaultText'
import type { NoteAccess } from '../noteAccess'
import type { EntityFieldsOp, McpAnswer, McpParams, McpRequest, McpUndoOp, McpUndoRecord } from '../protocol'
import { refuse } from '../refusal'
import type { McpView } from '../view'
import { goalData } from './goals'
import { projectData } from './projects'
import type { UndoCount } from './undo'
import { quoted } from './written'

// A goal or project that links to a note has its description there.

export interface NoteEdit {
  kind: 'goal' | 'project'
  id: string
  link: NoteLink
  /**
   * The whole new description, not a part to add; empty when the request clears it.
   */
  text: string
  /**
   * The `description_base` that came with the text the assistant read. Undefined if the request
   * gives none or an empty one.
   */
  base?: string
  /** What else the request changes. */
  rest?: McpRequest
}

/** Null when the request changes no note. */
export function noteEditOf(view: McpView, request: McpRequest): NoteEdit | null {
  const kind = { update_goal: 'goal' as const, update_project: 'project' as const }[request.method]
  if (!kind) return null
  const { set = {}, clear = [], ...params } = request.params as Partial<McpParams['update_goal' | 'update_project']>
  const id = String(request.params?.[`${kind}Id`])
  const link = noteLinkOf((kind === 'goal' ? view.goals : view.projects).find(plan => plan.id === id))
  const { description, descriptionBase, ...otherFields } = set
  const isCleared = clear.includes('description')
  // A link marked as missing counts as no link, and an edit that leaves the description alone is
  // no note edit.
  if (!link || link.missing || (description === undefined && !isCleared)) return null

  const others = clear.filter(entry => entry !== 'description')
  // `descriptionBase` has been taken out of `otherFields`, so a description with its base makes no
  // rest. A title and a description in `set`, with "area" in `clear`, count 1 + 1, and the rest
  // then holds the title and the area.
  const hasRest = Object.keys(otherFields).length + others.length > 0
  // If a request both sets and clears the description, clearing wins.
  return {
    kind,
    id,
    link,
    text: isCleared ? '' : String(description).trim(),
    base: descriptionBase || undefined,
    rest: hasRest ? { ...request, params: { ...params, set: otherFields, clear: others } } : undefined,
  }
}

type WriteMode = 'queued' | 'written'

/** Answers what the note held. Nothing is written where that can't be read: nobody could take it back. */
async function writeNote({ kind, link, text, base }: NoteEdit, notes: NoteAccess | null) {
  const it = `${kind}'s linked note (${link.name})`
  if (!notes) refuse('validation', `This device cannot write the ${it}; the vault is not connected here.`)
  const note = await notes.loadNoteDescription(link.path)
  if (!note || !('text' in note)) {
    refuse(
      'validation',
      `The ${it} could not be written on this device. The vault is not reachable here, or the note no longer exists.`,
    )
  }
  // A truthy answer means that the save was turned down. `origin` is the text read a moment ago,
  // and `base` stands for what the assistant had read, which may be older.
  if (await notes.saveNoteDescription(link.path, text, { origin: note.text, base })) {
    refuse(
      'note_changed',
      `The description of this ${kind} changed in Obsidian since it was read (${link.name}). Nothing was written. Read the ${kind} again and retry with the new description_base.`,
    )
  }
  // "written" takes both a note with `lastModified` and a route that doesn't lead through the
  // bridge; everything else is reported as "queued".
  const isRouted = notes.bridgeHeartbeat && routesThroughBridge(notes.bridgeHeartbeat)
  const mode: WriteMode = note.lastModified && !isRouted ? 'written' : 'queued'
  return { before: note.text, mode }
}

/**
 * `view` is a function because it is asked again after `write`, when the answer has to show what
 * the rest has changed.
 */
interface Planner {
  view(): McpView
  /** Runs the part of the request that concerns the planner alone. */
  write(request: McpRequest): McpAnswer
}

export async function editNoteDescription(
  edit: NoteEdit,
  notes: NoteAccess | null,
  planner: Planner,
): Promise<McpAnswer> {
  const { kind, id, link, text, rest } = edit
  const { before, mode } = await writeNote(edit, notes)
  const other = rest && planner.write(rest)
  const data = kind === 'goal' ? goalData(planner.view(), id) : projectData(planner.view(), id)
  // Both kinds of data have a single entry, so its value is the plan whatever the key is called.
  const [plan] = Object.values(data)
  // Serves twice: as the base for the assistant's next edit, and in the undo record, to tell
  // whether the note still holds this text.
  const afterBase = noteTextHash(text)
  // Takes what stands in the last brackets at the end of the planner's summary. One that ends in
  // "(title, area)" gives "description, title, area"; without a rest, "description" stands alone.
  const touched = ['description', other?.undo?.summary.match(/.*\((.*)\)$/s)?.[1]].filter(Boolean).join(', ')
  const fields = other?.undo?.op as EntityFieldsOp | undefined
  const undo: McpUndoRecord = {
    summary: `Edited ${kind} ${quoted(plan?.title)} (${touched})`,
    op: {
      kind: 'restore_note_description',
      entityKind: kind,
      entityId: id,
      path: link.path,
      before,
      afterBase,
      ...(fields && { fields }),
    },
  }
  // The note has been dealt with by now, so the error says so and brings the undo along.
  if (other && !other.ok) {
    const { code, message } = other.error
    const done = mode === 'queued' ? 'queued for' : 'written to'
    return { ok: false, error: { code, message: `${message} (the description was already ${done} the note)` }, undo }
  }
  // The order matters: the plan is spread first, so that the new text and its base replace what
  // the planner's record has under the same names.
  return {
    ok: true,
    data: {
      [kind]: {
        ...plan,
        description: text,
        description_source: 'obsidian_note',
        description_base: afterBase,
        note_write: mode,
      },
      replayed: false,
    },
    undo,
  }
}

export type NoteOp = Extract<McpUndoOp, { kind: 'restore_note_description' }>

export const isNoteOp = (op: unknown): op is NoteOp => (op as McpUndoOp | null)?.kind === 'restore_note_description'

/** Puts the former texts back where nobody has changed the notes since. */
export async function undoNoteDescriptions(ops: NoteOp[], notes: NoteAccess | null): Promise<UndoCount> {
  let undone = 0
  // Each note is tried by itself, and an error in one doesn't stop the others. Without access to
  // notes, nothing loads and all are skipped. Of three notes, one changed since and one failing,
  // the count is 1 undone and 3 - 1 = 2 skipped.
  for (const { path, before, afterBase: base } of ops) {
    try {
      const note = await notes?.loadNoteDescription(path)
      const isThere = note && 'text' in note
      if (isThere && !(await notes?.saveNoteDescription(path, before, { origin: note.text, base }))) undone++
    } catch (error) {
      console.error('[mcp] could not put a note back:', (error as Error).name)
    }
  }
  return { undone, skipped: ops.length - undone }
}
