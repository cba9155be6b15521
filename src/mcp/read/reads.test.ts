/*
 * Checks the planner's read requests from the outside: a planner is built from a small piece of
 * state, asked by the name of a request, and its whole or partial answer is compared. The days,
 * the inbox, the bucket list and the goals are covered, with what is withheld as much as what is
 * told. Exact comparisons with `toEqual` prove that a field is absent, while `toMatchObject` lets
 * further fields pass. A refused request answers with a pair of code and message.
 */
import { expect, it, vi } from 'vitest'
import type { Goal, Project } from '../../goals'
import type { Frame } from '../../lib/busyTime'
import type { RecurringTask, Task } from '../../tasks'
import { noteTextHash } from '../../vaultText'
import type { NoteAccess } from '../noteAccess'
import { plannerOf } from '../planner.fixture'

/**
 * A Wednesday. The weekday of the lesson, the days of the frame and the expected starts of the
 * week all depend on it.
 */
const today = '2026-03-11'
const task = (id: string, fields: Partial<Task> = {}): Task => ({ id, title: id, date: today, duration: 30, ...fields })
/**
 * Began on the Wednesday before, so it falls on both 2026-03-04 and today. Its notes are there to
 * show that they are not told.
 */
const lesson: RecurringTask = {
  id: 7,
  title: 'Lesson',
  startTime: '10:00',
  duration: 60,
  notes: 'Of the series',
  recurrence: { type: 'weekly', startDate: '2026-03-04' },
}
/**
 * Day 3 is Wednesday, counted from Sunday as 0. Without a buffer, free slots reach right up to the
 * blocks beside them.
 */
const morning: Frame = {
  id: 'f',
  label: 'Morning',
  start: '09:00',
  end: '12:00',
  days: [3],
  color: '',
  enabled: true,
  bufferMinutes: 0,
}

type Blocks = { blocks: Record<string, unknown>[]; frames: { available_slots: object[] }[] }

it('lists a day by its times, and what is only shown as read-only', async () => {
  // Times without a leading zero are deliberate: compared as text, "10:00" would come before
  // "8:30" and "9:00". The expected order is all-day first, then 07:00, 8:30, 9:00 and 10:00, and
  // last the task without a time.
  const planner = plannerOf({
    tasks: [
      task('late', { startTime: '9:00', subtasks: [{ id: '1', title: 'Step', completed: true }] }),
      task('none'),
      task('early', { startTime: '8:30', assignedUserSyncIds: ['ann', 'bo'], projectId: 'p' }),
      task('whole', { isAllDay: true, startTime: '00:00', notes: 'All day' }),
      task('theirs', { isVisibleToMe: false }),
    ],
    recurringTasks: [lesson],
    // Only an explicit `false` hides an item, so the tasks that don't set the field stay visible.
    isVisibleForUser: item => (item as Task).isVisibleToMe !== false,
    routinesEnabled: true,
    routinesDate: today,
    routines: [{ id: 'r', name: 'Run', startTime: '07:00', duration: 30 }],
    routineCompletions: { r: today },
    dailyNotes: { [today]: { text: 'Rain', lastModified: '2026-03-11T08:00:00.000Z' }, '2026-03-12': { text: ' ' } },
  })
  const { blocks, ...day } = (await planner.ask('get_day', { date: today })) as Blocks
  // Of the two people assigned, the first alone is told, and the time keeps the form in which it
  // was stored.
  const early = { project_id: 'p', assignee_id: 'ann', start_time: '8:30' }
  // An array has to match in length too, which proves that the task hidden from this user is left
  // out.
  expect(blocks).toMatchObject([
    { id: 'whole', all_day: true, start_time: null, notes: 'All day' },
    { id: 'routine-r', type: 'routine', completed: true, read_only: true },
    { id: 'early', type: 'task', duration_minutes: 30, completed: false, ...early },
    { id: 'late', subtasks: [{ id: '1', title: 'Step', completed: true }] },
    { id: 'recurring-7-2026-03-11', type: 'recurring_task', title: 'Lesson', start_time: '10:00' },
    { id: 'none', start_time: null },
  ])
  // The lesson is at index 4. Notes are told of plain tasks and of shared feed events, not of an
  // occurrence of a series.
  expect(blocks[4]).not.toHaveProperty('notes')
  expect(day).toEqual({ frames: [], daily_note: { text: 'Rain', last_modified: '2026-03-11T08:00:00.000Z' } })
  // A note of nothing but blanks counts as none, and the weekly lesson doesn't reach Thursday.
  const tomorrow = await planner.ask('get_day', { date: '2026-03-12' })
  expect(tomorrow).toEqual({ blocks: [], frames: [], daily_note: null })
})

it('counts the hour of a weekly lesson as taken, from the present minute on', async () => {
  const planner = plannerOf({
    now: new Date('2026-03-11T09:30:00'),
    recurringTasks: [lesson],
    frames: [morning],
    tasks: [task('device', { startTime: '11:30', _native: true })],
  })
  // There is one frame at most here, so the slots of the first are all there are.
  const slotsOn = async (date: string, include_native = false) =>
    ((await planner.ask('get_day', { date, include_native })) as Blocks).frames[0]?.available_slots
  // Of 09:00 to 12:00, the first half hour has passed and the lesson takes 10:00 to 11:00. The
  // device event at 11:30 doesn't shorten the last slot, as it wasn't asked for.
  expect(await slotsOn(today)).toEqual([
    { start: '09:30', end: '10:00', minutes: 30 },
    { start: '11:00', end: '12:00', minutes: 60 },
  ])
  expect(await slotsOn(today, true)).toHaveLength(2)
  // Once device events are included, the one at 11:30 cuts the second slot to 11:00 to 11:30.
  expect((await slotsOn(today, true))?.[1]).toMatchObject({ end: '11:30' })
  // The whole frame lies in the past, so nothing is free, although the lesson fills just one of
  // its three hours.
  expect(await slotsOn('2026-03-04')).toEqual([])
})

it('tells only the time of events of other calendars until the user shares them', async () => {
  const texts = { title: 'Salary talk', notes: 'With Eve', subtasks: [{ id: '1', title: 'Ask', completed: false }] }
  const planner = plannerOf({
    tasks: [
      task('feed', { ...texts, startTime: '09:00', imported: true }),
      task('device', { ...texts, startTime: '10:00', _native: true }),
      task('todo', { ...texts, startTime: '11:00', imported: true, isTaskCalendar: true }),
    ],
  })
  const ask = async (include_native: boolean) =>
    ((await planner.ask('get_day', { date: today, include_native })) as Blocks).blocks
  // The device event at 10:00 would stand between these two; without `include_native` it is
  // missing altogether, not merely stripped of its title.
  const [feed, todo] = await ask(false)
  expect(feed).toEqual({
    id: 'feed',
    type: 'calendar_event',
    title: '',
    date: today,
    start_time: '09:00',
    duration_minutes: 30,
    all_day: false,
    completed: false,
    read_only: true,
  })
  // Also imported, but from a calendar of tasks, so it is told in full like a task of the planner.
  expect(todo).toMatchObject({ type: 'task', title: 'Salary talk', notes: 'With Eve', source: 'caldav_tasks' })
  const [shared, device] = await ask(true)
  expect(shared).toMatchObject({ title: 'Salary talk', notes: 'With Eve', subtasks: [{ title: 'Ask' }] })
  expect(device).toMatchObject({ type: 'device_calendar_event', title: 'Salary talk', read_only: true })
  // Sharing reveals the title of a device event, yet its notes and subtasks stay untold.
  expect(device).not.toHaveProperty('notes')
})

it.each([
  [1, '2026-03-09'],
  [0, '2026-03-08'],
  [7, '2026-03-08'],
])('begins a week on weekday %s', async (weekStartDay, first) => {
  // Both 0 and 7 stand for Sunday, so they give the same first day, while the answer repeats the
  // number as it was set.
  const week = await plannerOf({ weekStartDay }).ask('get_week', { date: today })
  expect(week).toMatchObject({
    week_start_day: weekStartDay,
    days: [{ date: first, blocks: [] }, {}, {}, {}, {}, {}, {}],
  })
})

it('lists the inbox apart from the bucket list', async () => {
  const planner = plannerOf({
    unscheduledTasks: [
      task('alone', { priority: 2, deadline: '2026-03-20' }),
      task('done', { completed: true, projectId: 'p' }),
      task('gone', { archived: true }),
      task('idea', { bucketId: 'b2', deadline: '2026-03-20' }),
    ],
  })
  // Keeps the order of the answer, so the comparisons below check order as well as membership.
  const idsOf = async (filter: object) =>
    ((await planner.ask('list_unscheduled', { filter })) as { items: Task[] }).items.map(({ id }) => id)
  // Completed tasks are listed unless the filter says otherwise; archived ones and those in a
  // bucket are not.
  expect(await idsOf({})).toEqual(['alone', 'done'])
  expect(await idsOf({ scope: 'standalone' })).toEqual(['alone'])
  expect(await idsOf({ scope: 'project' })).toEqual(['done'])
  expect(await idsOf({ includeCompleted: false })).toEqual(['alone'])
  // An empty list is still told, and the deadline of the idea is left out of its record.
  expect(await planner.ask('list_bucket_list', {})).toEqual({
    lists: [
      { id: 'b1', heading: 'Anytime', items: [] },
      {
        id: 'b2',
        heading: 'Someday',
        items: [{ id: 'idea', type: 'task', title: 'idea', completed: false, duration_minutes: 30, bucket_id: 'b2' }],
      },
    ],
  })
})

const goal = (id: string, fields: Partial<Goal> = {}): Goal => ({ id, title: id, status: 'active', ...fields })
const project = (id: string, fields: Partial<Project> = {}): Project => ({ id, title: id, status: 'active', ...fields })

it('tells how far goals have come', async () => {
  // Progress is weighed by duration: 60 minutes done of 60 + 30 gives 67 percent, where counting
  // tasks would give 50. The device event and the archived task count neither as time nor in
  // `tasks_total`.
  const planner = plannerOf({
    goals: [goal('house', { areaId: 'home' }), goal('old', { status: 'archived' })],
    projects: [project('roof', { goalId: 'house' }), project('alone'), project('orphan', { goalId: 'deleted' })],
    areas: [{ id: 'home', name: 'Home', color: '' }],
    tasks: [
      task('a', { projectId: 'roof', duration: 60, completed: true }),
      task('b', { projectId: 'roof', duration: 120, _native: true }),
    ],
    unscheduledTasks: [
      task('c', { projectId: 'roof', duration: 30 }),
      task('d', { projectId: 'roof', archived: true }),
    ],
  })
  const house = { id: 'house', progress_percent: 67, area_name: 'Home' }
  const roof = { id: 'roof', progress_percent: 67, tasks_done: 1, tasks_total: 2, goal_id: 'house' }
  // A project whose goal no longer exists is listed among the standalone ones, and one without
  // tasks has `null` for progress, not 0.
  expect(await planner.ask('goal_progress', {})).toMatchObject({
    goals: [{ ...house, projects: [roof] }],
    standalone_projects: [{ id: 'alone', progress_percent: null, tasks_total: 0 }, { id: 'orphan' }],
  })
  expect(JSON.stringify(await planner.ask('goal_progress', {}))).not.toContain('deleted')
  expect(await planner.ask('goal_progress', { goal_id: 'house' })).toMatchObject({ standalone_projects: [] })
  // An archived goal lies outside the default window, so even its own id doesn't find it until the
  // window is 'all'.
  expect(await planner.ask('goal_progress', { goal_id: 'old' })).toEqual(['not_found', 'No goal with id "old"'])
  expect(await planner.ask('goal_progress', { goal_id: 'old', window: 'all' })).toMatchObject({
    goals: [{ id: 'old' }],
  })
  // The cast gets a wrong value past the type check, so that the check at run time is what
  // answers.
  expect(await planner.ask('goal_progress', { window: 'done' as 'all' })).toEqual([
    'validation',
    "window must be 'active' or 'all', got \"done\"",
  ])
})

it('reads the descriptions that live in notes, as far as they answer in time', async () => {
  vi.useFakeTimers()
  // The first note never answers and the second fails; either way the goal has to fall back on its
  // own description.
  const loadNoteDescription = vi.fn<NoteAccess['loadNoteDescription']>(async path => {
    if (path === '1.md') return new Promise(() => {})
    if (path === '2.md') throw new Error('No vault')
    return { text: `In ${path}`, lastModified: null }
  })
  // Of 45 goals, number 3 has its note marked as missing and isn't tried. The 40 reads therefore
  // go to 0 to 40 without 3, and 41 to 44 are left over.
  const goals = Array.from({ length: 45 }, (_, index) =>
    goal(`${index}`, {
      description: 'Here',
      obsidianNotePath: `${index}.md`,
      ...(index === 3 && { obsidianNoteMissingAt: today }),
    }),
  )
  const planner = plannerOf({ goals }, { loadNoteDescription, saveNoteDescription: async () => undefined })
  // Not awaited yet: one read never ends, so the answer comes only after the clock has been moved
  // on.
  const asked = planner.ask('goal_progress', {}) as Promise<{ goals: Record<string, unknown>[] }>
  await vi.advanceTimersByTimeAsync(2000)
  const told = (await asked).goals
  vi.useRealTimers()
  expect(loadNoteDescription).toHaveBeenCalledTimes(40)
  // The hash is that of the text just read from the note, not of the description kept in the goal.
  expect(told[0]).toMatchObject({
    description: 'In 0.md',
    description_source: 'obsidian_note',
    description_base: noteTextHash('In 0.md'),
    obsidian_note: { path: '0.md', name: '0', missing: false },
  })
  const inPlanner = told.flatMap(({ id, description }) => (description === 'Here' ? id : []))
  expect(inPlanner).toEqual(['1', '2', '3', '41', '42', '43', '44'])
})
