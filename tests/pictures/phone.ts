/*
 * Pictures the phone layout tab by tab: home, inbox, the timeline in its views, and the sheets
 * that open over them. One plan extends fullPlan with recycled tasks, habits, goals and projects,
 * and is shared by the scenes that are not about empty views. The helpers are layered: openTab
 * loads the app and goes to a tab, scene adds one step and lets time pass, and sheet is a scene
 * whose step opens a dialog. The empty scenes call openTab directly, since scene is tied to the
 * plan.
 */
import type { Page } from '@playwright/test'
import { expect, longDone, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { middleOf, press, touch } from '../gestures'
import type { Scene } from '../takePictures'

/**
 * Both widths get the phone layout, but the second is wide enough for scenes to leave it out
 * through fits.
 */
export const screens = [phone, { viewport: { width: 700, height: 900 } }]

const today = '2026-03-11'
/**
 * A key that fullPlan lacks yields an empty list, so it can be spread in either case.
 */
const listIn = (key: string): object[] => JSON.parse(fullPlan[key] ?? '[]')
/**
 * The title is also the id, so two tasks of one plan need different titles.
 */
const task = (title: string, color: string, fields: object) => ({
  id: title,
  title,
  duration: 30,
  color: `bg-${color}-500`,
  ...fields,
})
/**
 * The name becomes the id, and the habit logs refer to it: "Water: 3" belongs to the habit called
 * Water.
 */
const habit = (name: string, icon: string, color: string, target: number) => ({ id: name, name, icon, color, target })
/**
 * Projects point at a goal through its title, which is its id as well. A missing target date stays
 * undefined and vanishes when the plan is turned into JSON.
 */
const goal = (title: string, color: string, targetDate?: string) => ({
  id: title,
  title,
  color: `bg-${color}-500`,
  status: 'active',
  targetDate,
})

/** With what only the home tab and the sheets show. */
const plan = {
  ...fullPlan,
  'dar-adarave-list-end-of-day': '23:00',
  ...Object.fromEntries(
    Object.entries({
      'dar-adarave-tasks': [
        ...listIn('dar-adarave-tasks'),
        task('Return the library books', 'teal', { date: '2026-03-10', startTime: '17:00' }),
        task('Choose the tiles', 'orange', { date: today, startTime: '19:00', projectId: 'kitchen' }),
        task('Measure the walls', 'orange', { date: '2026-03-09', projectId: 'kitchen', completed: true }),
      ],
      'dar-adarave-unscheduled': [
        ...listIn('dar-adarave-unscheduled'),
        task('Find out whether the insurance pays for the broken window in the cellar #home', 'indigo', {
          deadline: '2026-03-20',
          notes: 'Policy 4711, ask for Mrs Berg',
          subtasks: [{ id: 'photos', title: 'Take photos', completed: true }],
        }),
        task('Order coffee', 'orange', { completed: true }),
        task('Renew the passport', 'red', { completed: true, archived: true }),
      ],
      'dar-adarave-recycle-bin': [
        task('Old idea', 'purple', { _deletedFrom: 'inbox', deletedAt: `${today}T07:00:00Z` }),
        task('Yoga', 'green', { _deletedFrom: 'calendar', startTime: '18:00', deletedAt: `${today}T07:00:00Z` }),
      ],
      'dar-adarave-habits-enabled': true,
      'dar-adarave-habits': [
        habit('Water', 'Droplets', 'blue', 8),
        habit('Walk', 'Footprints', 'green', 1),
        habit('Read', 'BookOpen', 'purple', 2),
      ],
      'dar-adarave-habit-logs': { [today]: { Water: 3, Walk: 1 } },
      'dar-adarave-goals-projects-enabled': true,
      'dar-adarave-goals': [goal('A new kitchen', 'orange', '2026-03-30'), goal('Play the sonata', 'purple')],
      'dar-adarave-projects': [
        { id: 'kitchen', title: 'Kitchen', goalId: 'A new kitchen', status: 'active' },
        {
          id: 'sonata',
          title: 'Practise the sonata',
          goalId: 'Play the sonata',
          status: 'active',
          hyperzelvo: { enabled: true, scheduledDays: ['wednesday'], scheduledTime: '20:00', createdAt: today },
        },
      ],
    }).map(([key, value]) => [key, JSON.stringify(value)]),
  ),
}

/**
 * Loads the app as well as changing tabs, unlike a mere gesture. The view is wrapped in quotes
 * because it is stored as JSON.
 */
async function openTab(page: Page, tab: string, stored: Record<string, string> = plan, view = 'list') {
  await openWith(page, { ...stored, 'dar-adarave-mobile-default-view': `"${view}"` }, '/?layout=classic')
  await page.getByRole('navigation').getByRole('button', { name: tab }).click()
  // Lets the timers of half a second fire, so that a step does not meet a tab that is still
  // changing.
  await page.clock.runFor(500)
}

/**
 * The distance is simply more than enough, as the browser stops at the end. Only the first
 * scrollable area moves, and if there is none, nothing happens and nothing fails.
 */
const scrollToEnd = (page: Page) =>
  page.locator('main .overflow-y-auto').evaluateAll(areas => areas[0]?.scrollBy({ top: 9999 }))

function scene(name: string, tab: string, then?: (page: Page) => Promise<unknown>, view?: string): Scene {
  return {
    name,
    async open(page) {
      // A scene without a view passes undefined, which makes the default "list" apply.
      await openTab(page, tab, plan, view)
      await then?.(page)
      await page.clock.runFor(500)
    },
  }
}

/**
 * Waiting for the dialog means that a button which opens nothing fails the scene instead of
 * yielding a picture of the bare tab.
 */
function sheet(name: string, tab: string, button: string | RegExp): Scene {
  return scene(name, tab, async page => {
    await press(page, button)
    await expect(page.getByRole('dialog')).toBeVisible()
  })
}

export const scenes: Scene[] = [
  { name: 'home, empty', open: page => openTab(page, 'ZELVO', longDone) },
  scene('home', 'ZELVO'),
  scene('home, its end', 'ZELVO', scrollToEnd),
  scene('home, goals', 'ZELVO', page => press(page, 'Goals')),
  { name: 'inbox, empty', open: page => openTab(page, 'Inbox', longDone) },
  scene('inbox', 'Inbox'),

  { name: 'list, empty', open: page => openTab(page, 'Timeline', longDone) },
  scene('list', 'Timeline'),
  scene('list, its end', 'Timeline', scrollToEnd),
  scene('list, tomorrow', 'Timeline', page => press(page, 'Next, by current view')),
  scene('list, earlier items', 'Timeline', page => press(page, /^Show \d/)),
  scene('list, inbox drawer', 'Timeline', page => page.getByTitle('Open inbox').click()),
  {
    ...scene('list, a lifted row', 'Timeline', async page => {
      await press(page, 'Next, by current view')
      const from = await middleOf(page.getByText('Dentist'))
      const finger = await touch(page)
      await finger.down(from.x, from.y)
      // The finger rests for 450 milliseconds before it moves, so the touch is a long press and
      // not a swipe. It is not raised afterwards, which keeps the row lifted for the picture.
      await page.clock.runFor(450)
      await finger.move(from, await middleOf(page.locator('[data-gap-from="645"]')))
    }),
    // Leaves out the screen of 700, so the row is lifted on the phone size alone.
    fits: width => width < 600,
  },

  scene('grid', 'Timeline', undefined, 'grid'),
  scene('month', 'Timeline', undefined, 'month'),
  scene('schedule', 'Timeline', undefined, 'sched'),
  sheet('month picker', 'Timeline', /Wednesday, Mar/),
  sheet('new task', 'Timeline', /New scheduled task/i),
  sheet('inbox filters', 'Inbox', /Filter inbox/i),

  sheet('sheet of notes', 'Timeline', 'Notes / links'),
  sheet('sheet of tags', 'ZELVO', 'Filter by Tag'),
  sheet('sheet of the recycle bin', 'ZELVO', /^Recycle Bin/),
  sheet('sheet of the summary', 'ZELVO', 'Daily Summary'),
  sheet('daily note', 'ZELVO', 'Daily Note'),
  sheet('search', 'ZELVO', 'Search'),
]
