/*
 * Drives `dropItem` with one fixed set of lists, a fixed clock and predictable ids. The `drop`
 * helper lays the returned changes over the full lists, so a test can read them all afterwards,
 * and a list that the drop left alone is still the same object. Clashes, crowded hours and hidden
 * tasks are set up by overriding single inputs through `options`. The lists are shared between
 * tests, which relies on `dropItem` building new arrays instead of editing these.
 */
import { expect, test } from 'vitest'
import type { RecurringTask, Task, TaskLists } from '../../tasks'
import { type Drop, dropItem } from './dropRules'
import '../../../tests/english'

/**
 * Half an hour before `later`, so a record stamped with `later` seems to come from the future. A
 * stamp taken straight from this clock would be older than the one it replaces.
 */
const now = new Date('2026-05-04T08:00:00Z')
const [today, tomorrow] = ['2026-05-04', '2026-05-05']
const later = '2026-05-04T08:30:00.000Z'

const task = (id: string, fields: Partial<Task> = {}): Task => ({
  id,
  title: id,
  duration: 30,
  notes: 'kept',
  ...fields,
})
const meeting = task('meeting', { date: today, startTime: '09:00', duration: 60, lastModified: later })
/**
 * Daily from 1 May, so 30 April has no occurrence. The exception renames today's, which shows
 * whether a move starts from the occurrence or from its template.
 */
const series: RecurringTask = {
  id: 7,
  title: 'Swim',
  startTime: '07:00',
  duration: 45,
  projectId: 'health',
  recurrence: { type: 'daily', startDate: '2026-05-01' },
  exceptions: { [today]: { title: 'Swim far' } },
}
const occurrence = `recurring-7-${today}`

/**
 * Order matters: tests reach `meeting` as `tasks[0]` and `device` as `tasks[2]`.
 */
const lists: TaskLists = {
  tasks: [
    meeting,
    task('event', { date: today, startTime: '10:00', imported: true }),
    task('device', { date: today, startTime: '12:00', imported: true, _native: true, nativeEventId: '1' }),
    task('all day', { date: today, startTime: '00:00', isAllDay: true }),
  ],
  unscheduledTasks: [
    task('idea', { priority: 3, deadline: tomorrow, projectId: 'p', assignedUserSyncIds: ['u'], lastModified: later }),
    task('plain'),
  ],
  recycleBin: [task('binned', { _deletedFrom: 'inbox', deletedAt: '2026-05-04T09:00:00.000Z', bucketId: 'b1' })],
  recurringTasks: [series],
}

let ids = 0
function drop(id: string, source: Drop['source'], target: Drop['target'], options: Partial<Drop> = {}) {
  const outcome = dropItem({
    lists,
    item: { id },
    source,
    target,
    by: 'mouse',
    now,
    newId: () => `new ${++ids}`,
    adjustStart: (_, startTime) => ({ conflicted: false, adjustedStartTime: startTime, conflictingEvent: null }),
    formatTime: String,
    ...options,
  })
  // A refusal stays null. Otherwise, lists that are missing from the outcome come from the fixture
  // itself, which is what `toBe(lists.tasks)` checks.
  return outcome && { ...outcome, lists: { ...lists, ...outcome.lists } }
}
const at = (startTime: string | null, date = today) => ({ startTime, date })
const names = (list: Task[] = []) => list.map(({ title }) => title)
const found = (list: Task[] = [], title: string) => list.find(item => item.title === title)

test.each([
  ['mouse', ['drop']],
  ['touch', ['slide']],
] as const)('by %s, an inbox task is scheduled with everything but priority and deadline', (by, sounds) => {
  const outcome = drop('idea', 'inbox', at('10:15'), { by })
  // `toEqual` treats a missing field and an undefined one alike, so priority and deadline may be
  // either. The stamp is one second past the record's own 08:30, although the clock says 08:00.
  expect(found(outcome?.lists.tasks, 'idea')).toEqual({
    ...task('idea', { projectId: 'p', assignedUserSyncIds: ['u'] }),
    ...at('10:15'),
    isAllDay: false,
    lastModified: '2026-05-04T08:30:01.000Z',
  })
  expect(names(outcome?.lists.unscheduledTasks)).toEqual(['plain'])
  expect(outcome).toMatchObject({ sounds, step: 'hasDraggedToTimeline' })
})

test('whatever changes its list is later than it was there', () => {
  const toInbox = found(drop('meeting', 'calendar', 'inbox')?.lists.unscheduledTasks, 'meeting')
  expect(toInbox).toMatchObject({ id: 'meeting', date: null, startTime: null, priority: 0 })
  expect(toInbox?.lastModified).toBe('2026-05-04T08:30:01.000Z')
  for (const target of [at(null), 'inbox'] as const) {
    const restored = drop('binned', 'recycleBin', target)?.lists
    const returned = found(target === 'inbox' ? restored?.unscheduledTasks : restored?.tasks, 'binned')
    expect(restored?.recycleBin).toEqual([])
    // ISO times of one format sort as text. The entry was deleted at 09:00:00, an hour after
    // `now`, so the new stamp has to reach at least 09:00:01.
    expect(returned?.lastModified && returned.lastModified > '2026-05-04T09:00:00.999Z').toBe(true)
    // Fails as soon as one key matches: `_deletedFrom`, `deletedAt` and `bucketId` must be gone,
    // not just emptied.
    expect(Object.keys(returned ?? {})).not.toEqual(
      expect.arrayContaining([expect.stringMatching(/_del|delet|bucket/)]),
    )
  }
})

test('a scheduled task keeps its place in the list and its other fields', () => {
  const outcome = drop('meeting', 'calendar', at(null, tomorrow))
  expect(outcome?.lists.tasks[0]).toMatchObject({ notes: 'kept', startTime: '00:00', date: tomorrow, isAllDay: true })
  expect(outcome?.lists.tasks[0]?.transitionId).toMatch(/new/)
  expect(outcome?.sounds).toEqual([])
})

const todayOf = (outcome: ReturnType<typeof drop>) => outcome?.lists.recurringTasks[0]?.exceptions?.[today]

test('an occurrence moved within its day stays one; on another it becomes a task of its own', () => {
  const within = drop(occurrence, 'calendar', at('08:00'))
  expect(todayOf(within)).toEqual({ title: 'Swim far', startTime: '08:00', isAllDay: false })
  expect(within?.lists.tasks).toBe(lists.tasks)

  const away = drop(occurrence, 'calendar', at('08:00', tomorrow))
  expect(todayOf(away)?.deleted).toBe(true)
  const copy = away?.lists.tasks.at(-1)
  expect(copy).toMatchObject({ title: 'Swim far', projectId: 'health', ...at('08:00', tomorrow) })
  expect(copy?.id).toMatch(/new/)
  expect(Object.keys(copy ?? {}).filter(field => field.startsWith('recur'))).toEqual([])
  expect(names(drop(occurrence, 'calendar', 'inbox')?.lists.unscheduledTasks)).toContain('Swim far')
})

test('by touch, an occurrence stays on its day', () => {
  const outcome = drop(occurrence, 'calendar', at(null, tomorrow), { by: 'touch' })
  // Tomorrow was the target, yet the change lands in today's exception, with the length of 45
  // minutes written out.
  expect(todayOf(outcome)).toMatchObject({ startTime: '00:00', isAllDay: true, duration: 45 })
  expect(outcome?.lists.tasks).toBe(lists.tasks)
})

// The rows reach null in different ways. `meeting` is looked up in the inbox but lies in `tasks`;
// the series starts after 30 April; the deadline is dropped as a whole day, since with a time it
// would be scheduled.
test.each([
  ['an imported item in the inbox', 'event', 'calendar', 'inbox'],
  ['an inbox task in the inbox', 'idea', 'inbox', 'inbox'],
  ['a deadline on its own day', 'idea', 'deadline', at(null, tomorrow)],
  ['what has left its list meanwhile', 'meeting', 'inbox', at('10:00')],
  ['an occurrence that is gone', 'recurring-7-2026-04-30', 'calendar', at('10:00')],
  ['a task in its own place', 'meeting', 'calendar', at('09:00')],
  ['an all-day task on its own day', 'all day', 'calendar', at(null)],
] as const)('nothing happens to %s', (_, id, source, target) => expect(drop(id, source, target)).toBeNull())

test('a deadline dropped from its day on the inbox is gone', () => {
  expect(found(drop('idea', 'deadline', 'inbox')?.lists.unscheduledTasks, 'idea')).toMatchObject({
    deadline: null,
    priority: 3,
  })
})

test('the mouse refuses a fourth lane, the finger does not', () => {
  // Three tasks from 09:00 to 09:30 fill three lanes, and one at 09:15 would need a fourth.
  const crowd = ['a', 'b', 'c'].map(id => task(id, at('09:00')))
  const crowded = { lists: { ...lists, tasks: crowd } }
  expect(drop('idea', 'inbox', at('09:15'), crowded)).toBeNull()
  expect(drop('idea', 'inbox', at('09:15'), { ...crowded, by: 'touch' })).not.toBeNull()
  // Nobody could tell why what others in the household plan unseen is in the way.
  expect(drop('idea', 'inbox', at('09:15'), { ...crowded, isVisibleForUser: () => false })).not.toBeNull()
})

test('a start that clashes moves, says so, and never reaches midnight', () => {
  // 600 and 660 are minutes of the day, 10:00 and 11:00, so 11:00 is the first start after the
  // event.
  const conflictingEvent = { id: 'event', label: 'Standup', start: 600, end: 660 }
  const clash = (adjustedStartTime: string) => ({
    adjustStart: () => ({ conflicted: true, adjustedStartTime, conflictingEvent }),
  })
  const outcome = drop('idea', 'inbox', at('10:30'), clash('11:00'))
  expect(found(outcome?.lists.tasks, 'idea')?.startTime).toBe('11:00')
  expect(outcome?.sounds).toEqual(['error', 'drop'])
  expect(outcome?.notice?.message).toBe('Task moved to 11:00 to avoid conflict with "Standup"')
  // 24:00 would already be the next day, so the start is held at 23:45.
  expect(found(drop('idea', 'inbox', at('23:45'), clash('24:00'))?.lists.tasks, 'idea')?.startTime).toBe('23:45')
})

test.each([
  ['a task', 'meeting', '09:00'],
  ['an occurrence', occurrence, '07:00'],
  ['a device event', 'device', '12:00'],
])('%s that a clash sends back to its own place stays there, and says why', (_, id, ownStart) => {
  const conflictingEvent = { id: 'event', label: 'Standup', start: 0, end: 0 }
  const outcome = drop(id, 'calendar', at('06:15'), {
    adjustStart: () => ({ conflicted: true, adjustedStartTime: ownStart, conflictingEvent }),
  })
  const message = `Task moved to ${ownStart} to avoid conflict with "Standup"`
  // Equal to the fixture, with no landing sound, step or device move: the drop changes nothing but
  // still explains itself.
  expect(outcome).toEqual({ lists, sounds: ['error'], notice: { type: 'info', title: 'Task Rescheduled', message } })
})

test('a device event is left to its calendar', () => {
  const outcome = drop('device', 'calendar', at('14:00'))
  expect(outcome?.lists.tasks).toBe(lists.tasks)
  // The result only asks for the move; the task list must not run ahead of a calendar that may
  // refuse.
  expect(outcome?.deviceMove).toEqual({ event: lists.tasks[2], to: at('14:00') })
})
