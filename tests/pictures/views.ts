/*
 * Lists the window sizes and the scenes in which the calendar views are pictured. A scene names
 * itself, may say through `fits` for which widths it is meant, and brings the page into its state
 * in `open`. Two small builders put `show` first, which stores a plan and opens the view in the
 * classic layout, and the further steps of a scene follow on that page. Widths decide twice: which
 * scenes fit, and whether the page is driven as a phone.
 */
import type { Page } from '@playwright/test'
import { expect, longDone, openWith, phone } from '../fixture'
import { crowdedPlan } from '../fullPlan'
import { middleOf, press, touch } from '../gestures'
import type { Scene } from '../takePictures'

/**
 * The second and third take over the settings of the phone and replace its viewport alone.
 */
export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { ...phone, viewport: { width: 1100, height: 800 } },
  { viewport: { width: 900, height: 700 } },
  { viewport: { width: 1700, height: 950 } },
]

const isWide = (width: number) => width >= 1600
/**
 * Finds the screen again by its width alone, so a screen with touch and one without must not share
 * a width.
 */
const isTouched = (width: number) => screens.some(screen => 'hasTouch' in screen && screen.viewport.width === width)
const isPhone = (page: Page) => (page.viewportSize()?.width ?? 0) <= phone.viewport.width

async function show(page: Page, view: string, stored = crowdedPlan) {
  // The stored value is itself JSON, so `week` is stored with its quotes; `multi` goes by the name
  // `grid` in this setting.
  const onPhones = JSON.stringify(view === 'multi' ? 'grid' : view)
  await openWith(page, { ...stored, 'dar-adarave-mobile-default-view': onPhones }, `/?layout=classic&view=${view}`)
  if (isPhone(page)) await page.getByRole('button', { name: 'Timeline' }).click()
  await expect(page.locator('[data-day-header]').first()).toBeVisible()
  // The timeline goes to the present hour.
  await page.clock.runFor(500)
}

/**
 * A beginning of the id is enough, in day columns and week columns alike, but it must fit one card
 * only, or a click on it fails.
 */
const block = (page: Page, id: string) =>
  page.locator(`[data-date-column], [data-week-col]`).locator(`[data-task-id^="${id}"]`)

/** Overlays are loaded when they are first asked for. */
async function opened(page: Page, action: Promise<void>) {
  // The action has already begun when it is handed over; awaiting it here lets its own error come
  // out before the dialog is looked for.
  await action
  await expect(page.getByRole('dialog')).toBeVisible()
}

const emptyAndCrowded = (view: string, fits?: Scene['fits']): Scene[] => [
  { name: `${view} empty`, fits, open: page => show(page, view, longDone) },
  { name: `${view} crowded`, fits, open: page => show(page, view) },
]

const crowded = (view: string, name: string, then: Scene['open'], fits?: Scene['fits']): Scene => ({
  name: `${view} ${name}`,
  fits,
  async open(page) {
    await show(page, view)
    await then(page)
  },
})

export const scenes: Scene[] = [
  ...emptyAndCrowded('multi'),
  crowded('multi', 'afternoon', page =>
    block(page, 'Design').evaluate(card => card.scrollIntoView({ block: 'center' })),
  ),
  crowded('multi', 'evening', page => page.locator('.calendar-slot').last().scrollIntoViewIfNeeded()),
  crowded('multi', 'menu', page => opened(page, block(page, 'Write the q').click({ button: 'right' }))),
  crowded('multi', 'notes', async page => {
    await block(page, 'Write the q').click({ button: 'right' })
    await press(page, 'Notes / subtasks')
    await expect(isPhone(page) ? page.getByRole('dialog') : page.locator('[data-card-notes]')).toBeInViewport()
  }),
  crowded(
    'multi',
    'carried',
    async page => {
      // The finger is put down on the handle, held for 600 ms of the page's clock and moved 120
      // pixels down. It is not lifted, so the picture shows the card while it is carried.
      const finger = await touch(page)
      const grip = await middleOf(block(page, 'Answer').locator('[data-drag-handle]'))
      await finger.down(grip.x, grip.y)
      await page.clock.runFor(600)
      await finger.move(grip, { x: grip.x, y: grip.y + 120 })
    },
    isTouched,
  ),
  crowded(
    'multi',
    'title',
    async page => {
      await block(page, 'Answer').getByText('Answer Anna').dblclick()
      await page.keyboard.press('End')
      await page.keyboard.type(' #')
      await expect(page.getByRole('listbox')).toBeVisible()
    },
    isWide,
  ),
  crowded('multi', 'day window', page => opened(page, page.locator('[data-day-window-marker] button').first().click())),
  crowded('multi', 'summary', page => opened(page, press(page, 'Daily Summary')), isWide),
  ...emptyAndCrowded('day', isWide),
  {
    name: 'day rolling',
    fits: isWide,
    open: page => show(page, 'day', { ...crowdedPlan, 'dar-adarave-day-view-mode': '"rolling-24"' }),
  },
  {
    name: 'day with more than its strip holds',
    fits: isWide,
    async open(page) {
      // Ids run from 0 to 14 and titles from 1 to 15. These chores are stored instead of the
      // crowded plan.
      const chores = Array.from({ length: 15 }, (_, id) => ({
        id,
        title: `Chore ${id + 1}`,
        date: '2026-03-11',
        isAllDay: true,
      }))
      await show(page, 'day', { 'dar-adarave-tasks': JSON.stringify(chores) })
      await press(page, /^\+\d+ more/)
    },
  },
  ...emptyAndCrowded('week', isWide),
  crowded('week', 'card', page => block(page, 'Write the q').click(), isWide),
  crowded('week', 'all day', page => press(page, '1 deadline'), isWide),
  ...emptyAndCrowded('month'),
  crowded('month', 'day', page => page.locator('[data-month-cell="2026-03-12"]').click()),
  ...emptyAndCrowded('sched'),
  crowded('sched', 'filters', async page => {
    // Where a Filter button is in view, the tags are reached through it; elsewhere `#work` is
    // pressed directly.
    if (await page.getByRole('button', { name: 'Filter', exact: true }).isVisible()) await press(page, /^Filter$/)
    await press(page, '#work')
  }),
]
