// Three days with everything that the timelines can show, for the day at which the tests begin.

const [today, tomorrow, friday] = ['2026-03-11', '2026-03-12', '2026-03-13']

/**
 * The id is the title, so titles must differ unless the extra fields bring an id of their own, as
 * they do for the rest of the month. Those fields come last and replace whatever is set before
 * them.
 */
const task = (title: string, date: string | null, startTime: string, duration: number, color: string, fields = {}) => ({
  id: title,
  title,
  date,
  startTime,
  duration,
  color: `bg-${color}-500`,
  ...fields,
})
/**
 * Its colour replaces the one passed to the helper: 'Send the contract' is given blue and still
 * ends up as bg-gray-600.
 */
const event = { imported: true, importSource: 'file', color: 'bg-gray-600' }
/**
 * Tasks with this still carry a start of 00:00 and 30 minutes, so a view that ignores the flag
 * would draw them at midnight.
 */
const wholeDay = { isAllDay: true }

/**
 * Overlaps are built in: two tasks of five minutes lie within the report from 09:00 to 10:30, and
 * from 14:30 to 15:00 three tasks run side by side. Both exported plans use this list, so a task
 * added here shows up in each.
 */
const tasks = [
  task('Morning run', today, '07:00', 45, 'green', { completed: true }),
  task('Write the quarterly report #work', today, '09:00', 90, 'blue', {
    starredDate: today,
    notes: 'Ask for figures',
  }),
  task('Call the plumber', today, '09:15', 5, 'orange'),
  task('Answer Anna', today, '09:30', 5, 'pink'),
  task('Team stand-up', today, '10:45', 30, 'gray', {
    ...event,
    calendarName: 'Work',
    location: 'Room 4',
    notes: 'Agenda',
  }),
  task('Send the contract', today, '11:30', 30, 'blue', { ...event, isTaskCalendar: true, icalUid: 'contract' }),
  task('Lunch with Marta and the whole team from the second floor by the river #friends', today, '12:00', 75, 'orange'),
  task('Design review', today, '14:00', 60, 'purple'),
  task('Prepare the talk for the conference', today, '14:15', 60, 'indigo'),
  task('Pick up the parcel', today, '14:30', 30, 'yellow'),
  task('Read https://example.org/a/long/address?with=things', today, '16:00', 30, 'teal', {
    notes: 'https://example.org',
  }),
  task('Pay the rent', today, '00:00', 30, 'red', wholeDay),
  task('Dentist', tomorrow, '10:00', 45, 'red'),
  task('Concert', tomorrow, '20:00', 120, 'gray', { ...event, calendarName: 'Family', location: 'City hall' }),
  task('Holiday', friday, '00:00', 30, 'teal', wholeDay),
]

/**
 * Inbox tasks have no date and an empty start time. One with priority 3, one with 2, one with
 * neither and one with a deadline give each its own look.
 */
const inbox = [
  task('Book a train to Hamburg', null, '', 30, 'blue', { priority: 3 }),
  task('Repair the bicycle #home', null, '', 60, 'green', { priority: 2 }),
  task('Learn the second movement', null, '', 45, 'purple'),
  task('Birthday present for Tom', null, '', 30, 'pink', { deadline: today }),
]

/**
 * Daily since January, so it falls on all three days although its own date is null.
 */
const series = task('Review the inbox', null, '17:00', 15, 'indigo', {
  recurrence: { type: 'daily', startDate: '2026-01-01' },
})

/**
 * Without a start time a routine counts for the whole day, as Vitamins does, and the undefined
 * startTime is left out of the JSON.
 */
const routine = (name: string, startTime?: string) => ({
  id: name,
  name,
  bucket: 'everyday',
  startTime,
  duration: 15,
  isAllDay: !startTime,
})

/**
 * Shown from Monday to Friday, which takes in all three days of the plan.
 */
const frame = (label: string, start: string, end: string, color: string) => ({
  id: label,
  label,
  start,
  end,
  color,
  days: [1, 2, 3, 4, 5],
  enabled: true,
})

/** The local store. */
export const fullPlan: Record<string, string> = {
  'dar-adarave-tasks': JSON.stringify(tasks),
  'dar-adarave-unscheduled': JSON.stringify(inbox),
  'dar-adarave-recurring-tasks': JSON.stringify([series]),
  'dar-adarave-routines-enabled': 'true',
  'dar-adarave-routines-date': today,
  'dar-adarave-today-routines': JSON.stringify([
    routine('Stretch', '08:00'),
    routine('Water the plants', '18:00'),
    routine('Vitamins'),
  ]),
  'dar-adarave-gtd-frames': JSON.stringify([
    frame('Deep work', '09:00', '12:00', 'bg-amber-200'),
    frame('Errands', '16:00', '18:30', 'bg-green-200'),
  ]),
}

/**
 * Picked by day and slot modulo the length, so the plan is the same at each run and the empty
 * fallback is not reached.
 */
const colours = ['blue', 'green', 'purple', 'orange', 'pink', 'teal', 'red', 'indigo', 'yellow']
/**
 * On day 1 there are 2 + 1 = 3 tasks: Groceries at 09:00 for 60 minutes, Budget meeting at 12:00
 * for 90 and Swim at 15:00 for 120. Slots are three hours apart and no task lasts over two, so
 * those of one day do not overlap.
 */
const errands = ['Piano lesson', 'Groceries #home', 'Budget meeting #work', 'Swim', 'Call Mum', 'Write a chapter']

/** Two to four tasks on each of the other days of March. */
const restOfMonth = Array.from({ length: 31 }, (_, index) => index + 1)
  .filter(day => day < 11 || day > 12)
  .flatMap(day =>
    Array.from({ length: 2 + (day % 3) }, (_, slot) =>
      task(
        errands[(day + slot) % errands.length] ?? '',
        `2026-03-${String(day).padStart(2, '0')}`,
        `${String(8 + (day % 3) + slot * 3).padStart(2, '0')}:00`,
        30 + ((day + slot) % 4) * 30,
        colours[(day + slot * 2) % colours.length] ?? '',
        { id: `${day} ${slot}`, completed: day < 10 || (day === 10 && slot > 0) },
      ),
    ),
  )

/**
 * The id is the title, which is how the task with projectId 'Novel' finds its project. The extra
 * fields go into the inner object and not beside it, so the colour and the completions of Garden
 * belong there.
 */
const project = (title: string, scheduledDate: string, scheduledTime: string, fields = {}) => ({
  id: title,
  title,
  status: 'active',
  hyperzelvo: { enabled: true, isRecurring: false, scheduledDate, scheduledTime, ...fields },
})

/** The same days within a whole month, with projects and their sessions, and a day window. */
export const crowdedPlan: Record<string, string> = {
  ...fullPlan,
  'dar-adarave-tasks': JSON.stringify([
    ...tasks,
    ...restOfMonth,
    task('Outline the third chapter', tomorrow, '11:15', 45, 'purple', { projectId: 'Novel' }),
    task('Night train', today, '23:00', 150, 'indigo'),
  ]),
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-projects': JSON.stringify([
    project('Novel', tomorrow, '11:00'),
    project('Garden', today, '13:30', { color: '#16a34a', completions: [{ date: today, elapsedSeconds: 3000 }] }),
  ]),
  'dar-adarave-day-windows': JSON.stringify({ defaults: { start: '06:30', stop: '22:00' } }),
  'dar-adarave-recycle-bin': JSON.stringify([
    task('Old idea', null, '', 30, 'blue', { _deletedFrom: 'inbox', deletedAt: '2026-03-10T10:00:00.000Z' }),
  ]),
}
