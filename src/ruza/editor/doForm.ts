import { addDays, clockMinutes, dayNumber } from '../../lib/civilDate'
import type { TaskId } from '../../tasks'
import { untimedDoPoint } from '../doTimes'
import { applyDoEdit, createManualDo, timedDoFields } from '../doWriting'
import {
  civilMinutes,
  type DoPatch,
  type DoProgress,
  type PlanSnapshot,
  type RuzaRecord,
  ruzaRecordMinutes,
} from '../records'

// What the Do editor opens with, and what its form means.

/** "HH:MM", or empty while it is unknown. */
interface FormTimes {
  date: string
  startTime: string
  endTime: string
}

export interface DoForm extends FormTimes {
  /** As it was typed, also while a linked task gives the Do its title. */
  title: string
  progress: DoProgress
}

/** The task for which a new Do is written. */
interface DoLink {
  title: string
  task: { id: TaskId; recurringTemplateId?: unknown }
  planSnapshot: PlanSnapshot | null
  assignedUserSyncIds?: string[]
}

interface NewDoRequest {
  date: string
  startMinute: number
  duration: number
  /** Another session of the task of an earlier Do: it stays linked. */
  continuing?: DoLink
}

/** `patch`: times that stand in the form as if they had been chosen there. */
export type DoEditorRequest =
  | { record: RuzaRecord; patch?: Partial<FormTimes>; initial?: undefined }
  | { record?: undefined; initial: NewDoRequest }

export function openedForm(request: DoEditorRequest): DoForm {
  if (!request.record) {
    const { date, startMinute, duration } = request.initial
    const { startTime, endTime } = timedDoFields(date, startMinute, duration)
    return { title: '', progress: 'started', date, startTime, endTime }
  }
  const { record, patch } = request
  const { title, progress, startTime, endTime } = record
  const point = untimedDoPoint(record)
  return {
    title,
    progress,
    date: point?.date ?? record.date,
    startTime: startTime ?? '',
    endTime: endTime ?? point?.time ?? '',
    ...patch,
  }
}

const spanOf = ({ date, endDate }: RuzaRecord) => (endDate ? dayNumber(endDate) - dayNumber(date) : 0)

/**
 * The end has no date in the form: an end before the start is that of the next day. A Do that lasts a day or longer ends
 * as many days after its start as it did.
 */
export function endDateOf({ date, startTime, endTime }: FormTimes, record?: RuzaRecord): string {
  const isLong = record && (ruzaRecordMinutes(record) ?? 0) >= 1440
  return addDays(date, isLong ? spanOf(record) : Number(endTime < startTime))
}

function intervalOf(form: FormTimes, record?: RuzaRecord) {
  const { date, startTime, endTime } = form
  if (!startTime || !endTime) throw new TypeError('A time is missing')
  return { timing: 'timed', date, startTime, endDate: endDateOf(form, record), endTime } as const
}

/** Empty where the times are still those of the Do: what nobody has touched isn't written. */
function changedTimes(form: DoForm, record: RuzaRecord): DoPatch {
  const stored = openedForm({ record })
  const isChanged = (['date', 'startTime', 'endTime'] as const).some(field => form[field] !== stored[field])
  return isChanged ? intervalOf(form, record) : {}
}

interface DoToWrite {
  form: DoForm
  /** Absent for a new Do, which gets the id. */
  record?: RuzaRecord
  id: string
  link: DoLink | null
  /** The user of this device, where several share the planner. */
  me?: string | null
  records: RuzaRecord[]
  taskCompleted: boolean
  now: Date
}

/** What the form says as a record. Null when the Do has changed since the form was opened. */
export function writtenDo({ form, record, id, link, me, records, taskCompleted, now }: DoToWrite): RuzaRecord | null {
  const { progress } = form
  if (record) {
    return applyDoEdit({ records, record, patch: changedTimes(form, record), progress, now, taskCompleted })
  }
  const { date, startTime, endDate, endTime } = intervalOf(form)
  return createManualDo({
    id,
    title: form.title.trim(),
    ...(link ?? (me && { assignedUserSyncIds: [me] })),
    date,
    startMinute: clockMinutes(startTime) ?? 0,
    duration: civilMinutes(endDate, endTime) - civilMinutes(date, startTime),
    progress,
    now,
  })
}
