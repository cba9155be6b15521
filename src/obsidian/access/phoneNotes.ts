import { isIosShell, type PhoneVault, phoneVault } from '../../platform/bridges'

// The vault of a phone's shell, which finds notes by date and by name. Any operation may be missing.

type Operations = { [Name in keyof PhoneVault]: PhoneVault[Name] }

/** Undefined without the operation. Called on the bridge itself: a native object refuses a detached function. */
export function ask<Name extends keyof Operations>(name: Name, ...values: Parameters<Operations[Name]>) {
  const bridge = phoneVault()
  const call = bridge?.[name] as ((...values: unknown[]) => ReturnType<Operations[Name]>) | undefined
  return call?.apply(bridge, values)
}

function parsed(text: unknown): unknown {
  try {
    return typeof text === 'string' ? JSON.parse(text) : null
  } catch {
    return null
  }
}

const isDone = (answer: unknown) => answer === true || answer === 'true'

export interface NativeVaultConfig {
  configured?: boolean
  folder?: string
  newNotesFolder?: string
  pattern?: string
}

export const readNativeVaultConfig = () => parsed(ask('getVaultConfig')) as NativeVaultConfig | null
export const pickNativeVault = () => ask('pickVault')
export const clearNativeVault = () => ask('clearVault')
export const pushNativeVaultSettings = (folder: string, pattern: string, newNotesFolder: string) =>
  ask('setVaultSettings', folder, pattern, newNotesFolder)
export const openNativeNote = (path: string) => ask('openNote', path)
export const setNativeLaunchOnWrite = (isOn: boolean) => ask('setLaunchOnWrite', isOn)

export function listNativeNotes(folder: string): string[] | null {
  const paths = parsed(ask('listNotes', folder))
  return Array.isArray(paths) ? paths.filter(path => typeof path === 'string') : null
}

export interface NoteText {
  text: string
  /** An instant. */
  lastModified: string
}

/** Null when there is no such note, nor an empty one: the shell tells no difference. Throws when it can't be read. */
export function readDailyNoteNative(date: string): NoteText | null {
  const text = ask('getDailyNote', date)
  if (typeof text !== 'string') throw new Error(`Could not read daily note ${date} from the vault`)
  return text ? { text, lastModified: new Date().toISOString() } : null
}

export const writeDailyNoteNative = (date: string, text: string) => isDone(ask('writeDailyNote', date, text))

export function readNativeNote(name: string): NoteText | null {
  const answer = ask('getNote', name)
  if (answer === '') {
    // iOS keeps some notes elsewhere until somebody opens them: a new text would take their place.
    const isElsewhere = isIosShell() && listNativeNotes('')?.some(path => `/${path}`.endsWith(`/${name}.md`))
    if (isElsewhere) throw new Error('the note is not on this device yet')
    return null
  }
  const note = parsed(answer) as (Partial<NoteText> & { error?: string }) | null
  if (typeof note?.text !== 'string') {
    if (note?.error) console.warn(`[Obsidian native] Note "${name}" read failed:`, note.error)
    throw new Error('the note could not be read to verify whether it already exists')
  }
  return { text: note.text, lastModified: note.lastModified ?? new Date().toISOString() }
}

export const writeNativeNote = (name: string, text: string) => isDone(ask('writeNote', name, text))

export const listsTasksPlugin = (text: string) => {
  const plugins = parsed(text)
  return Array.isArray(plugins) && plugins.includes('obsidian-tasks-plugin')
}

/** Null when the shell doesn't know. */
export function hasTasksPluginNative(): boolean | null {
  const text = ask('getCommunityPlugins')
  return typeof text !== 'string' || text === 'null' ? null : listsTasksPlugin(text)
}
