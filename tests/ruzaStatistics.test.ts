/*
 * Checks the figures drawn from a small store of four tasks and three Dos, first in the strip
 * above a day and then in the dialog with its tabs for longer times. The Dos carry a snapshot of
 * their plan, and the figures for lateness and length come from comparing the two. The same store
 * is opened whole at a desk, with one unreadable record added, and on a phone whose ledger worker
 * fails until it is repaired. The expected numbers all follow from the constants at the top, so a
 * change to a time there changes the texts in several tests.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, expectStepsBack, guest, phone, test } from './fixture'
import { aDo, storeWith } from './recordedDays'

// The figures of what was planned and what was done.

const [monday, tuesday] = ['2026-03-09', '2026-03-10']
/**
 * The plan and its original are the same here, so no task counts as moved. The extra fields are
 * spread last and can override any default.
 */
const task = (id: string, date: string, startTime: string, fields = {}) => ({
  id,
  title: id,
  date,
  startTime,
  duration: 60,
  color: 'bg-blue-500',
  originalPlan: { date, startTime, duration: 60 },
  ...fields,
})
/**
 * What a Do is measured against: a plan of an hour. A Do without it has nothing to be late for.
 */
const planned = (date: string, startTime: string) => ({ planSnapshot: { date, startTime, duration: 60 } })
/**
 * The letters run over midnight, 30 minutes on Monday and 20 on Tuesday, and belong to no task.
 * The report starts 20 minutes late and ends 10 minutes late, yet takes only 50 of its 60 minutes.
 * The review starts on time and takes 90.
 */
const dos = [
  aDo('letters', monday, '23:30–00:20', { taskId: null }),
  aDo('report', tuesday, '09:20–10:10', planned(tuesday, '09:00')),
  aDo('review', tuesday, '13:00–14:30', planned(tuesday, '13:00')),
]
/**
 * The budget lies in February, so only the range of all time reaches it. The mail has no Do.
 */
const tasks = [
  task('budget', '2026-02-03', '09:00', { completed: true }),
  task('report', tuesday, '09:00', { completed: true }),
  task('review', tuesday, '13:00'),
  task('mail', tuesday, '16:00'),
]
const stored = {
  ...guest,
  ...storeWith(tasks, dos),
}
const openRuza = (page: Page) => page.goto(`/?layout=classic&view=ruza&date=${tuesday}`)

/** What stands beside a label, in the strip or in the dialog. */
const strip = (page: Page) => page.getByRole('group', { name: 'Day statistics' })
const dialog = (page: Page) => page.getByRole('dialog', { name: 'RUZA statistics' })
const expectFigures = async (page: Page, figures: Record<string, string>) => {
  // The label must match exactly, and it is sought inside each tile, not in the whole page.
  // Passing it on as the message tells which figure was wrong.
  for (const [label, value] of Object.entries(figures)) {
    const tile = dialog(page)
      .locator('dl > div')
      .filter({ has: page.getByText(label, { exact: true }) })
    await expect(tile.getByRole('definition'), label).toHaveText(value)
  }
}

test.describe('at a desk', () => {
  test.use({ viewport: { width: 1440, height: 900 }, stored })

  test('the strip, the day and all longer times agree', async ({ page }) => {
    await openRuza(page)
    // Tuesday's recorded time is 20 + 50 + 90 = 160 minutes, the 20 being what the letters took
    // after midnight. They have no plan, which is why the comparisons are out of 2 and not 3.
    await expect(strip(page)).toHaveText(
      'Scheduled tasks1 / 3Recorded time2h 40mLate starts1 / 2Late finishes2 / 2Ran long1 / 2',
    )
    const button = page.getByRole('button', { name: 'Statistics' })
    await button.click()
    await expectFigures(page, {
      'Scheduled tasks': '1 / 3',
      'Recorded time': '2h 40m',
      'No Do recorded': '1',
      'Late starts': '1 / 2',
      'Do records': '3',
      'Gaps between sessions': '0m',
    })
    await expectAccessible(page, '[data-date-column]')

    await page.getByRole('tab', { name: 'Day' }).focus()
    await page.keyboard.press('ArrowRight')
    await expect(dialog(page)).toContainText('Mar 8, 2026 – Mar 14, 2026')
    // The night from Monday counts on both days, its Do once.
    const week = { 'Recorded time': '3h 10m', 'Do records': '3', 'Late starts': '1 / 2' }
    // The week holds all of the letters: 50 + 50 + 90 = 190 minutes, or 3h 10m.
    await expectFigures(page, { 'Scheduled tasks': '1 / 3', ...week })
    await page.keyboard.press('ArrowRight')
    await expect(dialog(page)).toContainText('Mar 1, 2026 – Mar 31, 2026')
    await expectFigures(page, { 'Scheduled tasks': '1 / 3', ...week })
    await page.keyboard.press('End')
    await expect(page.getByRole('tab', { name: 'All time' })).toBeFocused()
    await expect(dialog(page)).toContainText('Feb 3, 2026 – Mar 10, 2026')
    // Now the completed budget joins in, one more task done and one more in all. It has no Do, so
    // the other figures stay.
    await expectFigures(page, { 'Scheduled tasks': '2 / 4', ...week })

    // From the last tab the arrow goes round to the first.
    await page.keyboard.press('ArrowRight')
    await expect(page.getByRole('tab', { name: 'Day' })).toBeFocused()
    // The shortcut of the search must not put a second dialog over this one.
    await page.keyboard.press('Control+k')
    await expect(page.getByRole('dialog')).toHaveCount(1)
    await page.keyboard.press('Escape')
    await expect(dialog(page)).toHaveCount(0)
    await expect(button).toBeFocused()
  })

  test.describe('with a broken record', () => {
    // The added record has neither times nor a date, so nobody can tell which days it would
    // change.
    test.use({ stored: { ...stored, records: JSON.stringify([...dos, { id: 'manual:odd', title: 'odd' }]) } })

    test('say what they do not know, and why', async ({ page }) => {
      await openRuza(page)
      // The tasks are counted without the records, so their figure remains known while those built
      // on the records give way to a dash.
      await expect(strip(page)).toHaveText('Scheduled tasks1 / 3Recorded time—Late starts—Late finishes—Ran long—')
      await page.getByRole('button', { name: 'Statistics' }).click()
      await expect(dialog(page).getByRole('status')).toContainText('Some RUZA records in this range are invalid')
      const unknown = { 'Recorded time': '—', 'No Do recorded': '—', Compared: '—', 'Changed plans': '—' }
      await expectFigures(page, { 'Scheduled tasks': '1 / 3', 'Do records': '3', ...unknown })
      await page.getByRole('tab', { name: 'Month' }).click()
      await expectFigures(page, { 'Scheduled tasks': '1 / 3', 'Do records': '3', ...unknown })
    })
  })
})

test.describe('on a phone', () => {
  test.use({ ...phone, stored: { ...stored, 'dar-adarave-mobile-default-view': '"ruza"' } })

  test('a ledger that could not be read is read by the retry, and Back closes the sheet', async ({ page }) => {
    // This runs inside the worker, which has its own IDBObjectStore that a script in the page
    // cannot reach. The channel is how the page asks for the repair and hears that it is done.
    const fault = `const { get } = IDBObjectStore.prototype
      IDBObjectStore.prototype.get = () => { throw new Error('unreadable') }
      const repair = new BroadcastChannel('repair')
      // A reading that has begun still fails.
      repair.onmessage = () => setTimeout(() => {
        IDBObjectStore.prototype.get = get
        repair.postMessage('done')
      }, 500);`
    // The route has to stand before the page opens, or the worker would load without the fault.
    // Status and headers stay those of the real response.
    await page.route('**/ledgerWorker*', async route => {
      const response = await route.fetch()
      await route.fulfill({ response, body: `${fault}\n${await response.text()}` })
    })
    await openRuza(page)
    await page.getByRole('button', { name: 'Timeline' }).click()
    await page.getByRole('button', { name: 'Statistics' }).click()
    await expect(dialog(page).getByRole('alert')).toContainText('Could not load RUZA statistics.')
    // From here on, the page doesn't try again by itself.
    await page.clock.pauseAt('2026-03-11T09:40:00+01:00')
    // The promise is awaited, so the retry is not pressed until the worker has its working get
    // back.
    await page.evaluate(`new Promise(done => {
      const repair = new BroadcastChannel('repair')
      repair.onmessage = () => done()
      repair.postMessage('')
    })`)
    await dialog(page).getByRole('button', { name: 'Retry loading' }).click()
    await expect(dialog(page)).toContainText('No statistics are available for this range.')
    await page.getByRole('tab', { name: 'Month' }).click()
    // The range shown first is empty; the month holds Tuesday's three tasks, which shows that the
    // retry did bring the data.
    await expectFigures(page, { 'Scheduled tasks': '1 / 3' })
    await page.goBack()
    await expect(dialog(page)).toHaveCount(0)
    await expectStepsBack(page, 1)
  })
})
