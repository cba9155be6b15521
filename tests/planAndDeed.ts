/*
 * Builds the stored data for two days on which plans and what was really done can be compared. The
 * tasks are the plan, and each Do records a stretch of time, with a snapshot of the plan where
 * there was one. `planOf` takes that snapshot from the tasks, so they have to be set up first; at
 * the end `storeWith` joins both lists.
 */
import { aDo, storeWith, task, today, untimed, yesterday } from './recordedDays'

// A day with everything that can have come of a plan, and the morning after it.

const open = { completed: false }

/**
 * "Tidy up" and "Plan the move…" have no Do below, so they stand for plans of which nothing came.
 */
const tasks = [
  task('Morning run', yesterday, '07:00', 45, 'green'),
  task('Write the quarterly report #work', yesterday, '09:00', 90, 'blue', { notes: 'Figures from Anna' }),
  task('Design review', yesterday, '11:00', 60, 'purple'),
  task('Call the bank', yesterday, '12:30', 15, 'yellow'),
  task('Tax return', yesterday, '16:00', 60, 'red', open),
  task('Tidy up', yesterday, '20:00', 30, 'teal', open),
  task('Breakfast with Tom', today, '07:30', 45, 'yellow'),
  task('Sort the mail', today, '09:00', 60, 'teal', open),
  task('Plan the move to the new flat with everybody who lives in it', today, '10:30', 60, 'orange', open),
]

/** The plan that the task of a Do has. */
function planOf(title: string) {
  // Looks the title up as an id. A title without a task gives empty texts and 0, which is why the
  // watering of the plants sets its snapshot to null afterwards.
  const { date = '', startTime = '', duration = 0 } = tasks.find(({ id }) => id === title) ?? {}
  return { planSnapshot: { date, startTime, duration } }
}

/** A tick: the time at which it was made, and no other. */
const aTick = (title: string, date: string, time: string) =>
  aDo(title, date, `${time}–${time}`, {
    ...planOf(title),
    id: `do:${title}:${date}T${time}`,
    source: 'completion',
    progress: 'completed',
    ...untimed,
  })

const unplanned = { taskId: null, progress: 'completed' } as const

/**
 * The report is done in two goes, 45 minutes and then 90. The piano overlaps the tax return from
 * 16:20 to 16:40, and the letters run past midnight, from 23:30 to 00:20.
 */
const dos = [
  aDo('Morning run', yesterday, '07:10–07:50', planOf('Morning run')),
  aDo('Write the quarterly report #work', yesterday, '09:20–10:05', {
    ...planOf('Write the quarterly report #work'),
    progress: 'partial',
  }),
  aDo('Write the quarterly report #work', yesterday, '13:30–15:00', planOf('Write the quarterly report #work')),
  aTick('Design review', yesterday, '12:10'),
  aDo('Call the bank', yesterday, '12:35–12:50', { ...planOf('Call the bank'), progress: 'started' }),
  aDo('Tax return', yesterday, '16:10–16:40', { ...planOf('Tax return'), progress: 'started' }),
  aDo(
    'Helped the neighbours on the second floor to carry the old piano down the stairs',
    yesterday,
    '16:20–19:30',
    unplanned,
  ),
  aDo('Wrote letters', yesterday, '23:30–00:20', unplanned),
  aDo('Breakfast with Tom', today, '07:40–08:10', planOf('Breakfast with Tom')),
  { ...aTick('Water the plants', today, '08:40'), taskId: null, source: 'manual', planSnapshot: null },
  aDo('Sort the mail', today, '09:05–09:20', planOf('Sort the mail')),
]

export const planAndDeed = storeWith(tasks, dos)
