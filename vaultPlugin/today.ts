/*
 * Gathers what one day holds, its tasks from the notes and its appointments from what devices have
 * told, and writes ticks back into the notes. A task leaves tasksOfDay with its file, block id and
 * raw title, and tickTask uses these to find the line again in the text as it is by then. No line
 * number is kept, because the note may have changed in between.
 */
import type { App, TFile } from 'obsidian'
import { isMap } from '../src/lib/isMap'
import { splitDatePrefix } from '../src/vaultText/grammar/linePrefixes'
import { splitBlockId } from '../src/vaultText/grammar/lineSuffixes'
import { parseDailyNoteTasks } from '../src/vaultText/grammar/parseDailyNote'
import { readTaskLines, splitLines } from '../src/vaultText/grammar/taskLines'
import type { VaultConfig } from '../src/vaultText/rows/bridgeRows'
import { changeNote } from './notes'
import type { Settings } from './settings'
import { watchedNotes } from './watched'

// What the day holds, for the pane beside the notes.

export interface DayTask {
  id: string
  title: string
  startTime: string | null
  completed: boolean
  file: TFile
  /** By these, its line is found again. */
  blockId: string | null
  rawTitle: string
}

export interface DayEvent {
  title: string
  startTime: string | null
  calendarName?: string
}

/** Tasks of the day from all notes that are watched. */
export async function tasksOfDay(app: App, settings: Settings, config: VaultConfig, date: string): Promise<DayTask[]> {
  const tasks: DayTask[] = []
  const seen = new Set<string>()
  for (const { file, kind, noteKey, path } of watchedNotes(app, settings, config, () => true).values()) {
    // The cache spares reading notes without a checkbox; plain list items have an undefined task.
    const hasTasks = app.metadataCache.getFileCache(file)?.listItems?.some(({ task }) => task !== undefined)
    if (kind === 'link' || !hasTasks) continue
    // A daily note lends its date to tasks that have none. Elsewhere the date stays null, so an
    // undated task matches no day.
    const noteDate = kind === 'daily' ? noteKey : null
    const notePath = kind === 'daily' ? null : path
    const text = await app.vault.cachedRead(file)
    const { scheduledTasks, inboxTasks } = parseDailyNoteTasks(text, noteDate, seen, { notePath })
    for (const task of [...scheduledTasks, ...inboxTasks]) {
      if ((task.date ?? noteDate) !== date) continue
      tasks.push({
        id: String(task.id),
        title: task.title.replace(/\s*#obsidian\b/g, ''),
        startTime: task.date && !task.isAllDay ? (task.startTime ?? null) : null,
        completed: task.completed === true,
        file,
        blockId: (task.obsidianBlockId as string | undefined) ?? null,
        rawTitle: String(task.obsidianRawTitle),
      })
    }
  }
  // Tasks without a time compare as an empty text and so come before "09:00".
  return tasks.sort((one, other) => (one.startTime ?? '').localeCompare(other.startTime ?? ''))
}

/** False when somebody is writing in that line. */
export const tickTask = (app: App, { file, blockId, rawTitle }: DayTask, completed: boolean): Promise<boolean> =>
  changeNote(app, file, text => {
    const { lines, eol } = splitLines(text)
    const index = readTaskLines(lines).findIndex(task => {
      // Lines already in the wanted state are passed over. Of two equal titles, one ticked and one
      // open, a tick goes to the open one.
      if (!task || task.completed === completed) return false
      const { blockId: own } = splitBlockId(task.rest)
      // As soon as either side has a block id, the ids alone decide, so a renamed task is still
      // found. Titles count only when neither has one.
      return own || blockId ? own === blockId : splitDatePrefix(task.rest).bareTitle === rawTitle
    })
    // With no match the index is -1, the line is undefined, and null is returned instead of a
    // text.
    const ticked = lines[index]?.replace(/\[.\]/, completed ? '[x]' : '[ ]')
    return ticked ? lines.with(index, ticked).join(eol) : null
  })

/**
 * Each device tells of its own calendars, and several may have the same one. `owner`: whose vault it is, in a household. The
 * appointments of the others are not for them.
 */
export function eventsOfDay(projections: Record<string, unknown>[], date: string, owner: string | null): DayEvent[] {
  // Appointments that name no user are shown to any owner, and without an owner nothing is
  // filtered by user.
  const events = projections
    .filter(({ userSyncId }) => !owner || !userSyncId || userSyncId === owner)
    .flatMap(({ events: told }) => (Array.isArray(told) ? told : []))
    .filter(event => isMap(event) && event.date === date) as unknown as DayEvent[]
  // Two devices that both tell of "10:00 Dentist" give the same key, so one entry remains, with
  // the fields of the later one.
  const distinct = new Map(events.map(event => [`${event.startTime} ${event.title}`, event]))
  return [...distinct.values()].sort((one, other) => (one.startTime ?? '').localeCompare(other.startTime ?? ''))
}
