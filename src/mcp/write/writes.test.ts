/*
 * Runs assistant requests against an in-memory planner and checks the answer, the resulting view
 * and the undo records. Each test builds its own planner with start, sends requests through ask,
 * and often edits planner.view directly to play the user, which leaves no undo record. undoAll
 * then has to take back what still holds the assistant's values and skip the rest. The last tests
 * add a small fake vault, because the description of a goal with a linked note lives in that note
 * and not in the goal.
 */
import { expect, it, vi } from 'vitest'
import type { Goal, Project } from '../../goals'
import { notePlanHistory } from '../../sync'
import type { RecurringTask, Task } from '../../tasks'
import { noteTextHash } from '../../vaultText'
import type { NoteAccess } from '../noteAccess'
import { plannerOf } from '../planner.fixture'
import type { McpMethod, McpParams } from '../protocol'

const today = '2026-03-11'
/**
 * The id may be a number or a string. Occurrence ids are strings that contain it, so the lookup
 * has to work for both 12 and "ab-cd".
 */
const series = (id: string | number): RecurringTask => ({
  id,
  title: 'Lesson',
  recurrence: { type: 'daily', startDate: '2026-03-01' },
})
const goal = (id: string, fields: Partial<Goal> = {}): Goal => ({ id, title: id, status: 'active', ...fields })
const project = (id: string, fields: Partial<Project> = {}): Project => ({ id, title: id, status: 'active', ...fields })

/**
 * Holds one task for each way a write can be refused or let through: an inbox task, a timed block,
 * an all-day one, an imported event, a device event and a task-calendar entry. A list passed in
 * fields replaces the default list whole, so a test that gives its own tasks loses these.
 */
const start = (fields: Parameters<typeof plannerOf>[0] = {}, notes?: NoteAccess) =>
  plannerOf(
    {
      unscheduledTasks: [{ id: 'waiting', title: 'Waiting', priority: 2, deadline: '2026-03-20', bucketId: 'b1' }],
      tasks: [
        { id: 'call', title: 'Call', date: today, startTime: '09:00', duration: 30, transitionId: 't1' },
        { id: 'trip', title: 'Trip', date: today, startTime: '00:00', isAllDay: true },
        { id: 'feed', title: 'Feed', date: today, startTime: '10:00', imported: true },
        { id: 'device', title: 'Device', date: today, _native: true },
        { id: 'todo', title: 'To-do', date: today, imported: true, isTaskCalendar: true, icalUid: 'u' },
      ],
      recurringTasks: [series(12), series('ab-cd')],
      goals: [
        goal('house', { areaId: 'home', color: 'bg-red-500', assignedUserSyncIds: ['ann'], targetDate: '2026-04-01' }),
        goal('past', { status: 'archived' }),
      ],
      projects: [project('roof', { goalId: 'house' }), project('attic', { goalId: 'house', status: 'archived' })],
      areas: [{ id: 'home', name: 'Home', color: 'bg-green-500' }],
      users: [
        { id: '1', syncId: 'ann', name: 'Ann' },
        { id: '2', syncId: 'bo', name: 'Bo', deleted: true },
      ],
      routinesEnabled: true,
      routinesDate: today,
      routines: [{ id: 'run', name: 'Run "far"', startTime: '7:00', duration: 30 }],
      ...fields,
    },
    notes,
  )

/**
 * Ends at 07:15 and so overlaps the routine of 07:00 to 07:30 by a quarter of an hour. The clash
 * depends on the date too, since the routines are loaded for today.
 */
const atRun = { date: today, startTime: '06:45', durationMinutes: 30, allDay: false }
/**
 * An occurrence id is the prefix, the id of the series and the day, here series 12 on today.
 */
const day = 'recurring-12-2026-03-11'

// Several rows break two rules at once and so pin down the order of the checks. A blank title is
// reported before the routine id "run", but a read-only event is reported before its blank title.
// An unknown assignee or project is refused even where the id or transitionId would otherwise make
// the request a repeat. Scheduling "call" with t2 is an error because the block carries t1. User
// "bo" exists but is deleted, which counts as not found.
it.each<[McpMethod, object, string, string]>([
  ['create_task', { taskId: 'run', title: ' ' }, 'validation', 'title must be a non-empty string'],
  [
    'create_task',
    { taskId: 'run', title: 'A' },
    'routine_readonly',
    'routine-run is a Tolvane routine block. Routines are read-only over MCP: creating a task under that id is not',
  ],
  [
    'create_task',
    { taskId: 'call', title: 'A', assigneeSyncId: 'bo' },
    'not_found',
    'No active user with id "bo". Enumerate valid assignees with tolvane_list_users',
  ],
  [
    'create_task',
    { taskId: 'new', title: 'A', schedule: atRun },
    'routine_conflict',
    '06:45-07:15 overlaps the routine "Run \\"far\\"" (07:00-07:30). Routines',
  ],
  ['schedule_task', { taskId: 'device' }, 'device_calendar_readonly', 'device is a device calendar event.'],
  ['create_task', { taskId: 'run', title: 'a'.repeat(1001) }, 'validation', 'title is too long'],
  ['update_task', { taskId: 'call', set: { notes: 'a'.repeat(100_001) } }, 'validation', 'notes is too long'],
  ['schedule_task', { taskId: 'call', transitionId: 't2' }, 'validation', 'call is already scheduled; use move_block'],
  ['schedule_task', { taskId: 'nobody' }, 'not_found', 'No unscheduled task with id nobody'],
  ['schedule_task', { taskId: 'waiting', ...atRun }, 'routine_conflict', '06:45-07:15'],
  ['update_task', { taskId: day }, 'validation', 'update_task on recurring instances is not supported in v1'],
  [
    'update_task',
    { taskId: 'feed', set: { title: '' } },
    'calendar_event_readonly',
    'feed is a calendar event imported',
  ],
  ['update_task', { taskId: 'todo' }, 'validation', 'todo is a CalDAV task-calendar task; editing it requires'],
  ['update_task', { taskId: 'call', set: { deadline: today } }, 'validation', 'Scheduled Tolvane tasks do not carry'],
  ['update_task', { taskId: 'call', set: { title: '  ' } }, 'validation', 'title must be a non-empty string'],
  [
    'update_task',
    { taskId: 'call', set: { projectId: 'x' }, transitionId: 't1' },
    'not_found',
    'No project with id "x". Enumerate projects',
  ],
  ['move_block', { blockId: day }, 'validation', 'recurring-task instance; move_block on recurring instances'],
  ['move_block', { blockId: 'waiting' }, 'not_found', 'No scheduled block with id waiting'],
  ['move_block', { blockId: 'trip', ...atRun }, 'routine_conflict', '06:45-07:15'],
  [
    'resize_block',
    { blockId: 'routine-x' },
    'routine_readonly',
    'routine-x is a Tolvane routine block. Routines are read-only over MCP: resizing',
  ],
  ['add_subtask', { taskId: 'nobody', title: '' }, 'validation', 'title must be'],
  ['add_subtask', { taskId: day, title: 'A' }, 'validation', 'adding a subtask on recurring series is not supported'],
  ['update_subtask', { taskId: 'call', subtaskId: 's' }, 'not_found', 'No subtask with id "s" on task call'],
  [
    'set_completion',
    { taskId: 'recurring-9-2026-03-11' },
    'not_found',
    'No recurring series behind recurring-9-2026-03-11',
  ],
  ['set_completion', { taskId: 'todo' }, 'validation', 'completing it requires a CalDAV write'],
  ['set_completion', { taskId: 'device' }, 'device_calendar_readonly', ''],
  ['create_goal', { goalId: 'new', title: 'A', areaId: 'x' }, 'not_found', 'No area with id "x". Enumerate areas'],
  [
    'create_goal',
    { goalId: 'new', title: 'A', startDate: '2026-05-01', targetDate: '2026-04-01' },
    'validation',
    'start_date 2026-05-01 is after target_date 2026-04-01',
  ],
  [
    'update_goal',
    { goalId: 'house', set: { startDate: '2026-05-01' } },
    'validation',
    'start_date 2026-05-01 would be after',
  ],
  ['update_goal', { goalId: 'house', set: { title: ' ' } }, 'validation', 'title must be'],
  [
    'update_goal',
    { goalId: 'house', set: { status: 'archived', areaId: 'x' } },
    'validation',
    'Archiving a goal is not available over MCP by design',
  ],
  [
    'update_goal',
    { goalId: 'house', set: { status: 'done' } },
    'validation',
    'status must be "active" or "completed", got "done"',
  ],
  [
    'update_goal',
    { goalId: 'house', set: { status: 'completed' } },
    'validation',
    'This goal cannot be completed while',
  ],
  ['create_project', { projectId: 'new', title: 'A', goalId: 'past' }, 'not_found', 'No goal with id "past"'],
  ['update_project', { projectId: 'x' }, 'not_found', 'No project with id "x"'],
  ['delete_task' as 'ping', {}, 'validation', 'Unknown method "delete_task"'],
])('refuses %s of %j', async (method, params, code, message) => {
  const planner = start()
  const before = planner.view
  // A refusal arrives as a pair of code and message. The message is matched in part, so wording
  // after the quoted piece may change freely.
  expect(await planner.ask(method, params as never)).toEqual([code, expect.stringContaining(message)])
  // Compares identity, not content: a refused request must not even replace the view with an equal
  // copy.
  expect(planner.view).toBe(before)
})

it('makes tasks as the user would, and only once', async () => {
  const planner = start()
  const created = await planner.ask('create_task', { taskId: 'new', title: ' Tiles ', projectId: 'roof', priority: 1 })
  expect(created).toMatchObject({ task: { id: 'new', title: 'Tiles', priority: 1 }, replayed: false })
  // The request names no color or duration. The color comes from goal "house", reached through
  // project "roof", and the length falls back to 30 minutes.
  expect(planner.view.unscheduledTasks.at(-1)).toMatchObject({ color: 'bg-red-500', duration: 30, notes: '' })
  const again = await planner.ask('create_task', { taskId: 'new', title: 'Other' })
  // The task id decides what a repeat is. The second title is ignored, the first task is returned,
  // and no second undo record appears, or undoing would count the creation twice.
  expect(again).toMatchObject({ task: { title: 'Tiles' }, replayed: true })
  expect(planner.undos).toHaveLength(1)

  // The same quarter of an hour that clashes today is accepted a day later, as the routines cover
  // today only.
  const schedule = { ...atRun, date: '2026-03-12' }
  // An unknown project is kept on creation, whereas update_task refuses one.
  await planner.ask('create_task', { taskId: 'later', title: 'Jog', projectId: 'nowhere', schedule })
  expect(planner.view.tasks.at(-1)).toMatchObject({ date: '2026-03-12', startTime: '06:45', projectId: 'nowhere' })
  // Undo records are kept newest first, so index 0 belongs to the latest request.
  expect(planner.undos[0]?.summary).toBe('Created “Jog” at 2026-03-12 06:45')
})

it('schedules a task later than any device has changed it, and gives back only what that took', async () => {
  // Lies months after the planner's clock, as if another device with a fast clock had made the
  // last change. A stamp taken from now alone would be older than it.
  const ahead = '2027-01-01T00:00:00.000Z'
  const waiting: Task = {
    id: 'waiting',
    title: 'Waiting',
    priority: 2,
    deadline: '2026-03-20',
    bucketId: 'b1',
    lastModified: ahead,
  }
  const planner = start({ unscheduledTasks: [waiting] })
  const plan = { taskId: 'waiting', date: today, startTime: '15:00', durationMinutes: 60 }
  expect(await planner.ask('schedule_task', plan)).toMatchObject({
    block: { start_time: '15:00', duration_minutes: 60 },
    dropped_fields: ['priority', 'deadline'],
    note: 'Scheduling dropped priority and deadline: inbox-only fields by design. Tell the user if they asked to keep them.',
  })
  const scheduled = planner.view.tasks.at(-1) as Task
  expect(scheduled).toMatchObject({ id: 'waiting', date: today, isAllDay: false })
  // Timestamps in this form sort as text in order of time, so a plain string comparison is enough.
  expect(scheduled.lastModified && scheduled.lastModified > ahead).toBe(true)
  // The key itself must be gone. An undefined bucketId would still fail this check.
  expect(scheduled).not.toHaveProperty('bucketId')

  const typed = { notes: 'Typed since', subtasks: [{ id: 's', title: 'Step', completed: true }], completed: true }
  // Stands for the user typing into the scheduled block. The undo must keep these three fields
  // while it moves the task back to the inbox.
  planner.view.tasks = planner.view.tasks.with(-1, { ...scheduled, ...typed })
  expect(await planner.undoAll()).toEqual({ undone: 1, skipped: 0 })
  // Priority, deadline and bucket return because scheduling took them. The duration is still the
  // 60 that was written, so it goes back to the earlier value, which was none.
  expect(planner.view.unscheduledTasks).toMatchObject([
    { ...typed, priority: 2, deadline: '2026-03-20', bucketId: 'b1', duration: undefined, date: null },
  ])
})

it('answers a repeated request without another change', async () => {
  const planner = start()
  const before = planner.view
  const move = { blockId: 'call', date: '2026-03-12', startTime: '11:00', transitionId: 't1' }
  // "call" already carries transitionId t1, so the request counts as done before. The new date and
  // time are ignored and the block stays at 09:00.
  expect(await planner.ask('move_block', move)).toMatchObject({ replayed: true, block: { start_time: '09:00' } })
  expect(await planner.ask('resize_block', { ...move, durationMinutes: 5 })).toMatchObject({ replayed: true })
  expect(await planner.ask('schedule_task', { ...move, taskId: 'call' })).toMatchObject({ replayed: true })
  // Without a transitionId, a request that would change nothing is a repeat as well: an empty
  // patch here, and a completion that is already so below.
  expect(await planner.ask('update_goal', { goalId: 'house', set: {}, clear: [] })).toMatchObject({ replayed: true })
  expect(await planner.ask('set_completion', { taskId: 'call', completed: false })).toMatchObject({ replayed: true })
  expect(planner.view).toBe(before)
})

it('moves, resizes, edits and ticks', async () => {
  const planner = start()
  // Giving the all-day trip a start time turns it into a timed block, which the isAllDay value
  // below confirms.
  await planner.ask('move_block', { blockId: 'trip', date: '2026-03-12', startTime: '11:00' })
  await planner.ask('resize_block', { blockId: 'trip', durationMinutes: 90 })
  // The notes are both set and cleared. Clearing is applied after setting, so they end up empty,
  // yet the summary names them once.
  await planner.ask('update_task', { taskId: 'trip', set: { notes: 'Far', assigneeSyncId: 'ann' }, clear: ['notes'] })
  await planner.ask('add_subtask', { taskId: 'trip', subtaskId: 's', title: 'Pack' })
  // The title is the one the subtask already has, so the summary mentions nothing but the
  // completion.
  await planner.ask('update_subtask', { taskId: 'trip', subtaskId: 's', set: { title: 'Pack', completed: true } })
  await planner.ask('set_completion', { taskId: 'trip', completed: true, transitionId: 't2' })
  expect(planner.view.tasks[1]).toMatchObject({
    ...{ date: '2026-03-12', startTime: '11:00', isAllDay: false, duration: 90, notes: '' },
    ...{ assignedUserSyncIds: ['ann'], subtasks: [{ title: 'Pack', completed: true }] },
    ...{ completed: true, completedAt: '2026-03-11T12:00:00+01:00', transitionId: 't2' },
  })
  // Newest first, so the list reads from the last request up to the first. The question mark
  // stands for the trip's missing duration.
  expect(planner.undos.map(({ summary }) => summary)).toEqual([
    'Marked “Trip” complete',
    'Edited a subtask of “Trip” (completed)',
    'Added subtask to “Trip”',
    'Edited “Trip” (notes, assignee)',
    'Resized “Trip” from ? to 90 min',
    'Moved “Trip” from 2026-03-11 00:00 to 2026-03-12 11:00',
  ])
})

it('ticks one day of a series, whatever its id is made of', async () => {
  const planner = start()
  // Reads through planner.view on every call, because a write replaces the view and a list picked
  // up earlier would be stale.
  const done = (index: number) => planner.view.recurringTasks[index]?.completedDates
  await planner.ask('set_completion', { taskId: day, completed: true })
  // This series id contains hyphens itself, so the day has to be taken from the end of the id and
  // not from a fixed piece of it.
  await planner.ask('set_completion', { taskId: 'recurring-ab-cd-2026-03-04', completed: true })
  expect([done(0), done(1)]).toEqual([[today], ['2026-03-04']])
  expect(planner.undos[1]?.summary).toBe('Marked “Lesson” (2026-03-11) complete')
  expect(await planner.undoAll()).toEqual({ undone: 2, skipped: 0 })
  expect([done(0), done(1)]).toEqual([[], []])
})

it('goes on with the task that has taken the place of another', async () => {
  // Requests for "old" are meant for "call". The answer names both ids, so that the assistant can
  // carry on with the right one.
  const retiredTaskIds = { old: { retiredAt: '2026-03-01T00:00:00.000Z', successor: 'call' } }
  const planner = start({ retiredTaskIds })
  const moved = await planner.ask('move_block', { blockId: 'old', date: today, startTime: '11:00' })
  expect(moved).toMatchObject({ block: { id: 'call', start_time: '11:00' }, resolved_from: 'old' })
  // With the successor gone too, the error names the id that was asked for and not the one it led
  // to.
  planner.view = { ...planner.view, tasks: [] }
  expect(await planner.ask('set_completion', { taskId: 'old', completed: true })).toEqual([
    'not_found',
    'No task with id old',
  ])
})

it('completes goals and projects once all that belongs to them is done', async () => {
  const open: Task = { id: 'open', title: 'Open', projectId: 'roof' }
  // The archived copy is not completed either, but it must not hold the project back. That is why
  // ticking "open" alone is enough further down.
  const planner = start({ unscheduledTasks: [open, { ...open, id: 'gone', archived: true }] })
  const complete = () => planner.ask('update_project', { projectId: 'roof', set: { status: 'completed' } })
  expect(await complete()).toEqual(['validation', expect.stringContaining('incomplete tasks')])
  await planner.ask('set_completion', { taskId: 'open', completed: true })
  expect(await complete()).toMatchObject({ project: { status: 'completed', progress_percent: 100 } })
  // "1" is Ann's plain id and "ann" her syncId. Both lead to the same person, so the goal ends up
  // with a single assignee. The archived project "attic" does not stand in the way of completing
  // the goal.
  const set = { status: 'completed', description: 'Dry', assigneeSyncIds: ['1', 'ann'] }
  expect(await planner.ask('update_goal', { goalId: 'house', set, clear: ['target_date'] })).toMatchObject({
    goal: { status: 'completed', progress_percent: 100, target_date: null, assignee_ids: ['ann'] },
  })
  // The fields come in the order of the write and not of the request, which had the status before
  // the description.
  expect(planner.undos[0]?.summary).toBe('Edited goal “house” (description, status, assignees, target_date)')
})

it('takes back a new goal, and leaves what the user has put into it', async () => {
  const planner = start()
  await planner.ask('create_goal', { goalId: 'new', title: 'Garden', areaId: 'home' })
  await planner.ask('create_project', { projectId: 'shed', title: 'Shed', goalId: 'new' })
  expect(planner.view.goals.at(-1)).toMatchObject({ color: 'bg-green-500', status: 'active' })
  // Added by the user, so no undo record knows this project. It must outlive the goal and only
  // lose its goalId.
  planner.view.projects = [...planner.view.projects, project('pond', { goalId: 'new' })]
  // Newest first, the shed goes before the goal it belongs to.
  expect(await planner.undoAll()).toEqual({ undone: 2, skipped: 0 })
  const { goals, projects, deletedGoalIds, deletedProjectIds } = planner.view
  expect(goals.map(({ id }) => id)).toEqual(['house', 'past'])
  expect(projects.map(({ id, goalId }) => [id, goalId])).toEqual([
    ['roof', 'house'],
    ['attic', 'house'],
    ['pond', undefined],
  ])
  // Both removals are remembered as deletions, while the detached "pond" is not among them.
  expect([Object.keys(deletedGoalIds), Object.keys(deletedProjectIds)]).toEqual([['new'], ['shed']])
})

it('undoes the fields that still hold what the assistant wrote, and skips what is gone', async () => {
  const planner = start()
  await planner.ask('update_task', { taskId: 'waiting', set: { title: 'Renamed', notes: 'Written' } })
  await planner.ask('update_task', { taskId: 'call', set: { notes: 'Written' } })
  await planner.ask('create_task', { taskId: 'new', title: 'New' })
  // The user throws the new task away and retypes the notes of the other. flatMap does both: an
  // empty list drops a task.
  planner.view.unscheduledTasks = planner.view.unscheduledTasks.flatMap(task =>
    task.id === 'new' ? [] : { ...task, notes: 'Typed' },
  )
  planner.view.tasks = planner.view.tasks.map(task => (task.id === 'call' ? { ...task, notes: 'Typed' } : task))
  // The rename of "waiting" still holds and goes back, although its notes stay as typed. "call"
  // has lost the one field that was written, and "new" is gone, so those two are skipped.
  expect(await planner.undoAll()).toEqual({ undone: 1, skipped: 2 })
  expect(planner.view.unscheduledTasks).toMatchObject([{ title: 'Waiting', notes: 'Typed' }])
  expect(planner.view.tasks[0]).toMatchObject({ notes: 'Typed' })

  // As an older shell may have kept it.
  const ops = [
    { kind: 'restore_task_fields', taskId: 'call', before: { notes: 'Old' } },
    { kind: 'restore_task_fields', taskId: 'call' },
    { kind: 'toString' },
    null,
  ]
  // Without after there is nothing to compare with, so the typed notes give way to "Old". The
  // record without before, the kind that names an inherited method, and null are skipped.
  expect(await planner.ask('undo_mcp_writes', { ops })).toEqual({ undone: 1, skipped: 3 })
  expect(planner.view.tasks[0]).toMatchObject({ notes: 'Old' })
})

it('leaves a task where the user has put it since, or done, and takes a move back without a trace', async () => {
  const planner = start()
  const late: Task = { id: 'late', title: 'Late', date: '2026-03-09', startTime: '09:00', duration: 30 }
  planner.view.tasks = [late]
  const place = { date: '2026-03-12', startTime: '11:00' }
  // Wraps a request in the step that records postponed plans. The earlier tasks must be picked up
  // before the request, since the history comes from the difference between the two lists.
  const ask = async <Method extends 'move_block' | 'schedule_task'>(method: Method, params: McpParams[Method]) => {
    const { tasks } = planner.view
    await planner.ask(method, params)
    // As the store does.
    planner.view.tasks = notePlanHistory(planner.view.tasks, tasks, planner.view.now)
  }
  await ask('move_block', { blockId: 'late', ...place })
  await ask('schedule_task', { taskId: 'waiting', ...place })
  // Going from the 9th to the 12th puts "late" off once. "waiting" had no place before, so this
  // one becomes its original plan.
  expect(planner.view.tasks).toMatchObject([{ deferrals: 1 }, { originalPlan: place }])
  expect(await planner.undoAll()).toEqual({ undone: 2, skipped: 0 })
  // toEqual treats undefined as absent, so cleared history fields pass. The explicit isAllDay is
  // the one thing that remains.
  expect(planner.view.tasks).toEqual([{ ...late, isAllDay: false }])
  expect(planner.view.unscheduledTasks[0]?.originalPlan).toBeUndefined()

  await planner.ask('move_block', { blockId: 'late', ...place })
  await planner.ask('resize_block', { blockId: 'late', durationMinutes: 60 })
  await planner.ask('set_completion', { taskId: 'late', completed: true })
  // The user moves the block and changes the time of completion, but leaves the duration alone.
  const own = { startTime: '15:00', completedAt: '2026-03-12T15:30:00+01:00' }
  planner.view.tasks = planner.view.tasks.map(task => ({ ...task, ...own }))
  // The completion is skipped because completedAt differs. The resize goes back from 60 to 30. The
  // move is skipped because 15:00 is not the 11:00 that was written, and so the new date stays as
  // well.
  expect(await planner.undoAll()).toEqual({ undone: 1, skipped: 2 })
  expect(planner.view.tasks).toMatchObject([{ ...own, date: '2026-03-12', duration: 30, completed: true }])
})

// Descriptions in linked notes

function vault(text: string) {
  const note = { text, lastModified: today }
  const saveNoteDescription = vi.fn<NoteAccess['saveNoteDescription']>(async (_path, typed, { base }) => {
    // A save that names the text it started from is refused once the note reads differently.
    // Without a base it goes through unchecked.
    if (base && base !== noteTextHash(note.text)) return { refused: 'changed' }
    note.text = typed
  })
  // Loading hands out a copy, so that a later save doesn't alter what was read before. The note
  // itself is shared, which lets a test type into it.
  return { note, loadNoteDescription: async () => ({ ...note }), saveNoteDescription }
}
/**
 * The goal keeps a description of its own that differs from the note, so a test can tell which of
 * the two was written.
 */
const linked = { goals: [goal('house', { description: 'Here', obsidianNotePath: 'Plans/House.md' })] }

it('edits a description where it lives, and puts it back', async () => {
  const notes = vault('Dry')
  const planner = start(linked, notes)
  const set = { title: 'Home', description: 'Warm', descriptionBase: noteTextHash('Dry') }
  expect(await planner.ask('update_goal', { goalId: 'house', set })).toMatchObject({
    goal: { title: 'Home', description: 'Warm', description_base: noteTextHash('Warm'), note_write: 'written' },
    replayed: false,
  })
  // The new text goes to the note, and the goal's own field stays untouched.
  expect([notes.note.text, planner.view.goals[0]?.description]).toEqual(['Warm', 'Here'])
  expect(planner.undos[0]?.summary).toBe('Edited goal “Home” (description, title)')

  // The same request again is no silent repeat: its base is the hash of "Dry", while the note now
  // reads "Warm".
  expect(await planner.ask('update_goal', { goalId: 'house', set })).toEqual([
    'note_changed',
    expect.stringContaining('(Plans/House)'),
  ])
  // One request counts twice here, once for the note and once for the title, as each can be taken
  // back without the other.
  expect(await planner.undoAll()).toEqual({ undone: 2, skipped: 0 })
  expect([notes.note.text, planner.view.goals[0]?.title]).toEqual(['Dry', 'house'])
})

it.each([
  ['plugin', 'queued'],
  ['holding', 'queued'],
  ['direct', 'written'],
] as const)('says what has become of a description where the vault is written so: %s', async (vaultPosture, mode) => {
  const isPlugin = vaultPosture === 'plugin'
  const pairing = { stamping: null, generation: null, pairingStale: false }
  const bridgeHeartbeat = { obsidianRunning: isPlugin, pluginAuthoritative: isPlugin, ...pairing, vaultPosture }
  const planner = start(linked, { ...vault('Dry'), bridgeHeartbeat })
  // A written answer means that the text is in the note by now. With the plugin in charge or the
  // vault on hold, the answer must say that it is still waiting.
  const answer = await planner.ask('update_goal', { goalId: 'house', set: { description: 'Warm' } })
  expect(answer).toMatchObject({ goal: { note_write: mode } })
})

it('leaves a note that was changed since, and still takes the other fields back', async () => {
  const notes = vault('Dry')
  const planner = start(linked, notes)
  await planner.ask('update_goal', { goalId: 'house', set: { title: 'Home' }, clear: ['description'] })
  notes.note.text = 'Typed in the vault'
  // The note no longer holds what was written and is left alone, which must not keep the title
  // from going back.
  expect(await planner.undoAll()).toEqual({ undone: 1, skipped: 1 })
  expect([notes.note.text, planner.view.goals[0]?.title]).toEqual(['Typed in the vault', 'house'])
})

it('says when the note was written but the rest was refused, or no vault is there', async () => {
  // Archiving is refused, but that comes to light after the description has been saved.
  const set = { description: 'Warm', status: 'archived' }
  const notes = vault('Dry')
  const planner = start(linked, notes)
  const [code, message] = (await planner.ask('update_goal', { goalId: 'house', set })) as unknown as string[]
  expect([code, message]).toEqual([
    'validation',
    expect.stringMatching(/\(the description was already written to the note\)$/),
  ])
  // Although the request failed as a whole, the saved note has its own undo record, so the user
  // can still get the old text back.
  expect(await planner.undoAll()).toEqual({ undone: 1, skipped: 0 })
  expect(notes.note.text).toBe('Dry')
  // Without access to notes the missing vault is reported first, ahead of the forbidden status,
  // and nothing has been written.
  expect(await start(linked).ask('update_goal', { goalId: 'house', set })).toEqual([
    'validation',
    "This device cannot write the goal's linked note (Plans/House); the vault is not connected here.",
  ])
})
