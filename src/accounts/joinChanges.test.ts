import { expect, it } from 'vitest'
import { joinChanges } from './joinChanges'
import type { SyncedKey } from './syncedKeys'

/**
 * A task may leave one list for another between two states. joinChanges merges its task lists in
 * one call, so that a move on one side and a new title on the other meet in the same record.
 */
const tasks = 'dar-adarave-tasks'
const inbox = 'dar-adarave-unscheduled'
const bin = 'dar-adarave-recycle-bin'
const series = 'dar-adarave-recurring-tasks'
const habits = 'dar-adarave-habits'
/**
 * Counts by day, then by the habit's id. That id is the name under which the conflict rule looks
 * up whether a habit is fed by a source or tapped by hand.
 */
const habitLogs = 'dar-adarave-habit-logs'
const routines = 'dar-adarave-today-routines'
/**
 * Its value is a bare date and not JSON. The sides are compared by it before any list is joined,
 * and where they differ, one side's routines replace the other's.
 */
const routinesDate = 'dar-adarave-routines-date'

type Payload = Partial<Record<SyncedKey, unknown>>
/**
 * Strings pass as they are, which the routines' date needs; all else becomes JSON. Results are
 * thus compared as texts, so the order of fields in an expected record matters too.
 */
const stored = (payload: Payload) =>
  Object.fromEntries(
    Object.entries(payload).map(([key, value]) => [key, typeof value === 'string' ? value : JSON.stringify(value)]),
  )

/**
 * The day before the one that the test passes as today. A side whose routines have this date has
 * not begun the new day.
 */
const day = '2025-03-04'
const swim = { id: 'swim', title: 'Swim' }
const read = { id: 'read', title: 'Read' }
/**
 * Takes an hour of one digit. Of two imports, the later one must win.
 */
const importedBy = (deviceId: string, hour: number) => ({
  lastAutoSync: { deviceId, timestamp: `${day}T0${hour}:00:00.000Z` },
})
/**
 * A target above 1 and no source make it a habit whose taps add up. With an agreed log that lacks
 * the day, 2 and 1 give 3; with no agreed log at all, 4 and 5 may be the same glasses and give 5.
 */
const water = { id: 'water', name: 'Water', target: 6 }
const stampsKey = 'dar-adarave-habit-log-timestamps'
/**
 * The stamp may fall on another date than the day counted. From 3, two equal counts of 4 tapped at
 * different hours of that day give 5; stamped on a later date, as after restoring a backup, they
 * stay 4.
 */
const tappedAt = (hour: number, date = day) => ({ [`${day}:water`]: `${date}T0${hour}:00:00.000Z` })
const fromTodoist = { id: 'a', lastModified: `${day}T07:00:00.000Z`, todoist: { accountId: '7', id: 'a' } }
const errand = { ...fromTodoist, id: 'b', date: day }
/**
 * Later than the stamps of the records it is spread over, which marks that side as the one the
 * user has edited.
 */
const edited = { lastModified: `${day}T20:00:00.000Z` }
const deleted = { ...edited, deletedAt: edited.lastModified }
/**
 * Its source makes the larger count win, since both phones read the same steps: 5000 and 4000 from
 * 1000 give 5000, where adding up would give 8000.
 */
const steps = { id: 'steps', name: 'Steps', source: 'healthKit', ...importedBy('b', 7) }

/**
 * In the case of a task made twice, the row's copy has this as both its creation and its last
 * change, so it is untouched and yields to the copy that was completed.
 */
const later = `${day}T08:00:00.000Z`
/** As two devices may make it. */
const moved = { ...swim, id: 'moved-swim', date: day, createdAt: `${day}T07:00:00.000Z` }
/**
 * Made of swim, whose step was added on the other side. The series must take that step over, and
 * its stamp moves on by a millisecond.
 */
const daily = { id: 'daily', title: 'Swim', madeOf: { id: 'swim' }, lastModified: later }

// The order is agreed, own, row, joined. A key that a side leaves out is filled from the agreed
// state, whereas an empty list means that its records were removed: in the last case the goal
// stays and swim goes. Instants are compared as moments, not as texts: 09:00+01:00 is 08:00 in
// UTC, so 08:30+00:00 is the later completion.
it.each<[string, Payload, Payload, Payload, Payload | null]>([
  [
    'a task that one has moved and the other renamed',
    { [tasks]: [], [inbox]: [swim, read] },
    { [tasks]: [{ ...swim, date: day }], [inbox]: [read] },
    { [tasks]: [], [inbox]: [{ ...swim, title: 'Row' }, read] },
    { [tasks]: [{ id: 'swim', title: 'Row', date: day }], [inbox]: [read] },
  ],
  [
    'a task that one has put into the bin and the other renamed',
    { [inbox]: [swim], [bin]: [] },
    { [inbox]: [], [bin]: [{ ...swim, deletedAt: `${day}T09:00:00.000Z` }] },
    { [inbox]: [{ ...swim, title: 'Row' }], [bin]: [] },
    null,
  ],
  [
    'notes of a task and the description of a project into which both have written',
    { [tasks]: [{ ...swim, notes: 'Towel' }], 'dar-adarave-projects': [{ ...read, description: '' }] },
    { [tasks]: [{ ...swim, notes: 'Towel\nCap' }], 'dar-adarave-projects': [{ ...read, description: 'Ten books' }] },
    { [tasks]: [{ ...swim, notes: 'Big towel' }], 'dar-adarave-projects': [{ ...read, description: 'By June' }] },
    {
      [tasks]: [{ ...swim, notes: 'Big towel\nCap' }],
      'dar-adarave-projects': [{ ...read, description: 'By June\n\nTen books' }],
    },
  ],
  [
    'a task that both have completed',
    { [tasks]: [{ ...swim, completed: false }] },
    { [tasks]: [{ ...swim, completed: true, completedAt: `${day}T09:00:00+01:00`, transitionId: 'one' }] },
    { [tasks]: [{ ...swim, completed: true, completedAt: `${day}T08:30:00+00:00`, transitionId: 'two' }] },
    { [tasks]: [{ ...swim, completed: true, completedAt: `${day}T08:30:00+00:00`, transitionId: 'one' }] },
  ],
  [
    'a task that one has archived and the other opened again',
    { [inbox]: [{ ...swim, completed: true }] },
    { [inbox]: [{ ...swim, completed: true, archived: true }] },
    { [inbox]: [{ ...swim, completed: false }] },
    { [inbox]: [{ ...swim, completed: false, archived: false }] },
  ],
  [
    'a series that was done on two days',
    { 'dar-adarave-recurring-tasks': [{ ...swim, completedDates: [] }] },
    { 'dar-adarave-recurring-tasks': [{ ...swim, completedDates: [day] }] },
    { 'dar-adarave-recurring-tasks': [{ ...swim, completedDates: ['2025-03-05'] }] },
    { 'dar-adarave-recurring-tasks': [{ ...swim, completedDates: [day, '2025-03-05'] }] },
  ],
  [
    'glasses of water that both have counted',
    { [habitLogs]: { [day]: { water: 3 } } },
    { [habitLogs]: { [day]: { water: 4, run: 1 } } },
    { [habitLogs]: { [day]: { water: 5, run: 1 } } },
    { [habitLogs]: { [day]: { water: 6, run: 1 } } },
  ],
  [
    'the first glasses of a day, two here and one there',
    { [habits]: [water], [habitLogs]: {} },
    { [habits]: [water], [habitLogs]: { [day]: { water: 2 } } },
    { [habits]: [water], [habitLogs]: { [day]: { water: 1 } } },
    { [habitLogs]: { [day]: { water: 3 } } },
  ],
  [
    'one glass here and one there',
    { [habits]: [water], [habitLogs]: { [day]: { water: 3 } } },
    { [habits]: [water], [habitLogs]: { [day]: { water: 4 } }, [stampsKey]: tappedAt(7) },
    { [habits]: [water], [habitLogs]: { [day]: { water: 4 } }, [stampsKey]: tappedAt(8) },
    { [habitLogs]: { [day]: { water: 5 } } },
  ],
  [
    'counts that both have restored from one backup on a later day',
    { [habits]: [water], [habitLogs]: {} },
    { [habits]: [water], [habitLogs]: { [day]: { water: 4 } }, [stampsKey]: tappedAt(7, '2025-03-09') },
    { [habits]: [water], [habitLogs]: { [day]: { water: 4 } }, [stampsKey]: tappedAt(8, '2025-03-09') },
    { [habitLogs]: { [day]: { water: 4 } } },
  ],
  [
    'counts on which nobody has agreed before',
    { [habits]: [water] },
    { [habits]: [water], [habitLogs]: { [day]: { water: 4 } } },
    { [habits]: [water], [habitLogs]: { [day]: { water: 5 } } },
    { [habitLogs]: { [day]: { water: 5 } } },
  ],
  [
    'steps that two phones have read from the same health data, and a name changed meanwhile',
    { [habits]: [steps], [habitLogs]: { [day]: { steps: 1000 } } },
    { [habits]: [{ ...steps, ...importedBy('a', 9) }], [habitLogs]: { [day]: { steps: 5000 } } },
    { [habits]: [{ ...steps, ...importedBy('b', 8), name: 'Walk' }], [habitLogs]: { [day]: { steps: 4000 } } },
    { [habits]: [{ ...steps, ...importedBy('a', 9), name: 'Walk' }], [habitLogs]: { [day]: { steps: 5000 } } },
  ],
  [
    'what two devices have heard of a task’s item in Todoist',
    { [tasks]: [{ id: 'a', todoist: { project: 'Home', due: { date: day } } }] },
    { [tasks]: [{ id: 'a', todoist: { project: 'Shed', due: { date: day } } }] },
    { [tasks]: [{ id: 'a', todoist: { project: 'Garden', due: { date: '2025-03-05' } }, completed: true }] },
    { [tasks]: [{ id: 'a', todoist: { project: 'Shed', due: { date: '2025-03-05' } }, completed: true }] },
  ],
  [
    'tasks that one has moved and deleted, while the other has heard from Todoist',
    { [tasks]: [{ ...fromTodoist, date: day }, errand], [bin]: [] },
    { [tasks]: [{ ...fromTodoist, date: '2025-03-07', ...edited }], [bin]: [{ ...errand, ...deleted }] },
    { [tasks]: [fromTodoist, errand].map(task => ({ ...task, date: '2025-03-05' })), [bin]: [] },
    { [tasks]: [{ ...fromTodoist, date: '2025-03-07', ...edited }], [bin]: [{ ...errand, ...deleted }] },
  ],
  [
    'a note that one has deleted and the other gone on with',
    { 'dar-adarave-daily-notes': { [day]: { text: 'Rain' } } },
    { 'dar-adarave-daily-notes': { [day]: { text: '', deleted: true } } },
    { 'dar-adarave-daily-notes': { [day]: { text: 'Rain, then sun' } } },
    null,
  ],
  [
    'routines of two days: each device keeps its own',
    { [routines]: [swim], [routinesDate]: day },
    { [routines]: [read], [routinesDate]: '2025-03-05', [inbox]: [read] },
    { [routines]: [], [routinesDate]: day, [tasks]: [swim] },
    { [routines]: [read], [routinesDate]: '2025-03-05', [inbox]: [read], [tasks]: [swim] },
  ],
  [
    'routines of today, which a device that has slept since yesterday does not take away',
    { [routines]: [swim], [routinesDate]: day },
    { [routines]: [swim], [routinesDate]: day, [inbox]: [read] },
    { [routines]: [read], [routinesDate]: '2025-03-05' },
    { [routines]: [read], [routinesDate]: '2025-03-05', [inbox]: [read] },
  ],
  [
    'a goal that one has deleted, and a project that the other has given it',
    { 'dar-adarave-goals': [read], 'dar-adarave-projects': [] },
    { 'dar-adarave-goals': [], 'dar-adarave-deleted-goal-ids': { read: `${day}T09:00:00.000Z` } },
    { 'dar-adarave-goals': [read], 'dar-adarave-projects': [{ ...swim, goalId: 'read' }] },
    { 'dar-adarave-goals': [], 'dar-adarave-projects': [swim] },
  ],
  [
    'a task that both have made of the same day, and one has changed',
    { [tasks]: [] },
    { [tasks]: [{ ...moved, completed: true, ...edited }] },
    { [tasks]: [{ ...moved, createdAt: later, lastModified: later }] },
    { [tasks]: [{ ...moved, completed: true, ...edited }] },
  ],
  [
    'a task that one has made a series, and a step that the other has added to it',
    { [tasks]: [swim], [series]: [] },
    { [tasks]: [], [series]: [{ ...daily, subtasks: [] }], 'dar-adarave-deleted-task-ids': { swim: later } },
    { [tasks]: [{ ...swim, subtasks: [read], lastModified: `${day}T07:00:00.000Z` }], [series]: [] },
    { [tasks]: [], [series]: [{ ...daily, subtasks: [read], lastModified: `${day}T08:00:00.001Z` }] },
  ],
  [
    'what one side knows nothing of',
    { [tasks]: [swim], 'dar-adarave-goals': [read] },
    { [tasks]: [swim, read], 'dar-adarave-goals': [read] },
    { [tasks]: [] },
    { [tasks]: [read], 'dar-adarave-goals': [read] },
  ],
])('joins %s', (_, agreed, own, row, joined) => {
  // Today decides between two dates of routines: the row's side is kept if it has this date,
  // otherwise the device's own.
  const answer = joinChanges(stored(agreed), stored(own), stored(row), '2025-03-05')
  // Only the keys that a case names are compared; others in the answer, such as habits or stamps,
  // may be there unmentioned.
  if (joined) expect(answer).toMatchObject(stored(joined))
  else expect(answer, 'the user is asked').toBeNull()
})
