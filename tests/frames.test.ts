/*
 * Drives frames, the coloured stretches of a day that tasks can be scheduled into, on a desk and
 * on a phone. Starting plans are built by small helpers and put into the store; the tests then
 * work through menus and dialogs and read the stored frames back. Places in a column are clicked
 * by arithmetic on its measured box, so the hours in the tests depend on the height and span of
 * the column. The steps of a test build on each other, most of all where changes are undone at the
 * end.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, expectAccessible, guest, phone, readStored, test } from './fixture'
import { middleOf, openTab, pull } from './gestures'

const today = '2026-03-11'
/**
 * Day 3 is Wednesday, the weekday of the date above, so a frame shows on that day unless the extra
 * fields say otherwise.
 */
const frame = (id: string, start: string, end: string, fields = {}) => ({
  id,
  label: id,
  start,
  end,
  days: [3],
  color: 'bg-amber-200',
  enabled: true,
  bufferMinutes: 5,
  ...fields,
})
/**
 * The call from 10:45 to 11:00 narrows a frame from 10:00 to 11:00, and of the two inbox tasks
 * only the one of 30 minutes fits into what is left.
 */
const storing = (...frames: object[]) => ({
  ...guest,
  'dar-adarave-use-24h-clock': 'true',
  'dar-adarave-gtd-frames': JSON.stringify(frames),
  'dar-adarave-tasks': JSON.stringify([
    { id: 'call', title: 'Call', date: today, startTime: '10:45', duration: 15, color: 'bg-blue-500' },
  ]),
  'dar-adarave-unscheduled': JSON.stringify([
    { id: 'report', title: 'Write the report', duration: 30, color: 'bg-teal-500' },
    { id: 'book', title: 'Read the handbook', duration: 90, color: 'bg-teal-500' },
  ]),
})

const framesIn = (page: Page) => readStored(page, 'dar-adarave-gtd-frames')
const band = (page: Page, id: string) => page.locator(`[data-frame="${id}"]`)
/**
 * A string must match the whole name, a pattern any part of it. One dialog at most may be open, or
 * the locator is ambiguous.
 */
const choose = (page: Page, name: string | RegExp) =>
  page
    .getByRole('dialog')
    .getByRole('button', { name, exact: typeof name === 'string' })
    .click()

/** Presses the other mouse button in a date's column, at this hour. */
async function pressHour(page: Page, column: Locator, hour: number, { hours = 24, share = 0.9 } = {}) {
  const { x, y, width, height } = await middleOf(column)
  // The hour counts from the top of the column. Hour 2 of 8 lies a quarter of the way down, and
  // two pixels more keep the click off the line itself. A share of 0.9 is near the right edge, 0.2
  // near the left.
  await page.mouse.click(x + (share - 0.5) * width, y - height / 2 + (hour * height) / hours + 2, { button: 'right' })
}

async function pickTime(page: Page, side: 'Start' | 'End', hour: string) {
  await page.getByRole('dialog').getByRole('button', { name: side }).click()
  const clock = page.getByRole('dialog', { name: 'Set Time' })
  // Exact, since '1' would also be found in '13'.
  await clock.getByRole('group').getByRole('button', { name: hour, exact: true }).click()
  await clock.getByRole('button', { name: 'OK' }).click()
}

test.describe('on a desk', () => {
  test.use({ stored: storing(), viewport: { width: 1700, height: 950 } })

  test('a frame for one day: made at 10:00, filled from the inbox, moved, pulled, skipped, and brought back', async ({
    page,
  }) => {
    await page.goto('/?layout=classic&view=day')
    const afternoon = page.locator('[data-date-column]').nth(1)
    await expect(afternoon).toBeVisible()
    // The column covers eight hours from 08:00, so hour 2 is 10:00.
    await pressHour(page, afternoon, 2, { hours: 8, share: 0.2 })
    await choose(page, 'Add a Frame (10:00 – 11:00)')
    await expect(page.getByRole('dialog')).toContainText('For Wednesday, March 11, 2026 only')
    // Enter with an empty name must be refused and leave the dialog open for the name.
    await page.keyboard.press('Enter')
    await expect(page.getByRole('alert')).toHaveText('Frame needs a name')
    await expectAccessible(page, '[data-task-id]')
    await page.getByLabel('Name').fill('Deep work')
    await page.keyboard.press('Enter')
    await expect.poll(() => framesIn(page)).toMatchObject([{ singleDate: today, start: '10:00', end: '11:00' }])

    const work = page.locator('[data-frame]')
    // 2.6 hours below 08:00 is about 10:36. That stays free between the report, which will lie
    // from 10:00 to 10:30, and the call at 10:45, so the click meets the frame and not a task.
    const openMenu = () => pressHour(page, afternoon, 2.6, { hours: 8 })
    await expect(work).toHaveText('Deep work')
    await openMenu()
    await choose(page, 'Manually schedule')
    // Before the call 45 minutes are free, and five fewer are offered. That is enough for the
    // report of 30 but not for the handbook of 90.
    await expect(page.getByText('40 min available')).toBeVisible()
    await expect(page.getByRole('button', { name: /^Read the handbook/ })).toBeDisabled()
    await choose(page, /^Write the report/)
    await expect
      .poll(() => readStored(page, 'dar-adarave-tasks'))
      .toMatchObject([{}, { startTime: '10:00', date: today }])
    await choose(page, 'OK')
    // The task lies on the line of its name.
    await expect(work).toHaveText('')

    const exception = async () => (await framesIn(page))[0].exceptions[today]
    await openMenu()
    await choose(page, 'Adjust time')
    // Midnight as an end is the end of the day, so it shows as 24:00 and not as 00:00.
    await pickTime(page, 'End', '00')
    await expect(page.getByRole('dialog').getByRole('button', { name: 'End' })).toHaveText('24:00')
    // 08:00 lies before the start at 10:00, so saving is refused and the dialog stays open for the
    // next try.
    await pickTime(page, 'End', '8')
    await choose(page, 'Save')
    await expect(page.getByRole('alert')).toHaveText('End time must be after start time')
    await pickTime(page, 'End', '13')
    await choose(page, 'Save')
    await expect.poll(exception).toMatchObject({ start: '10:00', end: '13:00' })

    const { height } = await middleOf(work)
    // The frame now lasts three hours, so a third of its height is one hour, and pulling the lower
    // edge up by that much moves the end from 13:00 to 12:00.
    await pull(page, work.locator('[data-frame-edge="bottom"]'), -height / 3)
    await expect.poll(exception).toMatchObject({ end: '12:00' })
    await openMenu()
    await choose(page, 'Skip this day')
    await expect(work).toHaveCount(0)
    // Three undos in reverse order: the skip goes and the end is 12:00, then the pull goes and it
    // is 13:00, then the adjusted time goes and the day has no exception left.
    for (const end of ['12:00', '13:00', undefined]) {
      await page.keyboard.press('Control+z')
      await expect(work).toHaveCount(1)
      await expect.poll(async () => (await exception())?.end).toBe(end)
    }
  })

  test('by keys: a frame for weekday mornings, which another window may change meanwhile', async ({
    page,
    context,
  }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Frames', exact: true }).focus()
    await page.keyboard.press('Enter')
    await page.getByRole('button', { name: 'Create Frame' }).press('Enter')
    // Typed without choosing a field, so the name must have the focus when the form opens.
    await page.keyboard.type('Mornings')
    await page.keyboard.press('Enter')
    await expect.poll(() => framesIn(page)).toMatchObject([{ days: [1, 2, 3, 4, 5], start: '09:00', end: '12:00' }])
    await page.getByRole('button', { name: /^Mornings/ }).press('Enter')
    // Left unsaved while the other window changes the same frame.
    await page.getByLabel('Name').fill('Early')

    // A page of the same context shares the local store, so its change reaches the first window.
    const other = await context.newPage()
    await other.goto('/?layout=classic')
    await other.getByRole('button', { name: 'Frames', exact: true }).click()
    await other.getByRole('button', { name: /^Mornings/ }).click()
    await other.getByRole('button', { name: 'Teal' }).click()
    await other.getByRole('button', { name: 'Save Changes' }).click()
    await expect.poll(() => framesIn(page)).toMatchObject([{ color: 'bg-teal-200' }])
    await page.getByRole('button', { name: 'Save Changes' }).click()
    // Saving must write only what was changed here: the new name, with the colour from the other
    // window kept.
    await expect.poll(() => framesIn(page)).toMatchObject([{ label: 'Early', color: 'bg-teal-200' }])
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toHaveCount(0)
  })

  test.describe('where frames lie upon each other', () => {
    // The short frame lies wholly within the long one and would be out of reach if the long one
    // were on top.
    test.use({ stored: storing(frame('short', '14:00', '15:00'), frame('long', '13:00', '16:00')) })

    for (const view of ['day', 'multi', 'week']) {
      test(`each can be reached, and all menus stay in the window: ${view}`, async ({ page }) => {
        await page.goto(`/?layout=classic&view=${view}`)
        // In the week view a band is found by its title, in the others by its frame id.
        const bands = view === 'week' ? page.locator('[data-week-col] [title=short]') : band(page, 'short')
        await bands.first().click({ button: 'right' })
        const menu = page.getByRole('dialog', { name: 'short' })
        await expect(menu).toBeInViewport({ ratio: 1 })
        await page.keyboard.press('Escape')

        const columns = page.locator(view === 'week' ? '[data-week-col]' : '[data-date-column]')
        await columns.last().evaluate(column => column.scrollIntoView({ block: 'end' }))
        const { x, y, width, height } = await middleOf(columns.last())
        // Three pixels above the end of the column, or above the lower edge of the window if the
        // column reaches further. 950 is the window height set for these tests, so the two must
        // change together.
        await page.mouse.click(x - width / 4, Math.min(y + height / 2, 950) - 3, { button: 'right' })
        await expect(page.getByRole('dialog', { name: /^Add a Frame \(23:45 – 24:00\)/ })).toBeInViewport({ ratio: 1 })
      })
    }
  })
})

test.describe('on a phone', () => {
  // The default view is stored as JSON, hence the quotes within the string.
  test.use({
    ...phone,
    stored: { ...storing(frame('Deep work', '10:00', '12:00')), 'dar-adarave-mobile-default-view': '"list"' },
  })

  test('a page of the settings holds them, and Back closes one thing at a time', async ({ page }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Settings')
    await page.getByRole('button', { name: 'Frames', exact: true }).tap()
    await page.getByRole('button', { name: 'Add Frame' }).tap()
    await page.getByLabel('Name').fill('Errands')
    await page.getByRole('button', { name: 'Create Frame' }).tap()
    await expect(page.getByRole('alert')).toHaveText(/^Overlaps with "Deep work" on Wed/)
    await expect(page.getByRole('alert')).toBeInViewport()
    await expectAccessible(page)
    // A new frame starts with the weekdays chosen, Wednesday among them. This tap takes Wednesday
    // out, and with it the overlap with Deep work.
    await page.getByRole('button', { name: 'Wed' }).tap()
    await page.getByRole('button', { name: 'Create Frame' }).tap()
    await page.getByRole('button', { name: /^Errands/ }).tap()
    await expect(page.getByRole('heading', { name: 'Edit Frame' })).toBeVisible()
    // The first Back leaves the form for the list of frames, the second the list for the settings.
    await page.goBack()
    await expect(page.getByRole('button', { name: /^Errands/ })).toBeVisible()
    await page.goBack()
    await expect(page.getByRole('button', { name: 'Frames', exact: true })).toBeVisible()
  })

  test('the list of a day opens the menu of a frame', async ({ page }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Timeline')
    await page.getByRole('button', { name: /^Deep work/ }).tap()
    await expect(page.getByRole('dialog', { name: 'Deep work' })).toBeInViewport({ ratio: 1 })
    await choose(page, 'Adjust time')
    // Back closes the dialog alone; the list of the day must still be there.
    await page.goBack()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(page.getByRole('button', { name: /^Deep work/ })).toBeVisible()
  })
})
