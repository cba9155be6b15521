import type { ImportFile } from '../accounts'
import type { Habit } from '../routines'
import type { Task } from '../tasks'
import type { PlanKind, PlanState } from './dayLists'

// What the calm layout can show.

export type CalmPage = 'today' | 'month' | 'year' | 'calendar' | 'journal' | 'me'
export type PlanFilter = 'all' | PlanState
export type YearTab = 'plans' | 'habits' | 'journals'

/** The one open dialog. It names records and doesn't hold them, so that it shows them as they are now. */
export type CalmDialog =
  /**
   * A task without an id is a new one, with what it already belongs to. `day` is proposed for one without a day, in place
   * of the selected one; "" proposes none. `onSaved`: the title that came along is on the list now.
   */
  | { type: 'task'; task?: Partial<Task>; day?: string; onSaved?(): void }
  | { type: 'habit'; habit?: Habit }
  | { type: 'journal'; date: string }
  | { type: 'plan'; kind: PlanKind; goalId?: string }
  | { type: 'planDetail'; kind: PlanKind; id: string }
  | { type: 'import'; backup: ImportFile }
  | { type: 'profile' | 'appearance' | 'cloud' | 'reminders' | 'about' | 'recycle' | 'backups' }

/** What a dialog is opened with. */
export type DialogProps<Type extends CalmDialog['type']> = Extract<CalmDialog, { type: Type }>
