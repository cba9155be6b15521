/*
 * Sends intents through dispatchIntent and checks the lists and the result that come back, without
 * storage or a receiver. The helper send fills in empty lists, an event id and a fixed clock, and
 * a test overrides what it needs. Most cases turn on the order of a few fixed times: an edit or
 * deletion before the event gives way to it, one after it stands. Expected local times hold in a
 * time zone one hour ahead of UTC in March and two hours ahead in July.
 */
import { describe, expect, it } from 'vitest'
import { isFromEvent } from '../../core'
import type { Task } from '../../tasks'
import { emptyLists as none } from '../receive/receiver.fixture'
import { dispatchIntent } from './dispatchIntent'
import type { IntentLists } from './handled'

/**
 * This is 16:00 UTC. In UTC the order is: before at 10:00, the event at 12:00, since at 15:30, now
 * at 16:00. Moving one of them past another changes what the tests prove.
 */
const now = new Date('2026-03-12T17:00:00+01:00')
const before = '2026-03-12T10:00:00.000Z'
const since = '2026-03-12T15:30:00.000Z'
/** Made at 12:00 UTC. */
const eventId = '20260312T120000Z-1f00ab'
const made = '2026-03-12T12:00:00.000Z'

type Options = Partial<Parameters<typeof dispatchIntent>[3]>

/** The lists afterwards, and the result. */
function send(action: string, payload: unknown, lists: Partial<IntentLists> = {}, options: Options = {}) {
  // The options come last, so a test can replace the event id, also with null for a request that
  // no event carries.
  const handled = dispatchIntent(action, payload, { ...none, ...lists }, { eventId, now, ...options })
  // The lists that the handler returns are laid over the given ones. The field changed holds just
  // what it returned, and is undefined when it touched nothing.
  return { ...none, ...lists, ...handled.lists, changed: handled.lists, result: handled.result }
}

const task = (id: string, fields: Partial<Task> = {}): Task => ({ id, title: id, lastModified: before, ...fields })
const source = { source_app: 'app.lastzelvo', source_entity_id: '7' }

describe('create', () => {
  it('puts what has no date into the inbox, once', () => {
    const payload = { title: 'Buy milk #Home', tags: 'errands', deadline: '2026-03-20', assigned_user_ids: ['ana'] }
    const first = send('create', payload)
    // The whole record is compared, so a field added to new tasks has to be added here too. The
    // tag in the title and the separate one both end up in the title, in small letters.
    expect(first.unscheduledTasks).toEqual([
      {
        id: first.result.task_id,
        title: 'Buy milk #home #errands',
        duration: 30,
        color: 'bg-blue-500',
        completed: false,
        notes: '',
        subtasks: [],
        transitionId: eventId,
        priority: 0,
        deadline: '2026-03-20',
        assignedUserSyncIds: ['ana'],
        lastModified: made,
      },
    ])
    expect(isFromEvent(first.unscheduledTasks)).toBe(true)

    // The same event gives the same id, which is found in the inbox here and among the deleted ids
    // below.
    const again = send('create', payload, { unscheduledTasks: first.unscheduledTasks })
    expect(again).toMatchObject({ changed: undefined, result: { task_id: first.result.task_id } })
    const deleted = send('create', payload, { deletedTaskIds: { [first.result.task_id]: since } })
    expect(deleted).toMatchObject({ changed: undefined, result: { success: true } })
  })

  it('is not announced back to the sibling that asks by a link', () => {
    // There is no event id, but the source gives a key, and the new record takes that as its
    // transitionId.
    const { unscheduledTasks } = send('create', { title: 'Milk', ...source }, {}, { eventId: null })
    expect(isFromEvent(unscheduledTasks)).toBe(true)
  })

  it('counts from now when the clock of its sender is fast', () => {
    // The id says January 2027, long after now, so the time of this device is taken instead.
    // Otherwise no edit made here before then would count as later.
    const { unscheduledTasks } = send('create', { title: 'Tea' }, {}, { eventId: '20270101T000000Z-1f00ab' })
    expect(unscheduledTasks).toMatchObject([{ lastModified: now.toISOString() }])
  })

  it('plans by the clock of this device', () => {
    // 15:00 UTC in July is 17:00 by summer time.
    const { tasks } = send('create', { title: 'Call', due: '2026-07-12T15:00:00Z', duration: 15 })
    expect(tasks).toMatchObject([{ date: '2026-07-12', startTime: '17:00', duration: 15, isAllDay: false }])
  })

  it('takes a length without a day', () => {
    expect(send('create', { title: 'Call', duration: 15 }).unscheduledTasks).toMatchObject([{ duration: 15 }])
  })

  it('finds the project by id or name', () => {
    const projects = [{ id: 'p', title: 'Garden', status: 'active' as const }]
    const projectOf = (project: string) =>
      send('create', { title: 'Dig', project }, { projects }).unscheduledTasks[0]?.projectId
    expect(['p', 'garden', 'house'].map(projectOf)).toEqual(['p', 'p', undefined])
  })

  it('makes a series', () => {
    const series = send('create', { title: 'Stand-up', recurring: 'weekdays', due: '2026-03-12T08:30:00Z' })
    expect(series.recurringTasks).toMatchObject([
      {
        startTime: '09:30',
        isAllDay: false,
        recurrence: { type: 'weekly', startDate: '2026-03-12', daysOfWeek: [1, 2, 3, 4, 5] },
      },
    ])
    // The first day of a series stands in its recurrence, not in a date of its own.
    expect(series.recurringTasks[0]).not.toHaveProperty('date')
  })

  it('begins a series without a date on the local day', () => {
    // 23:30 UTC on 12 March is already 00:30 on 13 March here, and the series has to begin on that
    // day.
    const late = { eventId: '20260312T233000Z-1f00ab', now: new Date('2026-03-13T09:00:00Z') }
    const { recurringTasks } = send('create', { title: 'Tea', recurring: 'daily' }, {}, late)
    expect(recurringTasks).toMatchObject([{ isAllDay: true, recurrence: { startDate: '2026-03-13' } }])
  })

  // The second rule ends on 1 March, before the first day of 12 March, so it has no day at all.
  // Both leave one plain task on the due date.
  it.each(['FREQ=WEEKLY;INTERVAL=3', 'FREQ=DAILY;UNTIL=20260301'])('adds %s once, and says so', recurring => {
    const { tasks, result } = send('create', { title: 'Tea', recurring, due: '2026-03-12' })
    expect(tasks).toMatchObject([{ date: '2026-03-12', isAllDay: true }])
    expect(result).toMatchObject({ isPartial: true, warning: expect.stringContaining(recurring) })
  })

  const sent = { title: 'Milk', notes: 'two', ...source }
  // Made by the handler itself, so it carries the key and the sent fields that the updates below
  // depend on.
  const [known] = send('create', sent).unscheduledTasks as [Task]

  it('changes what the sibling had sent before, but nothing that was changed since', () => {
    // An event of 14:00 UTC, two hours after the task was made, so that its changes are later than
    // the record.
    const later = { eventId: '20260312T140000Z-000000' }
    const { unscheduledTasks, result } = send(
      'create',
      { title: 'Oat milk', ...source },
      { unscheduledTasks: [known] },
      later,
    )
    expect(unscheduledTasks).toMatchObject([{ id: known.id, title: 'Oat milk', notes: 'two' }])
    expect(result.warning).toBe('Updated existing task')

    // The sibling knows nothing of notes that were written here, and sends its own again.
    const noted = [{ ...known, notes: 'three', lastModified: '2026-03-12T13:00:00.000Z' }]
    // The event is later than the edit of 13:00, so the time alone would not protect the notes.
    // They stay because "two" equals what was sent before.
    const renamed = send('create', { ...sent, title: 'Oat milk' }, { unscheduledTasks: noted }, later)
    expect(renamed.unscheduledTasks).toMatchObject([{ title: 'Oat milk', notes: 'three' }])

    // Here the edit of 15:30 is later than the event of 14:00, and the whole update is dropped.
    const edited = { ...known, title: 'Soy milk', lastModified: since }
    expect(send('create', sent, { unscheduledTasks: [edited] }, later).changed).toBeUndefined()
  })

  it('leaves a completed task alone, and makes a new one for another date', () => {
    const unscheduledTasks = [{ ...known, completed: true }]
    const done = send('create', sent, { unscheduledTasks })
    expect(done).toMatchObject({ changed: undefined, result: { task_id: known.id } })
    expect(done.result.warning).toContain('already completed')
    // With a due date the key is another one, so the completed task is no longer found and a new
    // one is planned.
    expect(send('create', { ...sent, due: '2026-03-14' }, { unscheduledTasks }).tasks).toHaveLength(1)
  })
})

describe('complete', () => {
  const milk = task('Buy milk', { date: '2026-03-15' })
  const oat = task('Oat milk')
  // Trimmed and in small letters the title is "milk". It equals neither "Buy milk" nor "Oat milk"
  // but is contained in both, so the choice falls to the due date.
  const complete = (lists: Partial<IntentLists>, options?: Options) =>
    send('complete', { title: ' MILK' }, lists, options)

  // What is left when an event has found its task but has nothing to tick: the lists stay as they
  // are, and the id of the event is noted among the deleted ones with the time of now.
  const marked = { deletedTaskIds: { [eventId]: now.toISOString() } }

  it('takes the task that is due first, with the time of this device', () => {
    // The task without a date sorts after the dated one. The event of 12:00 UTC is written as
    // 13:00 with the local offset.
    const { tasks, unscheduledTasks, result } = complete({ tasks: [milk], unscheduledTasks: [oat] })
    expect(tasks).toMatchObject([{ completed: true, completedAt: '2026-03-12T13:00:00+01:00', transitionId: eventId }])
    expect(unscheduledTasks).toEqual([oat])
    expect(result.warning).toBe('2 tasks matched " MILK"; completed soonest-due (2026-03-15)')
  })

  it.each<[string, Partial<Task>]>([
    ['completed by the same event elsewhere', { completed: true, transitionId: eventId }],
    [
      'completed by it, and edited since',
      { completed: true, completedAt: '2026-03-12T13:00:00+01:00', transitionId: 'x' },
    ],
    ['completed by hand since', { completed: true, completedAt: '2026-03-12T14:00:00+01:00' }],
    ['opened again since', { completed: false, lastModified: since }],
  ])('ticks no other task in place of one that was %s', (_, fields) => {
    // The changed task still counts as the one that was meant, so the other open match must not
    // step in for it. In the second case the completion is at exactly the moment of the event,
    // which still counts as open before it.
    expect(complete({ tasks: [{ ...milk, ...fields }], unscheduledTasks: [oat] }).changed).toEqual(marked)
  })

  it('ticks no other task in place of one that was deleted since', () => {
    // Deleted at 15:30, after the event of 12:00: the task was still there when the event was
    // made, so it is the one meant.
    const recycleBin = [{ ...milk, deletedAt: since }]
    expect(complete({ recycleBin, unscheduledTasks: [oat] }).changed).toEqual(marked)
    // Deleted at 10:00, before the event, so it is no candidate and the other task is ticked.
    const long = [{ ...milk, deletedAt: before }]
    expect(complete({ recycleBin: long, unscheduledTasks: [oat] }).unscheduledTasks).toMatchObject([
      { completed: true },
    ])
  })

  it.each<[string, Task[], Options]>([
    ['was opened again and postponed', [{ ...milk, date: '2026-03-20', lastModified: before }], {}],
    ['was deleted for good', [], {}],
    ['was deleted for good, also under another id', [], { eventId: '20260312T150000Z-000000' }],
  ])('ticks nothing on a device that comes later, when the task %s', (_, tasks, options) => {
    // Only the deleted ids pass from the first device to the second. In the first case the
    // reopened task shows no edit later than the event, so nothing but the mark stops a second
    // tick; in the third the mark has to be found under another event id.
    const { deletedTaskIds } = complete({ tasks: [milk], unscheduledTasks: [oat] }, { seal: 'salt' })
    const late = complete({ tasks, unscheduledTasks: [oat], deletedTaskIds }, { seal: 'salt', ...options })
    expect(late.changed).toBeUndefined()
  })

  it('only notes old events on a first pass', () => {
    expect(complete({ tasks: [milk] }, { isFirstPass: true })).toMatchObject({
      changed: undefined,
      result: { success: true },
    })
  })

  it('counts as an edit of the user when this device itself is asked', () => {
    // The record was stamped two hours after now. The edit gets one millisecond more than that
    // stamp, 18:00:00.001, or it would lose against the older state.
    const fastClock = { ...milk, lastModified: '2026-03-12T18:00:00.000Z' }
    const { tasks } = complete({ tasks: [fastClock] }, { eventId: null })
    expect(tasks).toMatchObject([{ completed: true, lastModified: '2026-03-12T18:00:00.001Z' }])
    expect(isFromEvent(tasks)).toBe(false)
  })

  it.each([
    ['a meeting from a file', { importSource: 'file' as const }],
    [
      "a server's to-do, which its next refresh would open again",
      { importSource: 'sync' as const, isTaskCalendar: true },
    ],
  ])('leaves %s alone', (_, fields) => {
    const shown = { ...milk, imported: true, ...fields }
    // The imported entry is due sooner and matches too, yet it is passed over and the undated task
    // is ticked.
    const { tasks, unscheduledTasks } = complete({ tasks: [shown], unscheduledTasks: [oat] })
    expect(tasks).toEqual([shown])
    expect(unscheduledTasks).toMatchObject([{ completed: true }])
  })

  it('leaves alone, and uncounted, what the user who asks by a link does not see', () => {
    const lists = { tasks: [{ ...milk, date: '2026-03-12', assignedUserSyncIds: ['bo'] }], unscheduledTasks: [oat] }
    const asked = {
      eventId: null,
      // A task without assigned users counts as ann's by the default, so she sees the undated task
      // but not the one assigned to bo.
      isVisibleForUser: ({ assignedUserSyncIds = ['ann'] }) => assignedUserSyncIds[0] === 'ann',
    }
    expect(complete(lists, asked)).toMatchObject({ tasks: lists.tasks, unscheduledTasks: [{ completed: true }] })
    // The hidden task is dated today and still counts nowhere: the total of 1 is the inbox task.
    expect(send('query', {}, lists, asked).result).toMatchObject({ COUNT_TODAY: 0, COUNT_TOTAL: 1 })
  })

  it('says when there is none', () =>
    expect(complete({}).result).toMatchObject({ success: false, error: 'no matching task' }))
})

describe('goals', () => {
  const create = { title: 'Run', due: '2026-06-01', entity_type: 'goal', ...source }
  // Made by a real create event, so its id and its updatedAt of 12:00 UTC are those that the
  // notices below meet.
  const [goal] = send('create', create).goals
  const notify = { event_id: eventId, task_id: 't', title: 'Run far', timestamp: made, entity_type: 'goal', ...source }
  const later = { eventId: '20260312T140000Z-000000' }
  if (!goal) throw new Error('No goal')

  it('come in once, and return only by an event after their deletion', () => {
    expect(goal).toMatchObject({ title: 'Run', status: 'active', targetDate: '2026-06-01', updatedAt: made, ...source })
    expect(send('create', create, { goals: [goal] }).changed).toBeUndefined()
    // Deleted at 13:00, between the event of 12:00, which is ignored, and that of 14:00, which
    // brings the goal back. The other deletion has to survive that.
    const deletedGoalIds = { [goal.id]: '2026-03-12T13:00:00.000Z', other: before }
    expect(send('create', create, { deletedGoalIds }).changed).toBeUndefined()
    const back = send('create', create, { deletedGoalIds }, later)
    expect(back).toMatchObject({ goals: [{ id: goal.id }], deletedGoalIds: { other: before } })
    expect(back.deletedGoalIds).not.toHaveProperty(goal.id)
  })

  it.each([
    ['completed', { status: 'completed' }],
    ['uncompleted', { status: 'active' }],
    ['rescheduled', { targetDate: undefined }],
    ['updated', { title: 'Run far' }],
  ])('follow when they are %s', (event, changes) => {
    // The notice of 14:00 is later than the goal's 12:00 and is followed. Against a goal edited at
    // 15:30, as below, it changes nothing. A notice of rescheduling without a due date clears the
    // target date.
    const { goals } = send('notify', { ...notify, event }, { goals: [goal] }, later)
    expect(goals).toMatchObject([{ ...goal, ...changes, updatedAt: expect.anything() }])
    expect(
      send('notify', { ...notify, event }, { goals: [{ ...goal, updatedAt: since }] }, later).changed,
    ).toBeUndefined()
  })

  it('go with a tombstone that is later than they are', () => {
    // The deletion is noted with the time of the event, 14:00, not with that of now.
    const { goals, deletedGoalIds } = send('notify', { ...notify, event: 'deleted' }, { goals: [goal] }, later)
    expect(goals).toEqual([])
    expect(deletedGoalIds[goal.id]).toBe('2026-03-12T14:00:00.000Z')
  })

  it('are awaited when news of them come first, unless they were deleted since', () => {
    // The parameter hides the outer source and is spread last, so a case can replace the app the
    // notice comes from.
    const isEarly = (lists: Partial<IntentLists>, source = {}) =>
      send('notify', { ...notify, event: 'completed', ...source }, lists, later).result.isEarly
    expect(isEarly({})).toBe(true)
    // A deletion of 10:00 is older than the notice of 14:00, so the goal may yet return and is
    // awaited. One of 15:30 is newer and ends the wait.
    expect(isEarly({ deletedGoalIds: { [goal.id]: before } })).toBe(true)
    expect(isEarly({ deletedGoalIds: { [goal.id]: since } })).toBe(false)
    expect(isEarly({}, { source_app: 'app.tolvane' })).toBe(false)
  })

  it('are known by their own id when they come from here', () => {
    // The entity id is the goal's own id here, although the goal itself carries another source, so
    // the lookup cannot rest on the stored source alone.
    const own = { ...notify, event: 'updated', source_app: 'app.tolvane', source_entity_id: goal.id }
    expect(send('notify', own, { goals: [goal] }, later).goals).toMatchObject([{ title: 'Run far' }])
  })
})

it('leads to a tab that there is, but not hours later', () => {
  const tabOf = (tab?: string) => send('open', { tab }, {}, { eventId: null }).result._normalized?.tab
  // A missing or unknown tab leads to the default one. With an event id, as below, no tab is given
  // at all.
  expect([undefined, 'inbox', 'cellar'].map(tabOf)).toEqual(['zelvo', 'inbox', 'zelvo'])
  expect(send('open', {}).result._normalized).toBeUndefined()
})

it('tells how the day stands', () => {
  const today = '2026-03-12'
  const tasks = [
    task('Write', { date: today, startTime: '16:45', duration: 30 }),
    task('Tea', { date: today, startTime: '18:00' }),
    task('Done', { date: today, startTime: '17:30', completed: true }),
    task('Late', { date: '2026-03-11', isAllDay: true }),
    task('Soon', { date: '2026-03-18' }),
    task('Next week', { date: '2026-03-19' }),
    task('Flight', { date: today, _native: true }),
  ]
  // At 17:00 local time "Write" runs from 16:45 to 17:15, which leaves 15 minutes. Today counts
  // "Write" and "Tea", not the completed or the native entry. The week adds "Soon" on 18 March but
  // not 19 March. The total is five open planned tasks and one from the inbox.
  expect(send('query', {}, { tasks, unscheduledTasks: [task('Some day')] }).result).toMatchObject({
    COUNT_TODAY: 2,
    COUNT_OVERDUE: 1,
    COUNT_WEEK: 3,
    COUNT_TOTAL: 6,
    COUNT_INBOX: 1,
    IN_PROGRESS_TITLE: 'Write',
    IN_PROGRESS_END: '17:15',
    IN_PROGRESS_REMAINING_MIN: 15,
    NEXT_TITLE: 'Tea',
    NEXT_TIME: '18:00',
  })
})

it.each([
  ['remove', {}, 'Unknown action: remove'],
  ['create', { title: 'Tea', recurring: 'often' }, 'Invalid recurring value: often'],
  ['create', { title: 'Tea', due: '2026-02-30' }, 'expected YYYY-MM-DD'],
  ['complete', 'milk', 'Invalid type'],
])('answers a bad %s with what is wrong', (action, payload, error) => {
  // Bad input comes back as a result with an empty task id and no lists, not as an exception.
  expect(send(action, payload)).toMatchObject({ changed: undefined, result: { success: false, task_id: '' } })
  expect(send(action, payload).result.error).toContain(error)
})
