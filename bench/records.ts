/*
 * Makes single tasks, inbox tasks, recurrence rules and series with the chance that the caller
 * hands in. Nothing here keeps a state of its own, so the same seed and the same order of calls
 * give the same records. `content` draws the fields that all kinds of task share, and the makers
 * add dates, times and what was done. A change in the number or order of draws alters every later
 * record of the same chance.
 */
import { addDays, dayNumber, minutesToTime } from '../src/lib/civilDate'
import type { RecurrenceRule, RecurringTask, Task } from '../src/tasks'
import { expandRecurrence } from '../src/tasks/recurrence'
import { type Chance, times } from './chance'

// Single records, as full as the planner itself stores them.

/** A Wednesday. The pages open on it at 09:30. */
export const today = '2026-03-11'
export const firstDay = '2016-01-04'

const verbs = 'Call Write Review Plan Buy Repair Read Prepare Send Clean Book Discuss'.split(' ')
const things = 'report,dentist,budget,garden,slides,invoice,bicycle,tickets,contract,论文第二章,photos'.split(',')
const tags = 'work home health family money errands study travel friends admin music garden'.split(' ')
const words =
  'ask about the figures before we meet and bring last notes along 今天 很好 then decide what is next'.split(' ')
const colors = ['blue', 'green', 'red', 'orange', 'purple', 'pink', 'teal', 'indigo']

/**
 * Stamps differ only in their date, so they sort as text in the order of their days.
 */
export const stampOn = (date: string) => `${date}T07:00:00.000Z`
export const prose = (chance: Chance, least: number, most: number) =>
  times(chance.between(least, most), () => chance.pick(words)).join(' ')
/**
 * Both ends can be drawn. `from` must not lie after `to`, or the range turns negative.
 */
export const dayBetween = (chance: Chance, from: string, to: string) =>
  addDays(from, chance.between(0, dayNumber(to) - dayNumber(from)))
/**
 * With no words of prose a space is left at the end, which `trim` takes away before the tag is
 * added.
 */
export const titleOf = (chance: Chance) =>
  `${chance.pick(verbs)} the ${chance.pick(things)} ${prose(chance, 0, 3)}`.trim() +
  (chance.percent(60) ? ` #${chance.pick(tags)}` : '')

/**
 * Counts in quarters of an hour: 28 gives 420 minutes or 07:00, 80 gives 1200 or 20:00, the latest
 * start.
 */
const startTime = (chance: Chance) => minutesToTime(15 * chance.between(7 * 4, 20 * 4))

/**
 * Repeated durations are weights: 30 and 60 come twice as often as the others. `lastModified` is
 * never later than yesterday, even for a task dated in the future.
 */
function content(chance: Chance, written: string) {
  const subtask = () => ({ id: chance.id(), title: prose(chance, 2, 5), completed: chance.percent(60) })
  return {
    id: chance.id(),
    title: titleOf(chance),
    duration: chance.pick([15, 30, 30, 45, 60, 60, 90]),
    color: `bg-${chance.pick(colors)}-500`,
    notes: chance.percent(40) ? prose(chance, 5, 45) : '',
    subtasks: chance.percent(20) ? times(chance.between(1, 5), subtask) : [],
    lastModified: stampOn(written < today ? written : addDays(today, -1)),
  }
}

const doneOn = (chance: Chance, date: string) => ({
  completed: true,
  completedAt: `${date}T18:00:00+01:00`,
  transitionId: chance.id(),
})

/** Of what is past, one in 250 was never ticked. */
export function scheduledTask(chance: Chance, date: string): Task {
  // `doneOn` is spread last so that its `completed` overrides the false set here. From today on
  // the condition is false, which spreads nothing, and no draw is spent on it.
  const task = { ...content(chance, date), date, startTime: startTime(chance), isAllDay: false, completed: false }
  const originalPlan = { date, startTime: task.startTime, duration: task.duration }
  return { ...task, originalPlan, ...(date < today && chance.percent(99.6) && doneOn(chance, date)) }
}

/**
 * Half of the priorities are 0. Only what was written more than 30 days ago can be done and
 * archived, about 30 in 100 of it.
 */
export const inboxTask = (chance: Chance, written: string): Task => ({
  ...content(chance, written),
  priority: chance.pick([0, 0, 0, 1, 2, 3] as const),
  completed: false,
  ...(chance.percent(3) && { deadline: dayBetween(chance, today, addDays(today, 200)) }),
  ...(written < addDays(today, -30) && chance.percent(30) && { ...doneOn(chance, written), archived: true }),
})

/** One in ten is daily, three are weekly, and so on. */
export function ruleOf(chance: Chance, index: number, startDate: string): RecurrenceRule {
  // The index walks through the ten types again and again, so 6 and 16 are both biweekly.
  const types = 'daily weekly monthly yearly weekly monthly biweekly weekly monthly yearly'.split(' ')
  const type = types[index % types.length] as RecurrenceRule['type']
  // Drawn for every type, though only weekly and biweekly rules keep them. The set drops a day
  // drawn twice, which leaves one day.
  const daysOfWeek = [...new Set(times(chance.between(1, 2), () => chance.between(0, 6)))]
  return { type, startDate, ...(type.endsWith('weekly') && { daysOfWeek }) }
}

/** Most of its past dates are done, some were moved or left out, some were missed. */
export function series(chance: Chance, recurrence: RecurrenceRule): RecurringTask {
  // Ends yesterday, so today's date is never done or changed beforehand. If no date has passed,
  // `content` below takes the start date instead.
  const past = expandRecurrence({ recurrence }, recurrence.startDate, addDays(today, -1))
  const exception = () => (chance.percent(50) ? { deleted: true } : { startTime: startTime(chance) })
  const exceptions = Object.fromEntries(past.filter(() => chance.percent(4)).map(date => [date, exception()]))
  // Expanded anew with the exceptions, so that the done dates are drawn from what these leave
  // over. The 15 in 100 not drawn are the missed ones.
  const completedDates = expandRecurrence({ recurrence, exceptions }, firstDay, addDays(today, -1)).filter(() =>
    chance.percent(85),
  )
  return {
    ...content(chance, past.at(-1) ?? recurrence.startDate),
    startTime: startTime(chance),
    isAllDay: false,
    recurrence,
    exceptions,
    completedDates,
    completedDatesTimestamps: Object.fromEntries(completedDates.map(date => [date, stampOn(date)])),
  }
}
