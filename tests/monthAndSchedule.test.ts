/*
 * Drives the planner in a browser through its month, schedule and multi-day views, on a phone and
 * then in wider windows. Both groups start from the same seeded plan: a late task, one for today,
 * one for tomorrow and an unscheduled one due today. The tests find days by date and tasks by id,
 * act by finger, mouse or keys, and check what is shown, focused or left in the browser's history.
 * Dates in the assertions follow from the seed, so the two have to change together.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, phone, test } from './fixture'
import { middleOf, touch } from './gestures'

const today = '2026-03-11'
/**
 * The view is stored as JSON, which is why its string carries a second pair of quotes. The tags in
 * the titles matter too: `#work` and `#home` are what the filter tests pick by.
 */
const stored = {
  ...guest,
  'dar-adarave-mobile-default-view': '"month"',
  'dar-adarave-tasks': JSON.stringify([
    { id: 'report', title: 'Write the report #work', date: today, startTime: '13:00', duration: 60 },
    { id: 'cake', title: 'Bake a cake #home', date: '2026-03-12', startTime: '15:00', duration: 60 },
    { id: 'books', title: 'Return the books', date: '2026-03-09', startTime: '15:00', duration: 30 },
  ]),
  'dar-adarave-unscheduled': JSON.stringify([{ id: 'tax', title: 'Hand in the tax form', deadline: today }]),
}

const day = (page: Page, date: string) => page.locator(`[data-month-cell="${date}"]`)
const row = (page: Page, id: string) => page.locator(`[data-sched-task="${id}"]`)

test.describe('on a phone', () => {
  test.use({ ...phone, stored })

  test('a day of the month opens in a sheet, which leaves no step for Back behind', async ({ page }) => {
    // Puts a known page into the history before the planner, so that the last Back has somewhere
    // to land and can be checked.
    await page.goto('about:blank')
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Timeline' }).tap()
    const sheet = page.getByRole('dialog')
    await day(page, today).tap()
    await expect(sheet.getByRole('heading', { name: 'Wednesday, March 11' })).toBeVisible()

    const finger = await touch(page)
    await finger.down(300, 500)
    // A swipe of 200 px to the left with 5 px of drift pages the sheet from March 11 to March 12,
    // where the cake is.
    await finger.move({ x: 300, y: 500 }, { x: 100, y: 505 })
    await finger.up()
    await expect(row(page, 'cake')).toBeVisible()
    // A finger is wider than the line between the title and the small buttons beneath.
    const { x } = await middleOf(row(page, 'cake').getByRole('button', { name: /^Star/ }))
    const { y } = await middleOf(row(page, 'cake').getByText('Bake a cake'))
    // Right after a swipe, browsers take a tap for its end.
    await page.waitForTimeout(1000)
    await page.touchscreen.tap(x, y)
    await expect(page.getByRole('dialog', { name: 'Edit Task' })).toBeVisible()
    await page.goBack()
    // The first Back closes the editor, the second the sheet. Focus then lands on March 12, the
    // day paged to, not on March 11, which was tapped.
    await page.goBack()
    await expect(sheet).toHaveCount(0)
    await expect(day(page, '2026-03-12')).toBeFocused()

    await day(page, today).click()
    const title = await middleOf(sheet.getByRole('heading').first())
    await finger.down(100, title.y)
    // This time the sheet is dragged down instead of closed with Back. Had it left its history
    // entry behind, the Back that follows would be spent on that and the month would still be
    // there.
    await finger.move({ x: 100, y: title.y }, { x: 100, y: title.y + 200 })
    await finger.up()
    await expect(sheet).toHaveCount(0)
    // One step leads home from the tab, the next leaves the planner.
    await page.goBack()
    await expect(day(page, today)).toHaveCount(0)
    await page.goBack()
    expect(page.url()).toBe('about:blank')
  })
})

test.describe('on a desk', () => {
  test.use({ stored, viewport: { width: 1700, height: 900 } })

  test('the day beside the month follows the chosen date, and what is done there stays done', async ({ page }) => {
    await page.goto('/?layout=classic&view=month')
    await expect(row(page, 'report')).toBeVisible()
    await expectAccessible(page, '[data-in-month=false]')
    await day(page, '2026-03-12').click()
    await row(page, 'cake').getByRole('button', { name: 'Mark complete' }).click()
    await page.reload()
    await day(page, '2026-03-12').click()
    await expect(row(page, 'cake').getByRole('button', { name: 'Mark incomplete' })).toBeVisible()
  })

  test('another month does not put the focus on another date', async ({ page }) => {
    await page.goto('/?layout=classic&view=month')
    await day(page, '2026-03-12').click()
    // The arrow pages the month and keeps the day number, so March 12 becomes April 12. That date
    // is chosen but must not take the focus.
    await page.keyboard.press('ArrowRight')
    await expect(day(page, '2026-04-12')).toHaveAttribute('aria-pressed', 'true')
    await expect(page.locator('[data-month-cell]:focus')).toHaveCount(0)
  })

  test('in a narrower window, keys open a day and page it, and Escape closes one thing at a time', async ({ page }) => {
    await page.setViewportSize({ width: 1300, height: 900 })
    await page.goto('/?layout=classic&view=month')
    // Tab moves from March 10 to March 11, and Enter opens it, as the report's row shows.
    await day(page, '2026-03-10').focus()
    await page.keyboard.press('Tab')
    await page.keyboard.press('Enter')
    await expect(row(page, 'report')).toBeVisible()
    await page.keyboard.press('ArrowRight')
    await expect(row(page, 'cake')).toBeVisible()

    await page.getByRole('button', { name: 'Filter', exact: true }).press('Enter')
    await page.getByRole('button', { name: '#home' }).press('Enter')
    await page.getByRole('button', { name: 'Save current filters' }).press('Enter')
    await expectAccessible(page, '[data-in-month=false]')
    // Ordered from the top layer down: the name field, the filter panel, the opened day. The cake
    // has the `#home` tag, so its row outlasts the filter.
    for (const uppermost of [
      page.getByPlaceholder('Preset name…'),
      page.getByText('Filter tasks'),
      row(page, 'cake'),
    ]) {
      // Also proves that the Escape of the round before did not close this layer along with the
      // one above it.
      await expect(uppermost).toBeVisible()
      await page.keyboard.press('Escape')
      await expect(uppermost).toHaveCount(0)
    }
    await expect(day(page, '2026-03-12')).toBeFocused()
  })

  test('the schedule keeps the user’s filters under their name', async ({ page }) => {
    await page.goto('/?layout=classic&view=sched')
    await page.getByRole('button', { name: '#work' }).click()
    await expect(row(page, 'cake')).toHaveCount(0)
    await page.getByRole('button', { name: 'Save current filters' }).click()
    // Typed without picking a field, so this works only if the name field takes the focus when it
    // opens.
    await page.keyboard.type('Office')
    await page.keyboard.press('Enter')
    await page.reload()
    // The reload drops the active filter, so the cake is back, while the saved preset remains to
    // be clicked.
    await expect(row(page, 'cake')).toBeVisible()
    await expectAccessible(page)
    await page.getByRole('button', { name: 'Office', exact: true }).click()
    await expect(row(page, 'cake')).toHaveCount(0)
    await expect(row(page, 'report')).toBeVisible()
  })

  test('what is late or due gets its time, and one undo takes that back', async ({ page }) => {
    await page.goto('/?layout=classic&view=sched')
    await row(page, 'books').getByRole('button', { name: 'Schedule for today' }).click()
    await expect(row(page, 'books')).toContainText('9:45')

    await page.getByRole('button', { name: 'Deadline: tap to pick a time' }).click()
    await page.getByRole('button', { name: 'OK', exact: true }).click()
    await expect(row(page, 'tax')).toContainText('9:00')
    // A single undo has to remove the scheduled row and bring the deadline's button back.
    await page.keyboard.press('Control+z')
    await expect(row(page, 'tax')).toHaveCount(0)
    await expect(page.getByRole('button', { name: 'Deadline: tap to pick a time' })).toBeVisible()
  })

  test('the notice after a tick ends before the arrows of the schedule', async ({ page }) => {
    await page.setViewportSize({ width: 1366, height: 650 })
    await page.goto('/?layout=classic&view=sched')
    await page.getByRole('button', { name: 'Mark complete' }).first().click()
    const notice = await page.locator('[data-undo-toast]').boundingBox()
    const arrow = await page.getByRole('button', { name: 'Postpone' }).first().boundingBox()
    // Compares the notice's right edge with the arrow's left one. A missing box gives `NaN`, which
    // is less than nothing, so the test fails then too.
    expect(Number(notice?.x) + Number(notice?.width)).toBeLessThan(Number(arrow?.x))
  })

  test('a card’s menu stays inside the window, and moves the task to the next day', async ({ page }) => {
    await page.goto('/?layout=classic&view=multi')
    await page.locator('[data-task-id="report"]').first().click({ button: 'right' })
    await expect(page.getByRole('dialog')).toBeInViewport({ ratio: 1 })
    await page.getByRole('button', { name: 'Move to tomorrow' }).click()
    await expect(page.locator('[data-date-column="2026-03-12"] [data-task-id="report"]')).toBeVisible()
  })
})
