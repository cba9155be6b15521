import type { Goal, Project } from '../../goals'
import type { TaskLists, TombstoneMap } from '../../tasks'
import type { OpenTab } from '../protocol'

// What every handler takes and answers.

export interface IntentLists extends TaskLists {
  projects: Project[]
  goals: Goal[]
  deletedTaskIds: TombstoneMap
  deletedGoalIds: TombstoneMap
}

export interface IntentResult {
  success: boolean
  task_id: string
  error: string
  warning: string
  /** The event asks for more than the planner can do: the log has to say what, by the warning. */
  isPartial?: boolean
  /** What the event speaks of may still come. */
  isEarly?: boolean
  /** The answer to "open": where the user is to be led. */
  _normalized?: { tab: OpenTab }
  /** The ten answers of "query". */
  [answer: string]: unknown
}

/** The result, and those lists that have changed. */
export interface Handled {
  lists?: Partial<IntentLists>
  result: IntentResult
}

export const succeeded = (fields: Partial<IntentResult> = {}): IntentResult => ({
  success: true,
  task_id: '',
  error: '',
  warning: '',
  ...fields,
})

export const failed = (error: string): IntentResult => ({ success: false, task_id: '', error, warning: '' })

/** What was changed or deleted after the event stays as it is. */
export const keptLater = (id: unknown): Handled => ({
  result: succeeded({ task_id: String(id), warning: 'Changed here since; kept as it is' }),
})

export const replaced = <R>(list: R[], record: R, changed: R): R[] => list.with(list.indexOf(record), changed)
