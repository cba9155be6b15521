// @vitest-environment happy-dom
import { act } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { isReloadHeld } from '../../core/pageBusy'
import { fromSync } from '../../core/storedSlice'
import { carryLocalTaskFields } from '../../sync/merge/takenTasks'
import { giveNewIds, type RecurringTask, restoredRecord, type Task } from '../../tasks'
import { openPlanner } from '../planner.fixture'

/**
 * The planner opens at this moment, and each test begins one minute later, so what `task` stamps
 * with it is older than any change that a test makes at the clock's own time.
 */
const start = new Date('2026-03-01T10:00:00.000Z')
const task = (id: string, fields: Partial<Task> = {}): Task => ({
  id,
  title: id,
  notes: '',
  subtasks: [],
  lastModified: start.toISOString(),
  ...fields,
})
const titlesOf = (tasks: Task[]) => tasks.map(({ title }) => title)
/**
 * Read from storage at each call, so a test sees what the last step has written. Without any
 * tombstone it is an empty object, and a missing id gives undefined.
 */
const tombstones = () => JSON.parse(localStorage.getItem('dar-adarave-deleted-task-ids') ?? '{}')

let window: ReturnType<typeof openPlanner>
// Tombstones live in `localStorage` and would reach into the next test. The clock has to be faked
// before the planner opens, or its first stamps and timers would be real ones.
beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: start })
  window = openPlanner()
  vi.advanceTimersByTime(60_000)
})
// The planner closes while the clock is still the fake one on which its timers were set.
afterEach(() => {
  window.close()
  vi.useRealTimers()
})

/**
 * It has no `act` of its own, since it is meant to run inside `window.change`, which makes it a
 * step. The other tasks stay the same objects.
 */
const rename = (id: string, title: string) =>
  window.planner.setUnscheduledTasks(tasks => tasks.map(other => (other.id === id ? { ...other, title } : other)))

/** Like a pull from another device. */
const sync = (change: (tasks: Task[]) => Task[]) =>
  act(() => window.planner.setUnscheduledTasks(tasks => fromSync(change(tasks))))

it('takes changes back and makes them again, one after the other', () => {
  window.change(() => window.planner.setUnscheduledTasks([task('a'), task('b'), task('c')]))
  window.change(() => rename('a', 'Tea'))
  window.change(() => window.planner.setUnscheduledTasks(tasks => tasks.filter(other => other.id !== 'b')))
  const shown = () => titlesOf(window.planner.unscheduledTasks).join()
  const seen = [shown()]
  // Three changes, but four undos: the fourth finds the history empty and does nothing, which is
  // why the empty text stands twice in the expected list.
  for (const step of [window.undo, window.undo, window.undo, window.undo, window.redo, window.redo, window.redo]) {
    step()
    seen.push(shown())
  }
  expect(seen).toEqual(['Tea,c', 'Tea,b,c', 'a,b,c', '', '', 'a,b,c', 'Tea,b,c', 'Tea,c'])
})

// Steps are compared by identity. Undoing the second uncovers the first, which is still the same
// object. Redo pushes an entry with a new `from`, so the step made again equals neither of the two
// noted before.
it('tells which step undo would take back', () => {
  const newest = () => window.planner.newestUndoStep.now()
  const steps = ['a', 'b'].map(id => {
    window.change(() => window.planner.setUnscheduledTasks(tasks => [...tasks, task(id)]))
    return newest()
  })
  expect(steps[1]).not.toBe(steps[0])
  window.undo()
  expect(newest()).toBe(steps[0])
  window.redo()
  expect(steps).not.toContain(newest())
})

// Undo merges three moments: before the step, after it, and now. Only the title of `a` differs
// between the first two, so only that returns. The notes of both tasks and the whole of `c` came
// later and stay.
it('leaves alone what a sync has brought meanwhile', () => {
  sync(() => [task('a'), task('b', { notes: 'Old' })])
  window.change(() => rename('a', 'Tea'))
  sync(tasks => [...tasks.map(other => ({ ...other, notes: 'From the phone' })), task('c')])
  window.undo()
  expect(window.planner.unscheduledTasks.map(({ title, notes }) => `${title}: ${notes}`)).toEqual([
    'a: From the phone',
    'b: From the phone',
    'c: ',
  ])
})

// The step and the later writing touch the same three fields. The title stays as it is now, the
// notes are merged as text, and any other field returns to its value before the step: the duration
// goes from 60 back to none, not to 45.
it('keeps what was written over a change since', () => {
  const write = (fields: Partial<Task>) => (tasks: Task[]) => tasks.map(other => ({ ...other, ...fields }))
  sync(() => [task('a')])
  window.change(() => window.planner.setUnscheduledTasks(write({ title: 'Tea', notes: 'Milk', duration: 45 })))
  // In another window, or on the task's card, where notes are no step.
  sync(write({ title: 'Tea with Ana', notes: 'Milk\nSugar', duration: 60 }))
  window.undo()
  expect(window.planner.unscheduledTasks).toMatchObject([{ title: 'Tea with Ana', notes: 'Milk\nSugar' }])
  expect(window.planner.unscheduledTasks[0]?.duration).toBeUndefined()
})

// Undo opens the task again, and that alone brings it out of the archive, although the step never
// touched `archived`. Redo starts from the lists as they were just before the undo, so both marks
// return together.
it('brings a task out of the archive that is open again, and redo puts it back', () => {
  const change = (fields: Partial<Task>) =>
    window.planner.setUnscheduledTasks(tasks => tasks.map(other => ({ ...other, ...fields })))
  act(() => window.planner.setUnscheduledTasks([task('a')]))
  window.change(() => change({ completed: true }))
  // As when its project is archived, which is no step.
  act(() => change({ archived: true }))
  window.undo()
  expect(window.planner.unscheduledTasks).toMatchObject([{ archived: false }])
  expect(window.planner.unscheduledTasks[0]?.completed).toBeFalsy()
  window.redo()
  expect(window.planner.unscheduledTasks).toMatchObject([{ completed: true, archived: true }])
})

// The task is completed before and after, so the rule for tasks that are open again plays no part
// here. Undo has to write `false` and `null` outright: a field that is merely absent would be
// filled from the other device's copy.
it('takes back an archive and a star so that another device does not bring them back', () => {
  act(() => window.planner.setUnscheduledTasks([task('a', { completed: true })]))
  const marks = { archived: true, starredDate: '2026-03-01' }
  window.change(() => window.planner.setUnscheduledTasks(tasks => tasks.map(other => ({ ...other, ...marks }))))
  const elsewhere = window.planner.unscheduledTasks
  window.undo()
  const [taken] = carryLocalTaskFields(window.planner.unscheduledTasks, elsewhere)
  expect([taken?.archived, taken?.starredDate]).toEqual([false, null])
})

it('goes on with a task that has got another id since', () => {
  window.change(() => window.planner.setUnscheduledTasks([task('a'), task('other')]))
  window.change(() => rename('a', 'Tea'))
  sync(tasks => tasks.map(other => (other.id === 'a' ? { ...other, id: 'b', obsidianBlockId: 'b' } : other)))
  // The list has its new id already; this tells the history. Otherwise the step would still speak
  // of `a`, find no such task among the present ones, and leave `b` with the title Tea.
  act(() => giveNewIds([{ id: 'a', successor: 'b' }], window.planner.unscheduledTasks))
  window.undo()
  expect(window.planner.unscheduledTasks).toMatchObject([
    { id: 'b', title: 'a', obsidianBlockId: 'b' },
    { id: 'other' },
  ])
  window.redo()
  expect(titlesOf(window.planner.unscheduledTasks)).toEqual(['Tea', 'other'])
})

// The ids move up in a chain: `first` becomes `line`, `second` becomes `first`, `third` becomes
// `second`. Each record in the history must be renamed once only, and a step that still said
// `first` would now change the pill of 11:00.
it('takes back the changes of the right task when others with its title have passed on their ids', () => {
  sync(() => ['first', 'second', 'third'].map((id, hour) => task(id, { title: 'Pill', startTime: `1${hour}:00` })))
  const change = (fields: Partial<Task>) =>
    window.change(() =>
      window.planner.setUnscheduledTasks(([pill, ...others]) => [{ ...pill, ...fields } as Task, ...others]),
    )
  change({ startTime: '09:00' })
  change({ title: 'Vitamins' })
  const newIds = { first: 'line', second: 'first', third: 'second' }
  sync(tasks => tasks.map(other => ({ ...other, id: newIds[other.id as keyof typeof newIds] })))
  const renamed = Object.entries(newIds).map(([id, successor]) => ({ id, successor }))
  act(() => giveNewIds(renamed, window.planner.unscheduledTasks))
  const shown = () => window.planner.unscheduledTasks.map(({ id, startTime, title }) => `${id} ${startTime} ${title}`)
  // These two were in no step, so their times must be the same after both undos, whatever their
  // ids are now.
  const others = ['first 11:00 Pill', 'second 12:00 Pill']
  window.undo()
  expect(shown()).toEqual(['line 09:00 Pill', ...others])
  window.undo()
  expect(shown()).toEqual(['line 10:00 Pill', ...others])
})

it('keeps what another window has written in a task whose making is taken back', () => {
  window.change(() => window.planner.setUnscheduledTasks([task('a'), task('b')]))
  sync(tasks => tasks.map(other => (other.id === 'a' ? { ...other, notes: 'Ask Anna' } : other)))
  const notes = () => [window.planner.unscheduledTasks, window.planner.recycleBin].map(list => list.map(a => a.notes))
  window.undo()
  expect(notes()).toEqual([[], ['Ask Anna']])
  // Both tasks leave the list, but `a` lives on in the bin because its text differs from what the
  // step had made. Only `b`, in which nothing was written, is gone for good and needs a tombstone.
  expect(Object.keys(tombstones())).toEqual(['b'])
  window.redo()
  expect(notes()).toEqual([['Ask Anna', ''], []])
})

// Unlike a task, a series can't go into the bin itself. A copy of its first day carries the notes
// there, while the series gets a tombstone all the same. Redo removes the copy and brings the
// series back with the notes.
it('keeps what was written in a series whose making is taken back', () => {
  const recurrence = { type: 'daily', startDate: '2026-03-01' } as const
  window.change(() => window.planner.setRecurringTasks([{ id: 's', title: 'Diary', notes: '', recurrence }]))
  act(() => window.planner.setRecurringTasks(list => list.map(series => ({ ...series, notes: 'A long day' }))))
  window.undo()
  expect(window.planner.recurringTasks).toEqual([])
  expect(window.planner.recycleBin).toMatchObject([{ title: 'Diary', notes: 'A long day', date: '2026-03-01' }])
  expect(tombstones()).toHaveProperty('s')
  window.redo()
  expect(window.planner.recurringTasks).toMatchObject([{ id: 's', notes: 'A long day' }])
  expect(window.planner.recycleBin).toEqual([])
})

it('spends no step on what has changed nothing, and leaves alone what is written next', () => {
  window.change(() => window.planner.setTasks([task('a')]))
  window.change(() => window.planner.setTasks(tasks => [...tasks, task('b')]))
  window.undo()
  // The objects are new but their contents are equal. `hasChanged` compares the lists by identity,
  // so no step is made only if the setter keeps the old list in such a case.
  const changeNothing = () => window.change(() => window.planner.setTasks(tasks => tasks.map(one => ({ ...one }))))
  changeNothing()
  // A recorded step would have emptied the redo history, and `b` would not come back here.
  window.redo()
  expect(titlesOf(window.planner.tasks)).toEqual(['a', 'b'])

  changeNothing()
  act(() => window.planner.setTasks(tasks => tasks.map(one => ({ ...one, notes: 'Ask Anna' }))))
  // This takes back the making of `b`, the newest real step, so one task is left. It keeps its
  // notes, as they were written after that step. Had the empty change become a step, both tasks
  // would still be here.
  window.undo()
  expect(window.planner.tasks.map(({ notes }) => notes)).toEqual(['Ask Anna'])
})

it('stamps what returns later than its bin entry and its tombstone', () => {
  sync(() => [task('a')])
  // This and the tombstone below lie ahead of the clock, which stands near 10:01, as stamps from a
  // device whose clock runs fast would. A stamp of the present time would lose against them.
  const deletedAt = '2026-03-01T11:00:00.000Z'
  window.change(() => {
    window.planner.setRecycleBin([task('a', { deletedAt, lastModified: deletedAt, _deletedFrom: 'inbox' })])
    window.planner.setUnscheduledTasks([])
  })
  window.change(() => {
    localStorage.setItem('dar-adarave-deleted-task-ids', JSON.stringify({ a: '2026-03-01T12:00:00.000Z' }))
    window.planner.setRecycleBin([])
  })
  window.undo()
  const [entry] = window.planner.recycleBin
  // The tombstone of 12:00:00.000 is the latest thing known of the task, so the stamp is counted
  // from it and not from the clock: it comes 5.001 seconds later.
  expect(entry?.deletedAt).toBe('2026-03-01T12:00:05.001Z')
  expect(entry?.lastModified).toBe(entry?.deletedAt)
  window.undo()
  expect(window.planner.recycleBin).toEqual([])
  // The entry's own stamp is now the latest, far beyond the clock, so `start` serves as well as
  // the present time for working out the expected record.
  expect(window.planner.unscheduledTasks).toEqual([restoredRecord(entry as Task, start, tombstones().a)])
})

// Moving the task from 08:00 to 12:00 counts as one deferral. The way back goes through
// `fromHistory`, so it adds neither a deferral nor a trail, and redo restores the count of 1
// instead of making it 2. The stamp still moves forward, as the merge needs it to.
it('does not take a way back for a move of the user’s', () => {
  const deferralsOf = () => window.planner.tasks[0]?.deferrals
  const plan = { date: '2026-03-01', startTime: '08:00' }
  act(() => window.planner.setTasks(fromSync([task('a', plan)])))
  window.change(() => window.planner.setTasks(tasks => tasks.map(one => ({ ...one, startTime: '12:00' }))))
  expect(deferralsOf()).toBe(1)
  const moved = window.planner.tasks[0]
  window.undo()
  expect(window.planner.tasks).toMatchObject([plan])
  expect(window.planner.tasks[0]).not.toHaveProperty('planTrail')
  expect(deferralsOf()).toBeUndefined()
  expect(String(window.planner.tasks[0]?.lastModified) > String(moved?.lastModified)).toBe(true)
  window.redo()
  expect(window.planner.tasks).toMatchObject([{ startTime: '12:00', deferrals: 1, planTrail: moved?.planTrail }])
})

// Recording a step is enough to take the notice away; nothing is undone here. The first case has
// to alter a list, since a change without effect is not recorded.
it.each([
  ['a change', () => window.planner.pushUndo(() => window.planner.setTasks([task('a')]))],
  [
    'a step of its own',
    () => window.planner.pushUndoAction({ undo: () => ({ ok: true }), redo: () => ({ ok: true }) }),
  ],
])('takes a notice away with its offer to undo when %s follows', (_, step) => {
  act(() => window.planner.setUndoToast({ message: 'Task completed', actionable: true }))
  act(step)
  expect(window.planner.undoToast).toBeNull()
})

// The task is stamped 12:00 while the clock is near 10:01, so a tombstone of the present time
// would be older than the task it stands for. Redo then has to pass the tombstone in turn. ISO
// stamps of this form sort as text in order of time.
it('leaves a tombstone of what is in no list any more', () => {
  window.change(() => window.planner.setTasks([task('a', { lastModified: '2026-03-01T12:00:00.000Z' })]))
  window.undo()
  expect(window.planner.tasks).toEqual([])
  expect(tombstones().a > '2026-03-01T12:00:00.000Z').toBe(true)
  window.redo()
  expect(String(window.planner.tasks[0]?.lastModified) > tombstones().a).toBe(true)
})

it('takes back one date of a series and keeps those that another device has completed', () => {
  const series: RecurringTask = { id: 's', title: 's', recurrence: { type: 'daily', startDate: '2026-03-01' } }
  const complete = (date: string) => (all: RecurringTask[]) =>
    all.map(one => ({
      ...one,
      completedDates: [...(one.completedDates ?? []), date],
      completedDatesTimestamps: { ...one.completedDatesTimestamps, [date]: new Date().toISOString() },
    }))
  act(() => window.planner.setRecurringTasks(fromSync([series])))
  window.change(() => window.planner.setRecurringTasks(complete('2026-03-01')))
  act(() => window.planner.setRecurringTasks(all => fromSync(complete('2026-03-02')(all))))
  const phoneStamp = new Date().toISOString()
  // Sets the time of the undo apart from `phoneStamp`, so that the two stamps below can be told
  // from each other.
  vi.advanceTimersByTime(5000)
  window.undo()
  const [undone] = window.planner.recurringTasks
  expect(undone?.completedDates).toEqual(['2026-03-02'])
  // The first date keeps a stamp although it is no longer completed: it tells when that was taken
  // back. The second was not toggled by the undo, so its stamp stays the phone's.
  expect(undone?.completedDatesTimestamps).toEqual({ '2026-03-01': undone?.lastModified, '2026-03-02': phoneStamp })
})

// Device events are left out of the merge and taken from the present list at the end. The step
// knows only the old event, yet undo must not bring that back.
it('keeps the device events that are shown now', () => {
  const event = (title: string) => task('event', { title, _native: true })
  act(() => window.planner.setTasks([event('Old')]))
  window.change(() => window.planner.setTasks(tasks => [...tasks, task('a')]))
  act(() => window.planner.setTasks(tasks => [...tasks.filter(other => !other._native), event('New')]))
  window.undo()
  expect(titlesOf(window.planner.tasks)).toEqual(['New'])
})

it('runs steps that take time in order, and forgets one that fails', async () => {
  const order: string[] = []
  const step = (name: string, ok: boolean) => ({
    undo: async () => {
      order.push(`${name} starts`)
      await Promise.resolve()
      order.push(`${name} ends`)
      return { ok }
    },
    redo: () => ({ ok: true, message: `${name} again` }),
  })
  // Both undos are asked for at once, with no wait between them. The newest step goes first, and
  // the other may start only when that has ended.
  act(() => {
    window.planner.pushUndoAction(step('first', true))
    window.planner.pushUndoAction(step('second', false))
    window.planner.performUndo()
    window.planner.performUndo()
  })
  await act(async () => {})
  expect(order).toEqual(['second starts', 'second ends', 'first starts', 'first ends'])
  window.redo()
  await act(async () => {})
  expect(window.planner.undoToast?.message).toBe('first again')
  // Nothing is left to redo: `second` was dropped when its undo failed, so the notice still tells
  // of `first`.
  window.redo()
  expect(window.planner.undoToast?.message).toBe('first again')
})

it('keeps the newest 50 changes', () => {
  for (let count = 1; count <= 60; count++) {
    window.change(() => window.planner.setTasks(tasks => [...tasks, task(String(count))]))
  }
  for (let count = 1; count <= 60; count++) window.undo()
  // The steps of tasks 1 to 10 fell off the front of the history, so the last ten undos find
  // nothing and those tasks stay.
  expect(window.planner.tasks).toHaveLength(10)
})

// A follow-up outweighs the offer to undo, so the third notice gets 10 seconds, not 4.
it.each([
  [{ actionable: false }, 2000],
  [{ actionable: true }, 4000],
  [{ actionable: true, followUp: task('a') }, 10_000],
])('clears the toast %o after %i ms, but not under the pointer', (toast, duration) => {
  act(() => window.planner.setUndoToast({ message: 'Done', ...toast, held: true }))
  act(() => vi.advanceTimersByTime(60_000))
  // A new notice without `held` starts the timer afresh, so its full time counts from here,
  // whatever has passed under the pointer.
  act(() => window.planner.setUndoToast({ message: 'Done', ...toast }))
  act(() => vi.advanceTimersByTime(duration - 1))
  expect(window.planner.undoToast).not.toBeNull()
  act(() => vi.advanceTimersByTime(1))
  expect(window.planner.undoToast).toBeNull()
})

it('keeps the page as long as a notice offers to undo something', () => {
  act(() => window.planner.setUndoToast({ message: 'Task completed', actionable: true }))
  expect(isReloadHeld()).toBe(true)
  // Four seconds is how long a notice with an undo button and no follow-up stays. Its end also
  // releases the hold on the reload.
  act(() => vi.advanceTimersByTime(4000))
  expect(isReloadHeld()).toBe(false)
})
