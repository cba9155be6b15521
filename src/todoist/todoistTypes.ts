import type { Task, TaskPriority } from '../tasks'

export type TodoistMode = 'today' | 'all' | 'filtered'
export type TodoistDestination = 'inbox' | 'due' | 'today'

export interface TodoistSettings {
  /** Syncs by itself. */
  enabled: boolean
  mode: TodoistMode
  destination: TodoistDestination
  includeOverdue: boolean
  /** Of the filtered ones, only those of today. */
  todayOnly: boolean
  /** As users see them: 1 is the most urgent. */
  priorities: number[]
  projects: string[]
  labels: string[]
  match: 'all' | 'any'
  labelMatch: 'any' | 'all'
  subprojects: boolean
  completionWriteback: boolean
  /** 0: only by hand. */
  intervalMinutes: 0 | 1 | 5 | 15
  /** Whose settings these are. */
  accountId: string
}

/** Todoist writes true or 1. */
export type TodoistFlag = boolean | number

export interface TodoistDue {
  date?: string
  datetime?: string
  is_recurring?: unknown
}

/** What Todoist sends is checked when it comes in: a field of another kind is missing then. */
export interface TodoistItem {
  id: string
  content?: string
  description?: string
  /** 4 is the most urgent. */
  priority?: number
  project_id?: string
  parent_id?: string | null
  labels?: string[]
  due?: TodoistDue | null
  deadline?: { date?: string } | null
  duration?: { amount?: number; unit?: string } | null
  checked?: TodoistFlag
  is_deleted?: TodoistFlag
  completed_at?: string | null
  responsible_uid?: string | null
}

export interface TodoistProject {
  id: string
  name?: string
  parent_id?: string | null
  is_deleted?: TodoistFlag
  is_archived?: TodoistFlag
}

export interface TodoistLabel {
  id: string
  name?: string
  is_deleted?: TodoistFlag
  is_archived?: TodoistFlag
}

export interface TodoistUser {
  id: string
  full_name?: string
  timezone?: string
}

/** The account as it was last read; the maps go by id. */
export interface TodoistCatalog {
  cursor: string
  user: TodoistUser
  items: Record<string, TodoistItem>
  projects: Record<string, TodoistProject>
  labels: Record<string, TodoistLabel>
}

export type TodoistReason = 'noActive' | 'noToday' | 'noMatch' | 'suppressed' | 'unchanged' | 'done'

export interface TodoistImportReport {
  scanned: number
  matched: number
  added: number
  updated: number
  unchanged: number
  suppressed: number
  /** Linked tasks of which Todoist lists nothing. */
  unknown: number
  calendar: number
  inbox: number
  at: string
  reason: TodoistReason
}

export type TodoistErrorCode =
  | 'tokenRequired'
  | 'unauthorized'
  | 'networkError'
  | 'cancelled'
  | 'invalidResponse'
  | 'rateLimited'
  | 'requestFailed'
  | 'accountChanged'
  | 'storageCorrupt'
  | 'storageFull'
  | 'commandFailed'
  | 'writeLockUnavailable'
  | 'busyOtherTab'
  | 'multiUser'
  | 'notReady'
  | 'unknown'

/** What the planner takes from an item, and compares with it later. */
export interface TodoistTaskFields {
  title: string
  notes: string
  priority: TaskPriority
  deadline: string | null
  completed: boolean
}

/** What the member `todoist` of the sync context holds now. Screens take it by `useTodoist`. */
export interface TodoistSync {
  settings: TodoistSettings
  updateSettings(patch: Partial<TodoistSettings>): void
  connected: boolean
  /** The connected account's id, or "". */
  account: string
  /** As it was called when it was connected. */
  accountName: string
  /** Null until one was read. */
  catalog: TodoistCatalog | null
  status: 'idle' | 'syncing' | 'success' | 'error'
  error: TodoistErrorCode | ''
  /** An instant. */
  lastSynced: string | null
  report: TodoistImportReport | null
  /** How many ticks have not reached Todoist yet. */
  pending: number
  multiUserEnabled: boolean

  // Worked out only when somebody reads them.
  /** Open items that a sync would bring in now. */
  readonly selected: TodoistItem[]
  /** Their `todoist.conflicts` has Todoist's values by the names of `TodoistTaskFields`. */
  readonly conflicts: Task[]
  /** Ticked here, but to be closed in Todoist itself. */
  readonly blockedWrites: Task[]

  /** These three answer true after a successful run. */
  connect(token: string): Promise<boolean>
  preview(): Promise<boolean>
  syncNow(): Promise<boolean>
  disconnect(): Promise<void>
  resolveConflict(taskId: Task['id'], useTodoist: boolean): void
}
