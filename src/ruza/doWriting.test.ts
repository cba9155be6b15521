/*
 * Runs Dos through creation, editing, deletion and writing with a fixed clock, and checks the
 * exact records, errors and statuses that come out. New Dos are built from one input whose fields
 * the cases override, while changes start from a fixture record stamped with the same instant.
 * That shared instant makes the version stamps predictable to the millisecond. The last case
 * covers the choice of tasks to link.
 */
import { describe, expect, it } from 'vitest'
import { aDo } from './dos.fixture'
import {
  applyDoEdit,
  collectLinkCandidates,
  createManualDo,
  deleteDo,
  doWriteStatus,
  timedDoFields,
  writeDoRecord,
} from './doWriting'
import { ruzaRecordMinutes } from './records'

const date = '2024-05-01'
const now = new Date('2024-05-01T20:00:00Z')
const stamp = '2024-05-01T20:00:00.000Z'
/**
 * Minute 1410 is 23:30, so the default duration of 30 ends exactly at minute 1440, which is
 * written as 00:00 of the next date.
 */
const newDo = { id: 'manual:1', title: 'Write', date, startMinute: 1410, now }

describe('a new Do', () => {
  it('may end on the next date', () => {
    expect(createManualDo(newDo)).toEqual({
      id: 'manual:1',
      taskId: null,
      title: 'Write',
      source: 'manual',
      progress: 'started',
      planSnapshot: null,
      deleted: false,
      timing: 'timed',
      date,
      startTime: '23:30',
      endDate: '2024-05-02',
      endTime: '00:00',
      createdAt: stamp,
      updatedAt: stamp,
      observedAt: stamp,
    })
    // 22:00 plus 180 minutes ends at 01:00 of the next date, and the length must survive the
    // change of date.
    expect(ruzaRecordMinutes(createManualDo({ ...newDo, startMinute: 1320, duration: 180 }))).toBe(180)
  })

  it('belongs to the series, and takes the title of its task', () => {
    // Both ids are present, so this fixes their precedence: taskId becomes 7 and not the id of the
    // single occurrence.
    const task = { id: 'recurring-7-2024-05-01', recurringTemplateId: 7, title: 'Run' }
    expect(createManualDo({ ...newDo, title: undefined, task })).toMatchObject({ taskId: 7, title: 'Run' })
  })

  it('completes only what has no task', () => {
    expect(createManualDo({ ...newDo, progress: 'completed' }).progress).toBe('completed')
    expect(() => createManualDo({ ...newDo, progress: 'completed', task: { id: 1 } })).toThrow(
      expect.objectContaining({ code: 'completionUnavailable' }),
    )
  })

  // Each input breaks one rule: 2023 has no 29 February, 1440 already belongs to the next day, and
  // 4 is whole but below the least length of 5. In the last row 1430 + 30 = 1460 falls 20 minutes
  // past the last supported date.
  it.each<[string, Parameters<typeof timedDoFields>]>([
    ['Invalid civil date', ['2023-02-29', 0]],
    ['startMinute must be a whole number of minutes', [date, 0.5]],
    ['startMinute must be within the day', [date, 1440]],
    ['duration must be a whole number of minutes', [date, 0, 4]],
    ['Interval is outside the supported date range', ['9999-12-31', 1430]],
  ])('is refused: %s', (message, input) => {
    expect(() => timedDoFields(...input)).toThrow(message)
  })
})

describe('a change', () => {
  const record = aDo('manual:1', '09:00–10:00', { updatedAt: stamp })
  const edit = { records: [record], record, now }

  it('bears a later version, even when the clock is behind', () => {
    // The clock is an hour behind the stored version, so the new stamp is the stored one plus a
    // millisecond.
    const shorter = applyDoEdit({ ...edit, patch: { endTime: '09:01' }, now: new Date('2024-05-01T19:00:00Z') })
    expect(shorter).toMatchObject({ endTime: '09:01', updatedAt: '2024-05-01T20:00:00.001Z' })
    // New times and new progress are two steps, each with its own later stamp, hence .002 and not
    // .001.
    const both = applyDoEdit({ ...edit, patch: { endTime: '09:30' }, progress: 'partial' })
    expect(both).toMatchObject({ endTime: '09:30', progress: 'partial', updatedAt: '2024-05-01T20:00:00.002Z' })
    expect(deleteDo(edit)).toMatchObject({ deleted: true, updatedAt: '2024-05-01T20:00:00.001Z' })
  })

  it('writes nothing when nothing changes', () => {
    // toBe demands the same object, so callers can tell by identity that there is nothing to
    // write.
    expect(applyDoEdit({ ...edit, patch: { endTime: '10:00' }, progress: 'started' })).toBe(record)
    // Its task is open again, but that is no reason to refuse new times.
    const completed = aDo('do:task:1', null, { source: 'completion', progress: 'completed' })
    expect(applyDoEdit({ records: [completed], record: completed, progress: 'completed', now })).toBe(completed)
  })

  it('is refused when the Do has changed since it was opened', () => {
    // The ledger's copy is an hour newer than the opened one, so both operations must give null
    // and leave it alone.
    const records = [{ ...record, updatedAt: '2024-05-01T21:00:00Z' }]
    expect([applyDoEdit({ ...edit, records }), deleteDo({ ...edit, records })]).toEqual([null, null])
  })

  it('needs a length, and a completed task for "completed"', () => {
    // An end equal to the start of 09:00 leaves zero minutes.
    expect(() => applyDoEdit({ ...edit, patch: { endTime: '09:00' } })).toThrow('timed interval must be positive')
    // A manual Do linked to a task stays refused even though taskCompleted is true.
    expect(() => applyDoEdit({ ...edit, progress: 'completed', taskCompleted: true })).toThrow(
      expect.objectContaining({ code: 'completionUnavailable' }),
    )
  })
})

describe('a write', () => {
  const record = aDo('manual:1', '09:00–10:00', { updatedAt: stamp })

  // The reversed entries show that the order of keys doesn't count as a difference. An older
  // stored copy leaves the record pending, a newer one supersedes it, and so does a stored value
  // that has the right id but is no plain record.
  it.each([
    ['pending', []],
    ['saved', [Object.fromEntries(Object.entries(record).reverse())]],
    ['pending', [{ ...record, updatedAt: '2024-05-01T19:00:00Z' }]],
    ['superseded', [{ ...record, updatedAt: '2024-05-01T21:00:00Z' }]],
    ['superseded', [Object.assign(new Date(), { id: record.id })]],
  ])('is %s', (status, records) => {
    expect(doWriteStatus(record, records as never)).toBe(status)
  })

  it('that is held counts, one that is refused throws with the reason', async () => {
    const held = { ok: false, error: 'full', held: true } as const
    expect(await writeDoRecord(async () => held, record)).toBe(held)
    const refusal = writeDoRecord(async () => ({ ok: false, error: 'readOnly' }), record)
    await expect(refusal).rejects.toMatchObject({ message: 'readOnly', code: 'readOnly' })
  })
})

it('offers the tasks of the day, then those of the inbox', () => {
  // The event is left out as imported and task 3 as archived. Task 1 is in both lists and must
  // appear once, from the plan.
  const event = { id: 'event', title: 'Talk', imported: true }
  const candidates = collectLinkCandidates({
    dayTasks: [{ id: 1, title: 'Write', projectId: 'p' }, event],
    inboxTasks: [
      { id: 1, title: 'Write' },
      { id: 2, title: 'Read' },
      { id: 3, title: 'Old', archived: true },
    ],
    projects: [{ id: 'p', title: 'Book', goalId: 'g' }],
    goals: [{ id: 'g', title: 'Author' }],
  })
  expect(candidates.map(({ task, where, path }) => [task.id, where, path])).toEqual([
    [1, 'plan', { project: 'Book', goal: 'Author' }],
    [2, 'inbox', null],
  ])
})
