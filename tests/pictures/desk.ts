/*
 * Pictures the classic layout from tablet to wide desktop, and the narrow tray window. Two
 * builders make the scenes: desk for the widths above the tray's and tray for exactly that width,
 * so each screen gets the scenes meant for it. Both load stored data, wait for the page and then
 * run an optional step. The data ranges from nothing through the full plan to everything, which
 * adds overdue tasks, habits, goals and long titles to that plan. Some scenes also move the clock
 * or open a second window.
 */
import type { Page } from '@playwright/test'
import { joinWindows } from '../desktopShell'
import { expect, longDone, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { press } from '../gestures'
import type { Scene } from '../takePictures'

/**
 * Both the first screen and the fits of all scenes rest on this number, so the two kinds of scenes
 * can't drift apart.
 */
const trayWidth = 380

export const screens = [
  { viewport: { width: trayWidth, height: 640 } },
  { viewport: { width: 760, height: 800 } },
  { ...phone, viewport: { width: 820, height: 1100 } },
  { ...phone, viewport: { width: 1000, height: 750 } },
  { viewport: { width: 1300, height: 850 } },
  { viewport: { width: 1700, height: 1000 } },
]

const long = 'Write to the housing association about the heating, the bicycle shed and the broken light on the stairs'
/**
 * The title doubles as id, so two tasks in one list need different titles. Fields come last and
 * may replace the defaults.
 */
const task = (title: string, color: string, fields: object) => ({
  id: title,
  title,
  duration: 30,
  color: `bg-${color}-500`,
  ...fields,
})
/**
 * The log for 11 March refers to habits by this id, so renaming Water or Walk means changing the
 * log as well.
 */
const habit = (name: string, icon: string, color: string, target: number) => ({
  id: name,
  name,
  icon,
  color,
  target,
  type: 'doMore',
})
/**
 * Without a date, as for 'Learn Italian', the field is undefined and JSON.stringify leaves it out.
 * The project reuses this shape but replaces the id with 'training', which the tasks name as
 * projectId, and points to its goal by the goal's title.
 */
const goal = (title: string, color: string, targetDate?: string) => ({
  id: title,
  title,
  color: `bg-${color}-500`,
  status: 'active',
  targetDate,
})
/**
 * Appends to the list that the full plan stores under the key, or starts from an empty one.
 * Spreading the result after fullPlan therefore replaces the key without losing the plan's own
 * records.
 */
const adding = (key: string, records: object[]) => ({
  [key]: JSON.stringify([...JSON.parse(fullPlan[key] ?? '[]'), ...records]),
})

/** Besides the full days: things left behind, habits, goals and long titles. */
const everything = {
  ...fullPlan,
  ...adding('dar-adarave-tasks', [
    task('Tax return', 'red', { date: '2026-03-09', startTime: '10:00' }),
    task(long, 'teal', { date: '2026-03-10', startTime: '15:00' }),
    task('Interval training', 'green', { date: '2026-03-11', startTime: '19:00', projectId: 'training' }),
  ]),
  ...adding('dar-adarave-unscheduled', [
    task('Renew the passport', 'orange', { deadline: '2026-03-10', notes: 'Photos first' }),
    task(`${long} #home`, 'indigo', { priority: 1, deadline: '2026-03-20' }),
    task('Buy running shoes', 'green', { projectId: 'training', completed: true }),
    task('Return the library books', 'blue', { completed: true }),
    task('Order seeds', 'green', { completed: true, archived: true }),
    task('Choose a plan for the sixteen weeks', 'green', { completed: true, archived: true, projectId: 'training' }),
  ]),
  ...adding('dar-adarave-habits', [
    habit('Water', 'Droplets', 'blue', 8),
    habit('Walk', 'Footprints', 'green', 1),
    habit('Read', 'BookOpen', 'purple', 2),
    habit('Fruit', 'Apple', 'red', 3),
    habit('Sleep', 'Moon', 'cyan', 1),
    habit('Practise the piano', 'Music', 'pink', 1),
  ]),
  ...adding('dar-adarave-goals', [
    goal('Run a marathon', 'green', '2026-05-17'),
    goal('Finish the renovation of the kitchen and the hall', 'orange', '2026-03-11'),
    goal('Learn Italian', 'purple'),
  ]),
  ...adding('dar-adarave-projects', [{ ...goal('Training', 'green'), id: 'training', goalId: 'Run a marathon' }]),
  'dar-adarave-habit-logs': JSON.stringify({ '2026-03-11': { Water: 3, Walk: 1 } }),
  'dar-adarave-goals-projects-enabled': 'true',
  hideProjectTasksInbox: 'false',
}

/**
 * Has to run before the page loads, since it sets up the answers to the weather requests. It
 * returns the settings that switch the weather on, for the caller to store. The search finds the
 * same place whatever is typed.
 */
async function withWeather(page: Page) {
  await page.route('**/v1/search*', route => route.fulfill({ json: { results: [{ latitude: 53, longitude: 10 }] } }))
  // The lists belong together by position: the second entry of each makes 12 March, with code 61,
  // a high of 9 and a low of 4. A further day needs an entry in all four.
  const daily = {
    time: [11, 12, 13, 14, 15, 16].map(day => `2026-03-${day}`),
    weather_code: [2, 61, 3, 0, 0, 80],
    temperature_2m_max: [12, 9, 10, 14, 16, 11],
    temperature_2m_min: [3, 4, 2, 5, 6, 5],
  }
  const json = { current: { temperature_2m: 8, weather_code: 2 }, daily }
  await page.route('**/v1/forecast*', route => route.fulfill({ json }))
  return {
    'dar-adarave-weather-enabled': 'true',
    'dar-adarave-weather-zip': 'Hamburg',
    'dar-adarave-weather-temp-unit': 'celsius',
  }
}

const openInbox = (page: Page) => page.getByRole('tab', { name: 'Inbox' }).click()

type Step = (page: Page) => Promise<unknown>

const desk = (name: string, stored: Record<string, string>, step?: Step): Scene => ({
  name,
  fits: width => width > trayWidth,
  async open(page) {
    // Compares the object itself and not its content, so scenes that pass a copy with changes,
    // such as 'goals' and 'list', get no weather. In that case false is spread, which adds
    // nothing.
    await openWith(page, { ...(stored === everything && (await withWeather(page))), ...stored }, '/?layout=classic')
    await expect(page.getByRole('tabpanel')).toBeVisible()
    await step?.(page)
  },
})

const tray = (name: string, stored: Record<string, string>, step?: Step): Scene => ({
  name: `tray ${name}`,
  fits: width => width === trayWidth,
  async open(page) {
    // Set on the context and not on the page, so that it also runs in a window opened later, as in
    // the scene 'tray full'. It must come before loading, because it runs at the start of each
    // document.
    await page.context().addInitScript(joinWindows, undefined)
    await openWith(page, stored, '/?tray')
    await expect(page.getByRole('main')).toBeVisible()
    await step?.(page)
  },
})

export const scenes: Scene[] = [
  desk('empty day', longDone),
  desk('full day', fullPlan),
  desk('everything', everything),
  desk('goals', { ...everything, 'dar-adarave-zelvo-page': '1' }),
  desk('evening', fullPlan, async page => {
    // Hours, minutes and seconds: the clock jumps ahead by eleven hours.
    await page.clock.fastForward('11:00:00')
    await page.getByRole('heading', { name: 'Routines' }).evaluate(card => void card.scrollIntoView())
  }),
  desk('empty inbox', longDone, openInbox),
  desk('inbox', everything, async page => {
    // The tab has to be open before the archive can be pressed.
    await openInbox(page)
    await press(page, /^Archived/)
  }),
  desk('inbox filter', everything, async page => {
    await openInbox(page)
    await press(page, 'Filter Inbox')
  }),
  desk('inbox notes', everything, async page => {
    await openInbox(page)
    await page
      .locator('[data-inbox]')
      .getByRole('button', { name: /^Notes/ })
      .first()
      .click()
  }),
  desk('month', everything, page => page.getByRole('heading', { level: 1 }).getByRole('button').click()),
  desk('tag filter', everything, page => press(page, 'Filter by Tag')),
  desk('habit count', everything, page =>
    page
      .getByRole('button', { name: /^Water:/ })
      .first()
      .click({ button: 'right' }),
  ),
  {
    ...desk('list', { ...everything, 'dar-adarave-mobile-default-view': '"list"' }),
    // Stands after the spread and so replaces the range that desk sets: the list is pictured at
    // one width alone.
    fits: width => width === 820,
  },
  desk('another day', fullPlan, page => press(page, 'Next')),
  desk('scrolled away', fullPlan, async page => {
    // The wheel turns wherever the pointer is, so the pointer goes over the content first.
    // Scrolling far enough brings up the button awaited below.
    await page.mouse.move(600, 500)
    await page.mouse.wheel(0, 1500)
    await expect(page.getByRole('button', { name: /^Refocus/ })).toBeVisible()
  }),
  {
    ...desk('week', fullPlan, page =>
      page.goto('/?layout=classic&view=week').then(() => page.getByRole('tabpanel').waitFor()),
    ),
    // Narrows the range from desk in the same way, here to the widest screen.
    fits: width => width === 1700,
  },
  desk('title bar', fullPlan, async page => {
    // desk has already loaded the page by now, and an init script takes effect with the next
    // document, hence the reload.
    await page.addInitScript(joinWindows, 'darwin')
    await page.reload()
    await expect(page.getByText(/^Now:/).first()).toBeVisible()
  }),
  tray('empty', {}),
  tray('full', fullPlan, async page => {
    // A second page in the same context plays the main window. The wait is for the tray, on page,
    // to show the current task once that window has loaded.
    const main = await page.context().newPage()
    await main.goto('/?layout=classic')
    await expect(page.getByText(/^Now:/)).toBeVisible()
  }),
  tray('everything', everything),
  tray('search', everything, async page => {
    // Opens the search, whose field is filled next; a word as common as 'the' should find several
    // tasks.
    await press(page, 'Search tasks')
    await page.getByRole('combobox').fill('the')
  }),
  tray('lost change', fullPlan, async page => {
    await page.getByRole('textbox').fill('Call Ann')
    await page.keyboard.press('Enter')
    // No main window is open here, unlike in 'tray full', so nothing takes up the new task.
    // Running the clock for 3.5 seconds fires the timers due in that time without a real wait, and
    // the alert appears.
    await page.clock.runFor(3500)
    await expect(page.getByRole('alert')).toBeVisible()
  }),
]
