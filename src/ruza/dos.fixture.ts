import type { RuzaRecord } from './records'

/** A Do of 2024-05-01; with a plain "HH:MM–HH:MM" as its times, it is a timed one. */
export function aDo(id: string, times: string | null, fields: Partial<RuzaRecord> = {}): RuzaRecord {
  const [startTime = null, endTime = null] = times?.split('–') ?? []
  const date = fields.date ?? '2024-05-01'
  const isTimed = times !== null
  return {
    id,
    taskId: 'task',
    title: 'Write',
    source: 'manual',
    progress: 'started',
    deleted: false,
    createdAt: `${date}T12:00:00Z`,
    updatedAt: `${date}T12:00:00Z`,
    observedAt: `${date}T12:00:00Z`,
    timing: isTimed ? 'timed' : 'untimed',
    startTime,
    endDate: isTimed ? date : null,
    endTime,
    planSnapshot: null,
    ...fields,
    date,
  }
}
