/*
 * Checks how the form's fields and the stored block become the next block, mostly by changing one
 * field of what sessionFields returns and passing the result to sessionBlock. Where missed
 * sessions matter, the block goes on to nextHyperZelvoSession, so the test sees which date would
 * be offered. The tests share a fixed moment and one stored block, and vary copies of that block.
 */
import { expect, test } from 'vitest'
import { type HyperZelvoSessionConfig, nextHyperZelvoSession } from '../../routines'
import { changedDuration, sessionBlock, sessionFields } from './sessionBlock'

/**
 * A Wednesday. The string has no zone and is read as local time, so the next quarter hour is 11:00
 * wherever the tests run.
 */
const now = new Date('2026-03-11T10:50:00')

/**
 * Planned for Mondays: 2 March is done, 9 March was missed, 16 and 23 March are cancelled. The 50
 * minutes are no whole number of quarters, and addedLater stands for a field that the form does
 * not know.
 */
const present: HyperZelvoSessionConfig = {
  enabled: true,
  isRecurring: true,
  scheduledDays: ['monday'],
  scheduledTime: '09:00',
  scheduledDuration: 50,
  completions: [{ date: '2026-03-02' }],
  createdAt: '2026-03-01T08:00:00.000Z',
  skippedDates: ['2026-03-16', '2026-03-23'],
  scheduledTimeOverrides: { '2026-03-16': '12:00', '2026-03-30': '13:00' },
  scheduledDurationOverrides: { '2026-03-16': 30 },
  addedLater: 'kept',
}

test('a new session is weekly, and starts at the next quarter hour', () => {
  expect(sessionBlock({ ...sessionFields(null, now), isOn: true }, null, now)).toEqual({
    enabled: true,
    icon: 'BookOpen',
    color: '#4f46e5',
    isRecurring: true,
    scheduledDays: [],
    scheduledDate: null,
    scheduledTime: '11:00',
    scheduledDuration: 60,
    templateTasks: [],
    completions: [],
    createdAt: now.toISOString(),
  })
  // Ten minutes before midnight, the next quarter hour is 00:00 of the following day, so the date
  // has to move along with the time.
  expect(sessionFields(null, new Date('2026-03-11T23:50:00'))).toMatchObject({ date: '2026-03-12', start: '00:00' })
})

test('switched off, there is none', () => {
  expect(sessionBlock({ ...sessionFields(present, now), isOn: false }, present, now)).toBeNull()
})

test('an edit keeps what was done, cancelled and set for one date', () => {
  const { scheduledTimeOverrides, skippedDates, completions, createdAt, scheduledDurationOverrides } = present
  // Only the start was changed, yet 50 minutes become 45, as the duration is brought to whole
  // quarters on each save.
  expect(sessionBlock({ ...sessionFields(present, now), start: '10:00' }, present, now)).toMatchObject({
    scheduledTime: '10:00',
    scheduledDuration: 45,
    scheduledTimeOverrides,
    scheduledDurationOverrides,
    skippedDates,
    completions,
    createdAt,
    addedLater: 'kept',
  })
})

test('a weekday that is new in the plan was not missed last week', () => {
  const done = { ...present, completions: [{ date: '2026-03-02' }, { date: '2026-03-09' }] }
  const next = (days: string[]) =>
    nextHyperZelvoSession({ id: 'p', hyperzelvo: sessionBlock({ ...sessionFields(done, now), days }, done, now) }, now)
  // Tuesday 10 March lies before the change, so it is put among the skipped dates and the 17th
  // comes next.
  expect(next(['tuesday'])).toEqual({ date: '2026-03-17', isOverdue: false })
  expect(next(['monday', 'thursday'])).toEqual({ date: '2026-03-12', isOverdue: false })
  // One that was planned, and missed, is still offered.
  done.completions.pop()
  // Without its completion, Monday 9 March is overdue. Monday was in the plan already, so its date
  // is not skipped, while that of the new Tuesday is.
  expect(next(['monday', 'tuesday'])).toEqual({ date: '2026-03-09', isOverdue: true })
})

test('a weekday that was taken away by mistake and put back keeps its missed session', () => {
  const fields = sessionFields(present, now)
  // Both saves get the weekdays as the form opened. Without them, the second would take Monday for
  // a new day and skip 9 March.
  const without = sessionBlock({ ...fields, days: [] }, present, now, fields.days)
  const hyperzelvo = sessionBlock(fields, without, now, fields.days)
  expect(nextHyperZelvoSession({ id: 'p', hyperzelvo }, now)).toEqual({ date: '2026-03-09', isOverdue: true })
})

test('one that happens once takes place, at the time that the form says', () => {
  const fields = { ...sessionFields(present, now), isRecurring: false, date: '2026-03-16' }
  // 16 March was cancelled, and planning it again takes it off the skipped dates. Start and
  // duration are as stored, so its overrides stay.
  expect(sessionBlock(fields, present, now)).toMatchObject({
    scheduledDays: [],
    scheduledDate: '2026-03-16',
    skippedDates: ['2026-03-23'],
    scheduledTimeOverrides: present.scheduledTimeOverrides,
    scheduledDurationOverrides: present.scheduledDurationOverrides,
  })
  // Now 10:00 differs from 09:00 and 90 minutes from 45, so both overrides for the 16th go, while
  // the one for the 30th stays.
  expect(sessionBlock({ ...fields, start: '10:00', duration: 90 }, present, now)).toMatchObject({
    scheduledTimeOverrides: { '2026-03-30': '13:00' },
    scheduledDurationOverrides: {},
  })
})

test('a session takes from a quarter of an hour to eight hours', () => {
  // One step is 15 minutes: 15 - 15 = 0 is raised to 15, and 480 + 15 = 495 is lowered to 480.
  expect([changedDuration(15, -1), changedDuration(60, 1), changedDuration(480, 1)]).toEqual([15, 75, 480])
})
