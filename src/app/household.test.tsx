// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { startTranslation } from '../core/translation'
import { hyperZelvoSessionsForDate } from '../routines'
import { buildRuzaDayModel } from '../ruza/dayModel'
import { aDo } from '../ruza/dos.fixture'
import type { RecurringTask } from '../tasks'
import { computeMonthStats } from '../views/figures/monthStats'
import { lookAhead } from '../views/figures/weekAhead'
import { reviewWeek } from '../views/figures/weekReview'
import { usePlanner } from './App'

// Of each kind there are three records: Ann's, Bo's and everybody's.

const today = '2026-03-11'
const now = new Date('2026-03-11T12:00:00')
const people = ['ann', 'bo']
/**
 * Makes one record for Ann, one for Bo and a third without an owner, which is everybody's. Some
 * kinds name their owner in a field of their own, others list the people assigned, so the second
 * argument can replace the first form with the other.
 */
const threeOf = <R extends object>(make: (id: string) => R, owner = (id: string): object => ({ ownerSyncId: id })) => [
  ...people.map(id => ({ ...make(id), ...owner(id) })),
  make('all'),
]
const assigned = (id: string) => ({ assignedUserSyncIds: [id] })
const timed = { date: today, startTime: '09:00', duration: 30 }
const named = (id: string) => ({ id, name: id })
const titled = (id: string) => ({ id, title: id })
const stamps = { createdAt: '2026-03-01T08:00:00.000Z', updatedAt: '2026-03-01T08:00:00.000Z' }

/**
 * It ends on the day it starts, so each series adds exactly one to the figures, whether they cover
 * a day, a week, a month or all time.
 */
const series = (id: string, isTomorrow = false) => ({
  ...titled(`series of ${id}`),
  startTime: '10:00',
  duration: 30,
  completedDates: [],
  recurrence: {
    type: 'daily',
    startDate: isTomorrow ? '2026-03-12' : today,
    endDate: isTomorrow ? '2026-03-12' : today,
  },
})
/** Bo's, but for this day, which is Ann's. */
const byTurns = {
  ...series('turns'),
  ...assigned('bo'),
  exceptions: { [today]: assigned('ann') },
}
const projects = threeOf(id => ({ ...titled(id), status: 'active', ...stamps }), assigned)
/**
 * Assigned to nobody in particular, but completed today by Ann alone: whether it is over depends
 * on who looks.
 */
const session = {
  ...titled('session'),
  status: 'active',
  ...stamps,
  hyperzelvo: {
    enabled: true,
    isRecurring: false,
    scheduledDate: today,
    completions: [{ date: today, assignedUserSyncIds: ['ann'] }],
  },
}
/**
 * Laid out by the keys of the store, as a planner finds it on opening. The titles of the timed
 * tasks carry a tag with the id of their owner, which gives each person tags of their own. A
 * person's note has their id after the date in its key; the note of everybody has the date alone.
 */
const stored = {
  'tolvane-users': people.map(id => ({ ...named(id), syncId: id })),
  'dar-adarave-tasks': threeOf(id => ({ ...titled(`${id} #${id}`), id, ...timed }), assigned),
  'dar-adarave-unscheduled': threeOf(id => ({ ...titled(`inbox of ${id}`), id: `inbox-${id}` }), assigned),
  'dar-adarave-recycle-bin': threeOf(id => ({ ...titled(`bin of ${id}`), id: `bin-${id}` }), assigned),
  'dar-adarave-recurring-tasks': [...threeOf(id => series(id), assigned), byTurns],
  'dar-adarave-habits': threeOf(id => ({ ...named(id), target: 1, createdAt: stamps.createdAt })),
  'dar-adarave-today-routines': threeOf(id => ({ ...named(id), bucket: 'everyday', isAllDay: true })),
  'dar-adarave-gtd-frames': threeOf(id => ({
    id,
    label: id,
    start: '09:00',
    end: '10:00',
    days: [0, 1, 2, 3, 4, 5, 6],
    enabled: true,
  })),
  'dar-adarave-projects': [...projects, session],
  'dar-adarave-daily-notes': Object.fromEntries(
    [...people, 'all'].map(id => [id === 'all' ? today : `${today}:${id}`, { text: `note of ${id}` }]),
  ),
}
/** Their tasks are gone. */
const dos = threeOf(id => aDo(id, null, { taskId: `gone-${id}`, title: id, date: today }), assigned)

type Planner = ReturnType<typeof usePlanner>
const titles = (items: { title?: string }[]) => items.map(({ title = '' }) => title)
const names = (items: { name?: string }[]) => items.map(({ name = '' }) => name)
/**
 * Some figures take their lists from both halves of the planner, so these are laid together.
 */
const lists = ({ app, feature }: Planner) => ({ ...app, ...feature })

/**
 * Whose records are seen by Ann, by Bo, and on a device where the mode is off.
 */
const [ann, bo, everybody] = [
  ['ann', 'all'],
  ['bo', 'all'],
  ['ann', 'bo', 'all'],
]
/**
 * The expected texts for these three views. With "inbox of" before the id, Ann's are "inbox of
 * ann" and "inbox of all", Bo's "inbox of bo" and "inbox of all", and the last view has all three.
 */
const each = (text: (id: string) => string) => [ann, bo, everybody].map(ids => ids?.map(text) ?? [])

beforeAll(startTranslation)
beforeEach(() => {
  // The clock is set before a planner opens, since the records lie on one fixed day.
  vi.useFakeTimers({ now })
  localStorage.clear()
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value))
  localStorage.setItem('dar-adarave-routines-date', today)
})
afterEach(() => {
  vi.useRealTimers()
})

// Each row picks something from the planner and gives what Ann, Bo and a device without the mode
// should get. The figures 5, 4 and 7 come from the first row: Ann has two timed tasks and three
// series, one of them by today's exception; Bo has two and two; and together there are three tasks
// and four series.
it.each<[string, (planner: Planner) => unknown, unknown[]]>([
  [
    'tasks and days of series',
    ({ app }) => titles(app.getTasksForDate(today, false)).sort(),
    [
      ['all #all', 'ann #ann', 'series of all', 'series of ann', 'series of turns'],
      ['all #all', 'bo #bo', 'series of all', 'series of bo'],
      ['all #all', 'ann #ann', 'bo #bo', 'series of all', 'series of ann', 'series of bo', 'series of turns'],
    ],
  ],
  ['inbox tasks', ({ app }) => titles(app.filteredUnscheduledTasks), each(id => `inbox of ${id}`)],
  ['deleted tasks', ({ app }) => titles(app.deletedTasks), each(id => `bin of ${id}`)],
  [
    'tags',
    ({ app }) => app.filterableTags,
    [
      ['all', 'ann'],
      ['all', 'bo'],
      ['all', 'ann', 'bo'],
    ],
  ],
  ['habits', ({ feature }) => names(feature.activeHabits), each(id => id)],
  ['routines', ({ feature }) => names(feature.todayRoutines), each(id => id)],
  ['frames', ({ app }) => app.getFrameInstancesForDate(today).map(({ label }) => label), each(id => id)],
  [
    'what was done',
    ({ feature: { isVisibleForUser } }) =>
      buildRuzaDayModel({ date: today, tasks: [], recurringTasks: [], records: dos, isVisibleForUser })
        .untimedRecords.map(({ id }) => id)
        .sort(),
    [
      ['all', 'ann'],
      ['all', 'bo'],
      ['all', 'ann', 'bo'],
    ],
  ],
  [
    'a session that is over for Ann alone',
    ({ feature: { projects, isVisibleForUser } }) =>
      hyperZelvoSessionsForDate(projects, today, now, isVisibleForUser).map(({ isCompleted }) => isCompleted),
    [[true], [false], [true]],
  ],
  [
    'the note of the day',
    ({ app }) => app.dailyNotes[today]?.text,
    // The mode moves no notes: without it, the device goes on showing its user's.
    ['note of ann', 'note of bo', 'note of ann'],
  ],
  ['figures of the day', ({ app }) => app.getTodayStatistics().actualTodayNonImportedTasks.length, [5, 4, 7]],
  ['figures of all time', ({ app }) => app.getAllTimeStatistics().allTimeScheduledCount, [5, 4, 7]],
  [
    'figures of the month',
    planner => computeMonthStats({ ...lists(planner), year: 2026, month: 3, today }).scheduled,
    [5, 4, 7],
  ],
  ['figures of the week', planner => reviewWeek(lists(planner), now).scheduled, [5, 4, 7]],
  ['the week ahead', planner => lookAhead(lists(planner), new Date('2026-03-10T12:00:00')).scheduled, [5, 4, 7]],
])('each sees and counts what is theirs: %s', (_, pick, expected) => {
  // Null switches the mode off but leaves Ann in the configuration, so the switch itself has to
  // decide what is filtered. Each view gets a planner of its own, opened after its settings are
  // stored and closed before the next.
  const seen = ['ann', 'bo', null].map(meUserSyncId => {
    localStorage.setItem('tolvane-multi-user-enabled', String(meUserSyncId !== null))
    localStorage.setItem('tolvane-multi-user-config', JSON.stringify({ meUserSyncId: meUserSyncId ?? 'ann' }))
    const { result, unmount } = renderHook(() => usePlanner())
    const picked = pick(result.current)
    unmount()
    return picked
  })
  expect(seen).toEqual(expected)
})

it('puts notes that outlast their task into the bin of those who had it', () => {
  localStorage.setItem('tolvane-multi-user-enabled', 'true')
  localStorage.setItem('tolvane-multi-user-config', '{"meUserSyncId":"ann"}')
  const { result, unmount } = renderHook(() => usePlanner())
  const app = () => result.current.app
  // One round for records of Ann and one for everybody's. In both, Bo has today's day of the
  // series, and that may not decide who gets the notes.
  for (const [id, people] of Object.entries({ ann: assigned('ann'), all: {} })) {
    // Whoever has the first day has no more of the notes than the others.
    const made = {
      ...series(id),
      id: `made-${id}`,
      ...people,
      exceptions: { [today]: assigned('bo') },
    } as RecurringTask
    // The series is added as a step of undo and its notes are written afterwards. Undoing then
    // removes the series from under them, and they have to end up in the bin.
    act(() => app().pushUndo(() => app().setRecurringTasks(list => [...list, made])))
    act(() => app().updateTaskNotes(`recurring-${made.id}-${today}`, `undone of ${id}`))
    act(() => app().performUndo())
    const gone = { ...titled(`gone-${id}`), ...people }
    // The second way to lose a task: this one is in no list, and the record passed along is all
    // that tells whose it was.
    act(() => app().updateTaskNotes(gone.id, `deleted of ${id}`, gone))
    // Gives work that waits on a timer its turn before the next round starts.
    act(() => void vi.advanceTimersByTime(1000))
  }
  // Only records with notes are of interest; the ones that were in the bin from the start have
  // none and drop out.
  const found = () => app().deletedTasks.flatMap(({ notes }) => notes || [])
  const ofAll = ['undone of all', 'deleted of all']
  expect(found().sort()).toEqual([...ofAll, 'undone of ann', 'deleted of ann'].sort())
  // The same bin, seen by Bo: he gets the two notes of everybody and neither of Ann's, although
  // the day in the undone series was his.
  act(() => result.current.feature.setMeUserSyncId('bo'))
  expect(found().sort()).toEqual(ofAll.sort())
  unmount()
})

it('whoever tidies up leaves alone what is others’, and can take back a claim', async () => {
  localStorage.setItem('tolvane-multi-user-enabled', 'true')
  localStorage.setItem('tolvane-multi-user-config', '{"meUserSyncId":"ann"}')
  const { result, unmount } = renderHook(() => usePlanner())
  // Ann's own record and everybody's go, while Bo's stays even though she cannot see it. The full
  // list is checked, not the filtered one.
  act(() => result.current.app.confirmEmptyBin())
  expect(result.current.app.recycleBin.map(({ id }) => id)).toEqual(['bin-bo'])

  const owners = () => result.current.feature.habits.map(({ ownerSyncId }) => ownerSyncId)
  // Only the habit without an owner changes hands; Bo's keeps its owner. Undoing has to leave that
  // habit with no owner at all, and not with the one who undid it.
  act(() => result.current.feature.claimUnownedHabits('ann'))
  expect(owners()).toEqual(['ann', 'bo', 'ann'])
  await act(async () => result.current.app.performUndo())
  expect(owners()).toEqual(['ann', 'bo', undefined])
  unmount()
})

it('tells whoever gives a task away by editing it where it has gone', () => {
  localStorage.setItem('tolvane-multi-user-enabled', 'true')
  localStorage.setItem('tolvane-multi-user-config', '{"meUserSyncId":"ann"}')
  const { result, unmount } = renderHook(() => usePlanner())
  const app = () => result.current.app
  const [own] = app().getTasksForDate(today, false)
  act(() => own && app().openMobileEditTask(own))
  // Ann takes herself off the task, so it vanishes from her view on saving. The notice is what
  // tells her that this was no loss.
  act(() => app().setMobileEditingTask(edited => edited && { ...edited, assignedUserSyncIds: ['bo'] }))
  act(() => app().saveMobileEditTask())
  expect(app().undoToast?.message).toContain('only to those')
  unmount()
})

it('asks again whose device it is when another one removes its user, who may come back', () => {
  const bo = { ...named('bo'), updatedAt: stamps.updatedAt }
  // A roster in which only Ann's record varies. What is passed in comes last and so replaces her
  // stamp as well.
  const listed = (changes: object) => JSON.stringify([{ ...named('ann'), updatedAt: stamps.updatedAt, ...changes }, bo])
  localStorage.setItem('tolvane-users', listed({}))
  localStorage.setItem('tolvane-multi-user-enabled', 'true')
  localStorage.setItem('tolvane-multi-user-config', '{"meUserSyncId":"ann"}')
  const { result, unmount } = renderHook(() => usePlanner())
  const feature = () => result.current.feature
  // Hands over the roster as text, the way another device's file would bring it.
  const hearOf = (changes: object) => act(() => void feature().sharedRoster.takeIn(`{"users":${listed(changes)}}`))
  const state = () => [feature().isMeUnknown, feature().meUserSyncId]
  // The deletion is stamped later than the record held here and so wins over it. The return
  // further down is stamped an hour after the deletion, for the same reason.
  hearOf({ deleted: true, updatedAt: '2026-03-11T08:00:00.000Z' })
  expect(state()).toEqual([true, null])
  const seen = () => names(feature().todayRoutines)
  // As long as nobody has answered, the device goes on showing what Ann saw, and not Bo's things.
  expect(seen()).toEqual(['ann', 'all'])
  // Putting the question off only stops the asking. Whose device it is remains unknown, and the
  // view stays the same.
  act(() => feature().putOffWhoseDevice())
  expect([...state(), feature().asksWhoseDevice]).toEqual([true, null, false])
  expect(seen()).toEqual(['ann', 'all'])
  hearOf({ updatedAt: '2026-03-11T09:00:00.000Z' })
  expect(state()).toEqual([false, 'ann'])
  unmount()
})

it('shows what is everybody’s alone on a device that is nobody’s own, also until somebody says whose it is', () => {
  // The planner opens without any users and hears of them later, so unlike a device whose user was
  // removed it has no former one to go by.
  localStorage.setItem('tolvane-users', '[]')
  const { result, unmount } = renderHook(() => usePlanner())
  const { app, feature } = { app: () => result.current.app, feature: () => result.current.feature }
  act(() => void feature().sharedRoster.takeIn(`{"users":${JSON.stringify(stored['tolvane-users'])}}`))
  act(() => feature().setMultiUserEnabled(true))
  const seen = () => [titles(app().filteredUnscheduledTasks), names(feature().activeHabits)]
  expect(feature().asksWhoseDevice).toBe(true)
  act(() => feature().putOffWhoseDevice())
  expect(seen()).toEqual([['inbox of all'], ['all']])
  // Null is an answer too: the device is nobody's own. The lists stay as they were while the
  // question was put off, but the user no longer counts as unknown.
  act(() => feature().answerWhoseDevice(null))
  expect([...seen(), feature().isMeUnknown]).toEqual([['inbox of all'], ['all'], false])
  expect(feature().hrOwner).toBeNull()
  unmount()
})

it('lets whoever has one day of somebody’s series change that day alone', () => {
  localStorage.setItem('tolvane-multi-user-enabled', 'true')
  localStorage.setItem('tolvane-multi-user-config', '{"meUserSyncId":"ann"}')
  const { result, unmount } = renderHook(() => usePlanner())
  const app = () => result.current.app
  // Found by the title of the series, which has to outlast the edit: renaming it along with the
  // day would leave nothing to find.
  const turns = () => app().recurringTasks.find(({ title }) => title === byTurns.title)
  // The day as Ann sees it. The series is Bo's, and only today's exception brings it into her
  // list.
  const [day] = app()
    .getTasksForDate(today, false)
    .filter(({ title }) => title === byTurns.title)
  act(() => day && app().openMobileEditTask(day))
  // The form holds the new title and time and no repetition. Saving may not carry that null over
  // to the series, which goes on as before; the changes belong in today's exception, beside the
  // assignment to Ann that was already there.
  act(() => app().setNewTask(task => ({ ...task, title: 'Dishes', startTime: '11:00', recurrence: null })))
  act(() => app().saveMobileEditTask())
  expect(turns()).toMatchObject({
    title: byTurns.title,
    recurrence: byTurns.recurrence,
    exceptions: { [today]: { title: 'Dishes', startTime: '11:00', assignedUserSyncIds: ['ann'] } },
  })
  unmount()
})

it('takes along the notice and the steps of whoever used the device before', () => {
  localStorage.setItem('tolvane-multi-user-enabled', 'true')
  localStorage.setItem('tolvane-multi-user-config', '{"meUserSyncId":"ann"}')
  const { result, unmount } = renderHook(() => usePlanner())
  const app = () => result.current.app
  // Leaves both a notice and a step of undo behind, which the change of user then has to clear.
  act(() => app().moveToRecycleBin('inbox-ann'))
  expect(app().undoToast).not.toBeNull()
  // A draft that was typed but not sent. It could give away a surprise to whoever takes over the
  // device.
  sessionStorage.setItem('hush-unsent:guest:taskForm:new:', '{"title":"Gift for Bo"}')
  act(() => result.current.feature.setMeUserSyncId('bo'))
  expect(sessionStorage.getItem('hush-unsent:guest:taskForm:new:')).toBeNull()
  expect(app().undoToast).toBeNull()
  // With Ann's steps gone this finds nothing to take back. Otherwise Bo would fetch her task out
  // of the bin without having put it there.
  act(() => app().performUndo())
  expect(app().unscheduledTasks.map(({ id }) => id)).not.toContain('inbox-ann')
  unmount()
})
