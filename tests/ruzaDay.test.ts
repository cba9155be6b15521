/*
 * Checks the view that sets the plan of a day beside the deeds recorded for it. `planned` finds a
 * card on the side of the plan and `deed` a block on the other, and the tests compare their
 * positions, drag them with `pull`, and read the result from the page or, through `stored`, from
 * the ledger. Distances in pixels stand for time: at the desk an hour is 160 pixels high at normal
 * zoom, on a phone 161. The tests start from the same stored plan and deeds, so the hours they
 * expect depend on that data.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, expectAccessible, expectStepsBack, guest, phone, test } from './fixture'
import { middleOf, press } from './gestures'
import { readLedger } from './ledger'
import { planAndDeed } from './planAndDeed'

// A day's plan beside what was done.

const yesterday = '2026-03-10'
const report = 'Write the quarterly report #work'

test.use({ stored: { ...guest, ...planAndDeed } })

const openDay = async (page: Page, date = yesterday) => {
  await page.goto(`/?layout=classic&view=ruza&date=${date}`)
  // The lane carries its date, and waiting for it keeps later steps from acting on another day.
  await expect(page.locator('[data-do-lane]')).toHaveAttribute('data-do-lane', date)
}
const deed = (page: Page, title: string) => page.locator('[data-do]').filter({ hasText: title })
const planned = (page: Page, id: string) => page.locator(`[data-date-column] [data-task-id="${id}"]`)
/**
 * Returns a list and not a single record, so a comparison with one entry also fails when a title
 * was recorded twice.
 */
const stored = async (page: Page, title: string) => (await readLedger(page)).filter(record => record.title === title)
const topOf = async (locator: Locator) => (await locator.boundingBox())?.y ?? 0
/** The hour at which the view begins. */
const firstHour = (page: Page) =>
  page.locator('[data-ruza-view]').evaluate(view => {
    const lane = view.querySelector('[data-do-lane]')
    const scroller = lane?.closest('.overflow-y-auto')
    const hour = (lane?.clientHeight ?? 0) / 24
    return (scroller?.scrollTop ?? 0) / hour
  })

/**
 * Presses in the middle of the element, moves down by `distance`, or up if it is negative, and
 * finishes with `end`. A caller that passes its own `end` has to release the mouse itself.
 */
async function pull(page: Page, from: Locator, distance: number, end = () => page.mouse.up()) {
  // The mouse works in coordinates of the window, so the element has to be in sight before its
  // middle is measured.
  await from.scrollIntoViewIfNeeded()
  const { x, y } = await middleOf(from)
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, y + distance, { steps: 4 })
  await end()
}

test.describe('at the desk', () => {
  test.use({ viewport: { width: 1700, height: 1000 } })

  test('the settings switch it on, key 6 opens it, and each day begins where it should', async ({ page }) => {
    // Takes the switch out of the stored data before the page's scripts run. It would do so at a
    // reload too, so the test stays on one load after switching the view on.
    await page.addInitScript(() => localStorage.removeItem('dar-adarave-ruza-enabled'))
    await page.goto('/?layout=classic')
    await page.keyboard.press('6')
    await expect(page.locator('[data-ruza-view]')).toHaveCount(0)
    await press(page, 'Settings')
    await page.getByRole('switch', { name: 'RUZA view' }).click()
    await page.keyboard.press('Escape')
    await page.keyboard.press('6')
    // The first day shown starts at 8, the day before it at 6.
    await expect.poll(() => firstHour(page)).toBe(8)
    await page.keyboard.press('ArrowLeft')
    await expect.poll(() => firstHour(page)).toBe(6)
  })

  test('both sides have one scale, and light up what belongs together', async ({ page }) => {
    await openDay(page)
    const [plan, first] = [planned(page, 'Tidy up'), deed(page, 'Wrote letters')]
    // The zoom is set in storage and picked up by a reload. The 3.5 hours between the two blocks
    // are 560 pixels at zoom 1 and 840 at 1.5, which holds only if both sides use the same scale.
    for (const zoom of [1, 1.5]) {
      if (zoom > 1) {
        await page.evaluate(() => localStorage.setItem('tl-timeline-zoom', '{"ruza":1.5}'))
        await page.reload()
      }
      // From 20:00 to 23:30
      await expect.poll(async () => (await topOf(first)) - (await topOf(plan))).toBeCloseTo(160 * zoom * 3.5, 0)
    }
    const outline = (locator: Locator) => locator.evaluate(element => getComputedStyle(element).outlineStyle)
    // A hover on the plan rings all sessions of the report and leaves the run alone; the hover on
    // the run below tests the other direction.
    await planned(page, report).hover()
    for (const session of await deed(page, 'Write the').all()) expect(await outline(session)).toBe('solid')
    expect(await outline(deed(page, 'Morning run'))).toBe('none')
    await deed(page, 'Morning run').hover()
    expect(await outline(planned(page, 'Morning run'))).toBe('solid')
  })

  test('an end is pulled to where it was, and midnight can be taken back', async ({ page }) => {
    await openDay(page)
    const call = deed(page, 'Call the bank')
    // 80 pixels are 30 minutes. From 12:50 that leads to 13:20, and the end settles on the quarter
    // hour at 13:15. The next 40 pixels add 15 minutes and give 13:30.
    await pull(page, call.locator('[data-do-end]'), 80)
    await expect.poll(() => stored(page, 'Call the bank')).toMatchObject([{ startTime: '12:35', endTime: '13:15' }])
    await pull(page, call.locator('[data-do-end]'), 40)
    await expect.poll(() => stored(page, 'Call the bank')).toMatchObject([{ endTime: '13:30' }])
    // The click of a drag opens nothing; a press that hardly moves does.
    await expect(page.getByRole('dialog')).toHaveCount(0)
    // Escape comes while the button is still down, so the drag is dropped, and the mouse is
    // released separately below.
    await pull(page, call.locator('[data-do-end]'), 200, () => page.keyboard.press('Escape'))
    await page.mouse.up()
    await expect(page.locator('[data-do-preview]')).toHaveCount(0)
    // The first undo leads from 13:30 to 13:15, which shows that the dropped drag left no step of
    // its own.
    await page.keyboard.press('Control+z')
    await expect.poll(() => stored(page, 'Call the bank')).toMatchObject([{ endTime: '13:15' }])
    await page.keyboard.press('Control+z')
    await expect.poll(() => stored(page, 'Call the bank')).toMatchObject([{ endTime: '12:50' }])
  })

  test('an estimate is moved, a point drawn out, and either is kept as it is shown', async ({ page }) => {
    await openDay(page)
    const review = deed(page, 'Design review')
    await expect(review).toContainText('~11:00 AM–12:10 PM · Estimated')
    // Three pixels still count as a press and open the deed instead of moving it.
    await pull(page, review, 3)
    await expect(page.getByRole('dialog', { name: 'Design review' })).toBeVisible()
    await page.keyboard.press('Escape')
    // Keeping the estimate turns it into a recorded time with the same hours, and undo makes it an
    // estimate again.
    await press(page, 'Keep as shown: Design review')
    await expect(review).toContainText('11:00 AM–12:10 PM · Completed')
    await page.keyboard.press('Control+z')
    await expect(review).toContainText('Estimated')
    // 160 pixels are one hour: both ends move, from 11:00–12:10 to 12:00–13:10, and the length of
    // 70 minutes stays.
    await pull(page, review, 160)
    await expect.poll(() => stored(page, 'Design review')).toMatchObject([{ startTime: '12:00', endTime: '13:10' }])

    await page.keyboard.press('ArrowRight')
    // Pulled upwards, the point gets a start before it and remains the end, at 08:40.
    await pull(page, deed(page, 'Water the plants'), -120)
    await expect.poll(() => stored(page, 'Water the plants')).toMatchObject([{ timing: 'timed', endTime: '08:40' }])
  })

  test('a press on an empty hour records something there, and the next session begins where one ended', async ({
    page,
  }) => {
    await openDay(page)
    const lane = await middleOf(page.locator('[data-do-lane]'))
    const top = await topOf(page.locator('[data-do-lane]'))
    // 8.25 hours below the top of the lane is 8:15. The new deed is given 30 minutes and so ends
    // at 8:45.
    await page.mouse.click(lane.x, top + 160 * 8.25)
    const editor = page.getByRole('dialog')
    await editor.getByLabel('Title').fill('Read the paper')
    await page.keyboard.press('Enter')
    await expect(deed(page, 'Read the paper')).toContainText('8:15 AM–8:45 AM')
    await press(page, `Continue: Call the bank`)
    // The call ended at 12:50, and the next session is offered from the quarter hour, 12:45.
    await expect(editor).toContainText('12:45 PM')
    await page.keyboard.press('Escape')
  })

  test('what lies outside the hours of the day shows them all', async ({ page }) => {
    await page.addInitScript(() => {
      localStorage.setItem('dar-adarave-day-windows', '{"defaults":{"start":"07:30","stop":"20:15"}}')
    })
    await openDay(page)
    await press(page, 'Show only START to END')
    const hours = page.locator('[data-ruza-view] [data-hour]')
    // From 07:30 to 20:15 the day touches the hours 7 to 20, which makes 14 rows.
    await expect(hours).toHaveCount(14)
    await press(page, 'Add Do')
    const editor = page.getByRole('dialog')
    await editor.getByLabel('Title').fill('Looked at the stars')
    for (const field of ['Start', 'End']) {
      await editor.getByRole('button', { name: field }).click()
      // The clock opens on top of the editor, so it is the last dialog. Its last button confirms
      // the time.
      const clock = page.getByRole('dialog').last()
      await clock.getByRole('button', { name: 'AM', exact: true }).click()
      await clock.getByRole('button').last().click()
    }
    await editor.getByRole('button', { name: 'Add Do' }).click()
    await expect(deed(page, 'Looked at the stars')).toBeInViewport()
    // The deed lies in the morning before 07:30, and all 24 rows appear so that it can be seen.
    // The following day shows 14 again, so the choice of hours itself was not changed.
    await expect(hours).toHaveCount(24)
    await page.keyboard.press('ArrowRight')
    await expect(hours).toHaveCount(14)
  })

  test('the way in from elsewhere leads to the minute, from another space and on the same day', async ({ page }) => {
    await page.goto(`/?layout=classic&view=week&date=${yesterday}`)
    const open = async () => {
      await page.keyboard.press('3')
      await page.locator('[data-ruza-past-do^="manual:Wrote letters"]').first().click()
      await press(page, 'Open in RUZA')
    }
    await open()
    await expect(deed(page, 'Wrote letters')).toBeInViewport()
    await page.locator('[data-do-lane]').hover()
    // Scrolls to the top, far from the deed at 23:30. Opening it again changes no date this time,
    // and the view has to go back to it all the same.
    await page.mouse.wheel(0, -5000)
    await expect(deed(page, 'Wrote letters')).not.toBeInViewport()
    await open()
    await expect(deed(page, 'Wrote letters')).toBeInViewport()
  })

  test('a ledger that cannot be read is read again on demand', async ({ page }) => {
    await page.route('**/ledgerWorker*', route => route.abort())
    // Goes to the address directly, as `openDay` would wait for the lane.
    await page.goto(`/?layout=classic&view=ruza&date=${yesterday}`)
    await expect(page.getByRole('alert')).toContainText('Could not load RUZA.')
    // The route has to be lifted before the retry, or the worker's script would be cut off again.
    await page.unrouteAll()
    await press(page, 'Retry loading')
    await expect(deed(page, 'Morning run')).toBeVisible()
  })

  test('a past that cannot be opened is not shown as an empty one', async ({ page }) => {
    await page.route('**/ledgerWorker*', async route => {
      const response = await route.fetch()
      // Here the worker does start, but its first attempt to open the database throws. The lane
      // appears, and the message has to say that the past is missing.
      await route.fulfill({ response, body: `IDBFactory.prototype.open = null;${await response.text()}` })
    })
    await openDay(page)
    await expect(page.getByText('Could not load RUZA.')).toBeVisible()
  })

  test('puts up no barriers', async ({ page }) => {
    await openDay(page)
    const notes = page.getByRole('button', { name: 'Notes', exact: true })
    await notes.press('Enter')
    await expect(page.getByRole('complementary', { name: 'Notes' })).toBeVisible()
    // Opening the notes must leave the focus on their button, so that the keys go on from there.
    await expect(notes).toBeFocused()
    await expectAccessible(page, '.opacity-50, [data-date-column]')
  })
})

test.describe('on a phone', () => {
  // `stored` replaces the value set for the whole file, so the guest and the plan are spread in
  // again.
  test.use({ ...phone, stored: { ...guest, ...planAndDeed, 'dar-adarave-mobile-default-view': '"ruza"' } })

  test('a tap widens either side, and side by side lasts', async ({ page }) => {
    await page.goto('/?layout=classic')
    await press(page, 'Timeline')
    await expect(page.getByRole('heading', { name: 'Plan' })).toBeVisible()
    await page.getByRole('button', { name: 'Widen Do' }).last().tap()
    await expect(deed(page, 'Sort the mail')).toBeVisible()
    // On its bar: the task is ringed, too, on both sides.
    const bar = page.locator('[data-ruza-bar-task="Sort the mail"]')
    await bar.tap()
    await expect(bar).toHaveCSS('outline-style', 'solid')
    await expect(planned(page, 'Sort the mail')).toHaveCSS('outline-style', 'solid')

    await press(page, 'Side by side')
    const [plan, done] = [planned(page, 'Sort the mail'), deed(page, 'Sort the mail')]
    // From 9:00 to 9:05
    await expect.poll(async () => (await topOf(done)) - (await topOf(plan))).toBeCloseTo((161 * 5) / 60, 0)
    // After the reload both sides must be in sight without a press on "Side by side", so the
    // choice was kept.
    await page.reload()
    await press(page, 'Timeline')
    await expect(done).toBeVisible()
    await expect(plan).toBeVisible()

    await press(page, /^Previous/)
    await expect(deed(page, 'Call the bank')).toBeVisible()
    await expectAccessible(page, '.opacity-50, [data-date-column]')
    // A second press ends the pairing and leaves the side of the deeds alone on the page.
    await press(page, 'Side by side')
    await expect(page.getByRole('heading', { name: 'Do', exact: true })).toBeVisible()
    await expect(page.getByRole('heading', { name: 'Plan' })).toHaveCount(0)
  })

  test('Check, Statistics and the editor close by Back', async ({ page }) => {
    await page.goto('/?layout=classic')
    await press(page, 'Timeline')
    // The steps are counted anew for each of the three. A dialog that left one behind in the
    // history would raise the count for the next.
    for (const name of ['Check', 'Statistics', 'Add Do']) {
      await page.getByRole('button', { name, exact: true }).tap()
      await expect(page.getByRole('dialog')).toBeVisible()
      // One is that of the tab.
      await expectStepsBack(page, 2)
      await page.goBack()
      await expect(page.getByRole('dialog')).toHaveCount(0)
      await expectStepsBack(page, 1)
    }
    await expect(page.locator('[data-ruza-view]')).toBeVisible()
  })
})
