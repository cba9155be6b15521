/*
 * Pins down the rules for Do records: what validates, how a change makes a new version, and which
 * of two copies holds. The cases build on one valid completed Do and override single fields, so
 * that each failure has one cause. Many use toBe instead of toEqual, because returning the very
 * same object is how the functions signal that nothing changed.
 */
import { describe, expect, it } from 'vitest'
import { mergeRuzaRecordLists, mergeRuzaRecordsById, pickRuzaRecord, sameRecordData } from './pickRecord'
import {
  addCompletionAttempt,
  canonicalRecordJson,
  completionAllowed,
  currentRuzaCopy,
  deleteRuzaRecord,
  editRuzaRecord,
  isIsoTimestamp,
  normalizeRuzaRecord,
  type RuzaRecord,
  reassessRuzaRecord,
  ruzaRecordMinutes,
  timedPlanInterval,
  validateRuzaRecord,
} from './records'

/**
 * Timing fields are spread as a set, since an untimed Do must have null in all three of the
 * others. The session crosses midnight: 23:30 to 00:15 on the next day is 45 minutes.
 */
const point = { timing: 'untimed', startTime: null, endDate: null, endTime: null } as const
const session = { timing: 'timed', startTime: '23:30', endDate: '2024-05-02', endTime: '00:15' } as const
const firstVersion = '2024-05-01T10:00:00Z'
/**
 * One millisecond later, the finest step that a valid timestamp can express.
 */
const nextVersion = '2024-05-01T10:00:00.001Z'

/**
 * Overrides come last and the cast hides their types, so a case can also put in invalid values.
 */
const record = (fields: object = {}) =>
  ({
    id: 'do:1',
    taskId: 1,
    title: 'Write',
    source: 'completion',
    progress: 'completed',
    deleted: false,
    createdAt: firstVersion,
    updatedAt: firstVersion,
    observedAt: firstVersion,
    date: '2024-05-01',
    planSnapshot: null,
    ...point,
    ...fields,
  }) as RuzaRecord

describe('validation', () => {
  // The whole list is compared, in the order in which the checks run. One bad field can give two
  // errors: an undefined `deleted` is neither a boolean nor JSON data, and an impossible date also
  // leaves the interval without a start.
  it.each([
    [{ deleted: undefined }, ['deleted must be boolean', 'record must be acyclic JSON data']],
    [{ startTime: '' }, ['untimed Do must use null startTime/endDate/endTime']],
    [{ ...session }, []],
    [{ ...session, endDate: '2024-05-01', endTime: '23:30' }, ['timed interval must be positive']],
    [
      { ...session, date: '2023-02-29' },
      ['date must be a real Gregorian YYYY-MM-DD', 'invalid timed interval date/time'],
    ],
    [
      { id: ' ', taskId: 1.5, title: '', source: 'guess', progress: 'half', timing: 'soon', planSnapshot: {} },
      [
        'id must be a nonempty string',
        'taskId must be an id or explicit null',
        'title must be a nonempty string',
        'invalid source',
        'invalid progress',
        'timing must be timed or untimed',
        'invalid planSnapshot',
      ],
    ],
    [
      { observedAt: '2024-05-01', updatedAt: '2024-05-01T09:59:59Z' },
      ['observedAt must be an ISO timestamp with an offset', 'updatedAt precedes createdAt'],
    ],
  ])('%j: %j', (fields, errors) => {
    expect(validateRuzaRecord(record(fields)).errors).toEqual(errors)
  })

  // Each row is a list of arguments, so the empty list needs a further pair of brackets to arrive
  // as a value.
  it.each([[[]], [new Date()], [null]])('%j is no record', value => {
    expect(validateRuzaRecord(value)).toEqual({ ok: false, errors: ['record must be a plain object'] })
  })

  it.each([
    ['2024-05-01T10:00:00Z', true],
    ['2024-05-01T10:00:00.5+02:00', true],
    ['2024-05-01T10:00Z', false],
    ['2024-05-01T10:00:00', false],
    ['2024-05-01T10:00:00.1234Z', false],
    ['2024-02-30T10:00:00Z', false],
    ['2024-05-01t10:00:00Z', false],
  ])('an instant: %s: %s', (text, isInstant) => {
    expect(isIsoTimestamp(text)).toBe(isInstant)
  })

  it('takes a plan with a fraction of a minute, but none without a length', () => {
    // One day after 1970-01-01 is 1440 minutes, and 00:10 adds 10: the start is 1450, and half a
    // minute more is the end.
    const plan = { date: '1970-01-02', startTime: '00:10', duration: 0.5 }
    expect(timedPlanInterval(plan)).toEqual({ start: 1450, end: 1450.5 })
    expect(() => timedPlanInterval({ ...plan, duration: 0 })).toThrow('Invalid timed plan')
    // 2 ** 54 is finite and positive, so it passes the first check and fails only because the end
    // lies beyond the safe integers.
    expect(() => timedPlanInterval({ ...plan, duration: 2 ** 54 })).toThrow('Invalid plan duration')
  })

  it('writes sorted keys, and refuses what JSON cannot hold', () => {
    // Used twice but not within itself: only an object that contains itself counts as a cycle.
    const shared = { b: 1, a: [true, null] }
    expect(canonicalRecordJson({ y: shared, x: shared })).toBe(
      '{"x":{"a":[true,null],"b":1},"y":{"a":[true,null],"b":1}}',
    )
    const cycle: Record<string, unknown> = {}
    cycle.self = { cycle }
    for (const value of [cycle, { a: undefined }, [Number.NaN], { at: new Date() }])
      expect(() => canonicalRecordJson(value)).toThrow('Record must contain only acyclic JSON data')
    // Holes would read as undefined, yet they have a message of their own because the index is
    // looked up before its value.
    expect(() => canonicalRecordJson(Array(2))).toThrow('Sparse arrays are not record data')
  })
})

describe('changes', () => {
  const manual = record({ ...session, id: 'manual:1', source: 'manual', taskId: null, progress: 'started' })

  it('gives an edit a later version, and leaves a record that it does not change', () => {
    const { deleted, ...input } = manual
    // The input lacks `deleted`, which is filled in as false.
    expect(normalizeRuzaRecord(input)).toEqual(manual)
    expect(ruzaRecordMinutes(manual)).toBe(45)
    // An unchanged patch returns before versions are compared, so even a timestamp that isn't
    // later is accepted here. The same timestamp with a real change throws below.
    expect(editRuzaRecord(manual, { startTime: '23:30' }, firstVersion)).toBe(manual)
    expect(editRuzaRecord(manual, point, nextVersion)).toEqual({ ...manual, ...point, updatedAt: nextVersion })
    expect(() => editRuzaRecord(manual, { startTime: '23:00' }, firstVersion)).toThrow(RangeError)
    expect(() => editRuzaRecord(manual, { title: 'Read' } as object, nextVersion)).toThrow(
      'Cannot edit captured field: title',
    )
  })

  // A manual Do may be completed only without a task, a completion only while its task is
  // completed, and a deleted one not at all.
  it.each([
    [{ source: 'manual', taskId: null }, false, true],
    [{ source: 'manual', taskId: 1 }, true, false],
    [{ source: 'completion', taskId: 1 }, true, true],
    [{ source: 'completion', taskId: 1 }, false, false],
    [{ source: 'completion', taskId: 1, deleted: true }, true, false],
  ])('may be completed: %j, task completed %s: %s', (fields, taskCompleted, allowed) => {
    const started = record({ progress: 'started', ...fields })
    expect(completionAllowed(started, { taskCompleted })).toBe(allowed)
    const complete = () => reassessRuzaRecord(started, 'completed', nextVersion, { taskCompleted })
    if (allowed) expect(complete()).toMatchObject({ progress: 'completed', updatedAt: nextVersion })
    else expect(complete).toThrow(TypeError)
  })

  it('keeps a deleted Do, which takes its id and no more edits', () => {
    const deleted = deleteRuzaRecord(manual, nextVersion)
    expect(deleted).toEqual({ ...manual, deleted: true, updatedAt: nextVersion })
    // Deleting again returns the same object, although the timestamp is no longer a later one.
    expect(deleteRuzaRecord(deleted, nextVersion)).toBe(deleted)
    // The timestamp is late enough, so it is the deletion alone that refuses the edit.
    expect(() => editRuzaRecord(deleted, point, '2025-01-01T00:00:00Z')).toThrow('Cannot edit a deleted Do record')
    const records = [deleted]
    // The deleted Do still holds its id, so the attempt is dropped and the same list comes back.
    expect(addCompletionAttempt(records, manual)).toBe(records)
    // The attempt carries the source and progress of a manual Do, and both are overwritten.
    expect(addCompletionAttempt(records, { ...manual, id: 'do:2', taskId: 2 })[1]).toMatchObject({
      source: 'completion',
      progress: 'completed',
    })
  })

  it('finds the copy that was opened only while it is the current one', () => {
    // The opened copy is another object: id and updatedAt decide, and the list's own object is
    // returned.
    expect(currentRuzaCopy([manual], { ...manual })).toBe(manual)
    expect(currentRuzaCopy([deleteRuzaRecord(manual, nextVersion)], manual)).toBeNull()
    expect(currentRuzaCopy([{ ...manual, updatedAt: nextVersion }], manual)).toBeNull()
  })
})

describe('two copies of a Do', () => {
  const older = record()

  // Each row ties on the rules before its own. In the first, the later observedAt would lose, but
  // updatedAt is looked at before it. In the last, both instants are equal and "2024-04-30" sorts
  // before "2024-05-01".
  it.each([
    ['the later change', record({ updatedAt: nextVersion, observedAt: nextVersion })],
    ['the one seen first', record({ observedAt: '2024-05-01T09:00:00Z' })],
    ['the smaller text', record({ date: '2024-04-30' })],
  ])('%s wins', (_, winner) => {
    expect(pickRuzaRecord(older, winner)).toBe(winner)
    // Swapped, because both sides must come to the same copy whichever they hold first.
    expect(pickRuzaRecord(winner, older)).toBe(winner)
  })

  it('does not compare different ones', () => {
    expect(pickRuzaRecord(null, older)).toBe(older)
    // Ids are compared as text, so 7 and '7' name the same Do.
    expect(() => pickRuzaRecord(record({ id: 7 as never }), record({ id: '7' }))).not.toThrow()
    expect(() => pickRuzaRecord(older, record({ id: 'do:2' }))).toThrow('two copies of the same id')
  })

  it('leaves one of each in a merged list, and tells which side lacked something', () => {
    const manual = record({ id: 'manual:1' })
    const newer = record({ updatedAt: nextVersion })
    // Entries without an id are skipped, and "do:1" sorts before "manual:1".
    expect(mergeRuzaRecordsById([manual, older], [newer, null as never, {} as never])).toEqual([newer, manual])
    // The local list lacks the manual Do. The remote one has everything, and neither its order nor
    // its being a separate copy counts as a change.
    expect(mergeRuzaRecordLists([older], [manual, { ...older }])).toEqual({
      merged: [older, manual],
      localChanged: true,
      remoteChanged: false,
    })
    expect(sameRecordData({ a: 1, b: { c: 2, d: 3 } }, { b: { d: 3, c: 2 }, a: 1 })).toBe(true)
  })
})
