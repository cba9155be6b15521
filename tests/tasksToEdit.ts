// A plan with something for every editor, picker and dialog, for the day at which the tests begin.

import type { Page } from '@playwright/test'
import { guest, readStored } from './fixture'

/**
 * A Wednesday. The series and the id of its occurrence below depend on it.
 */
export const today = '2026-03-11'

/**
 * The given fields are spread last, so they can replace the usual duration and color as well as
 * add to them.
 */
const task = (id: string, title: string, fields: object) => ({
  id,
  title,
  duration: 60,
  color: 'bg-blue-500',
  ...fields,
})
/**
 * The title serves as the id too, so titles must differ within a task.
 */
const subtask = (title: string, completed = false) => ({ id: title, title, completed })

/**
 * The tasks of the day leave gaps between them and do not overlap, even with the yoga from 12:30
 * to 13:30. One has an address of more than 120 characters and over 1,000 characters of text, to
 * strain the layouts. The dentist was moved twice, from 5 March to 9 March and then to today,
 * which is what `deferrals` counts. The tax return lies almost two years back.
 */
const tasks = [
  task('report', 'Write the report #work', {
    date: today,
    startTime: '10:00',
    projectId: 'launch',
    notes: 'Ask Marta for the **figures**\n- sales\n- costs',
    subtasks: [subtask('Outline', true), subtask('First draft'), subtask('Charts')],
  }),
  task('call', 'Call the plumber', { date: today, startTime: '11:15', color: 'bg-orange-500' }),
  task(
    'long',
    'Prepare everything for the long weekend by the lake with the whole family and the neighbours #family #travel',
    {
      date: today,
      startTime: '14:00',
      color: 'bg-teal-500',
      projectId: 'house',
      notes: `https://example.org/${'a-very-long-address/'.repeat(6)}\n${'Blankets, the big pot and the games. '.repeat(30)}`,
      subtasks: [subtask('Ask the neighbours whether they can take the canoe on the roof of their car this time')],
    },
  ),
  task('dentist', 'Dentist', {
    date: today,
    startTime: '16:00',
    color: 'bg-red-500',
    originalPlan: { date: '2026-03-05', startTime: '09:00', duration: 30 },
    planTrail: [{ at: 1, date: '2026-03-09', startTime: '15:00' }],
    deferrals: 2,
  }),
  task('taxes', 'Send the tax return', {
    date: '2024-05-02',
    startTime: '19:00',
    notes: 'Figures are in the red folder',
  }),
]

/**
 * Neither has a date or a time. The link in the notes of the bicycle leads to the task `report` by
 * its id, so the two must be changed together.
 */
const inbox = [
  task('train', 'Book a train', { color: 'bg-green-500', priority: 2, deadline: '2026-03-20' }),
  task('bicycle', 'Repair the bicycle', {
    color: 'bg-purple-500',
    notes: 'See [the report](tolvane://task?id=report)',
  }),
]

/**
 * Weekly on day 3, Wednesday, from 4 March on, so today's is the second occurrence. It has a rule
 * in place of a date.
 */
const series = task('yoga', 'Yoga', {
  startTime: '12:30',
  color: 'bg-indigo-500',
  recurrence: { type: 'weekly', daysOfWeek: [3], startDate: '2026-03-04' },
})

/** The local store. */
export const tasksToEdit: Record<string, string> = {
  ...guest,
  'dar-adarave-use-24h-clock': 'true',
  'dar-adarave-tasks': JSON.stringify(tasks),
  'dar-adarave-unscheduled': JSON.stringify(inbox),
  'dar-adarave-recurring-tasks': JSON.stringify([series]),
  'dar-adarave-daily-notes': JSON.stringify({
    '2026-03-12': { text: '## Thoughts\nThe figures look good.\n- [x] Walk\n- [ ] Read', lastModified: '2026-03-10' },
  }),
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-goals': JSON.stringify([{ id: 'career', title: 'Career', status: 'active', color: 'bg-pink-500' }]),
  'dar-adarave-projects': JSON.stringify([
    { id: 'launch', title: 'Launch', status: 'active', goalId: 'career' },
    { id: 'house', title: 'The house by the lake and all that belongs to it', status: 'completed' },
  ]),
}

/**
 * Apart from the plan above, so that a test adds it only when it needs something in the bin.
 */
export const recycleBin = {
  'dar-adarave-recycle-bin': JSON.stringify([
    task('old', 'Old figures', { _deletedFrom: 'inbox', deletedAt: '2026-03-10T10:00:00.000Z' }),
  ]),
}

/**
 * Must follow the id of the series: `recurring-yoga-2026-03-11`.
 */
export const yogaToday = `recurring-yoga-${today}`

/**
 * A task can be drawn in more than one place; the first in the document is taken.
 */
export const card = (page: Page, id: string) => page.locator(`[data-task-id="${id}"]`).first()
/** The dialog or sheet that was opened last. */
export const topDialog = (page: Page) => page.getByRole('dialog').last()
/**
 * Looks only inside the topmost dialog, so a button of the same name on the page behind it is not
 * found.
 */
export const button = (page: Page, name: string | RegExp) => topDialog(page).getByRole('button', { name, exact: true })

/** Opens the classic layout, and waits until its keys work. */
export async function openClassic(page: Page) {
  await page.goto('/?layout=classic')
  await page.getByRole('main').waitFor()
}

/** The task of this title, on a day or in the inbox. */
export async function storedTask(page: Page, title: string) {
  // The days come before the inbox, so a title that is in both is answered from the days. If it is
  // in neither, the result is undefined.
  const lists = await Promise.all(['tasks', 'unscheduled'].map(list => readStored(page, `dar-adarave-${list}`)))
  return lists.flat().find(task => task.title === title)
}
