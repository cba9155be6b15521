/*
 * Pictures focus mode, the focus sessions of projects and the focus log, mainly from one plan
 * dated around a single Wednesday. The openers build on one another: openFocus shows the settings,
 * startFocus begins the session from there, and openSession and startSession do the same for a
 * project. Both start functions run the page's clock on, so the timer is some minutes in when a
 * scene takes over.
 */
import type { Page } from '@playwright/test'
import { expect, longDone, openWith } from '../fixture'
import { fullPlan } from '../fullPlan'
import { openTab } from '../gestures'
import type { Scene } from '../takePictures'

const isPhone = (width: number) => width < 721
const onPhone = (page: Page) => isPhone(page.viewportSize()?.width ?? 0)

// Focus

const focusDay = '2026-03-11'
const focusTask = (title: string, fields = {}) => ({
  id: title,
  title,
  date: focusDay,
  startTime: '09:00',
  duration: 60,
  color: 'bg-teal-500',
  ...fields,
})
/**
 * Here fields goes into hyperzelvo, not into the project itself: it can move the scheduled time,
 * but not change the title or status. The id is the title, and that is what the tasks give as
 * projectId.
 */
const hallProject = (title: string, fields = {}) => ({
  id: title,
  title,
  status: 'active',
  hyperzelvo: {
    enabled: true,
    scheduledDays: ['wednesday'],
    scheduledTime: '09:00',
    scheduledDuration: 90,
    createdAt: `${focusDay}T06:00:00Z`,
    ...fields,
  },
})
/**
 * The log covers the six days before focusDay, from the 5th to the 10th, by index plus 5. For the
 * last that makes 2026-03-010, which the replace turns into 2026-03-10; the other dates don't
 * contain 010 and stay as they are. The 0 for the 6th is a day with an entry but no minutes.
 */
const focusPlan = {
  ...fullPlan,
  'dar-adarave-tasks': JSON.stringify([
    focusTask('Write the report #work', {
      notes: 'Ask Marta for the figures',
      subtasks: [{ id: 'outline', title: 'Outline', completed: true }],
    }),
    focusTask(
      'Go through everything that the neighbours have written about the fence and the hedge between the gardens',
      {
        startTime: '10:00',
        color: 'bg-orange-500',
      },
    ),
    focusTask('Call the plumber', { startTime: '10:30', duration: 30, color: 'bg-blue-500' }),
    focusTask('Measure the walls', { projectId: 'The hall', completed: true, date: '2026-03-09' }),
    focusTask('Choose the tiles', { projectId: 'The hall', date: '2026-03-12', notes: 'Nothing grey' }),
  ]),
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-projects': JSON.stringify([
    hallProject('The hall', { icon: 'Palette', color: '#be185d' }),
    hallProject('Everything that has to be done before the winter comes back', { scheduledTime: '13:00' }),
  ]),
  'dar-adarave-focus-log': JSON.stringify(
    Object.fromEntries(
      [50, 0, 125, 30, 75, 100].map((totalMinutes, day) => [
        `2026-03-0${day + 5}`.replace('010', '10'),
        { totalMinutes, sessions: 2, tasksCompleted: 3 },
      ]),
    ),
  ),
}

async function openFocus(page: Page) {
  await openWith(page, focusPlan, '/?layout=classic')
  await page.getByRole('button', { name: 'Focus mode' }).first().click()
}

async function startFocus(page: Page) {
  await openFocus(page)
  await page.getByRole('button', { name: 'Start Focus Session' }).click()
  // 500,000 milliseconds, so 8 minutes and 20 seconds of the page's time pass without the test
  // waiting that long.
  await page.clock.runFor(500_000)
}

async function openSession(page: Page) {
  await openWith(page, focusPlan, '/?layout=classic')
  await page
    .getByRole('button', { name: /^The hall/ })
    .first()
    .click()
}

async function startSession(page: Page) {
  await openSession(page)
  await page.getByRole('button', { name: 'Start hyperZELVO' }).click()
  await page.clock.runFor(500_000)
}

async function openSessionMenu(page: Page) {
  // The view comes after the spread, so it wins over one in the plan; its inner quotes are part of
  // the JSON.
  await openWith(page, { ...focusPlan, 'dar-adarave-mobile-default-view': '"grid"' }, '/?layout=classic&view=day')
  if (onPhone(page)) await openTab(page, 'Timeline')
  // The attribute holds the project's id, which is its title.
  await page.locator('[data-focus-session="The hall"]').first().click({ button: 'right' })
}

async function openFocusLog(page: Page, stored: Record<string, string>) {
  await openWith(page, { ...stored, 'dar-adarave-mobile-default-view': '"grid"' }, '/?layout=classic&view=day')
  if (onPhone(page)) await openTab(page, 'Timeline')
  await page.getByRole('button', { name: 'Focus Log' }).first().click()
  await expect(page.getByRole('dialog')).toBeVisible()
}

const focusScenes: Scene[] = [
  { name: 'focus settings', open: openFocus },
  { name: 'focus', open: startFocus },
  {
    name: 'focus break',
    async open(page) {
      await startFocus(page)
      await page.getByRole('button', { name: 'Complete', exact: true }).first().click()
      await page.getByRole('button', { name: 'Skip phase' }).click()
    },
  },
  {
    name: 'focus statistics',
    async open(page) {
      await startFocus(page)
      // Closing a session that has run brings up its statistics.
      await page.getByRole('button', { name: 'Close' }).click()
    },
  },
  { name: 'focus log', open: page => openFocusLog(page, focusPlan) },
  { name: 'empty focus log', open: page => openFocusLog(page, { ...longDone, 'dar-adarave-focus-log': '{}' }) },
  { name: 'sessions of the day', open: page => openWith(page, focusPlan, '/?layout=classic&view=day') },
  { name: 'project session settings', open: openSession },
  { name: 'project session', open: startSession },
  {
    name: 'leaving a project session',
    async open(page) {
      await startSession(page)
      await page.getByRole('button', { name: 'End Session' }).click()
    },
  },
  {
    name: 'project session done',
    async open(page) {
      await startSession(page)
      await page.getByRole('button', { name: 'End Session' }).click()
      // The same words twice: the first press asks whether to leave, as pictured in the scene
      // before, and the second confirms.
      await page.getByRole('button', { name: 'End Session' }).click()
    },
  },
  { name: 'menu of a project session', open: openSessionMenu },
  {
    name: 'project session times',
    async open(page) {
      await openSessionMenu(page)
      await page.getByRole('button', { name: 'Adjust time' }).click()
    },
  },
]

export const scenes: Scene[] = focusScenes
