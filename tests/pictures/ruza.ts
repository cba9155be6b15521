/*
 * Opens the planner at a fixed day and brings it to the state that each picture needs. The helpers
 * seed stored data through `openWith`, navigate by URL, and on phones press their way to the same
 * place through the Timeline tab. Most then wait for something visible, so that a picture is not
 * taken of a half-drawn page. Two sets of data are in play: recorded days for the views and the
 * editor, and a plan with its deeds for the comparison and the statistics.
 */
import type { Page } from '@playwright/test'
import { expect, longDone, openWith, phone } from '../fixture'
import { press } from '../gestures'
import { planAndDeed } from '../planAndDeed'
import { recordedDays } from '../recordedDays'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
  { viewport: { width: 1700, height: 950 } },
]

/**
 * Of the screens above, 768 and 1440 are usual and only 1700 is wide, so a new width near 1600
 * changes which scenes apply to it.
 */
const isUsual = (width: number) => width < 1600
/** For the views that only wide windows have. */
const isWide = (width: number) => !isUsual(width)
/**
 * A page without a viewport size counts as 0 wide and therefore as a phone.
 */
const isPhone = (page: Page) => (page.viewportSize()?.width ?? 0) <= phone.viewport.width

/**
 * The view stands both in the URL and in the stored default for phones, where `multi` is called
 * `grid`. The stored value is JSON, hence the quotes that `JSON.stringify` adds.
 */
async function show(page: Page, view: string, date = '2026-03-10') {
  const onPhones = JSON.stringify(view === 'multi' ? 'grid' : view)
  const stored = { ...recordedDays, 'dar-adarave-mobile-default-view': onPhones }
  await openWith(page, stored, `/?layout=classic&view=${view}&date=${date}`)
  if (isPhone(page)) {
    await press(page, 'Timeline')
    // ISO dates sort as text, so '2026-03-10' steps back and '2026-03-11' does not. There is one
    // press however early the date is, and the month needs none.
    if (date < '2026-03-11' && view !== 'month') await press(page, 'Previous, by current view')
  }
  // Views mark a Do with different attributes; the first match of any of them shows that the
  // records are drawn.
  await expect(
    page.locator('[data-do], [data-ruza-past-do], [data-ruza-do], [aria-label^="Do:"]').first(),
  ).toBeVisible()
  // Fires the timers due within the next 500 ms of the page's clock without waiting that long.
  await page.clock.runFor(500)
}

const isDesk = (width: number) => width > 1000

/**
 * Stops with the list of suggestions open, since that list is what the picture is about.
 */
async function write(page: Page, title: string) {
  await show(page, 'ruza')
  await press(page, 'Add Do')
  await page.getByRole('combobox', { name: 'Title' }).fill(title)
  await expect(page.getByRole('dialog').getByRole('listbox')).toBeVisible()
}

async function edit(page: Page) {
  await show(page, 'ruza')
  await press(page, /^Edit: Helped/)
  await expect(page.getByRole('dialog', { name: 'Edit' })).toBeVisible()
}

/**
 * Playwright clicks the middle of an element by default; this click lands near the top left corner
 * of the block instead.
 */
async function openDetails(page: Page) {
  await show(page, 'ruza')
  await page
    .locator('[data-do*="Write the"]')
    .first()
    .click({ position: { x: 60, y: 12 } })
  await expect(page.getByRole('dialog')).toContainText('Execution history')
}

/**
 * Returns the `open` function of a scene rather than running at once, so the scene list can name a
 * view and a target.
 */
const pressed = (view: string, target: string) => async (page: Page) => {
  await show(page, view)
  await page.locator(target).first().click()
  await expect(page.getByText(/^Recorded /).first()).toBeVisible()
}

const report = '[data-ruza-past-do*="Write the"]'

/** The plan of a day beside what was done. */
async function beside(page: Page, hour: number, date = '2026-03-10', stored = {}) {
  // `stored` is spread last, so a scene can replace any key of the plan, as `nothingDone` does
  // with `records`.
  const all = { ...planAndDeed, 'dar-adarave-mobile-default-view': '"ruza"', ...stored }
  await openWith(page, all, `/?layout=classic&view=ruza&date=${date}`)
  if (isPhone(page)) {
    await press(page, 'Timeline')
    if (date < '2026-03-11') await press(page, 'Previous, by current view')
  }
  const lane = page.locator('[data-do-lane], [data-ruza-view]').last()
  await lane.waitFor()
  await page.clock.runFor(500)
  // The hour is handed over as an argument because the callback runs in the browser, where
  // variables of the test do not exist. The offset is 161 px an hour: 9 gives 1449 and 11.5 gives
  // 1851.5.
  await lane.evaluate((element, hour) => {
    const scroller = element.closest('.overflow-y-auto')
    if (scroller) scroller.scrollTop = hour * 161
  }, hour)
}

const sideBySide = { 'tl-ruza-mobile-balanced': '1', 'tl-ruza-notes-sidebar': '1' }
/**
 * `records` has to follow the spread, or records in `longDone` would win over the empty list.
 */
const nothingDone = { ...longDone, records: '[]' }

const statistics = (tab: string) => async (page: Page) => {
  await beside(page, 9)
  await press(page, 'Statistics')
  await page.getByRole('tab', { name: tab }).click()
}

/**
 * Presses 'Check' and then each further step in order, one after the other, as a later button may
 * appear only after the earlier press. Without steps the dialog stays at its first page.
 */
async function check(page: Page, ...steps: string[]) {
  const stored = { ...recordedDays, 'dar-adarave-mobile-default-view': '"ruza"' }
  await openWith(page, stored, '/?layout=classic&view=ruza&date=2026-03-10')
  if (isPhone(page)) {
    await press(page, 'Timeline')
    await press(page, 'Previous, by current view')
  }
  await page.locator('[data-ruza-view]').waitFor()
  for (const name of ['Check', ...steps]) await press(page, name)
  await expect(page.getByRole('dialog')).toContainText(/next step/)
}

export const scenes: Scene[] = [
  { name: 'editor, a task is found', fits: isUsual, open: page => write(page, 're') },
  { name: 'editor, a Do', fits: isUsual, open: edit },
  { name: 'details of a Do', fits: isDesk, open: openDetails },
  { name: 'yesterday', fits: isUsual, open: page => show(page, 'multi') },
  { name: 'yesterday, a Do', fits: isUsual, open: pressed('multi', report) },
  {
    name: 'yesterday, evening',
    fits: isUsual,
    async open(page) {
      await show(page, 'multi')
      // `evaluate` insists on a single match, so a second past Do with "Helped" in its name would
      // make this scene fail.
      await page.locator('[data-ruza-past-do*="Helped"]').evaluate(block => block.scrollIntoView({ block: 'center' }))
    },
  },
  { name: 'today', fits: isUsual, open: page => show(page, 'multi', '2026-03-11') },
  { name: 'day', fits: isWide, open: page => show(page, 'day') },
  { name: 'week', fits: isWide, open: page => show(page, 'week') },
  { name: 'week, a Do', fits: isWide, open: pressed('week', report) },
  { name: 'month', fits: isUsual, open: page => show(page, 'month') },
  { name: 'schedule', fits: isUsual, open: page => show(page, 'sched') },
  {
    name: 'schedule, sessions',
    fits: isUsual,
    open: pressed('sched', '[data-task-id^="Write the"] [aria-label^="Do:"]'),
  },
  { name: 'plan and deed', open: page => beside(page, 9) },
  { name: 'plan and deed, side by side', open: page => beside(page, 11.5, '2026-03-10', sideBySide) },
  { name: 'plan and deed, afternoon', open: page => beside(page, 15.5) },
  { name: 'plan and deed, today', open: page => beside(page, 7, '2026-03-11') },
  { name: 'plan and deed, empty', open: page => beside(page, 7, '2026-03-10', nothingDone) },
  { name: 'statistics', fits: isUsual, open: statistics('Day') },
  { name: 'statistics, all time', fits: isUsual, open: statistics('All time') },
  { name: 'check', fits: isUsual, open: page => check(page) },
  { name: 'check, continued', fits: isUsual, open: page => check(page, 'Continue to') },
]
