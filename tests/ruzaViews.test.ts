/*
 * Opens days in the ordinary views and checks whether a recorded Do or its planned task stands
 * there. On a past day a completed task gives way to its Dos, today it does so once its planned
 * time has passed, and with RUZA off the plan alone is shown. The helpers find both kinds of block
 * by title, and the days come from the stored set shared by all the tests. Further tests cover
 * what opens from a Do, by mouse, key and touch, and that it cannot be changed there.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, phone, test } from './fixture'
import { press } from './gestures'
import { recordedDays } from './recordedDays'

// What the ordinary views show of the Dos that are stored.

test.use({ stored: { ...guest, ...recordedDays } })

/**
 * The tag is part of the title, and the same text serves as the id of the task and as the name of
 * the dialog.
 */
const report = 'Write the quarterly report #work'
const openDay = (page: Page, view: string, date = '2026-03-10') =>
  page.goto(`/?layout=classic&view=${view}&date=${date}`)
/**
 * Only the beginning of the id is compared, so several sessions with one title are all found.
 */
const dosOn = (page: Page, title: string) => page.locator(`[data-ruza-past-do^="manual:${title}"]`)
/**
 * Looks only in the columns of the timeline, so the same task listed elsewhere on the page does
 * not count.
 */
const taskOn = (page: Page, title: string) =>
  page.locator('[data-date-column], [data-week-col]').locator(`[data-task-id="${title}"]`)

test.describe('a day that is over', () => {
  test.use({ viewport: { width: 1700, height: 1000 } })

  for (const view of ['multi', 'day', 'week']) {
    test(`shows in the ${view} view when the work was done`, async ({ page }) => {
      await openDay(page, view)
      // Two sessions, and no planned block beside them: the work would otherwise be seen twice.
      await expect(dosOn(page, report)).toHaveCount(2)
      await expect(taskOn(page, report)).toHaveCount(0)
      // What was not completed still stands where it was planned.
      await expect(dosOn(page, 'Tax return')).toHaveCount(1)
      await expect(taskOn(page, 'Tax return')).toHaveCount(1)
      // Nothing was recorded of it.
      await expect(taskOn(page, 'Design review')).toHaveCount(1)
    })
  }

  test('counts what was done in the month', async ({ page }) => {
    await openDay(page, 'month')
    const cell = page.locator('[data-month-cell="2026-03-10"]')
    await expect(cell.locator('[data-ruza-do]')).toHaveCount(6)
    // The name counts tasks and sessions apart; its six sessions have to agree with the six marks
    // in the cell.
    await expect(cell).toHaveAccessibleName('Tuesday, March 10: 2 tasks, 6 recorded sessions')
  })

  test('tells in the schedule how long a task took, and how its plan has moved', async ({ page }) => {
    await openDay(page, 'sched')
    const row = page.locator(`[data-sched-task="${report}"]`)
    // The sessions shown in the panel last 45 and 50 minutes, together 95, hence 1h 35m.
    const badge = row.getByRole('button', { name: 'Do: 1h 35m recorded in 2 sessions' })
    // The former plan is told in the panel of the badge instead. With RUZA off, the button is
    // there.
    await expect(row.getByRole('button', { name: 'Schedule history' })).toHaveCount(0)
    await badge.press('Enter')
    const panel = page.getByRole('dialog', { name: 'Recorded this day' })
    await expect(panel).toContainText('9:20 AM–10:05 AM · Partial')
    await expect(panel).toContainText('1:30 PM–2:20 PM · Mostly')
    await expect(panel).toContainText('Total 1h 35m')
    await expect(panel).toContainText('Originally planned')
    await page.keyboard.press('Escape')
    await expect(panel).toHaveCount(0)
    await expect(badge).toBeFocused()
  })

  test('is only to be read', async ({ page }) => {
    await openDay(page, 'multi')
    const block = dosOn(page, report).first()
    await block.click({ button: 'right' })
    await expect(page.getByRole('menu')).toHaveCount(0)
    // Nothing inside the block may offer a change either: no handle, no field, no box to tick.
    await expect(block.locator('[draggable=true], input, [role=checkbox]')).toHaveCount(0)
    await block.press('Enter')
    const details = page.getByRole('dialog', { name: report })
    await expect(details).toContainText('Recorded 9:20 AM–10:05 AM')
    await page.keyboard.press('Escape')
    await expect(details).toHaveCount(0)
    await block.click()
    await expect(page.getByRole('dialog')).toHaveCount(1)
    // The timeline moves away beneath it.
    await block.hover()
    await page.mouse.wheel(0, 200)
    await expect(page.getByRole('dialog')).toHaveCount(0)
  })

  test('can be neither edited nor dragged in the week', async ({ page }) => {
    await openDay(page, 'week')
    const block = dosOn(page, report).first()
    // The attribute has to say false outright; a missing one would fail here.
    await expect(block).toHaveAttribute('draggable', 'false')
    await block.click({ button: 'right' })
    await expect(page.getByRole('menu')).toHaveCount(0)
    await block.press('Enter')
    await expect(page.getByText('Recorded 9:20 AM–10:05 AM')).toBeVisible()
  })

  test('is where the search leads to for a task that was done then', async ({ page }) => {
    // Starts a day later, so that the search has to change the day as well. Waiting for a Do of
    // that day makes sure it is drawn before the search opens.
    await openDay(page, 'multi', '2026-03-11')
    await expect(dosOn(page, 'Sort the mail')).toBeVisible()
    await page.keyboard.press('Control+k')
    await page.keyboard.type('quarterly')
    await page.getByRole('option', { name: /quarterly/ }).click()
    // Lets the timers of the next half second run before the focus is looked for.
    await page.clock.runFor(500)
    await expect(dosOn(page, report).first()).toBeFocused()
  })

  test('puts up no barriers', async ({ page }) => {
    const dimmed = '.opacity-50, .opacity-55'
    await openDay(page, 'multi')
    await dosOn(page, report).first().click()
    await expectAccessible(page, `${dimmed}, [data-date-column]`)
    await openDay(page, 'sched')
    await press(page, 'Do: 1h 35m')
    await expectAccessible(page, dimmed)
  })
})

// The time for the breakfast is already over when the page opens, that for the mail is not. So the
// mail shows both blocks at first and loses the planned one as the clock moves on.
test('today, a task gives way to its Do when its planned time is over', async ({ page }) => {
  await openDay(page, 'multi', '2026-03-11')
  await expect(dosOn(page, 'Breakfast with Tom')).toHaveCount(1)
  await expect(taskOn(page, 'Breakfast with Tom')).toHaveCount(0)
  await expect(dosOn(page, 'Sort the mail')).toHaveCount(1)
  await expect(taskOn(page, 'Sort the mail')).toHaveCount(1)
  // Means 30 minutes and 15 seconds. Unlike a jump, this fires every timer on the way, as a page
  // left open would.
  await page.clock.runFor('30:15')
  await expect(taskOn(page, 'Sort the mail')).toHaveCount(0)
})

test('with RUZA off, a past day is as it was planned', async ({ page }) => {
  // The script runs before those of the page on each load, so the switch is off for both of the
  // days opened below.
  await page.addInitScript(() => localStorage.setItem('dar-adarave-ruza-enabled', 'false'))
  await openDay(page, 'multi')
  await expect(taskOn(page, report)).toHaveCount(1)
  await openDay(page, 'sched')
  // The planned 90 minutes, not the 95 that were recorded.
  await expect(page.locator(`[data-sched-task="${report}"]`)).toContainText('90m')
  await expect(page.getByRole('button', { name: 'Schedule history' })).toHaveCount(1)
  await expect(page.locator('[data-ruza-past-do], [aria-label^="Do:"]')).toHaveCount(0)
})

test.describe('on a phone', () => {
  test.use(phone)

  test('yesterday shows what was done, and a dot tells of it in the schedule', async ({ page }) => {
    await page.goto('/?layout=classic')
    await press(page, 'Timeline')
    await press(page, 'Previous, by current view')
    await dosOn(page, report).first().tap()
    const details = page.getByRole('dialog', { name: report })
    await expect(details).toContainText('Partial')
    await page.goBack()
    await expect(details).toHaveCount(0)
    // The stored value is JSON, hence the inner quotes. It takes the reload to bring up the
    // schedule.
    await page.evaluate(() => localStorage.setItem('dar-adarave-mobile-default-view', '"sched"'))
    await page.reload()
    await press(page, 'Timeline')
    const dot = page.getByRole('button', { name: 'Do: 30m recorded in 1 session' }).first()
    // The dot has no text, so only its accessible name tells what it stands for.
    await expect(dot).toHaveText('')
    // It is nothing but a colour, which a contrast theme must leave to it.
    await page.emulateMedia({ forcedColors: 'active' })
    await expect(dot).toHaveCSS('background-color', 'rgb(138, 39, 39)')
    await dot.tap()
    await expect(page.getByRole('dialog', { name: 'Recorded this day' })).toBeVisible()
  })
})
