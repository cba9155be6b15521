/*
 * Pictures reminders as notifications, as a dialog and on the phone, and the weekly review with
 * full and empty weeks. Small builders return fragments of storage that are spread over fullPlan,
 * and scene opens the page with the result, lets 16 seconds pass and runs one step. The data is
 * tied to the clock: times of tasks and reminders are chosen so that several fall due in the same
 * minute, and changing one of them can empty a picture.
 */
import type { Page } from '@playwright/test'
import { expect, longDone, openWith } from '../fixture'
import { fullPlan } from '../fullPlan'
import { press } from '../gestures'
import type { Scene } from '../takePictures'

const long = 'Write to the housing association about the heating, the bicycle shed and the broken light on the stairs'
/**
 * The date is just the day of the month: "11" becomes 2026-03-11. It is part of the id, so "Write"
 * can occur on several days. Unscheduled tasks pass an empty day and override the date with null.
 */
const task = (title: string, date: string, startTime: string, color: string, fields = {}) => ({
  id: `${title} ${date}`,
  title,
  date: `2026-03-${date}`,
  startTime,
  duration: 45,
  color: `bg-${color}-500`,
  ...fields,
})
const done = { completed: true }

/**
 * One set of flags serves four categories: 15 minutes before, at the start and at the end. The
 * time of the morning reminder is a parameter so that a scene can move it to the moment of the
 * other reminders.
 */
const reminders = (morningReminderTime: string) => {
  const flags = { before15: true, before10: false, before5: false, atStart: true, atEnd: true }
  const categories = { calendarEvents: flags, calendarTasks: flags, scheduledTasks: flags, recurringTasks: flags }
  return {
    'dar-adarave-reminder-settings': JSON.stringify({
      enabled: true,
      inAppToasts: true,
      browserNotifications: false,
      morningReminderTime,
      preset: 'custom',
      categories: { ...categories, allDayTasks: { morningReminder: true } },
      // On the Wednesday on which the pictures are taken.
      weeklyReview: { enabled: true, day: 3, time: '19:00' },
    }),
  }
}

/**
 * A spread replaces a whole key, so the tasks of fullPlan are repeated here before the new ones.
 * The fragment has to be spread after fullPlan to have an effect.
 */
const adding = (...tasks: object[]) => ({
  'dar-adarave-tasks': JSON.stringify([...JSON.parse(fullPlan['dar-adarave-tasks'] ?? '[]'), ...tasks]),
})
/**
 * These fall due together at 09:30: three start at 09:45, which is 15 minutes later, and the
 * tidying begins at 09:00 and ends after 30 minutes.
 */
const five = [
  task('Dentist', '11', '09:45', 'red'),
  task(long, '11', '09:45', 'teal'),
  task('Tidy the desk', '11', '09:00', 'purple', { duration: 30 }),
  task('Marta’s call', '11', '09:45', 'gray', { imported: true, importSource: 'file' }),
]
/**
 * Whole-day tasks get the morning reminder, which the scene "more" sets to 09:30 so that they join
 * the others.
 */
const wholeDays = ['Bins', 'Water the plants', 'Call the bank'].map(title =>
  task(title, '11', '00:00', 'green', { isAllDay: true }),
)

/**
 * The type defaults to "doMore"; coffee is the one with a limit, and its log of 3 goes over the
 * target of 1.
 */
const habit = (name: string, color: string, type = 'doMore') => ({
  id: name,
  name,
  icon: 'Droplets',
  color,
  target: 1,
  type,
})
/**
 * Shapes goals and projects alike. The title is the id, so projectId and goalId repeat titles word
 * for word, and renaming one breaks the link.
 */
const plan = (title: string, more = {}) => ({ id: title, title, status: 'active', color: 'bg-green-500', ...more })
/**
 * Six days with two tasks each. "Write" is done except at index 3, the 8th, where spreading false
 * adds nothing. The letters are done at the odd indexes, the 6th, 8th and 10th, and index 2, the
 * 7th, carries the long title instead. That makes 8 of these 12 done. The kitchen project has one
 * finished task of two.
 */
const week = {
  ...fullPlan,
  ...adding(
    ...['05', '06', '07', '08', '09', '10'].flatMap((date, day) => [
      task('Write', date, '09:00', 'blue', { ...(day !== 3 && done), focusMinutes: 50 }),
      task(day === 2 ? long : 'Answer letters', date, '14:00', 'teal', day % 2 ? done : {}),
    ]),
    task('Plan the trip', '13', '10:00', 'orange', { duration: 200 }),
  ),
  'dar-adarave-unscheduled': JSON.stringify([
    task('Tiles', '', '', 'orange', {
      date: null,
      projectId: 'Renovate the kitchen and the hall',
      ...done,
      completedAt: '2026-03-10T10:00:00+01:00',
    }),
    task('Lamps', '', '', 'orange', { date: null, projectId: 'Renovate the kitchen and the hall' }),
    task('Run 10 km', '', '', 'green', {
      date: null,
      projectId: 'Training',
      ...done,
      completedAt: '2026-03-08T10:00:00+01:00',
    }),
  ]),
  'dar-adarave-habits-enabled': 'true',
  'dar-adarave-habits': JSON.stringify([
    habit('Water', 'blue'),
    habit('Practise the piano before dinner', 'pink'),
    habit('Coffee', 'amber', 'limit'),
  ]),
  'dar-adarave-habit-logs': JSON.stringify({ '2026-03-08': { Water: 1 }, '2026-03-09': { Water: 1, Coffee: 3 } }),
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-goals': JSON.stringify([
    plan('Run a marathon without stopping once', { targetDate: '2026-03-12' }),
    plan('Sleep well', { targetDate: '2026-03-17' }),
  ]),
  'dar-adarave-projects': JSON.stringify([
    plan('Renovate the kitchen and the hall'),
    plan('Training', { goalId: 'Run a marathon without stopping once' }),
  ]),
}

type Step = (page: Page) => Promise<unknown>

const scene = (name: string, stored: Record<string, string>, step: Step, layout = 'classic'): Scene => ({
  name,
  async open(page) {
    await openWith(page, stored, `/?layout=${layout}`)
    // Reminders are raised by timers, so the page's clock has to advance before a step looks for
    // them.
    await page.clock.runFor(16_000)
    await step(page)
  },
})

const list = (page: Page) => page.getByRole('region', { name: 'Notifications' })
/**
 * The assertion retries, so a list that appears a little late still counts.
 */
const seen: Step = page => expect(list(page)).toBeVisible()

const openReview: Step = async page => {
  await press(page, 'Weekly Review')
  await expect(page.getByRole('dialog', { name: 'Weekly Review' })).toBeVisible()
}
/**
 * The sections are inside the review, so it is opened first; each title is then clicked in turn to
 * unfold its part.
 */
const openSections: Step = async page => {
  await openReview(page)
  for (const title of ['Habits', 'Frame Utilization']) await page.getByRole('dialog').getByText(title).click()
}
/**
 * The heading is awaited because the key press returns before the next page is necessarily drawn.
 */
const turnPage: Step = async page => {
  await openReview(page)
  await page.keyboard.press('ArrowRight')
  await expect(page.getByRole('heading', { name: 'Next 7 Days' })).toBeVisible()
}

/**
 * Fragments come after fullPlan in each scene, for the later spread wins.
 */
export const scenes: Scene[] = [
  scene('one', { ...fullPlan, ...reminders('08:00') }, seen),
  scene('five', { ...fullPlan, ...adding(...five), ...reminders('08:00') }, seen),
  scene('more', { ...fullPlan, ...adding(...five, ...wholeDays), ...reminders('09:30') }, seen),
  scene('calm layout', { ...fullPlan, ...adding(...five), ...reminders('08:00') }, seen, 'calm'),
  scene(
    'card and reminder',
    { ...fullPlan, ...adding(task('Cinema', '11', '19:15', 'red')), ...reminders('08:00') },
    async page => {
      // Jumps nine and a half hours, towards 19:00. The film at 19:15 is then 15 minutes away, and
      // the weekly review is set for 19:00 too, so its card and a reminder can appear together.
      await page.clock.fastForward('09:30:00')
      await expect(page.getByRole('region', { name: 'Weekly Review' })).toBeVisible()
    },
  ),
  {
    ...scene('dialog', { ...fullPlan, ...reminders('08:00') }, page => press(page, 'Reminder')),
    // This scene needs more than 700 and the phone page less, so a width of exactly 700 gets
    // neither.
    fits: width => width > 700,
  },
  {
    ...scene('phone page', { ...fullPlan, ...reminders('08:00') }, async page => {
      // Dismisses just the first notification before going on to the settings.
      await list(page).getByRole('button', { name: 'Dismiss' }).first().click()
      await press(page, 'Settings')
      await press(page, 'Notifications')
    }),
    fits: width => width < 700,
  },
  scene('review', week, openReview),
  scene('review unfolded', week, openSections),
  scene('review, next week', week, turnPage),
  scene('empty review', longDone, openReview),
  scene('empty review, next week', longDone, turnPage),
]
