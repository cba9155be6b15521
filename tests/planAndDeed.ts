import { aDo } from './recordedDays'

// A day with everything that can have come of a plan, and the morning after it.

const [yesterday, today] = ['2026-03-10', '2026-03-11']

const task = (title: string, date: string, startTime: string, duration: number, color: string, fields = {}) => ({
  id: title,
  title,
  date,
  startTime,
  duration,
  color: `bg-${color}-500`,
  ...fields,
})
const done = { completed: true }

const tasks = [
  task('Morning run', yesterday, '07:00', 45, 'green', done),
  task('Write the quarterly report #work', yesterday, '09:00', 90, 'blue', { notes: 'Figures from Anna', ...done }),
  task('Design review', yesterday, '11:00', 60, 'purple', done),
  task('Call the bank', yesterday, '12:30', 15, 'yellow', done),
  task('Tax return', yesterday, '16:00', 60, 'red'),
  task('Tidy up', yesterday, '20:00', 30, 'teal'),
  task('Breakfast with Tom', today, '07:30', 45, 'yellow', done),
  task('Sort the mail', today, '09:00', 60, 'teal'),
  task('Plan the move to the new flat with everybody who lives in it', today, '10:30', 60, 'orange'),
]

/** The plan that the task of a Do has. */
function planOf(title: string) {
  const { date = '', startTime = '', duration = 0 } = tasks.find(({ id }) => id === title) ?? {}
  return { planSnapshot: { date, startTime, duration } }
}

/** A tick: the time at which it was made, and no other. */
const aTick = (title: string, date: string, time: string) => ({
  ...aDo(title, date, `${time}–${time}`, planOf(title)),
  id: `do:${title}:${date}T${time}`,
  source: 'completion',
  progress: 'completed',
  timing: 'untimed',
  startTime: null,
  endDate: null,
  endTime: null,
})

const unplanned = { taskId: null, progress: 'completed' }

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

/** The local store of somebody whose database has yet to take these Dos. */
export const planAndDeed: Record<string, string> = {
  'dar-adarave-tasks': JSON.stringify(tasks),
  'dar-adarave-ruza-enabled': 'true',
  records: JSON.stringify(dos),
  welcomeDismissed: 'true',
}
