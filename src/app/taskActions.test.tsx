// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { type ChangeEvent, StrictMode } from 'react'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { addDeepLinkRoutes, followDeepLink } from '../core/deepLinks'
import { isPageBusy } from '../core/pageBusy'
import { startTranslation } from '../core/translation'
import type { RecurringTask, Task, TaskLists } from '../tasks'
import { usePlanner } from './App'

const start = new Date('2026-03-11T09:30:00.000Z') // a Wednesday
const stamps = { lastModified: '2026-03-10T09:00:00.000Z' }
const planned: Task = { id: 'a', title: 'Lunch', date: '2026-03-11', startTime: '12:00', duration: 30, ...stamps }
const waiting: Task = { id: 'b', title: 'Read', priority: 1, deadline: '2026-03-01', archived: false, ...stamps }
const series: RecurringTask = {
  id: 'gym',
  title: 'Gym',
  startTime: '18:00',
  completedDates: [],
  exceptions: {},
  recurrence: { type: 'weekly', startDate: '2026-03-04' },
  ...stamps,
}
/**
 * The id of one day of a series is made of its id and the date. The 11th is a day of this one, as
 * it repeats weekly from Wednesday the 4th.
 */
const today = 'recurring-gym-2026-03-11'

/**
 * The getters look up the hook's result at each access, so a test sees the latest render after
 * every act. Don't keep planner.app in a variable across changes: it is a picture of one render.
 * StrictMode runs the effects twice on mounting, so loading has to bear being repeated.
 */
function open() {
  const hook = renderHook(() => usePlanner(), { wrapper: StrictMode })
  return {
    get app() {
      const { app } = hook.result.current
      return { ...app, newTask: app.taskDraft.now().newTask }
    },
    get notice() {
      return hook.result.current.sync.syncNotification
    },
    close: hook.unmount,
  }
}

/** The form as it opens for the inbox task. */
const swiped = { title: 'Read', date: '2026-03-11', startTime: '10:00', schedulingFromInboxId: 'b' }

let planner: ReturnType<typeof open>

/**
 * Only the two fields that the handlers get here are filled in; the cursor stands behind the last
 * character, as after real typing.
 */
const typed = (value: string) => ({ target: { value, selectionStart: value.length } }) as ChangeEvent<HTMLInputElement>
const type = (title: string) => act(() => planner.app.handleNewTaskInputChange(typed(title)))

/** The lists without what every change brings along. */
function content() {
  // The replacer leaves out stamps and similar traces at any depth, since undo and redo may write
  // new ones. Going through JSON also makes a copy that later changes can't touch, and drops
  // fields that are undefined.
  const { tasks, unscheduledTasks, recycleBin, recurringTasks }: TaskLists = planner.app
  return JSON.parse(
    JSON.stringify({ tasks, unscheduledTasks, recycleBin, recurringTasks }, (name, value) =>
      /^(lastModified|deletedAt|completedDatesTimestamps|exceptionStamps|returnedCompletions|originalPlan)$/.test(name)
        ? undefined
        : value,
    ),
  )
}

// On a phone the planner asks for the second by itself, and the tests may be over before it comes.
beforeAll(() => Promise.all([startTranslation(), import('../intents/requests/requests')]))
// The clock is stopped and the store filled before the planner opens, because it loads while it
// mounts. What is put into localStorage later needs a close and a new open to be loaded, as
// several tests do.
beforeEach(() => {
  vi.useFakeTimers({ now: start })
  localStorage.clear()
  localStorage.setItem('dar-adarave-tasks', JSON.stringify([planned]))
  localStorage.setItem('dar-adarave-unscheduled', JSON.stringify([waiting]))
  localStorage.setItem('dar-adarave-recurring-tasks', JSON.stringify([series]))
  planner = open()
})
// The planner unmounts first, while the stubs and the fake clock that it worked with are still in
// place.
afterEach(() => {
  planner.close()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

describe('the task form', () => {
  // Tuesday, Thursday and Saturday leave the 14th, a Saturday, with a swim and nothing else: Gym
  // falls on Wednesdays and Lunch on the 11th. The tag stays in the title, while days, time and
  // length are taken out of it.
  it('stores a typed sentence, which is still there after a reload', () => {
    act(() => planner.app.openNewTaskForm())
    type('Swim every tue, thu and sat at 7am for 90 min #fun')
    // Typed text makes the page busy, and adding the task ends that, so both states are checked
    // around the save.
    expect(isPageBusy()).toBe(true)
    act(() => planner.app.addTask())
    expect([planner.app.showAddTask, isPageBusy()]).toEqual([false, false])
    planner.close()
    planner = open()
    expect(planner.app.recurringTasks[1]).toMatchObject({ title: 'Swim #fun', startTime: '07:00', duration: 90 })
    expect(planner.app.getTasksForDate('2026-03-14', false)).toMatchObject([{ title: 'Swim #fun' }])
  })

  // The first form is closed unsaved. If its schedulingFromInboxId survived, adding 'Call Ana'
  // would take task b out of the inbox. The second round shows that the same form does move b when
  // it is saved.
  it('forgets with an inbox task that it was to schedule', () => {
    act(() => planner.app.openEditor(swiped))
    act(() => planner.app.closeEditor())
    act(() => planner.app.openNewTaskForm())
    type('Call Ana')
    act(() => planner.app.addTask())
    expect(planner.app.unscheduledTasks).toMatchObject([{ id: 'b' }])
    act(() => planner.app.openEditor(swiped))
    act(() => planner.app.addTask())
    expect(planner.app.tasks.map(({ title }) => title)).toEqual(['Lunch', 'Call Ana', 'Read'])
    expect(planner.app.unscheduledTasks).toEqual([])
  })

  // The id '__new-project__' only marks a choice in the form. Leaving keeps it with the draft of
  // this task, and saving has to put the id of a real project in its place, which is why the last
  // line rules the mark out.
  it('keeps the name of a new project when a slip closes it', () => {
    const open = () => act(() => planner.app.openMobileEditTask(planned))
    open()
    act(() =>
      planner.app.setNewTask(task => ({ ...task, projectId: '__new-project__', newProject: { title: 'A house' } })),
    )
    act(() => planner.app.leaveEditor())
    open()
    expect(planner.app.newTask).toMatchObject({ title: 'Lunch', newProject: { title: 'A house' } })
    act(() => planner.app.saveMobileEditTask())
    expect(planner.app.tasks).toMatchObject([{ id: 'a', projectId: expect.any(String) }])
    expect(planner.app.tasks[0]?.projectId).not.toBe('__new-project__')
  })

  // Task b is already on the 12th at 15:00 when the form for the inbox task is saved. The form
  // wins with the 11th at 10:00, and the expected array of two also fails if a copy were added.
  it('moves an inbox task that was scheduled elsewhere meanwhile, and makes no second one', () => {
    act(() => planner.app.openEditor(swiped))
    act(() => planner.app.scheduleDeadlineTaskAt('b', '2026-03-12', '15:00'))
    act(() => planner.app.addTask())
    expect(planner.app.tasks).toMatchObject([{ id: 'a' }, { id: 'b', date: '2026-03-11', startTime: '10:00' }])
  })

  it('edits what it was opened for', () => {
    act(() => planner.app.openMobileEditTask(planned))
    type('Lunch @fri')
    act(() => planner.app.saveMobileEditTask())
    expect(planner.app.tasks).toMatchObject([{ id: 'a', title: 'Lunch', date: '2026-03-13' }])
    expect(planner.app.mobileEditingTask).toBeNull()
  })
})

/**
 * Takes two calls: the first names the day, the second says how much of the series goes. Both run
 * on the app of one render when used inside a single act, so the second can't rely on a new render
 * in between.
 */
const deleteDays = (days: 'this' | 'series') => (app: typeof planner.app) => {
  app.moveToRecycleBin(today)
  app.deleteRecurringInstance(days)
}

// An expected array also fixes the number of entries, and {} stands for one whose content doesn't
// matter. The overdue deadline of 1 March moves to the 12th: postponing counts from today, not
// from the old date.
it.each<[string, (app: typeof planner.app) => void, object]>([
  ['complete a task', app => app.toggleComplete('a'), { tasks: [{ completed: true }] }],
  ['complete an inbox task', app => app.toggleComplete('b'), { unscheduledTasks: [{ completed: true }] }],
  ['complete one day', app => app.toggleComplete(today), { recurringTasks: [{ completedDates: ['2026-03-11'] }] }],
  ['postpone', app => app.postponeTask('a'), { tasks: [{ date: '2026-03-12' }] }],
  ['postpone a deadline', app => app.postponeDeadlineTask('b'), { unscheduledTasks: [{ deadline: '2026-03-12' }] }],
  ['move to the inbox', app => app.moveToInbox('a'), { tasks: [], unscheduledTasks: [{ id: 'b' }, { id: 'a' }] }],
  ['send to the bucket list', app => app.sendTaskToBucket('b'), { unscheduledTasks: [{ bucketId: 'b1' }] }],
  ['delete', app => app.moveToRecycleBin('b'), { unscheduledTasks: [], recycleBin: [{ id: 'b' }] }],
  ['archive', app => app.archiveInboxTask('b'), { unscheduledTasks: [{ archived: true }] }],
  ['schedule for today', app => app.scheduleTaskAtNextSlot('b'), { tasks: [{}, { id: 'b' }], unscheduledTasks: [] }],
  ['delete a series', deleteDays('series'), { recurringTasks: [] }],
  ['delete one day', deleteDays('this'), { recurringTasks: [{ exceptions: { '2026-03-11': { deleted: true } } }] }],
  ['add a subtask', app => void app.addSubtask('a', ' Soup '), { tasks: [{ subtasks: [{ title: 'Soup' }] }] }],
])('%s, undo and redo', (_, action, expected) => {
  // Two pictures frame the action: undo has to lead back to the first and redo to the second, in
  // all four lists. A row therefore also fails when undo restores one list but leaves something
  // behind in another.
  const before = content()
  act(() => action(planner.app))
  const after = content()
  expect(after).toMatchObject(expected)
  act(() => planner.app.performUndo())
  expect(content()).toEqual(before)
  act(() => planner.app.performRedo())
  expect(content()).toEqual(after)
})

// JSON from elsewhere can hold null where this program would leave a field out. Default values in
// destructuring do not replace null, so code that reads these fields has to cope with it in each
// kind of change.
it('changes a series from elsewhere that has null in place of its lists and maps, and takes that back', async () => {
  const names = [
    'earlierRules',
    'completedDates',
    'completedDatesTimestamps',
    'exceptions',
    'exceptionStamps',
    'subtasks',
  ]
  // The open planner has its own series in memory, so it is closed before the store gets the odd
  // one, and a new planner loads that.
  planner.close()
  const odd = { ...series, ...Object.fromEntries(names.map(name => [name, null])) }
  localStorage.setItem('dar-adarave-recurring-tasks', JSON.stringify([odd]))
  planner = open()
  const changes: [() => void, object][] = [
    [() => planner.app.toggleComplete(today), { completedDates: ['2026-03-11'] }],
    [() => void planner.app.addSubtask(today, 'Towel'), { subtasks: [{ title: 'Towel' }] }],
    [() => planner.app.updateRecurrencePattern('gym', '2026-03-11', { type: 'daily' }), { earlierRules: [{}] }],
    [() => deleteDays('this')(planner.app), { exceptions: { '2026-03-11': { deleted: true } } }],
  ]
  // Each change starts from what the undo before it has left, so a remainder would show up in the
  // next round. After each undo the day still has to appear, not completed, which shows that the
  // series can be unfolded with its nulls.
  for (const [change, expected] of changes) {
    act(change)
    expect(planner.app.recurringTasks).toMatchObject([expected])
    await act(async () => planner.app.performUndo())
    expect(planner.app.getTasksForDate('2026-03-11', false)).toMatchObject([
      { id: 'a' },
      { id: today, completed: false },
    ])
  }
})

// The expected message is built with the planner's own formatTime, so the test holds for a 12 hour
// clock as well as for a 24 hour one.
it('says where a task stands that found its own time, with the way back', () => {
  act(() => planner.app.scheduleTaskAtNextSlot('b'))
  const { date, startTime = '' } = planner.app.tasks.at(-1) ?? {}
  const message = `Added: Today, ${planner.app.formatTime(startTime)}`
  expect([date, planner.app.undoToast]).toEqual(['2026-03-11', { message, actionable: true }])
})

describe('the next open slot', () => {
  // The start time serves as the id, which is enough as no row has two events at the same time.
  // They count as imported unless a row says otherwise: an own task from 09:00 to 17:00 does not
  // keep another one away from 10:15.
  const event = (startTime: string, duration: number, more: Partial<Task> = {}): Task => ({
    ...{ id: startTime, title: 'Talk', date: '2026-03-11', startTime, duration, imported: true },
    ...more,
  })
  const tomorrow = { date: '2026-03-12' }

  // The room is measured from the clock, the start is the next quarter hour after it. At 10:05 a
  // meeting at 10:35 leaves 30 minutes, and the task gets 10:15; one at 10:30 leaves 25, and the
  // task goes behind both meetings to 11:30. At 09:45 the start is 10:00 and not 09:45. Where
  // meetings fill the day until midnight, the next quarter, 22:15, is taken all the same; tomorrow
  // comes only when that quarter lies beyond midnight.
  it.each<[string, string, Task[], string]>([
    ['on a free day', '10:05', [], 'Today, 10:15'],
    ['during an own task', '10:05', [event('09:00', 480, { imported: false })], 'Today, 10:15'],
    ['in a meeting', '10:05', [event('10:00', 120)], 'Today, 12:00'],
    ['in a gap that is too short', '10:05', [event('10:30', 30), event('11:00', 30)], 'Today, 11:30'],
    ['in a gap that is long enough from now on', '10:05', [event('10:35', 60)], 'Today, 10:15'],
    ['before a meeting at the quarter hour', '10:00', [event('10:15', 30)], 'Today, 10:45'],
    ['which begins as the task would end', '09:45', [event('10:15', 15), event('10:45', 15)], 'Today, 10:00'],
    ['with meetings until midnight', '22:05', [event('22:00', 60), event('23:00', 60)], 'Today, 22:15'],
    ['late in the evening', '23:50', [event('23:00', 60)], 'Tomorrow, 00:00'],
    ['before a night shift', '23:50', [event('00:00', 60, tomorrow)], 'Tomorrow, 01:00'],
  ])('%s', (_, clock, others, expected) => {
    // Without a Z the text is read as local time, the same time that the slots are given in.
    vi.setSystemTime(`2026-03-11T${clock}`)
    act(() => planner.app.setUse24HourClock(true))
    // Replaces all tasks, so Lunch at 12:00 is gone and only the events of the row can be in the
    // way.
    act(() => planner.app.setTasks(others))
    act(() => planner.app.scheduleTaskAtNextSlot('b'))
    const { date, startTime } = planner.app.tasks.at(-1) ?? {}
    expect(planner.app.undoToast?.message).toBe(`Added: ${expected}`)
    // The message was checked above; this compares the stored date and time with the same words,
    // so the two can't drift apart.
    expect(`${date === '2026-03-11' ? 'Today' : 'Tomorrow'}, ${startTime}`).toBe(expected)
  })
})

// 900 minutes from 22:00 last until 13:00 the next day. At 12:10 both train and Lunch are running,
// and the one that began today is named.
it('names what has been running since yesterday, until something of today begins', () => {
  planner.close()
  const train = { ...planned, id: 'train', date: '2026-03-10', startTime: '22:00', duration: 900 }
  localStorage.setItem('dar-adarave-tasks', JSON.stringify([train, planned]))
  planner = open()
  expect(planner.app.runningTask?.id).toBe('train')
  vi.setSystemTime(new Date('2026-03-11T12:10:00'))
  // Setting the system time moves the date but fires no timer. Going on by a minute lets the
  // planner's clock tick and draw the new time.
  act(() => void vi.advanceTimersByTime(60_000))
  expect(planner.app.runningTask?.id).toBe('a')
})

// Dentist takes 12:00 to 13:00 on both days. Postponing keeps Lunch at 12:00, which would hit the
// event on the 12th, so the task stays and a notice says why. The new task asks for 12:15 and is
// put at 13:00, where the event ends.
it('keeps clear of imported events: a new task moves, an old one is not postponed onto them', () => {
  const event = { title: 'Dentist', startTime: '12:00', duration: 60, imported: true, importSource: 'file' }
  const events = ['2026-03-11', '2026-03-12'].map(date => ({ ...event, id: date, date }))
  act(() => planner.app.setTasks(tasks => [...tasks, ...events]))
  act(() => planner.app.postponeTask('a'))
  expect(planner.notice?.message).toBe('Time slot conflicts with "Dentist" on Mar 12')
  expect(planner.app.tasks[0]?.date).toBe('2026-03-11')
  act(() => planner.app.openNewTaskForm({ date: '2026-03-11', startTime: '12:15' }))
  type('Call Ana')
  act(() => planner.app.addTask())
  expect(planner.app.tasks.at(-1)).toMatchObject({ title: 'Call Ana', startTime: '13:00' })
})

it('restores a deleted task, also after the bin was emptied and that was undone', () => {
  act(() => planner.app.moveToRecycleBin('b'))
  act(() => planner.app.confirmEmptyBin())
  act(() => planner.app.performUndo())
  act(() => planner.app.undeleteTask('b'))
  const tombstones = JSON.parse(localStorage.getItem('dar-adarave-deleted-task-ids') ?? '{}')
  expect(planner.app).toMatchObject({ recycleBin: [], unscheduledTasks: [{ id: 'b', deadline: '2026-03-01' }] })
  // The tombstone stays in the store after the restoring, so the task has to be newer than it. The
  // fake clock stands still, so the lead of more than five seconds can't come from time passing:
  // restoring must set the stamp ahead. A missing tombstone or stamp gives NaN and fails as well.
  expect(Date.parse(planner.app.unscheduledTasks[0]?.lastModified ?? '')).toBeGreaterThan(
    Date.parse(tombstones.b) + 5000,
  )
})

// Task b goes to the bin while there is still room. From then on each write throws, and the three
// steps that would remove something for good have to leave it: emptying the bin, deleting a
// series, and making a series of a task, where the form also stays open.
it('deletes nothing for good while the storage is full, and says so', () => {
  act(() => planner.app.moveToRecycleBin('b'))
  // Taken before the stub replaces the global; otherwise getItem of the stub would end up calling
  // itself.
  const stored = localStorage
  const setItem = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.getItem(key), setItem })
  act(() => planner.app.confirmEmptyBin())
  expect([planner.app.recycleBin.length, planner.notice?.type]).toEqual([1, 'error'])

  act(() => planner.app.moveToRecycleBin(today))
  act(() => planner.app.deleteRecurringInstance('series'))
  expect(planner.app.recurringTasks).toHaveLength(1)

  act(() => planner.app.openMobileEditTask(planned))
  act(() => planner.app.setNewTask(task => ({ ...task, recurrence: { type: 'daily' } })))
  act(() => planner.app.saveMobileEditTask())
  expect([planner.app.tasks.length, planner.app.showAddTask]).toEqual([1, true])
})

// The title is saved only after its task has gone to the bin, so the words must follow it there.
// Saving them must not replace the offer to undo the deletion, and that undo brings the task back
// with the new title.
it('keeps a title that was being typed when its task was deleted, also when that is undone', () => {
  act(() => planner.app.startEditingTask(planned))
  act(() => planner.app.handleEditInputChange(typed('Lunch with Ana')))
  act(() => void planner.app.moveToRecycleBin('a'))
  act(() => planner.app.saveTaskTitle())
  expect(planner.app.recycleBin).toMatchObject([{ id: 'a', title: 'Lunch with Ana' }])
  expect(planner.app.undoToast?.actionable).toBe(true)
  act(() => planner.app.performUndo())
  expect(planner.app.tasks).toMatchObject([{ id: 'a', title: 'Lunch with Ana' }])
})

// Several texts pass through the field with a day and two different times. Only the last one
// counts, so ~noon gives way to 13:00, and a single undo has to skip all the steps between and
// reach the first picture.
it('takes a whole edit of a title back in one step', async () => {
  const before = content()
  act(() => planner.app.startEditingTask(planned))
  for (const text of [
    'Lunch @fri',
    'Lunch @fri ',
    'Lunch @fri with Ana',
    'Lunch @fri with Ana ~noon',
    'Brunch @fri ~13',
  ]) {
    act(() => planner.app.handleEditInputChange(typed(text)))
  }
  act(() => planner.app.saveTaskTitle())
  expect(planner.app.tasks).toMatchObject([{ title: 'Brunch', date: '2026-03-13', startTime: '13:00' }])
  await act(async () => planner.app.performUndo())
  expect(content()).toEqual(before)
})

it('renames a series from a day with a title of its own, but not by a look into the field', () => {
  const exceptions = { '2026-03-11': { title: 'Legs', duration: 45 } }
  act(() => planner.app.setRecurringTasks([{ ...series, exceptions }]))
  act(() => planner.app.startEditingTask({ id: today, title: 'Legs' }))
  act(() => planner.app.saveTaskTitle())
  expect(planner.app.recurringTasks).toMatchObject([{ title: 'Gym', exceptions }])
  act(() => planner.app.startEditingTask({ id: today, title: 'Legs' }))
  act(() => planner.app.handleEditInputChange(typed('Lift @fri')))
  act(() => planner.app.saveTaskTitle())
  expect(planner.app.getTasksForDate('2026-03-11').at(-1)).toMatchObject({ title: 'Lift @fri', duration: 45 })
})

// The series ends on the 10th, the day before the one that became a task, so the 11th doesn't
// appear twice. The extra fields are there to show that length, notes and people come along, not
// just title and time.
it('turns one day of a series into a task with all that it had, and ends the series before it', async () => {
  const fields = { duration: 90, notes: 'Towel', assignedUserSyncIds: ['ana'] }
  act(() => planner.app.setRecurringTasks([{ ...series, ...fields }]))
  act(() => planner.app.convertToRegularTask(today))
  expect(planner.app.recurringTasks).toMatchObject([{ recurrence: { endDate: '2026-03-10' } }])
  expect(planner.app.tasks[1]).toMatchObject({ title: 'Gym', date: '2026-03-11', startTime: '18:00', ...fields })
  expect(planner.app.undoToast?.actionable).toBe(true)
  await act(async () => planner.app.performUndo())
  expect([planner.app.tasks.length, planner.app.recurringTasks[0]?.recurrence]).toEqual([1, series.recurrence])
})

// Two devices that postpone the same day should arrive at one task, so its id has to come out the
// same. After an undo that id is among the deleted ones, and postponing again has to use another.
it('makes the same task of a postponed day as another device, but another one once that was taken back', async () => {
  const postponed = () => {
    act(() => planner.app.postponeTask(today))
    return planner.app.tasks[1]
  }
  // The first element runs at once and gives the task; the second is only a function, to be called
  // later.
  const [first, takeBack] = [postponed(), () => act(async () => planner.app.performUndo())]
  expect(first).toMatchObject({ date: '2026-03-12', lastModified: first?.createdAt })
  await takeBack()
  expect(postponed()?.id).not.toBe(first?.id)
  await takeBack()
  planner.close()
  // With the record of deleted ids gone and the planner loaded anew, the first id is free again.
  // This shows that the other id came from that record and not from chance or time.
  localStorage.removeItem('dar-adarave-deleted-task-ids')
  planner = open()
  expect(postponed()?.id).toBe(first?.id)
})

// The new end allows three times from the 12th on. The daily rule began on the 11th, so one time
// lies before that, and the stored number becomes 4. Two undos go back over the end first and then
// the rule, and leave no earlierRules behind.
it('takes back a new rule and a new end', async () => {
  const rule = () => planner.app.recurringTasks[0]?.recurrence
  const undo = () => act(async () => planner.app.performUndo())
  act(() => planner.app.updateRecurrencePattern('gym', '2026-03-11', { type: 'daily' }))
  act(() => planner.app.updateRecurrenceEndCondition('gym', '2026-03-12', { maxOccurrences: 3 }))
  expect(rule()).toEqual({ type: 'daily', startDate: '2026-03-11', maxOccurrences: 4 })
  await undo()
  expect(rule()).toEqual({ type: 'daily', startDate: '2026-03-11' })
  await undo()
  expect(rule()).toEqual(series.recurrence)
  expect(planner.app.recurringTasks[0]?.earlierRules).toBeUndefined()
})

// Taps wait in pendingPriorities while the list still says 1. The first undo takes back one tap
// and settles on 2. Letting 1200 ms pass shows that no waiting timer puts the 3 in afterwards, and
// the second undo returns to 1.
it('counts taps on the priority, and undo takes them back one by one', async () => {
  const tap = () => act(() => planner.app.cyclePriority('b'))
  const undo = () => act(async () => planner.app.performUndo())
  tap()
  tap()
  expect([planner.app.pendingPriorities.b, planner.app.unscheduledTasks[0]?.priority]).toEqual([3, 1])
  await undo()
  expect(planner.app.unscheduledTasks[0]?.priority).toBe(2)
  act(() => vi.advanceTimersByTime(1200))
  expect(planner.app.unscheduledTasks[0]?.priority).toBe(2)
  await undo()
  expect(planner.app.unscheduledTasks[0]?.priority).toBe(1)
})

describe('a follow-up whose form was closed', () => {
  const done: Task = { ...planned, completed: true, projectId: 'house', assignedUserSyncIds: ['ana'] }
  const own = {
    projectId: 'house',
    assignedUserSyncIds: ['ana'],
    notes: expect.stringContaining('tolvane://task?id=a'),
  }
  const openFollowUp = () => act(() => planner.app.openFollowUp(done))
  const openNew = () => act(() => planner.app.openNewTaskForm())
  // The three ways differ in what they keep. leaveEditor is a slip and keeps the draft,
  // callOffEditor is a no that keeps typed words but not a chosen deadline, and closeEditor drops
  // the draft.
  const close = (way: 'leaveEditor' | 'callOffEditor' | 'closeEditor') => act(() => planner.app[way]())
  // Runs after the outer beforeEach, whose planner has already loaded a store without projects. It
  // is opened again so that the project of the follow-up exists.
  beforeEach(() => {
    localStorage.setItem('dar-adarave-goals-projects-enabled', 'true')
    localStorage.setItem('dar-adarave-projects', '[{ "id": "house", "title": "House", "status": "active" }]')
    planner.close()
    planner = open()
  })

  // Two drafts are left over, and the empty form offers 'Call Ana' first, without the people of
  // the follow-up. Only when that is closed for good does 'Pay for lunch' get its turn.
  it('waits for an empty form, with its people after every no and slip', () => {
    openNew()
    type('Call Ana')
    close('leaveEditor')
    openFollowUp()
    type('Pay for lunch')
    close('leaveEditor')
    openNew()
    expect(planner.app.newTask.title).toBe('Call Ana')
    expect(planner.app.newTask.assignedUserSyncIds).toBeUndefined()
    close('closeEditor')

    for (const way of ['callOffEditor', 'leaveEditor', 'callOffEditor'] as const) {
      openNew()
      expect(planner.app.newTask).toMatchObject({ ...own, title: 'Pay for lunch' })
      // Takes the people out before each way of leaving. The next form has them again, so a
      // follow-up can't lose by accident whom it is meant for.
      act(() => planner.app.setNewTask(task => ({ ...task, assignedUserSyncIds: [] })))
      close(way)
      act(() => planner.app.openNewAllDayTask('2026-03-20'))
      expect(planner.app.newTask).toMatchObject({ ...own, title: 'Pay for lunch' })
      close(way)
    }
    openFollowUp()
    expect(planner.app.newTask.title).toBe('Follow up: Lunch')
    close('leaveEditor')

    openNew()
    act(() => planner.app.dropLeftOver())
    expect(planner.app.newTask).toMatchObject({ title: '' })
    expect(planner.app.newTask.assignedUserSyncIds).toBeUndefined()
  })

  // The draft belongs to task a: a follow-up of task c starts with its own title. Back at a, the
  // draft returns with Ana, although the task itself no longer names anybody.
  it('has its words and people again, also when the task is by now for everybody, but not those of another task', () => {
    openFollowUp()
    type('Pay for lunch')
    close('leaveEditor')
    act(() => planner.app.openFollowUp({ ...done, id: 'c', assignedUserSyncIds: [] }))
    expect(planner.app.newTask.title).toBe('Follow up: Lunch')
    close('leaveEditor')
    act(() => planner.app.openFollowUp({ ...done, assignedUserSyncIds: [] }))
    expect(planner.app.newTask).toMatchObject({ ...own, title: 'Pay for lunch' })
    close('closeEditor')
  })

  // A draft without people would be visible to others than the chosen ones once saved, so the
  // choice has to come back together with the words.
  it('is as private as any new task, whose people are there again after a no and on another day', () => {
    openNew()
    type('A present for Ben')
    act(() => planner.app.setNewTask(task => ({ ...task, assignedUserSyncIds: ['ana'] })))
    close('callOffEditor')
    act(() => planner.app.openNewAllDayTask('2026-03-20'))
    expect(planner.app.newTask).toMatchObject({ title: 'A present for Ben', assignedUserSyncIds: ['ana'] })
    close('closeEditor')
  })

  // Opening fills in a title and notes by itself, which doesn't count as typing. A deadline alone
  // is a choice, and calling off drops it, so the empty form has nothing to offer afterwards.
  it('leaves nothing when it was only looked at, or when all that was chosen is called off', () => {
    openFollowUp()
    close('leaveEditor')
    openFollowUp()
    act(() => planner.app.setNewTask(task => ({ ...task, deadline: '2026-03-20' })))
    close('callOffEditor')
    openNew()
    expect(planner.app.newTask.title).toBe('')
  })
})

describe('a phone shell', () => {
  const foreground = () => act(() => document.dispatchEvent(new Event('tolvaneForeground')))

  // Stands in for the bridge of the phone app. Each action and each shared text is handed out
  // once, by shift; after that the answers are the text 'null' for actions and null for shares.
  function phone({ actions = [], shares = [] }: { actions?: object[]; shares?: string[] }) {
    vi.stubGlobal('TolvaneNative', {
      getPendingAction: () => JSON.stringify(actions.shift() ?? null),
      getShareExtensionPending: () => shares.shift() ?? null,
    })
  }

  it.each(['a', 'b', today])('completes %s once, however often it asks', id => {
    const isDone = () => planner.app.tasks[0]?.completed || planner.app.unscheduledTasks[0]?.completed
    phone({ actions: [{ action: 'complete', taskId: id }] })
    foreground()
    const once = content()
    expect(isDone() || planner.app.recurringTasks[0]?.completedDates).toBeTruthy()
    // The same request again, this time as a link. If it merely toggled, it would reopen the task;
    // the lists have to stay as they were.
    act(() => followDeepLink(`tolvane://completeTask?id=${id}`))
    expect(content()).toEqual(once)
  })

  // The first call to the foreground brings an action and a recipe, the second a text that is no
  // valid JSON. None may replace 'Call Ana'. Once that is added they follow in order: the empty
  // inbox form, the recipe split into title and link, and the torn text, unchanged, as notes. The
  // page stays busy while one still waits.
  it('shares texts that wait for what is being typed, and loses none', () => {
    vi.spyOn(console, 'error').mockReturnValue()
    act(() => planner.app.openNewTaskForm())
    type('Call Ana')
    phone({ actions: [{ action: 'add_inbox_task' }], shares: ['["Recipe https://example.org/soup"]', '["torn'] })
    foreground()
    foreground()
    expect(planner.app.newTask.title).toBe('Call Ana')
    act(() => planner.app.addTask())
    expect(planner.app.newTask).toMatchObject({ title: '', openInInbox: true })
    expect(isPageBusy()).toBe(true)
    act(() => planner.app.closeEditor())
    expect(planner.app.newTask).toMatchObject({ title: 'Recipe', notes: 'https://example.org/soup' })
    expect(isPageBusy()).toBe(true)
    act(() => planner.app.closeEditor())
    expect(planner.app.newTask).toMatchObject({ notes: '["torn' })
    act(() => planner.app.closeEditor())
    expect(planner.app.showAddTask).toBe(false)
  })

  // The page is hidden once before Soup is saved and once after. What was put away the first time
  // must not bring Soup back, while Bread and Salt, left unsaved, have to be found again behind
  // 'Call Ana'.
  it('keeps each shared text until it is saved, beside what was typed before, and none for longer', () => {
    const hide = () => act(() => window.dispatchEvent(new Event('pagehide')))
    const openNew = () => act(() => planner.app.openNewTaskForm())
    openNew()
    type('Call Ana')
    act(() => planner.app.leaveEditor())
    phone({ shares: ['["Soup", "Bread", "Salt"]'] })
    foreground()
    hide()
    act(() => planner.app.addTask())
    hide()
    for (const title of ['Bread', 'Salt']) {
      expect(planner.app.newTask.title).toBe(title)
      act(() => planner.app.leaveEditor())
    }
    // Each closeEditor drops the draft on show, so the next opening brings up the following one.
    // The fourth finds the form empty, which proves that Soup isn't kept.
    const found = ['Call Ana', 'Bread', 'Salt', ''].map(() => {
      openNew()
      const { title } = planner.app.newTask
      act(() => planner.app.closeEditor())
      return title
    })
    expect(found).toEqual(['Call Ana', 'Bread', 'Salt', ''])
  })

  // Both rounds do the same and differ only in the way out. The words come back in both; the
  // deadline is there after leaveEditor and null after callOffEditor.
  it('keeps the deadline of a shared text after a slip, and not after a no', () => {
    const found = (['leaveEditor', 'callOffEditor'] as const).map(way => {
      phone({ shares: ['["Soup https://example.org/soup"]'] })
      foreground()
      act(() => planner.app.setNewTask(task => ({ ...task, deadline: '2026-03-20' })))
      act(() => planner.app[way]())
      act(() => planner.app.openNewInboxTask())
      const { title, notes, deadline } = planner.app.newTask
      act(() => planner.app.closeEditor())
      return [title, notes, deadline]
    })
    const words = ['Soup', 'https://example.org/soup']
    expect(found).toEqual([
      [...words, '2026-03-20'],
      [...words, null],
    ])
  })

  // Soup, Bread and the torn text have not reached the form when the planner closes, so the new
  // one can have them only from the store.
  it('keeps shared texts that still wait for the form over a reload', () => {
    act(() => planner.app.openNewTaskForm())
    type('Call Ana')
    phone({ shares: ['["Soup", "Bread"]', '["torn'] })
    vi.spyOn(console, 'error').mockReturnValue()
    foreground()
    foreground()
    planner.close()
    planner = open()
    for (const waiting of [{ title: 'Soup' }, { title: 'Bread' }, { title: '', notes: '["torn' }]) {
      expect(planner.app.newTask).toMatchObject(waiting)
      act(() => planner.app.closeEditor())
    }
    expect(planner.app.showAddTask).toBe(false)
  })

  // Each of the three links has to reach the route, besides changing the day. Task b has no date
  // and leads to the inbox, which is passed on as the tab.
  it('links to a day also from another page of the calm layout', () => {
    const overview = vi.fn()
    const endRoutes = addDeepLinkRoutes({ overview })
    for (const link of ['day?date=2026-04-05', 'today', 'task?id=a']) act(() => followDeepLink(`tolvane://${link}`))
    expect(overview).toHaveBeenCalledTimes(3)
    act(() => followDeepLink('tolvane://task?id=b'))
    expect(overview).toHaveBeenLastCalledWith({ tab: 'inbox' })
    // The route is registered outside the planner, so closing that in afterEach would not remove
    // it.
    endRoutes()
  })

  // Months count from zero in Date, so 3 is April. 30 February doesn't exist, and the link leaves
  // the day as it was instead of rolling over into March. A task with a bucketId opens the bucket
  // list, one without it the inbox.
  it('links to a day and to the day of a task', () => {
    act(() => followDeepLink('tolvane://day?date=2026-04-05&view=month'))
    expect(planner.app).toMatchObject({ selectedDate: new Date(2026, 3, 5, 12), monthSheetRequest: '2026-04-05' })
    act(() => followDeepLink('tolvane://day?date=2026-02-30'))
    expect(planner.app.selectedDate).toEqual(new Date(2026, 3, 5, 12))
    act(() => followDeepLink('tolvane://task?id=recurring-gym-2026-03-18'))
    expect(planner.app.selectedDate).toEqual(new Date(2026, 2, 18, 12))
    expect(planner.app.mobileActiveTab).toBe('timeline')
    act(() => followDeepLink('tolvane://task?id=b'))
    expect(planner.app).toMatchObject({ mobileActiveTab: 'inbox', tabletActiveTab: 'inbox', showBucketList: false })
    act(() => planner.app.setUnscheduledTasks([{ id: 'sail', title: 'Sail', bucketId: 'b1' }]))
    act(() => followDeepLink('tolvane://task?id=sail'))
    expect(planner.app.showBucketList).toBe(true)
  })
})

it('shows what a search leads to, also where the filters hide it', () => {
  const lunch = { ...planned, title: 'Lunch #fun' }
  act(() => planner.app.setTasks([lunch]))
  // Hides both on purpose: clearTagFilter leaves no tag chosen, which hides Lunch #fun, and a
  // priority filter of 3 hides Read with its 1.
  act(() => {
    planner.app.clearTagFilter()
    planner.app.setInboxPriorityFilter(3)
  })
  const shown = () => [...planner.app.filteredTodayTasks, ...planner.app.filteredUnscheduledTasks].map(({ id }) => id)
  expect(shown()).toEqual([])
  const choose = (task: Task, source: 'scheduled' | 'inbox') => {
    act(() => planner.app.handleSpotlightSelect({ task, source, date: task.date ?? '' }))
    // Part of the selection may follow after a delay, so the timers run on before the lists are
    // read.
    act(() => vi.advanceTimersByTime(300))
  }
  choose(lunch, 'scheduled')
  expect(shown()).toEqual(['a'])
  choose(waiting, 'inbox')
  expect(shown()).toContain('b')
})

// The notes field still holds the task that undo has just taken away. Its words arrive a second
// later and have to land on the entry in the bin, or redo would bring the task back without them.
// Two rounds show that they survive the way in both directions repeatedly.
it('brings notes back with their task that were still being typed when it was undone', () => {
  act(() => planner.app.openNewTaskForm())
  type('Call Ana')
  act(() => planner.app.addTask())
  const added = planner.app.tasks[1] as Task
  act(() => planner.app.performUndo())
  act(() => planner.app.updateTaskNotes(added.id, 'Her birthday', added))
  act(() => vi.advanceTimersByTime(1000))
  const notes = () => [planner.app.tasks.slice(1), planner.app.recycleBin].map(list => list.map(one => one.notes))
  expect(notes()).toEqual([[], ['Her birthday']])
  for (const round of ['first', 'second']) {
    act(() => planner.app.performRedo())
    expect(notes(), `${round} redo`).toEqual([['Her birthday'], []])
    act(() => planner.app.performUndo())
    expect(notes(), `${round} undo`).toEqual([[], ['Her birthday']])
  }
})

// Between the two setTasks and setUnscheduledTasks calls the task is in no list. The notes must
// wait for it rather than take it for deleted, so they end up in the inbox and the bin stays
// empty.
it('stores notes with a task that another window has taken from one list and not yet put into the next', () => {
  act(() => planner.app.setTasks([]))
  act(() => planner.app.updateTaskNotes('a', 'Outside', planned))
  act(() => planner.app.setUnscheduledTasks([planned]))
  act(() => vi.advanceTimersByTime(1000))
  expect(content()).toMatchObject({ unscheduledTasks: [{ id: 'a', notes: 'Outside' }], recycleBin: [] })
})

// The stored task lacks the subtask whose title is typed, and the typing puts it back under its
// old id. In the second half the task is gone and madeOf names it as the origin of the series, so
// Bread joins Milk there.
it('keeps what is typed into a subtask while somebody else deletes it, or makes the task a series', () => {
  const subtasks = [{ id: 'milk', title: 'Milk', completed: false }]
  act(() => planner.app.setTasks([planned]))
  act(() => planner.app.updateSubtaskTitle('a', 'milk', 'Oat milk'))
  expect(planner.app.tasks).toMatchObject([{ subtasks: [{ id: 'milk', title: 'Oat milk' }] }])

  act(() => planner.app.setTasks([]))
  act(() => planner.app.setRecurringTasks([{ ...series, subtasks, madeOf: { id: 'a' } }]))
  act(() => void planner.app.addSubtask('a', 'Bread'))
  act(() => void vi.advanceTimersByTime(1000))
  expect(planner.app.recurringTasks).toMatchObject([{ subtasks: [{ title: 'Milk' }, { title: 'Bread' }] }])
})

// Both sides changed the same notes: the user turned 'a mat' into 'the mat', the other side added
// a line. The original text in shown is the common ground that lets both changes be kept. No timer
// is run here, so nothing may depend on a delay.
it('stores notes and a title at once with the series that somebody else makes of their task meanwhile', () => {
  act(() => planner.app.setTasks([{ ...planned, notes: 'Bring a mat' }]))
  const shown = planner.app.tasks[0] as Task
  act(() => planner.app.startEditingTask(shown))
  act(() => planner.app.handleEditInputChange({ target: { value: 'Gym again', selectionStart: 9 } } as never))
  act(() => planner.app.setTasks([]))
  act(() => planner.app.setRecurringTasks([{ ...series, notes: 'Bring a mat\nand water', madeOf: { id: 'a' } }]))
  act(() => planner.app.updateTaskNotes('a', 'Bring the mat', shown))
  act(() => planner.app.saveTaskTitle())
  // The page may close right then.
  expect(planner.app.recurringTasks).toMatchObject([{ title: 'Gym again', notes: 'Bring the mat\nand water' }])
  expect(planner.app.recycleBin).toEqual([])
})

// The first row is a single appointment, found again by its icalUid. The second is one day of a
// repeating one, where the uid alone fits many days, so originalDate tells that the event on the
// 12th is the one that stood on the 11th.
it.each([
  [{}, {}],
  [{ isRecurringSeries: true }, { originalDate: '2026-03-11' }],
])('keeps notes with an appointment that its calendar moves to another day meanwhile', (before, after) => {
  const event = { ...planned, imported: true, icalUid: 'review' }
  const onDay = (date: string) => ({ ...event, id: `review-${date}`, date })
  const moved = {
    ...onDay('2026-03-12'),
    ...after,
    id: `review-2026-03-12${'originalDate' in after ? '~2026-03-11' : ''}`,
  }
  act(() => planner.app.setTasks([moved]))
  act(() => planner.app.updateTaskNotes('review-2026-03-11', 'Bring numbers', { ...onDay('2026-03-11'), ...before }))
  act(() => vi.advanceTimersByTime(1000))
  // The words go into eventNote, as the notes of an imported event belong to its calendar.
  expect(planner.app.tasks).toMatchObject([{ id: moved.id, eventNote: 'Bring numbers' }])
  expect(planner.app.recycleBin).toEqual([])
})

// With no tag chosen the dentist is off the screen, yet still takes 12:00 to 12:30. Of the hour
// asked for, only the second half is free.
it('finds no room in a frame where the tag filter hides an appointment', () => {
  act(() => planner.app.setTasks([{ ...planned, title: 'Dentist #health' }]))
  act(() => planner.app.setSelectedTags([]))
  expect(planner.app.getTasksForDate('2026-03-11')).toMatchObject([{ title: 'Gym' }])
  const noon = { date: '2026-03-11', start: '12:00', end: '13:00', bufferMinutes: 0 }
  expect(planner.app.computeAvailableSlots(noon)).toEqual([{ start: '12:30', end: '13:00', minutes: 30 }])
})

it('empties the recycle bin of a store that has no room left', () => {
  planner.close()
  const deleted = Array.from({ length: 9 }, (_, index) => ({
    id: `old ${index}`,
    title: 'Old',
    deletedAt: '2026-03-01',
  }))
  localStorage.setItem('dar-adarave-recycle-bin', JSON.stringify(deleted))
  planner = open()
  const real = localStorage
  const length = () => Object.entries({ ...real }).reduce((sum, [key, text]) => sum + key.length + text.length, 0)
  // Allows 20 characters more than are stored now. The nine ids of the deleted entries alone come
  // to 45, so their record fits only after the text of the bin has shrunk.
  const room = length() + 20
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => real.getItem(key),
    removeItem: (key: string) => real.removeItem(key),
    setItem(key: string, text: string) {
      // Counts what the store would hold after the write: the old text goes off, and for a new key
      // its name is added, by way of the negative length. Writes that shrink therefore pass even
      // in a full store.
      const grown = length() + text.length - (real.getItem(key)?.length ?? -key.length)
      if (grown > room) throw new DOMException('Full', 'QuotaExceededError')
      real.setItem(key, text)
    },
  })
  act(() => planner.app.confirmEmptyBin())
  expect([planner.notice, planner.app.recycleBin, real.getItem('dar-adarave-recycle-bin')]).toEqual([null, [], '[]'])
  expect(Object.keys(JSON.parse(real.getItem('dar-adarave-deleted-task-ids') ?? '{}'))).toHaveLength(9)
})
