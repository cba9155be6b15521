/*
 * Picks from the vault's Markdown files the notes to observe, and shapes what is reported of them.
 * One pass fills a map keyed by observation subject: a date in the path decides for daily notes, a
 * mark, folder or tag for the others, and links are gathered from both. An entry's kind, path and
 * target later go into an observation, together with content and time.
 */
import { type App, getAllTags, type TFile } from 'obsidian'
import { dailyNoteDates } from '../src/vaultText/grammar/datePatterns'
import { normalizeNotePath } from '../src/vaultText/grammar/vaultTaskIds'
import { type Observation, observationSubject, type VaultConfig } from '../src/vaultText/rows/bridgeRows'
import type { KnownNote } from './copyMemory'
import { isMarked, targetsOf } from './projectNotes'
import type { Settings } from './settings'

// Which notes the planner hears of.

export interface WatchedNote extends Pick<KnownNote, 'path' | 'kind' | 'targetId'> {
  subject: string
  file: TFile
  /** By what the references of its tasks are made: the date of a daily note, the path of any other. */
  noteKey: string
}

function isInScope({ metadataCache }: App, { folders, tags }: Settings, file: TFile): boolean {
  const path = normalizeNotePath(file.path)
  // The added slash keeps folder "Work" from taking in "Workshop/a.md".
  if (folders.some(folder => path.startsWith(`${folder}/`))) return true
  if (tags.length === 0) return false
  const cache = metadataCache.getFileCache(file)
  const own = (cache && getAllTags(cache)) ?? []
  return own.some(name => {
    // Only the note's side is normalized, so wanted tags must come without "#", in NFC and lower
    // case. "#Work/Errands" becomes "work/errands" and matches "work"; "#workshop" does not.
    const tag = name.slice(1).normalize('NFC').toLowerCase()
    return tags.some(wanted => tag === wanted || tag.startsWith(`${wanted}/`))
  })
}

/** By what their observations are about. `isRecent` is asked of daily notes. */
export function watchedNotes(
  app: App,
  settings: Settings,
  config: VaultConfig,
  isRecent: (date: string, file: TFile) => boolean,
): Map<string, WatchedNote> {
  const dateOf = dailyNoteDates(config.dailyNotesPath, config.dailyNotePattern)
  const watched = new Map<string, WatchedNote>()
  const watch = (file: TFile, kind: KnownNote['kind'], noteKey: string, targetId?: string) => {
    const subject = observationSubject({ path: file.path, link: kind === 'link', targetId })
    // The first entry for a subject stays.
    if (!watched.has(subject)) watched.set(subject, { subject, file, kind, noteKey, path: file.path, targetId })
  }
  for (const file of app.vault.getMarkdownFiles()) {
    const date = dateOf(file.path)
    if (date) {
      // A daily note that is not recent ends here, even if marked or in scope; its links still
      // count below.
      if (isRecent(date, file)) watch(file, 'daily', date)
    } else if (isMarked(app, file) || isInScope(app, settings, file))
      watch(file, 'scoped', normalizeNotePath(file.path))
    for (const targetId of targetsOf(app, file)) watch(file, 'link', normalizeNotePath(file.path), targetId)
  }
  return watched
}

/**
 * A daily observation is known by having neither flag.
 */
const flagsOf = { daily: {}, scoped: { scoped: true }, link: { link: true } }

export const observationOf = (
  { kind, path, targetId }: Pick<KnownNote, 'kind' | 'path' | 'targetId'>,
  content: string | null,
  now: number,
): Observation => ({
  kind: 'observation',
  path,
  content,
  observedAt: new Date(now).toISOString(),
  ...flagsOf[kind],
  ...(targetId && { targetId }),
})
