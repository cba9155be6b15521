import { isValidCivilDate } from '../lib/civilDate'
import { listIndex } from '../lib/longLists'
import { oncePerRecord } from '../lib/oncePerRecord'
import { presentId, type RecurringTask, recurringOccurrence, type Task } from '../tasks'
import type { RuzaRecord } from './records'

// The task to which a Do belongs.

/** The day of a series whose completion the id names; null for that of an ordinary task. */
export function completionIdDate({ id, taskId }: Pick<RuzaRecord, 'id' | 'taskId'>): string | null {
  const start = `do:${taskId}:`
  return id.startsWith(start) ? (id.slice(start.length).match(/^(\d{4}-\d\d-\d\d)(:|$)/)?.[1] ?? null) : null
}

/** The day of a series that a Do stands for. */
export function occurrenceDateOfDo(record: RuzaRecord): string | null {
  const { taskId, source, planSnapshot } = record
  if (isValidCivilDate(planSnapshot?.date)) return planSnapshot.date
  return source === 'completion' && taskId !== null ? completionIdDate(record) : null
}

const occurrencesOf = oncePerRecord((_template: RecurringTask) => new Map<string, Task>())

/** For a day that no list holds, since it isn't shown or no longer belongs to the series. The same one each time. */
function ruzaSyntheticOccurrence(template: RecurringTask, date: string): Task {
  const known = occurrencesOf(template)
  const occurrence = known.get(date) ?? { ...recurringOccurrence(template, date), isRuzaSyntheticOccurrence: true }
  known.set(date, occurrence)
  return occurrence
}

const taskLookupById = listIndex((task: Task) => String(task.id))
/** A Do keeps the id that its task had then. */
const tasksByLegacyId = listIndex(({ obsidianLegacyId }: Task) =>
  typeof obsidianLegacyId === 'string' ? obsidianLegacyId : null,
)
const templatesById = listIndex((template: RecurringTask) => String(template.id))
const occurrenceKey = (templateId: unknown, date: string) => `${templateId}::${date}`
const occurrencesByDay = listIndex(({ recurringTemplateId, date }: Task) =>
  recurringTemplateId && date ? occurrenceKey(recurringTemplateId, date) : null,
)

export interface TaskSources {
  /** Every task that a Do may belong to: of two with one id, the later holds. */
  taskLookup: Task[]
  recurringTasks: RecurringTask[]
}

export type RecordTaskResolver = (record: RuzaRecord) => Task | null

/** Ready at once: what is known of unchanged tasks is used again. */
export const buildRecordTaskResolver =
  ({ taskLookup, recurringTasks }: TaskSources): RecordTaskResolver =>
  record => {
    if (record.taskId === null) return null
    const id = String(record.taskId)
    const [template] = templatesById(recurringTasks).get(id)
    if (!template) {
      const known = taskLookupById(taskLookup).get(id).at(-1) ?? tasksByLegacyId(taskLookup).get(id).at(-1)
      return (
        known ??
        taskLookupById(taskLookup)
          .get(String(presentId(id)))
          .at(-1) ??
        null
      )
    }
    const date = occurrenceDateOfDo(record)
    if (!date) return null
    return occurrencesByDay(taskLookup).get(occurrenceKey(id, date)).at(-1) ?? ruzaSyntheticOccurrence(template, date)
  }
