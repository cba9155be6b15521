/*
 * Puts time frames and unscheduled tasks into the app's storage, opens the frame settings or the
 * day view, and leaves the page in the state to be pictured. Each scene pairs a name with an
 * opener, and the openers build on one another: both context menus start from openDay, and the
 * entries of a frame's menu start from openBandMenu. The way to a view differs by window width, so
 * the shared openers check that before they click.
 */
import type { Page } from '@playwright/test'
import { expect, longDone, openWith } from '../fixture'
import { fullPlan } from '../fullPlan'
import { middleOf, openTab } from '../gestures'
import type { Scene } from '../takePictures'

/**
 * A width of 720 still counts as a phone, 721 does not. A page without a fixed viewport has no
 * size, falls back to 0 and so counts as a phone too.
 */
const isPhone = (width: number) => width < 721
const onPhone = (page: Page) => isPhone(page.viewportSize()?.width ?? 0)

// Time frames

const today = '2026-03-11'
const long = 'Everything that needs a quiet house, a clear head and the door of the study closed'
/**
 * The label doubles as the id, so labels within one plan must differ. The extra fields are spread
 * last and win over the defaults, which is how a frame for a single date empties its days.
 */
const frame = (label: string, start: string, end: string, color: string, fields = {}) => ({
  id: label,
  label,
  start,
  end,
  color: `bg-${color}-200`,
  days: [1, 2, 3, 4, 5],
  enabled: true,
  tagAffinity: [],
  ...fields,
})
const task = (title: string, fields = {}) => ({ id: title, title, duration: 30, color: 'bg-teal-500', ...fields })

/**
 * These two keys replace whatever fullPlan holds under them, because they follow the spread.
 */
const withFrames = {
  ...fullPlan,
  'dar-adarave-gtd-frames': JSON.stringify([
    frame('Deep work', '09:00', '13:00', 'amber', { tagAffinity: ['work'], energyLevel: 'high' }),
    frame('Visitors', '21:00', '24:00', 'rose', { days: [], singleDate: today }),
    frame(long, '16:00', '18:30', 'green', { days: [0, 1, 2, 3, 4, 5, 6], energyLevel: 'low' }),
    frame('Piano', '19:00', '20:00', 'purple', { enabled: false }),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([
    task('Write the report #work', { priority: 2, duration: 45 }),
    task(`${long} #work`, { priority: 1, color: 'bg-orange-500' }),
    task('Plan the quarter #work', { deadline: today, duration: 60 }),
    task('Read the whole handbook #work', { duration: 400 }),
    task('Buy stamps #home'),
  ]),
}
const withoutFrames = { ...longDone, 'dar-adarave-gtd-frames': '[]' }

/**
 * Playwright matches names by substring unless told otherwise, so exact keeps longer button names
 * that contain "Frames" out. Waiting for the heading lets callers click inside the view at once.
 */
async function openFrames(page: Page, stored: Record<string, string> = withFrames) {
  await openWith(page, stored, '/?layout=classic')
  if (onPhone(page)) await openTab(page, 'Settings')
  await page.getByRole('button', { name: 'Frames', exact: true }).click()
  await expect(page.getByRole('heading', { name: onPhone(page) ? 'Frames' : 'GTD Frames' })).toBeVisible()
}

/**
 * Keys of longDone win over those of the given frames. The view is stored as JSON, hence the
 * quotes within the quotes.
 */
async function openDay(page: Page, frames: Record<string, string> = withFrames) {
  const stored = { ...frames, ...longDone, 'dar-adarave-mobile-default-view': '"grid"' }
  await openWith(page, stored, '/?layout=classic&view=day')
  if (onPhone(page)) await openTab(page, 'Timeline')
}

async function openBandMenu(page: Page) {
  await openDay(page)
  await page.locator('[data-frame="Deep work"]').first().click({ button: 'right' })
}

const fromBand = (entry: string) => async (page: Page) => {
  await openBandMenu(page)
  await page.getByRole('button', { name: entry, exact: true }).click()
}

/** In the corner of the window. */
async function openSlotMenu(page: Page) {
  await openDay(page, withoutFrames)
  const slot = page.locator('.calendar-slot').last()
  const { width, height } = await middleOf(slot)
  // The position counts from the slot's top left corner. A slot of 1000 by 60 is clicked at 900,
  // 56; one narrower than 100 would give a negative x.
  await slot.click({ button: 'right', position: { x: width - 100, y: height - 4 } })
}

const frameScenes: Scene[] = [
  { name: 'frames', open: openFrames },
  { name: 'no frames', open: page => openFrames(page, withoutFrames) },
  {
    name: 'new frame',
    async open(page) {
      await openFrames(page)
      await page.getByRole('button', { name: 'Add Frame' }).click()
      // Nothing is filled in between the two clicks, so the form is submitted as it opens.
      await page.getByRole('button', { name: 'Create Frame' }).click()
    },
  },
  {
    name: 'frame of one day',
    async open(page) {
      await openFrames(page)
      await page.getByRole('button', { name: /^Visitors/ }).click()
    },
  },
  { name: 'menu of a frame', open: openBandMenu },
  { name: 'frame times', open: fromBand('Adjust time') },
  { name: 'task for a frame', open: fromBand('Manually schedule') },
  { name: 'menu of the last hour', open: openSlotMenu },
  {
    name: 'new frame for a day',
    async open(page) {
      await openSlotMenu(page)
      await page.getByRole('button', { name: /^Add a Frame/ }).click()
      await expect(page.getByRole('dialog')).toBeVisible()
    },
  },
]

export const scenes: Scene[] = frameScenes
