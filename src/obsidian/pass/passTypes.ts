import type { RetiredTaskMap } from '../../sync'
import type { DailyNotes, RecurringTask, RecycleBinEntry, Task, TaskId, TombstoneMap } from '../../tasks'
import type { LineFormat } from '../../vaultText/grammar/lineMetadata'
import type { WritingSettings } from '../../vaultText/lines/settleLine'

// What a pass over the notes takes and gives.

/** A note as it was read, wherever it was. */
export interface ReadNote {
  /** The path of a note that is no daily one: of those, the vault's plugin tells. Wherever a pass names a date, it may be that. */
  date: string
  /** Null when there is no file: it was looked for by name, because somebody has written into that day here. */
  text: string | null
  /** When the file was changed, as its folder tells: an instant. */
  lastModified: string
  /** Told by the vault's plugin: what the note itself holds, while `text` also has the edits on their way to it. */
  observed?: string | null
  /** The plugin is not to tell of it any more, whether or not it is still there. */
  isWithdrawn?: boolean
}

/** What is kept of a note, so that either side can be told to have changed. Texts have line feeds alone. */
export interface AgreedNote {
  /** As the file was when it was last read; null when there was none. */
  text: string | null
  /** That of the file then. */
  lastModified: string
  /** The text that the planner has made of it, where the file was to be changed. */
  planned?: string
  /** What was written lately, and when, in ms. The last is the agreement once the note has kept it for a while. */
  written?: { text: string; at: number }[]
  /** What the vault's plugin has last told of the note. Edits on their way to it count as made: `text` has them, too. */
  observed?: string | null
  /** By id, when a line last changed here, in ms. */
  changedAt?: Record<string, number>
}

export interface Agreement {
  /** By date. */
  notes: Record<string, AgreedNote>
  /** Too much was missing at once to believe it: what, with the dates of its notes, and since when (an instant). */
  missing?: { since: string; keys: Record<string, string> }
}

export interface VaultLists {
  tasks: Task[]
  unscheduledTasks: Task[]
  recycleBin: RecycleBinEntry[]
}

/** What holds for notes that are no daily ones. */
export interface ScopeSettings {
  /** How the day of a task is written. */
  dateFormat: LineFormat
  /** The date from which on done tasks are taken in. */
  completedSince: string
  /** The project whose note it is. */
  projectOfNote(path: string): string | undefined
}

export interface FoldSettings extends WritingSettings {
  /** The heading below which task lines are kept in order. */
  taskHeading: string | null
  /** To whom new tasks belong in a household. */
  viewer: string | null
  /** Who else lives there: a line of this vault is none of their tasks, whatever it says. Left out where nobody does. */
  others?: ReadonlySet<string>
  /** With what the planner begins the note of a day; left out where it begins none. */
  templateOf?(date: string): string
  /** Left out where there are only daily notes. */
  scope?: ScopeSettings
}

export interface FoldInput extends VaultLists {
  recurringTasks: RecurringTask[]
  /** Those that are new by time or size. An edit of the planner needs none: it is found by itself. */
  notes: ReadNote[]
  /** After a look through the whole folder: the dates of all notes in it. Null after a look at single notes. */
  scan: string[] | null
  agreement: Agreement
  dailyNotes: DailyNotes
  /** The stored maps. */
  deletedObsidianKeys: TombstoneMap
  deletedTaskIds: TombstoneMap
  retiredTaskIds: RetiredTaskMap
  settings: FoldSettings
  now: Date
}

/** Only to be written while the note still is what it was when it was read. */
export interface NoteWrite {
  date: string
  /** With line feeds alone. Null when there was no file. */
  from: string | null
  text: string
}

export interface TitleConflict {
  tlTitle: string
  vaultTitle: string
}

export interface RestoredTask {
  id: TaskId
  title: string
  /** The date of its note. */
  dateStr: string | null
}

/** What isn't news is the very object that went in. */
export interface FoldResult extends VaultLists {
  dailyNotes: DailyNotes
  /** To be kept once the lists and notes are saved, whether or not the writes succeed. */
  agreement: Agreement
  /** All that the notes lack, also from earlier passes. */
  writes: NoteWrite[]
  /**
   * Ids and dates that have gone with their lines and files: for `deletedObsidianKeys` alone. By `deletedTaskIds`, syncs
   * would drop what a phone has typed into such a task; so they move it to the bin (`sync/merge/deletedVaultTasks.ts`).
   */
  deletedKeys: TombstoneMap
  /** Lines that are known by another id from now on: for `noteRetirements`. */
  retirements: { id: string; successor: string; retiredAt: string }[]
  /** All tasks that have got another id, also one that another task gives up: for this page alone. */
  newIds: { id: string; successor: string }[]
  restored: RestoredTask[]
  titleConflicts: TitleConflict[]
}

/** What was read by one of the ways. */
export interface ReadNews extends Pick<FoldInput, 'notes' | 'scan'> {
  /** By date, why a note can't be read. */
  failures: Map<string, Error>
  /** Once all of it is stored. */
  settle(): void
}

/** How notes are read and written: by the planner itself, or by the vault's plugin. */
export interface NotesWay {
  /** `dates`: single notes beside what was edited here; null for all of them. Null when nothing can be read now. */
  read(dates: string[] | null): Promise<ReadNews | null>
  /** Answers by date why a note could not be written, and which have to be read again. */
  write(writes: NoteWrite[]): Promise<{ unwritten: Map<string, Error>; waiting: string[] }>
  /** What is in the way of reading and writing at all, as the user is told. */
  trouble(): string | null
  /** When to look again at which notes; null when nothing is left to do by itself. */
  next(waiting: string[]): { dates: string[]; ms: number } | null
}

export interface PassReport extends Pick<FoldResult, 'restored' | 'titleConflicts'> {
  /** Whether all that could be read is taken in. */
  isWhole: boolean
  /** By date, why a note could not be read. */
  unread: Map<string, Error>
  /** By date, why a note could not be written. */
  unwritten: Map<string, Error>
  /** What else is in the way, as the user is told. */
  trouble?: string | null
  /** Notes at which to look again, and in how many milliseconds; null when nothing is left to do by itself. */
  next: { dates: string[]; ms: number } | null
}
