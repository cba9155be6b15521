/*
 * Checks the view of the task form as plain data: its heading, the fields in their order, which
 * are disabled, the text on each and the label for submitting. A helper fills in a usual day's
 * task and a fixed present, so that a test names only what differs. The durations on offer are
 * checked at the end.
 */
import type { TFunction } from 'i18next'
import { expect, it } from 'vitest'
import type { NewTask, Task } from '../tasks'
import { durationChoices, editorView } from './editorModel'

/**
 * Returns the key itself unless a count or a date is given. The date form starts with a Chinese
 * comma on purpose, as the text for the end of a series has to lose it.
 */
const t = ((key: string, values?: { count?: number; date?: string }) =>
  values?.count ? `${values.count} min` : values?.date ? `，直到${values.date}` : key) as TFunction
const task = { id: 't', title: 'Swim' }

const view = (
  newTask: Partial<NewTask>,
  editingTask: Task | null = null,
  host: 'dialog' | 'sheet' = 'dialog',
  isOfSeries = false,
) =>
  editorView({
    newTask: { title: '', date: '2026-03-11', startTime: '09:00', duration: 30, ...newTask },
    editingTask,
    host,
    goalsProjectsEnabled: true,
    isShared: false,
    isDayAlone: false,
    isOfSeries,
    t,
    language: 'en',
    now: new Date(2026, 2, 11, 9),
    formatTime: time => time ?? '',
  })

/**
 * Joined into one text, so that a comparison checks the order of the fields along with their
 * presence.
 */
const idsOf = (...input: Parameters<typeof view>) =>
  view(...input)
    .fields.map(({ id }) => id)
    .join(' ')
const disabledOf = (...input: Parameters<typeof view>) =>
  view(...input)
    .fields.filter(field => field.isDisabled)
    .map(({ id }) => id)
    .join(' ')

// Each row holds the heading, the submit label and the arguments for `view`. The last one shows
// that editing wins over both the inbox and the project.
it.each<[string, string, Parameters<typeof view>]>([
  ['task.newScheduled', 'task.addToSchedule', [{}]],
  ['task.newInbox', 'task.addToInbox', [{ openInInbox: true }]],
  ['task.newInbox', 'task.addToProject', [{ openInInbox: true, projectId: 'p' }]],
  ['task.newScheduled', 'task.addToProjectAndSchedule', [{ projectId: 'p' }]],
  ['task.newScheduled', 'task.addToProject', [{ projectId: 'p', keepUnscheduled: true }]],
  ['task.editTask', 'task.saveChanges', [{ openInInbox: true, projectId: 'p' }, task]],
])('is headed %s and submits by %s', (heading, submitLabel, input) => {
  expect(view(...input)).toMatchObject({ heading, submitLabel })
})

it('shows the fields of a day, of the inbox and of the bucket list', () => {
  const bucketTask = { ...task, bucketId: 'b1' as const }
  // No assignees, as the helper's planner is not shared; no end without a rule, and no choice to
  // stay unscheduled without a project.
  expect(idsOf({})).toBe('project color date repeat time duration allDay')
  expect(idsOf({ projectId: 'p', recurrence: { type: 'daily' } })).toBe(
    'project color date repeat ends time duration allDay unscheduled',
  )
  const day = { id: 'recurring-gym-2026-03-11', title: 'Gym', isRecurring: true }
  // The project alone would bring the field, but the edited task is a day of a series.
  expect(idsOf({ projectId: 'p', recurrence: { type: 'weekly' } }, day)).not.toContain('unscheduled')
  expect(idsOf({ recurrence: { type: 'daily' } }, null, 'sheet')).toBe(
    'project color date time duration allDay repeat ends',
  )
  expect(idsOf({ openInInbox: true })).toBe('project color priority deadline')
  // In the inbox the duration is a matter of the sheet; a task of the bucket list, below, has it
  // in both hosts and loses project, priority and deadline.
  expect(idsOf({ openInInbox: true }, null, 'sheet')).toBe('project color priority deadline duration')
  expect(idsOf({ openInInbox: true }, bucketTask)).toBe('color duration')
  expect(idsOf({ openInInbox: true }, bucketTask, 'sheet')).toBe('color duration')
})

it('disables what has no meaning', () => {
  const day = { id: 'recurring-gym-2026-03-11', title: 'Gym', isRecurring: true }
  expect(disabledOf({ projectId: 'p', keepUnscheduled: true })).toBe('date repeat time duration allDay')
  // Without a project the wish to stay unscheduled has no effect, so nothing is disabled.
  expect(disabledOf({ projectId: null, keepUnscheduled: true })).toBe('')
  expect(disabledOf({ isAllDay: true })).toBe('time duration')
  expect(disabledOf({ openInInbox: true, projectId: 'p' })).toBe('priority deadline')
  expect(disabledOf({ recurrence: { type: 'daily' } })).toBe('')
  // A daily rule locks the date only when a day of a series is edited; the new series above may
  // still choose its start.
  expect(disabledOf({ recurrence: { type: 'daily' } }, day)).toBe('date')
  // The edited task was daily, and that keeps the date locked although the draft now says weekly.
  expect(disabledOf({ recurrence: { type: 'weekly' } }, { ...day, recurrenceType: 'daily' })).toBe('date')
})

it('shows each value on its button', () => {
  const texts = Object.fromEntries(
    view({ color: 'bg-red-500', recurrence: { type: 'daily', endDate: '2026-04-01' } }).fields.map(({ id, text }) => [
      id,
      text,
    ]),
  )
  expect(texts).toMatchObject({
    color: 'colors.red',
    date: 'Mar 11',
    ends: '直到Apr 1',
    time: '09:00',
    duration: '30 min',
  })
})

it('names the year of a far day, also in the rule that ends on it', () => {
  const texts = (newTask: Partial<NewTask>) => view(newTask).fields.map(({ text }) => text)
  // 10 March 2027 is 364 days after the fixed present, less than a full year, and is still
  // expected with its year.
  const series = texts({ date: '2027-03-10', recurrence: { type: 'daily', endDate: '2027-04-01' } })
  // The same end appears twice: after a comma in the text of the rule, and without one in the
  // field for the end.
  expect(series).toEqual(expect.arrayContaining(['Mar 10, 2027', '，直到Apr 1, 2027', '直到Apr 1, 2027']))
  expect(texts({ openInInbox: true, deadline: '2027-03-10' })).toContain('Mar 10, 2027')
})

it('says beside the rule of a series that it changes one day', () => {
  const repeat = (isOfSeries: boolean) =>
    view({ recurrence: { type: 'daily' } }, { ...task, isRecurring: true }, 'dialog', isOfSeries).fields.find(
      ({ id }) => id === 'repeat',
    )?.text
  // Compared with the text for the same rule without the flag, so the wording of the rule itself
  // is not pinned here.
  expect(repeat(true)).toBe(`${repeat(false)} · modal.deleteThisOccurrence`)
})

it('offers a duration that was typed', () => {
  // 75 is sorted in between 60 and 90, while 30 is already on offer and must not appear twice.
  expect(durationChoices(75)).toEqual([15, 30, 45, 60, 75, 90, 120])
  expect(durationChoices(30)).toEqual([15, 30, 45, 60, 90, 120])
})
