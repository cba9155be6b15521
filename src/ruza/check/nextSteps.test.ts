/*
 * Tests which next step each task of a day is offered, in what order, and how many tasks still
 * wait. check() builds a real day model and calls the functions in the journal's order: entries
 * first, then what was not started, then the count that needs both. The last test covers the draft
 * of a new task beside a finished one.
 */
import { describe, expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { buildRuzaDayModel } from '../dayModel'
import { aDo } from '../dos.fixture'
import type { RuzaRecord } from '../records'
import { carryTaskDraft, followUpAction, groupCheckEntries, notStartedItems, pendingFollowUps } from './nextSteps'

const date = '2024-05-01'
/**
 * Spread into the task and also stored in its Dos, so that both describe the same plan until a
 * case overrides the task's fields.
 */
const planSnapshot = { date, startTime: '09:00', duration: 60 }
const write: Task = { id: 'task', title: 'Write', ...planSnapshot }

/** The evening of the day, or of a later one. */
function check(tasks: Task[], records: RuzaRecord[], today = date) {
  // Whole-day tasks and those of other dates are no plans of the day, yet the model gets them
  // through taskLookup, so a Do can still find a task that has moved.
  const timed = tasks.filter(task => task.date === date && !task.isAllDay)
  // At 20:00 a plan from 11:00 to 12:00 is over on its own day, while one at 21:00 is still to
  // come.
  const now = { date: today, time: '20:00' }
  const model = buildRuzaDayModel({ date, tasks: timed, taskLookup: tasks, recurringTasks: [], records, now })
  const day = { date, today }
  const entries = groupCheckEntries(model)
  const notStarted = notStartedItems(model, { ...day, entries, dayTasks: tasks })
  return {
    entries,
    steps: entries.map(entry => followUpAction(entry, day)),
    notStarted,
    pending: pendingFollowUps(model, { ...day, entries, notStarted }),
  }
}

describe('a task that was worked on', () => {
  const stepFor = (fields: Partial<Task>, times = '09:00–09:20', today = date) =>
    check([{ ...write, ...fields }], [aDo('manual:1', times, { planSnapshot })], today).steps[0]

  // After 20 of 60 minutes 40 are missing, but 45 are offered, so the rest isn't given to the
  // minute. After 75 minutes nothing is missing, and the full 60 come again. A whole-day task
  // keeps its 60 whatever was recorded.
  it.each<[string, Partial<Task>, string, number]>([
    ['the time that is missing', {}, '09:00–09:20', 45],
    ['all of it once it took longer', {}, '09:00–10:15', 60],
    ['a whole day as it is', { isAllDay: true }, '09:00–09:20', 60],
  ])('goes on tomorrow with %s', (_, fields, times, duration) => {
    const slot = { date: '2024-05-02', startTime: '09:00', duration, isAllDay: Boolean(fields.isAllDay) }
    expect(stepFor(fields, times)).toMatchObject({ kind: 'continue', slot })
  })

  it('goes on after today, however long ago the day was', () => {
    // Tomorrow is counted from today, 4 May, and not from the day looked at, 1 May: hence 5 May.
    expect(stepFor({}, undefined, '2024-05-04')).toMatchObject({ kind: 'continue', slot: { date: '2024-05-05' } })
  })

  // Only a date still ahead counts as moved: 9 May does, whereas 29 April lies before today and
  // the task is offered for tomorrow again.
  it.each<[string, Partial<Task>, object]>([
    ['done', { completed: true }, { kind: 'followUp' }],
    ['in the inbox', { date: null, startTime: null }, { kind: 'schedule', date: '2024-05-02' }],
    ['moved', { date: '2024-05-09' }, { kind: 'moved', slot: { date: '2024-05-09', startTime: '09:00' } }],
    ['of a day that is over', { date: '2024-04-29' }, { kind: 'continue', slot: { date: '2024-05-02' } }],
    ['one that repeats', { isRecurring: true }, { kind: 'none' }],
    ['archived', { archived: true }, { kind: 'none' }],
    ['an event', { imported: true }, { kind: 'none' }],
  ])('when it is %s', (_, fields, expected) => {
    expect(stepFor(fields)).toMatchObject(expected)
  })
})

it('puts the sessions of a plan together, and all in the order of the day', () => {
  const { entries } = check(
    [write],
    [
      aDo('manual:late', '15:00–15:30', { planSnapshot }),
      aDo('manual:early', '14:00–14:30', {
        planSnapshot,
        createdAt: `${date}T15:00:00Z`,
        updatedAt: `${date}T15:00:00Z`,
      }),
      aDo('manual:no-time', null, { taskId: null, title: 'Tidy up' }),
      aDo('manual:alone', '08:00–08:30', { taskId: null, title: 'Walk' }),
    ],
  )
  // Entries stand by their earliest session: Walk at 08:00, then Write at 14:00 although it was
  // planned for 09:00. Tidy up has no time, so its order is the minimum of nothing, Infinity, and
  // it comes last. The late session was passed in first, which shows that sessions are sorted too.
  expect(entries.map(({ title, plan, sessions }) => [title, plan, sessions.map(({ id }) => id).join()])).toEqual([
    ['Walk', null, 'manual:alone'],
    ['Write', planSnapshot, 'manual:early,manual:late'],
    ['Tidy up', null, 'manual:no-time'],
  ])
})

describe('what was never started', () => {
  const plan = (id: string, title: string, fields: Partial<Task> = {}): Task => ({
    ...write,
    id,
    title,
    startTime: '11:00',
    ...fields,
  })
  const tasks = [
    write,
    plan('c', 'Read'),
    plan('b', 'Read'),
    plan('d', 'Call'),
    plan('e', 'Early', { startTime: '08:00', isRecurring: true }),
    plan('f', 'Late', { startTime: '21:00' }),
    plan('g', 'Done', { completed: true }),
    plan('h', 'Event', { imported: true }),
    plan('i', 'Whole day', { isAllDay: true }),
  ]
  const worked = [aDo('manual:1', '09:00–09:20', { planSnapshot })]
  const idsOf = (today: string) => check(tasks, worked, today).notStarted.map(({ id }) => id)

  it('stands by time, title and id; whole days first, once they are over', () => {
    // At 20:00 of the day, e (08:00) comes before the three at 11:00, where Call precedes Read and
    // the two Reads go by id. The task at 21:00 and the whole-day one may still be done, so they
    // join only a day later, the latter in front with start minute -1.
    expect(idsOf(date)).toEqual(['e', 'd', 'b', 'c'])
    expect(idsOf('2024-05-02')).toEqual(['i', 'e', 'd', 'b', 'c', 'f'])
  })

  it('holds what was only worked on another day, for the time that is missing', () => {
    // The Do lies on 2 May but belongs to the plan of 1 May. That day therefore has no entry, yet
    // the 20 recorded minutes still shorten what is offered for 3 May.
    const later = { planSnapshot, date: '2024-05-02', endDate: '2024-05-02' }
    const evening = check([write], [aDo('manual:1', '08:00–08:20', later)], '2024-05-02')
    expect(evening.entries).toEqual([])
    expect(evening.notStarted).toMatchObject([{ id: 'task', action: { slot: { date: '2024-05-03', duration: 45 } } }])
    expect(evening.pending).toBe(1)
  })

  it('counts as long as nothing is decided, unless it comes again by itself', () => {
    // Of the four not started, e repeats and isn't counted; the other three and Write, which can
    // be continued, make 4.
    expect(check(tasks, worked).pending).toBe(4)
    expect(check([{ ...write, completed: true }], worked).pending).toBe(0)
    expect(check([plan('h', 'Event', { imported: true })], []).pending).toBeNull()
  })
})

it('carries only tags, colour and an active project into a new task', () => {
  const task: Task = { id: 'a', title: 'Ask #report about #Work #work', color: 'bg-red-500', projectId: 'p' }
  // The tag written twice is kept once, in its first spelling. The leading space and the cursor at
  // 0 leave room to type the new words before the tags.
  const draft = { title: ' #report #Work', cursor: 0, color: 'bg-red-500' }
  expect(carryTaskDraft(task, { projects: [{ id: 'p' }] })).toEqual({ ...draft, projectId: 'p', keepUnscheduled: true })
  const inInbox = { ...draft, openInInbox: true, deadline: null, priority: 0 }
  // An archived project isn't carried over, so the draft goes to the inbox instead.
  expect(carryTaskDraft(task, { projects: [{ id: 'p', status: 'archived' }] })).toEqual(inInbox)
  expect(carryTaskDraft({ id: 'b', title: 'Plain' }).title).toBe('')
})
