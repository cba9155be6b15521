import { isSingleWebAddress, titleWikiLinks } from '../lib/titleText'
import { isNativeShell } from '../platform/bridges'
import type { Task } from './records'

// Notes that are nothing but a web address or a phone number turn the notes button into a link.

type Noted = Pick<Task, 'title' | 'notes' | 'subtasks' | 'eventNote'>

const datePattern = /^(\d{4}[-./]\d{1,2}[-./]\d{1,2}|\d{1,2}[-./]\d{1,2}[-./]\d{2,4})$/

export function isPhoneNumber(text: string): boolean {
  const trimmed = text.trim()
  const digits = trimmed.replace(/\D/g, '').length
  return /^\+?[\d()\s.-]+$/.test(trimmed) && !datePattern.test(trimmed) && digits >= 7 && digits <= 15
}

export const phoneHref = (text: string) => `tel:${text.trim().startsWith('+') ? '+' : ''}${text.replace(/\D/g, '')}`

const phoneLinksAllowed = () => isNativeShell() || /Android|iPhone|iPad|iPod/.test(navigator.userAgent)

const notesOf = (task: Noted) => task.notes?.trim() ?? ''
const hasSubtasks = (task: Noted) => Boolean(task.subtasks?.length)

export const hasNotesContent = (task: Noted) => Boolean(notesOf(task) || task.eventNote?.trim()) || hasSubtasks(task)

/** Where the notes lead, if they are nothing but an address or a number that this device can call. */
export function notesLinkTarget(task: Noted): string | null {
  const notes = notesOf(task)
  if (isSingleWebAddress(notes)) return notes
  return isPhoneNumber(notes) && phoneLinksAllowed() ? phoneHref(notes) : null
}

export const notesAreLink = (task: Noted) => !hasSubtasks(task) && notesLinkTarget(task) !== null

export const notesArePhone = (task: Noted) => !hasSubtasks(task) && Boolean(notesLinkTarget(task)?.startsWith('tel:'))

export const onlySubtasks = (task: Noted) => !notesOf(task) && hasSubtasks(task)

export const titleOnlyWikiLink = (task: Noted) =>
  !notesOf(task) && !hasSubtasks(task) && titleWikiLinks(task.title).length > 0

/** The dialer takes over this page; a web page gets a window of its own. */
export function openNotesLink(task: Noted): void {
  const target = notesLinkTarget(task)
  if (target?.startsWith('tel:')) window.location.href = target
  else if (target) window.open(target, '_blank', 'noopener,noreferrer')
}

interface NotesSections {
  wikilinks: string[]
  showLinked: boolean
  /** By link; one with an error has nothing to be read. */
  linkedNoteStates: Record<string, { error: unknown }>
  hasLocalNotes: boolean
}

/** Where the focus goes when the notes of a task open: to a link of its title, its own notes, or nowhere. */
export function firstNotesSection({ wikilinks, showLinked, linkedNoteStates, hasLocalNotes }: NotesSections) {
  if (!showLinked) return 'own'
  const link = wikilinks.find(name => !linkedNoteStates[name]?.error)
  return link === undefined ? (hasLocalNotes ? 'own' : null) : { link }
}
