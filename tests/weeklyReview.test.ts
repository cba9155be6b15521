/*
 * Drives the weekly review in a browser, from stored tasks and a clock set to a Sunday evening.
 * The helpers at the top find the dialog, the card that offers it and a single figure. Each test
 * opens the review and then follows a key, a press or a swipe through it, and the figures it
 * expects are worked out from the stored tasks. A block may swap those tasks or the viewport for
 * its own tests.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, expectStepsBack, guest, phone, readStored, test } from './fixture'
import { touch } from './gestures'

// A Sunday evening.
const task = (title: string, date: string, startTime: string, fields = {}) => ({
  id: title,
  title,
  date: `2026-03-${date}`,
  startTime,
  duration: 60,
  color: 'bg-red-500',
  ...fields,
})
/**
 * At the time set below, Write and Paint lie behind, and Cinema at 20:00 is still to come. So the
 * past week counts 1 of 2 done, or 50%, and Travel's 240 minutes on Wednesday are the whole 4h of
 * the next.
 */
const stored = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([
    task('Write', '13', '09:00', { completed: true }),
    task('Paint', '14', '09:00'),
    task('Cinema', '15', '20:00'),
    task('Travel', '18', '09:00', { duration: 240 }),
  ]),
}
/**
 * Dialog and card share one name, so only the role tells them apart.
 */
const review = (page: Page) => page.getByRole('dialog', { name: 'Weekly Review' })
const card = (page: Page) => page.getByRole('region', { name: 'Weekly Review' })
/**
 * The label matches any part of a row's text, so it must fit one row alone, or the strict locator
 * fails.
 */
const figure = (page: Page, label: string) => review(page).locator('dl > div').filter({ hasText: label }).locator('dd')

// Ten seconds before 19:00, so a test can see the planner both before and after the card is due.
test.use({ stored, now: '2026-03-15T18:59:50+01:00' })

test.describe('on a desk', () => {
  test.use({ viewport: { width: 1440, height: 900 } })

  test('the card offers the review once a week, in the classic layout', async ({ page }) => {
    await page.goto('/?layout=classic')
    await expect(page.getByRole('button', { name: 'Weekly Review' })).toBeVisible()
    await expect(card(page)).toHaveCount(0)
    // 18:59:50 and 16 seconds make 19:00:06, just past the hour.
    await page.clock.runFor(16_000)
    await expectAccessible(page, '[data-task-id], [data-day-header]')
    await card(page).getByRole('button', { name: 'Open Review' }).click()
    await expect(card(page)).toHaveCount(0)

    await expect(figure(page, 'Tasks done')).toHaveText('1/2')
    await expect(figure(page, 'Best day')).toHaveText('Fri')
    await expectAccessible(page, '[data-task-id], [data-day-header]')
    await page.keyboard.press('ArrowRight')
    await expect(figure(page, 'Planned')).toHaveText('4h')
    await expect(figure(page, 'Busiest')).toHaveText('Wed')
    // The coming week is the last page, so there is nothing further to turn to.
    await expect(review(page).getByRole('button', { name: 'Next page' })).toBeDisabled()
    await review(page).getByRole('button', { name: 'Previous page' }).click()
    // Pressing a task closes the dialog and brings the calendar to that task's day.
    await review(page).getByRole('button', { name: 'Paint' }).click()
    await expect(page.locator('[data-day-header="2026-03-14"]')).toBeVisible()
    await expect(page.locator('[data-date-column] [data-task-id=Paint]')).toBeInViewport()
    await expect(review(page)).toHaveCount(0)

    // Having opened the review counts beyond a reload: the button still works, but the card stays
    // away.
    await page.reload()
    await page.clock.runFor(16_000)
    await page.getByRole('button', { name: 'Weekly Review' }).click()
    await expect(review(page)).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(review(page)).toHaveCount(0)
    await expect(card(page)).toHaveCount(0)
    // Setting the time fires no timers, so the clock has to run afterwards for the new Sunday to
    // be noticed.
    await page.clock.setSystemTime('2026-03-22T19:00:00+01:00')
    await page.clock.runFor(16_000)
    await expect(card(page)).toBeVisible()
    await page.goto('/')
    await page.clock.runFor(16_000)
    await expect(card(page)).toHaveCount(0)
  })
})

test.describe('with a rent that was missed', () => {
  const rent = { ...task('Pay rent', '12', '09:00'), recurrence: { type: 'monthly', startDate: '2026-03-12' } }
  // Replaces the stored tasks above as a whole, so the rent is the only task here.
  test.use({ stored: { ...guest, 'dar-adarave-recurring-tasks': JSON.stringify([rent]) } })

  test('a press leads to that month, which can be planned anew and ticked', async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Weekly Review' }).click()
    await review(page).getByRole('button', { name: 'Pay rent' }).click()
    await page.getByRole('button', { name: 'Date, Mar 12' }).press('Enter')
    // Three steps to the right lead from the 12th to the 15th, which is today, and Enter picks it.
    for (const key of ['ArrowRight', 'ArrowRight', 'ArrowRight', 'Enter']) await page.keyboard.press(key)
    await page.getByRole('button', { name: 'Save Changes' }).click()
    await page.getByRole('group', { name: 'Pay rent' }).getByRole('button', { name: 'Mark complete' }).click()
    // Polled, as the store may be written a little after the click. The exact list proves that one
    // plain task came out of the series.
    await expect
      .poll(() => readStored(page, 'dar-adarave-tasks'))
      .toEqual([expect.objectContaining({ date: '2026-03-15', completed: true })])
    // The series itself stays and only skips the 12th, or the rent would show on both days.
    expect(await readStored(page, 'dar-adarave-recurring-tasks')).toMatchObject([
      { exceptions: { '2026-03-12': { skipped: true } } },
    ])
  })
})

test.describe('on a phone', () => {
  test.use(phone)

  test('it turns by swipes and dots, and Back closes it', async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Weekly Review' }).tap()
    await expect(figure(page, 'Completion')).toHaveText('50%')
    // The finger stays at one height, so the move is purely sideways. From 300 to 80 turns
    // forward, from 80 to 300 back.
    const swipe = async (from: number, to: number) => {
      const finger = await touch(page)
      await finger.down(from, 600)
      await finger.move({ x: from, y: 600 }, { x: to, y: 600 })
      await finger.up()
    }
    await swipe(300, 80)
    await expect(figure(page, 'Planned')).toHaveText('4h')
    await expectAccessible(page)
    await swipe(80, 300)
    await expect(figure(page, 'Completion')).toBeVisible()
    // A tap right after a swipe only ends its momentum.
    await expect(async () => {
      await review(page).getByRole('button', { name: 'Next 7 Days' }).tap()
      // The short timeout lets a lost tap fail soon, so that the next round can tap again.
      await expect(figure(page, 'Planned')).toBeVisible({ timeout: 1000 })
    }).toPass()
    await page.goBack()
    await expect(review(page)).toHaveCount(0)
    await expectStepsBack(page, 0)
  })
})
