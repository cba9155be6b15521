import type { App, TFile } from 'obsidian'
import { commonLines } from '../src/lib/mergeText'
import { dailyNotePath } from '../src/vaultText/grammar/datePatterns'
import { applyNoteOperation, type NoteOperation } from '../src/vaultText/notes/applyNoteOperation'
import { placeKey, placeOf } from '../src/vaultText/notes/notePlace'
import { noteTextHash } from '../src/vaultText/notes/sections'
import { type BridgeIntent, observationSubject, type VaultConfig } from '../src/vaultText/rows/bridgeRows'
import { changeNote, findNote, makeNote, newNoteProblem } from './notes'
import { applyToProjectNote, noteOfTarget, textOfTemplate } from './projectNotes'
import type { Settings } from './settings'

// Brings the planner's edits into the notes.

/** The note that holds the edit now; null when it has nothing to say to any. */
interface Held {
  path: string | null
  /** What else has to be reported before the edit counts as done. */
  subject?: string
}

/** "later": somebody is writing there, or the note is on its way. "held": it can't be done, and may be the only copy of a text. */
export type Outcome = Held | 'later' | 'held'

interface Vault {
  app: App
  settings: Settings
  config: VaultConfig
  now: number
  /** Whether this copy of the vault has an old text of what others have told of, or none yet. */
  isBehind(subject: string, file: TFile | null): Promise<boolean>
}

/** A note may still be on its way to this copy. */
const patienceMs = 24 * 60 * 60_000
const isPatient = ({ type, createdAt }: BridgeIntent, now: number) =>
  ['task_state', 'task_retitle', 'task_append', 'project_note_link'].includes(type) &&
  now - Date.parse(createdAt) < patienceMs

const projectTypes = ['project_note_link', 'project_note_unlink', 'project_note_create']
const isProjectNote = (intent: BridgeIntent): intent is Extract<BridgeIntent, { targetId: string }> =>
  projectTypes.includes(intent.type)

/** Edits of one note are applied in their order: one that waits holds up those behind it. */
export const noteOf = (intent: BridgeIntent) =>
  isProjectNote(intent) ? `project ${intent.targetId}` : placeKey(placeOf(intent as never))

const withEnding = (name: string) => (/\.md$/i.test(name) ? name : `${name}.md`)

/** The note that is meant, and where it will be made if there is none. */
function placeIn({ app, config }: Vault, intent: NoteOperation): { file: TFile | null; path: string } {
  if (intent.type === 'wiki_note_write') {
    const name = intent.noteName
    const folder = (intent as { newNotesFolder?: string }).newNotesFolder ?? ''
    const path = withEnding(name.includes('/') || !folder ? name : `${folder.replace(/\/+$/, '')}/${name}`)
    const linked = app.metadataCache.getFirstLinkpathDest(name, '')
    return { file: (linked && findNote(app, linked.path)) ?? findNote(app, path), path }
  }
  const place = placeOf(intent)
  // The folder of the daily notes is the vault's to say: the planner that sent this may not know it.
  const path =
    'date' in place
      ? dailyNotePath(config.dailyNotesPath, place.date, config.dailyNotePattern)
      : withEnding(intent.path ?? '')
  return { file: findNote(app, path), path }
}

/** A whole text that doesn't tell what it began with would be refused once the note has changed, and its words be lost. */
function joinable(operation: NoteOperation, text: string | null): NoteOperation {
  if (operation.type !== 'wiki_note_write' || operation.mode === 'create_or_append') return operation
  if (text === null || operation.origin != null || !operation.base || noteTextHash(text) === operation.base)
    return operation
  return { ...operation, origin: commonLines(operation.content ?? '', text) }
}

async function applyToNote(vault: Vault, intent: BridgeIntent & NoteOperation): Promise<Outcome> {
  const { app, settings, now } = vault
  const template = await textOfTemplate(app, settings.dailyTemplate)
  const operation = template !== null && 'template' in intent ? { ...intent, template } : intent
  const { file, path } = placeIn(vault, intent)
  if (await vault.isBehind(observationSubject({ path: file?.path ?? path }), file)) return 'later'
  const changed = (text: string | null) => {
    const result = applyNoteOperation(text, joinable(operation, text))
    return 'text' in result ? result.text : undefined
  }

  if (file) {
    if (changed(await app.vault.read(file)) === undefined) return 'held'
    return (await changeNote(app, file, text => changed(text) ?? null)) ? { path: file.path } : 'later'
  }
  const text = changed(null)
  if (typeof text === 'string') {
    if (newNoteProblem(path)) return 'held'
    return { path: (await makeNote(app, path, text)).path }
  }
  // A description stands nowhere else; a task keeps its words in the planner.
  const isWaiting = text === undefined || intent.type === 'project_note_description' || isPatient(intent, now)
  return isWaiting ? 'held' : { path: null }
}

export async function applyIntent(vault: Vault, intent: BridgeIntent): Promise<Outcome> {
  if (!isProjectNote(intent)) return applyToNote(vault, intent)
  const { app, settings, now, isBehind } = vault
  const { type, targetId } = intent
  const subject = observationSubject({ path: '', link: true, targetId })
  const isMade = type !== 'project_note_create' || noteOfTarget(app, targetId)
  if (!isMade && (await isBehind(subject, null))) return 'later'
  const file = await applyToProjectNote(app, settings, intent)
  if (!file) return isPatient(intent, now) ? 'held' : { path: null }
  return { path: file.path, ...(type !== 'project_note_unlink' && { subject }) }
}
