/*
 * Tries the timelines of day, week and schedule in a real browser: where a dragged task lands,
 * what stays in place while the clock moves on, and what is kept of text typed on a card. Each
 * group of tests sets its own store, viewport and, where it matters, the present time; the tests
 * then act by pointer, key or touch and compare positions on the screen with the records in the
 * local store. Many of them measure a point once and press it again later, so that a layout which
 * shifts under the pointer makes them fail. The page's clock is moved by hand, so what depends on
 * time happens only when a test lets it pass.
 */
import type { BrowserContext, Locator, Page } from '@playwright/test'
import { expect, guest, longDone, openWith, phone, readStored, test } from './fixture'
import { drag, middleOf, type Point, pull, touch } from './gestures'

const today = '2026-03-11'
/**
 * The title is the id, so a card can be found by either. The fields come last and can replace the
 * usual ones.
 */
const task = (id: string, date: string, startTime: string, fields = {}) => ({
  id,
  title: id,
  date,
  startTime,
  duration: 60,
  color: 'bg-blue-500',
  ...fields,
})

/**
 * The frame is set for day 3, a Wednesday like today. The train at 05:00 on Friday is early enough
 * to be hidden when the week starts at seven, and the idea has neither date nor time, so it starts
 * in the inbox.
 */
const stored = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([
    task('meeting', today, '09:00'),
    task('evening class', today, '19:30', { duration: 90 }),
    task('train', '2026-03-13', '05:00'),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([{ ...task('idea', '', ''), date: null, startTime: null }]),
  'dar-adarave-gtd-frames': JSON.stringify([
    { id: 'frame', label: 'Deep work', start: '13:00', end: '15:00', days: [3], color: 'bg-amber-200', enabled: true },
  ]),
  'dar-adarave-projects': JSON.stringify([
    {
      id: 'novel',
      title: 'Novel',
      status: 'active',
      hyperzelvo: { enabled: true, scheduledDate: today, isRecurring: false, scheduledTime: '10:30' },
    },
  ]),
}

/**
 * Undefined if the list is not stored or has no such record, so it can be polled until the record
 * appears.
 */
const readRecord = async (page: Page, list: string, id: string): Promise<unknown> =>
  (await readStored(page, `dar-adarave-${list}`))?.find((record: { id: string }) => record.id === id)

/**
 * Can match several elements, since a task may be drawn in two columns or also in the inbox. Where
 * that happens, a test narrows it down.
 */
const block = (page: Page, id: string) => page.locator(`[data-task-id="${id}"]`)
/**
 * An element without a box gives NaN, which fails every comparison of numbers, so something that
 * is not drawn cannot pass as being in the right place.
 */
const topOf = async (locator: Locator) => (await locator.boundingBox())?.y ?? Number.NaN
const bottomOf = async (locator: Locator) => (await topOf(locator)) + ((await locator.boundingBox())?.height ?? 0)
/** Answers what stores tasks there. */
async function openOtherWindow(context: BrowserContext) {
  // A page of the same context shares the local store, and a write in one is reported to the other
  // by the browser's storage event. This stands for a second window of the planner.
  const other = await context.newPage()
  await other.goto('/storage-bridge.html')
  // Replaces the whole list, so a caller has to pass along the tasks that should stay.
  return (...tasks: object[]) =>
    other.evaluate(text => localStorage.setItem('dar-adarave-tasks', text), JSON.stringify(tasks))
}
const hourHeight = async (page: Page) => (await middleOf(page.locator('[data-hour]').first())).height

test.describe('on a wide screen', () => {
  test.use({ stored, viewport: { width: 1700, height: 950 } })

  test('the day: a drop lands where the line shows, edges follow the pointer', async ({ page }) => {
    await page.goto('/?layout=classic&view=day')
    await page.getByRole('tab', { name: 'Inbox' }).click()
    await expect(block(page, 'meeting')).toBeVisible()
    const hour = await hourHeight(page)
    const afternoon = await middleOf(page.locator('[data-date-column]').nth(1))
    // `middleOf` gives the centre, so half the height is taken off to reach the upper edge.
    const top = afternoon.y - afternoon.height / 2
    // The pointer is five pixels short of the eighth hour line of the column. The drop must still
    // show 15:00, from which a task of 60 minutes ends at 16:00.
    await drag(page, block(page, 'idea'), { x: afternoon.x, y: top + 8 * hour - 5 }, async () => {
      // It ends with the column.
      await expect(page.locator('[data-drop-line="15:00"]')).toBeVisible()
    })
    await expect.poll(() => readRecord(page, 'tasks', 'idea')).toMatchObject({ date: today, startTime: '15:00' })

    // An hour upwards turns the end from 15:00 into 14:00. It is stored as an exception for today,
    // beside the frame's own times.
    await pull(page, page.locator('[data-frame="frame"] [data-frame-edge="bottom"]'), -hour)
    await expect
      .poll(() => readRecord(page, 'gtd-frames', 'frame'))
      .toMatchObject({
        exceptions: { [today]: { end: '14:00' } },
      })
    // The upper edge goes up by half an hour while the end stays where it is, so the session gets
    // longer and has 90 minutes.
    await pull(page, page.locator('[data-focus-session="novel"] [data-session-edge="top"]'), -hour / 2)
    await expect
      .poll(() => readRecord(page, 'projects', 'novel'))
      .toMatchObject({
        hyperzelvo: { scheduledTimeOverrides: { [today]: '10:0' }, scheduledDurationOverrides: { [today]: 90 } },
      })
  })

  // One step to the right leads the day view to 12 March and the week view to the week that ends
  // on 21 March. The selectors name the last column, where a date left over from before would
  // show.
  for (const [view, column, day] of [
    ['day', '[data-date-column]:last-child > :first-child', 'Mar 12'],
    ['week', '[data-day-header]:last-child > button', 'Mar 21'],
  ] as const) {
    test(`a press right after an arrow key adds to the ${view} that was asked for`, async ({ page }) => {
      await page.goto(`/?layout=classic&view=${view}`)
      await expect(block(page, 'meeting')).toBeVisible()
      // In one turn of the page: so quick is only a slow device.
      await page.evaluate(async column => {
        document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true }))
        // Lets waiting microtasks run but no timer, so the click comes before anything that the
        // page has put off until later.
        await new Promise<void>(queueMicrotask)
        // Looked up only after the key, so it is the element that stands there at that moment.
        document.querySelector<HTMLElement>(column)?.click()
      }, column)
      await expect(page.getByRole('dialog')).toContainText(day)
    })
  }

  test('the day: subtasks are listed in sight, and go one after the other at one place', async ({ page }) => {
    await openWith(
      page,
      { 'dar-adarave-tasks': JSON.stringify([task('trip', today, '12:00')]) },
      '/?layout=classic&view=day',
    )
    await block(page, 'trip').getByRole('button', { name: 'Notes' }).click()
    const field = page.getByLabel('Add subtask')
    for (const title of 'abcdef') {
      await field.pressSequentially(title)
      await page.keyboard.press('Enter')
    }
    // The whole field must be in view, even after six subtasks have pushed it down.
    await expect(field).toBeInViewport({ ratio: 1 })
    // Measured once. When c is deleted, d moves up into its place and then e, so three clicks on
    // the same spot leave a, b and f.
    const { x, y } = await middleOf(page.getByRole('button', { name: 'Delete subtask: c' }))
    for (const count of [5, 4, 3]) {
      await page.clock.runFor(1000)
      await page.mouse.click(x, y)
      await expect(page.getByRole('button', { name: /^Delete subtask/ })).toHaveCount(count)
    }
    await expect(page.getByRole('button', { name: /^Delete subtask/ }).first()).toHaveAccessibleName(/a$/)
  })

  test('the day: the mark of its beginning is whole where a column begins', async ({ page }) => {
    const dayWindows = JSON.stringify({ defaults: { start: '08:00', stop: '20:00' } })
    await openWith(page, { 'dar-adarave-day-windows': dayWindows }, '/?layout=classic&view=day')
    const [mark, column] = [page.getByText('start', { exact: true }), page.locator('[data-date-column]').nth(1)]
    // A missing column counts as infinitely far down, so the comparison fails instead of passing
    // by chance.
    expect((await mark.boundingBox())?.y).toBeGreaterThanOrEqual((await column.boundingBox())?.y ?? Infinity)
  })

  test('the day: the mark of its beginning leaves the name of the first routine free', async ({ page }) => {
    const stretch = { id: 'stretch', name: 'Stretch', bucket: 'everyday', startTime: '08:00', duration: 15 }
    const plan = {
      'dar-adarave-day-windows': JSON.stringify({ defaults: { start: '08:00', stop: '20:00' } }),
      'dar-adarave-routines-enabled': 'true',
      'dar-adarave-routines-date': today,
      'dar-adarave-today-routines': JSON.stringify([stretch]),
    }
    await openWith(page, plan, '/?layout=classic&view=day')
    // From each centre, half the width leads to the edge: the right edge of the name must lie left
    // of the left edge of the mark.
    const [mark, name] = await Promise.all([
      middleOf(page.getByText('start', { exact: true })),
      middleOf(page.locator('[data-routine=stretch]').getByText('Stretch')),
    ])
    expect(name.x + name.width / 2).toBeLessThan(mark.x - mark.width / 2)
  })

  test('the days of a week stand under their own names while the next one comes', async ({ page }) => {
    await page.goto('/?layout=classic&view=week')
    await expect(page.locator('[data-week-col="2026-03-08"]')).toBeVisible()
    await page.evaluate(() => {
      const read = (name: string) =>
        Array.from(document.querySelectorAll(`[${name}]`), element => element.getAttribute(name)).join()
      // Looks after every change of the document, so a mismatch that lasts only for a moment is
      // caught as well. The page title serves as the flag, which the test can read at the end.
      const observer = new MutationObserver(() => {
        const columns = read('data-week-col')
        // No columns at all is fine, as in the schedule. If there are some, their dates must be
        // those of the headers in the same order.
        if (columns && columns !== read('data-day-header')) document.title = 'wrong names'
      })
      observer.observe(document.body, { subtree: true, childList: true, attributes: true })
    })
    await page.keyboard.press('ArrowRight')
    await expect(page.locator('[data-week-col="2026-03-21"]')).toBeVisible()
    await expect(page).not.toHaveTitle('wrong names')

    // From another week of the schedule, right after it was asked for.
    await page.keyboard.press('5')
    // The schedule has no week columns, so their absence tells that the change of view is
    // complete.
    await expect(page.locator('[data-week-col]')).toHaveCount(0)
    // Goes on by a week and back to the week view at once. The week that comes must be the one
    // just asked for, which ends on 28 March, and not the one of 21 March.
    await page.evaluate(async () => {
      for (const key of ['ArrowRight', '3']) {
        document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
        await new Promise<void>(queueMicrotask)
      }
    })
    await expect(page.locator('[data-week-col="2026-03-28"]')).toBeVisible()
    await expect(page).not.toHaveTitle('wrong names')
  })

  test('the last week keeps what repeats, and each day its own lane, until the next one has come', async ({ page }) => {
    const daily = { recurrence: { type: 'daily', startDate: '2026-01-01' } }
    // One series with a time and one for the whole day. As both repeat daily, each column has
    // something to show at every moment, and an empty one is a mistake.
    const series = [task('stretch', '', '10:00', daily), task('vitamins', '', '00:00', { ...daily, isAllDay: true })]
    const more = {
      'dar-adarave-recurring-tasks': JSON.stringify(series),
      'dar-adarave-week-view-mode': JSON.stringify('rolling'),
    }
    await openWith(page, more, '/?layout=classic&view=week')
    // The rolling week runs from today to 17 March. The arrow then leads to the week from 15 to 21
    // March, so three days are in both.
    await expect(page.locator('[data-week-col="2026-03-17"]')).toBeVisible()
    await page.evaluate(() => {
      const read = (name: string) =>
        Array.from(document.querySelectorAll(`[${name}]`), element => element.getAttribute(name)).join()
      const observer = new MutationObserver(() => {
        // The lanes for all-day tasks must carry the same dates as the columns, in the same order.
        // The second check looks for a column without a single task.
        if (read('data-week-col') !== read('data-all-day')) document.title = 'wrong lanes'
        if (document.querySelector('[data-week-col]:not(:has([data-task-id]))')) document.title = 'an empty day'
      })
      observer.observe(document.body, { subtree: true, childList: true, attributes: true })
    })
    // From today on, and then from the first day of the week: some days are in both.
    await page.keyboard.press('ArrowRight')
    await expect(page.locator('[data-week-col="2026-03-21"]')).toBeVisible()
    // Twelve more weeks without a pause, so a new week is asked for while earlier ones may still
    // be on their way. 84 days after 21 March is 13 June.
    for (let week = 0; week < 12; week++) await page.keyboard.press('ArrowRight')
    await expect(page.locator('[data-week-col="2026-06-13"]')).toBeVisible()
    await expect(page.locator('[data-week-col="2026-06-07"]')).toBeVisible()
    await page.keyboard.press('t')
    await expect(page.locator('[data-week-col="2026-03-11"]')).toBeVisible()
    await expect(page.locator('[data-week-col="2026-03-17"]')).toBeVisible()
    // Any title will do that begins with neither of the two flags.
    await expect(page).toHaveTitle(/^(?!wrong lanes|an empty day)/)
  })

  test('the day keeps what has no time to two rows, however long the titles', async ({ page }) => {
    // The number keeps the titles apart, which are the ids as well.
    const chores = Array.from({ length: 12 }, (_, id) =>
      task(`A chore with a long name, number ${id}`, today, '00:00', { isAllDay: true }),
    )
    await openWith(page, { 'dar-adarave-tasks': JSON.stringify(chores) }, '/?layout=classic&view=day')
    // Of the twelve chores seven are shown and five are counted.
    await expect(page.getByRole('button', { name: '+5 more' })).toBeVisible()
    expect((await middleOf(page.locator('[data-all-day]'))).height).toBeLessThan(100)
  })

  test('the week: a task moves to another day, opens beside itself, and hidden hours are told', async ({ page }) => {
    // Runs before the scripts of the page, so the first drawing of the week already starts at
    // seven.
    await page.addInitScript(() => localStorage.setItem('dar-adarave-week-timeline-start-hour', '7'))
    await page.goto('/?layout=classic&view=week')
    await expect(block(page, 'train')).toHaveCount(0)
    // The label tells the hour at which the view starts and how many tasks are hidden above it:
    // the train at 05:00. Pressing it brings those hours back.
    await page.getByRole('button', { name: '▲ 7AM · 1' }).click()
    await expect(block(page, 'train')).toBeVisible()

    // Measured only after the hidden hours are shown, because they change the height of the
    // column. Its middle is then noon, the time expected below.
    const friday = await middleOf(page.locator('[data-week-col="2026-03-13"]'))
    await drag(page, block(page, 'meeting'), friday, async () => {
      // Over the dates, nothing is promised.
      await page.mouse.move(friday.x, 100, { steps: 2 })
      // A second move over the dates, since a line left over from before would have to go with it.
      await page.mouse.move(friday.x, 101)
      await expect(page.locator('[data-drop-line]')).toHaveCount(0)
      await page.mouse.move(friday.x, friday.y - 1)
      await page.mouse.move(friday.x, friday.y)
      await expect(page.locator('[data-drop-line="12:00"]')).toBeVisible()
    })
    await expect
      .poll(() => readRecord(page, 'tasks', 'meeting'))
      .toMatchObject({
        date: '2026-03-13',
        startTime: '12:00',
      })

    const card = page.locator('[data-notes-area]')
    // The first click opens the card beside the task and the second closes it. Space opens it too,
    // while Enter goes straight to the editor.
    await block(page, 'meeting').click()
    await expect(card).toContainText('meeting')
    await block(page, 'meeting').click()
    await expect(card).toHaveCount(0)
    await block(page, 'meeting').press('Space')
    await expect(card).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(card).toHaveCount(0)
    await block(page, 'meeting').press('Enter')
    await expect(page.getByRole('combobox', { name: 'Title' })).toHaveValue('meeting')
  })

  test('the week: a routine without a time gets one', async ({ page }) => {
    const stretch = { id: 'r', name: 'Stretch', bucket: 'everyday', isAllDay: true }
    const routines = { 'dar-adarave-routines-date': today, 'dar-adarave-today-routines': JSON.stringify([stretch]) }
    await openWith(page, { 'dar-adarave-routines-enabled': 'true', ...routines }, '/?layout=classic&view=week')
    const column = await middleOf(page.locator(`[data-week-col="${today}"]`))
    await drag(page, page.locator('[data-all-day-row]').getByText('Stretch'), column)
    // Any hour from 10 to 19 passes; the point is that the routine now has a time and no longer
    // counts as all-day.
    await expect
      .poll(() => readRecord(page, 'today-routines', 'r'))
      .toMatchObject({ isAllDay: false, startTime: expect.stringMatching(/^1\d:/) })
  })

  test('the week: a block too narrow for a letter keeps its name, its card and its menu', async ({ page }) => {
    // Fourteen tasks at the same hour have to share the width of one day.
    const crowd = Array.from({ length: 14 }, (_, index) => task(`crowd ${index}`, today, '09:00'))
    await openWith(page, { 'dar-adarave-tasks': JSON.stringify(crowd) }, '/?layout=classic&view=week')
    // The block shows no text, so it is found by its accessible name alone.
    const sliver = page.locator('[data-week-col]').getByRole('button', { name: 'crowd 5', exact: true })
    await expect(sliver).toBeEmpty()
    await sliver.click()
    await expect(page.locator('[data-notes-area]')).toContainText('crowd 5')
    // The focus must go into the open card, not on to the next block.
    await page.keyboard.press('Tab')
    await expect(page.locator('[data-notes-area] :focus')).toBeAttached()
    await page.keyboard.press('Escape')
    await sliver.click({ button: 'right' })
    await expect(page.getByRole('dialog')).toContainText('Edit')
  })

  test('the week at 150 %: the last hour can be reached', async ({ page }) => {
    await page.goto('/?layout=classic&view=week')
    const hour = await hourHeight(page)
    await page.mouse.move(1000, 600)
    await page.keyboard.down('Control')
    // With Control held, the wheel zooms. Five steps are expected to bring the hour to one and a
    // half times its height.
    for (let step = 0; step < 5; step++) await page.mouse.wheel(0, -50)
    await page.keyboard.up('Control')
    // A box is measured in 64ths of a pixel.
    await expect.poll(() => hourHeight(page)).toBeCloseTo(hour * 1.5, 1)
    // Farther than the week is high, so the view ends up at its lower end.
    await page.mouse.wheel(0, 9000)
    await expect(page.locator('[data-hour="23"]')).toBeInViewport({ ratio: 0.9 })
  })
})

for (const [when, hour, viewport] of [
  ['at eleven', 11, { width: 1440, height: 900 }],
  // There, the day ends before this hour can stand at the top.
  ['in the evening', 19, { width: 1920, height: 945 }],
] as const) {
  test.describe(when, () => {
    const tasks = JSON.stringify([task('call', today, `${hour}:00`)])
    // One minute before the task begins, so that its start falls within the two minutes that pass
    // below.
    const now = `${today}T${hour - 1}:59:00+01:00`
    test.use({ viewport, now, stored: { ...guest, 'dar-adarave-tasks': tasks } })

    test('a task that begins stands right below the header, and is ticked and opened again on one place', async ({
      page,
    }) => {
      await page.goto('/?layout=classic')
      const call = page.locator('[data-date-column] [data-task-id="call"]')
      await expect(call).toBeVisible()
      await page.clock.runFor(120_000)
      const line = page.getByRole('paragraph').filter({ hasText: 'Now: call' })
      // The upper edge of the card must meet the lower edge of the line, to within half a pixel.
      await expect.poll(async () => (await topOf(call)) - (await bottomOf(line))).toBeCloseTo(0, 0)
      // The button would offer a way back to the present hour; the view is already there.
      await expect(page.getByRole('button', { name: 'Refocus timeline' })).toHaveCount(0)

      // Measured once, while the line "Now: call" is shown. The line goes with each tick and
      // returns when the task is opened, and the button must stay under the pointer through both.
      const { x, y } = await middleOf(call.getByRole('button', { name: 'Mark complete' }))
      for (const completed of [true, false, true]) {
        await page.clock.runFor(1000)
        await page.mouse.click(x, y)
        await expect.poll(() => readRecord(page, 'tasks', 'call')).toMatchObject({ completed })
        await expect(line).toHaveCount(completed ? 0 : 1)
      }
    })
  })
}

test.describe('a running task that is done', () => {
  // Runs from 11:30 to 12:30, so at 11:40 it is under way although it is already ticked.
  const tasks = JSON.stringify([task('call', today, '11:30', { completed: true })])
  test.use({ now: `${today}T11:40:00+01:00`, stored: { ...guest, 'dar-adarave-tasks': tasks } })

  for (const [device, answerMs] of [
    ['a device', 0],
    ['a slow device', 1000],
  ] as const) {
    test(`is opened and ticked again on one place: ${device}`, async ({ page }) => {
      await page.goto('/?layout=classic')
      const tick = page.locator('[data-date-column]').getByRole('button', { name: 'Mark incomplete' })
      await expect(tick).toBeInViewport()
      // Makes the device look slow without waiting: after each click, `performance.now` is ahead
      // by the given time, so whatever measures with it sees a late answer.
      await page.evaluate(ms => {
        // The original is kept and bound to `performance`, since the browser refuses the call
        // without its object.
        const now = performance.now.bind(performance)
        let spent = 0
        performance.now = () => now() + spent
        const spend = () => {
          spent += ms
        }
        // In the capture phase the listener on the document runs before those on the elements
        // within it, so the time is already spent when they begin.
        document.addEventListener('click', spend, { capture: true })
      }, answerMs)
      const { x, y } = await middleOf(tick)
      for (const completed of [false, true, false]) {
        await page.clock.runFor(1000)
        await page.mouse.click(x, y)
        await expect.poll(() => readRecord(page, 'tasks', 'call')).toMatchObject({ completed })
      }
    })
  }
})

test('a card that is held below the all-day row scrolls the day up, and lands at midnight', async ({ page }) => {
  // The all-day task is there only so that the row exists, below which the card is held.
  const early = [task('early', today, '03:00'), task('fair', today, '', { isAllDay: true })]
  await openWith(page, { 'dar-adarave-tasks': JSON.stringify(early) }, '/?layout=classic')
  const card = page.locator('[data-date-column]').locator(block(page, 'early'))
  await card.scrollIntoViewIfNeeded()
  const lane = await middleOf(page.locator('[data-all-day-row]'))
  // Half the height below the centre is the lower edge of the row; 12 pixels more put the pointer
  // just under it, onto the hours.
  const [x, y] = [(await middleOf(card)).x, lane.y + lane.height / 2 + 12]
  await drag(page, card, { x, y }, async () => {
    // The scrolling takes a while. Each try moves the pointer by a pixel and back and looks for
    // the midnight line for 100 ms, until it shows.
    await expect(async () => {
      await page.mouse.move(x - 1, y)
      await page.mouse.move(x, y)
      await expect(page.locator('[data-drop-line="00:00"]')).toBeVisible({ timeout: 100 })
    }).toPass()
  })
  await expect.poll(() => readRecord(page, 'tasks', 'early')).toMatchObject({ startTime: '00:00' })
})

test.describe('a task that is dropped on the present hour', () => {
  const tasks = JSON.stringify([task('lunch', today, '12:00')])
  test.use({ now: `${today}T11:45:00+01:00`, stored: { ...guest, 'dar-adarave-tasks': tasks } })

  test('stands where the line was, though the header grows', async ({ page }) => {
    await page.goto('/?layout=classic')
    const lunch = page.locator('[data-date-column]').locator(block(page, 'lunch'))
    await expect(lunch).toBeInViewport()
    const { x, y, height } = await middleOf(lunch)
    const line = page.locator('[data-drop-line="11:30"]')
    // Not a number until the line has been measured; should that not happen, the last comparison
    // fails.
    let top = Number.NaN
    // The point is 80 pixels above the upper edge of the card, which moves the start from 12:00 to
    // 11:30.
    await drag(page, lunch, { x, y: y - height / 2 - 80 }, async () => {
      await expect(line).toBeVisible()
      top = await topOf(line)
    })
    // Now running from 11:30 to 12:30, the lunch is under way at 11:45, so its line joins the
    // header and takes room from the day.
    await expect(page.getByRole('paragraph').filter({ hasText: 'Now: lunch' })).toBeVisible()
    await page.clock.runFor(1000)
    // The card may be less than three pixels from where the line was seen during the drag,
    // whatever the header has done since.
    expect(Math.abs((await topOf(lunch)) - top)).toBeLessThan(3)
  })
})

test.describe('in a wide window', () => {
  test.use({ stored, viewport: { width: 1920, height: 970 } })

  for (const [view, place] of [
    ['day', '[data-date-column] [data-task-id=meeting]'],
    ['sched', '[data-sched-task=meeting]'],
  ] as const) {
    test(`the running task is ticked, opened and ticked again at one place: ${view}`, async ({ page }) => {
      await page.goto(`/?layout=classic&view=${view}`)
      // One point for all three presses: neither the tick nor what it changes around the task may
      // move the button.
      const { x, y } = await middleOf(page.locator(place).getByRole('button', { name: 'Mark complete' }))
      for (const completed of [true, false, true]) {
        await page.mouse.click(x, y)
        await expect.poll(() => readRecord(page, 'tasks', 'meeting')).toMatchObject({ completed })
        await page.clock.runFor(1000)
      }
    })
  }
})

test.describe('as the hour passes', () => {
  const tasks = JSON.stringify([
    task('call', today, '11:00'),
    task('lunch', today, '12:00'),
    task('tea', today, '16:00'),
  ])
  test.use({ now: `${today}T10:59:00+01:00`, stored: { ...guest, 'dar-adarave-tasks': tasks } })

  test('the day holds still under a task that is dragged, and goes on at the next half hour', async ({ page }) => {
    await page.goto('/?layout=classic')
    const column = page.locator('[data-date-column]')
    const [call, lunch] = [column.locator(block(page, 'call')), column.locator(block(page, 'lunch'))]
    const line = page.getByRole('paragraph').filter({ hasText: 'Now: call' })
    await expect(lunch).toBeInViewport()
    const { x, y } = await middleOf(lunch)
    await drag(page, lunch, { x, y: y + 40 }, async () => {
      // The clock passes 11:00 while the task is still held. The call begins and its line appears,
      // but the same pointer position must go on meaning 12:45.
      await page.clock.runFor(90_000)
      await expect(line).toBeVisible()
      await page.mouse.move(x, y + 40)
      await expect(page.locator('[data-drop-line="12:45"]')).toBeVisible()
    })
    await expect.poll(() => readRecord(page, 'tasks', 'lunch')).toMatchObject({ startTime: '12:45' })
    // Half an hour of the page's clock, written as minutes and seconds. It carries the time past
    // 11:30, when the view may follow the present again.
    await page.clock.runFor('30:00')
    await expect.poll(async () => (await topOf(call)) - (await bottomOf(line))).toBeCloseTo(0, 0)
  })

  test('a press on an afternoon’s card hits it', async ({ page }) => {
    await page.goto('/?layout=classic')
    const tea = page.locator('[data-date-column]').locator(block(page, 'tea'))
    // Hovering brings the card into view first, away from the present hour.
    await tea.hover()
    const box = await middleOf(tea.getByRole('button', { name: 'Mark complete' }))
    await page.mouse.move(box.x, box.y)
    // From 10:59 this leads past 11:00, when the call begins. The day must not scroll away from
    // the afternoon under the pointer that rests there.
    await page.clock.runFor(61_000)
    await page.mouse.click(box.x, box.y)
    await expect.poll(() => readRecord(page, 'tasks', 'tea')).toMatchObject({ completed: true })
  })
})

test.describe('what is typed on a card', () => {
  test.use({
    viewport: { width: 1700, height: 950 },
    stored: {
      ...guest,
      'dar-adarave-tasks': JSON.stringify([task('early', today, '01:00', { duration: 570 })]),
      'dar-adarave-unscheduled': JSON.stringify([{ id: 'tax', title: 'tax', deadline: today }]),
    },
  })
  // Gives back a function, as polling needs one that reads the record anew each time.
  const early = (page: Page) => () => readRecord(page, 'tasks', 'early')
  // Types without pressing Enter, so each test decides how the entry ends.
  async function addToTitle(page: Page, text: string) {
    await page.locator('[data-notes-area]').getByText('early').last().dblclick()
    await page.keyboard.press('End')
    await page.keyboard.type(text)
  }

  test('is kept when a typed date takes the card out of sight, and when the page ends', async ({ page }) => {
    await page.goto('/?layout=classic')
    await addToTitle(page, ' @apr 20 and late')
    // The entry was not confirmed, so the text must be stored by the card's disappearance or by
    // the end of the page.
    await page.reload()
    await expect.poll(early(page)).toMatchObject({ title: 'early and late', date: '2026-04-20' })
  })

  test('is kept when the popover of the week closes over it', async ({ page }) => {
    await page.goto('/?layout=classic&view=week')
    await page.locator('[data-week-col] [data-task-id="early"]').click()
    await addToTitle(page, ' bird')
    // A click elsewhere in the week closes the card while its field is still open.
    await page.locator('[data-week-col]').first().click()
    await expect.poll(early(page)).toMatchObject({ title: 'early bird' })
  })

  test('has one field, also where the day draws the task in two columns', async ({ page }) => {
    await page.goto('/?layout=classic&view=day')
    await addToTitle(page, ' bird')
    await page.keyboard.press('Enter')
    await expect.poll(early(page)).toMatchObject({ title: 'early bird' })

    // The task stands in two columns and the button may be there twice; the last one is used.
    await page.locator('[data-date-column]').getByRole('button', { name: 'Notes & subtasks' }).last().click()
    const notes = page.locator('[data-card-notes] textarea')
    await expect(page.locator('[data-card-notes]')).toBeInViewport({ ratio: 1 })
    await notes.fill('Worms')
    await notes.click({ button: 'right' })
    // A selection that ends on the hours.
    await pull(page, notes, -300)
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await page.keyboard.press('Escape')
    await expect.poll(early(page)).toMatchObject({ notes: 'Worms' })
  })

  test('stands in the lane of its day, and covers the hours only while it is open', async ({ page }) => {
    await page.goto('/?layout=classic')
    const notes = page.locator('[data-all-day-row] [data-card-notes]')
    // The beginning of this task has to be above the screen, so that opening the notes could make
    // the day jump to it.
    await expect.poll(() => topOf(block(page, 'early'))).toBeLessThan(0)
    const before = await topOf(block(page, 'early'))
    await page.locator('[data-all-day-row]').getByRole('button', { name: 'Notes & subtasks' }).click()
    await expect(notes).toBeInViewport()
    await page.keyboard.press('Escape')
    await expect(notes).toHaveCount(0)
    await expect(page.locator('[data-all-day-row]')).toBeInViewport()
    // Opening and closing the notes must leave the day where it was, to within half a pixel.
    expect(await topOf(block(page, 'early'))).toBeCloseTo(before, 0)
  })

  test('a task that is due is edited in the inbox while its day shows it too, and gets another deadline there', async ({
    page,
  }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('tab', { name: 'Inbox' }).click()
    // The same task is also on its day, so the search is limited to the inbox.
    const inInbox = page.locator('[data-inbox] [data-task-id="tax"]')
    const tax = () => readRecord(page, 'unscheduled', 'tax')
    await inInbox.getByText('tax').dblclick()
    await page.keyboard.press('End')
    // The line break at the end is typed as Enter and confirms the title.
    await page.keyboard.type(' form\n')
    await inInbox.getByRole('button', { name: 'Notes & subtasks' }).click()
    await inInbox.getByPlaceholder('Subtask title').click()
    await page.keyboard.type('Receipts\n')
    await expect.poll(tax).toMatchObject({ title: 'tax form', subtasks: [{ title: 'Receipts' }] })

    await page.goto('/?layout=classic&view=week')
    await page.getByRole('button', { name: '1 deadline' }).click()
    await page.getByRole('button', { name: 'Deadline: Today' }).click()
    await page.getByRole('button', { name: 'Tomorrow', exact: true }).click()
    await expect.poll(tax).toMatchObject({ deadline: '2026-03-12' })
  })
})

test.describe('in the night before the clocks go forward', () => {
  // Half an hour before midnight, and the night that follows is an hour short: 24 hours later it
  // is already 00:30 on 30 March. Adding a day's worth of milliseconds would therefore skip the
  // 29th.
  test.use({ stored, now: '2026-03-28T23:30:00+01:00', viewport: { width: 1700, height: 950 } })

  test('tomorrow is the next date, not the one in 24 hours', async ({ page }) => {
    await page.goto('/?layout=classic&view=day&date=2026-03-29')
    await page.getByRole('tab', { name: 'Inbox' }).click()
    // The middle of the second column stands for noon.
    await drag(page, block(page, 'idea'), await middleOf(page.locator('[data-date-column]').nth(1)), async () => {
      await expect(page.locator('[data-drop-line]')).toHaveText('12:00 PM (tomorrow)')
    })
    await page.keyboard.press('5')
    await expect(page.getByRole('heading', { name: 'Sunday, March 29 · Tomorrow' })).toBeVisible()
  })
})

test.describe('on a device that travels', () => {
  // No time zone is set for the context, which leaves it to the test to change it while the page
  // is open.
  test.use({ stored, timezoneId: '' })

  test('the open days keep their names and tasks', async ({ page }) => {
    const devTools = await page.context().newCDPSession(page)
    const arriveIn = async (zone: string) => {
      // One has to be given up before the next.
      for (const timezoneId of ['', zone]) await devTools.send('Emulation.setTimezoneOverride', { timezoneId })
    }
    // The zone has to be in place before the page loads, as the plan is meant to be opened in
    // Berlin.
    await arriveIn('Europe/Berlin')
    await page.goto('/?layout=classic')
    for (const zone of ['Pacific/Auckland', 'America/Los_Angeles']) {
      await arriveIn(zone)
      // Gives the page 20 seconds of its own clock in which to notice the new zone.
      await page.clock.runFor(20_000)
      await expect(page.getByRole('heading', { name: 'Mar 11–12, 2026' })).toBeVisible()
      await expect(page.getByRole('group', { name: 'Wed, Mar 11' })).toContainText('meeting')
    }
  })
})

test('in text of 150 %, a card of ten minutes shows its title', async ({ page }) => {
  // Two of the tasks share their time and so stand side by side; the third has the width to
  // itself. Ten minutes give a card very little height in both cases.
  const chores = ['Sweep', 'Mop'].map(id => task(id, today, '10:00', { duration: 10 }))
  const tasks = [task('Dust', today, '09:00', { duration: 10 }), ...chores]
  await openWith(page, { 'dar-adarave-tasks': JSON.stringify(tasks) }, '/?layout=classic')
  await page.evaluate(() => document.documentElement.style.setProperty('font-size', '150%'))
  for (const { id } of tasks) {
    const [card, title] = [await middleOf(block(page, id)), await middleOf(block(page, id).getByText(id))]
    // Compares the centres of title and card, and names the card if they are three pixels or more
    // apart.
    expect(Math.abs(title.y - card.y), id).toBeLessThan(3)
  }
})

test('the details of a past session begin with its icon and its title', async ({ page }) => {
  // The completion carries the date of the session, which is how it counts as done.
  const hyperzelvo = { enabled: true, scheduledDate: today, scheduledTime: '08:00', completions: [{ date: today }] }
  const plan = {
    ...longDone,
    'dar-adarave-projects': JSON.stringify([{ id: 'novel', title: 'Novel', status: 'active', hyperzelvo }]),
    'dar-adarave-goals-projects-enabled': 'true',
  }
  await openWith(page, plan, '/?layout=classic')
  await page.getByRole('button', { name: 'Session Complete!' }).click()
  await expect(page.getByRole('paragraph').filter({ hasText: 'Novel' }).locator('svg')).toBeVisible()
})

test('a calendar event hides no task that starts with it', async ({ page }) => {
  const event = task('fair', today, '10:00', { imported: true, importSource: 'file' })
  await openWith(
    page,
    { 'dar-adarave-tasks': JSON.stringify([task('call', today, '10:00'), event]) },
    '/?layout=classic',
  )
  // Playwright clicks only what would receive the pointer, so a calendar event lying on top of the
  // button would make this fail.
  await block(page, 'call').getByRole('button', { name: 'Mark complete' }).click()
  await expect.poll(() => readRecord(page, 'tasks', 'call')).toMatchObject({ completed: true })
})

test.describe('on a phone', () => {
  test.use({ ...phone, stored })

  test('a tap marks an hour, a held grip carries a task and drops it into the trash', async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Timeline' }).tap()
    const meeting = block(page, 'meeting')
    await expect(meeting).toBeInViewport()
    // Away from the upper edge, where a carried task scrolls the day.
    await page.mouse.move(200, 600)
    // Moves the day down by 100 pixels; the test goes on only once the meeting stands clearly
    // below the upper edge.
    await page.mouse.wheel(0, -100)
    await expect.poll(async () => (await middleOf(meeting)).y).toBeGreaterThan(300)
    const { x, y, width, height } = await middleOf(meeting)
    // Six pixels below the card, which ends at 10:00, and to the right of its centre.
    await page.touchscreen.tap(x + width / 3, y + height / 2 + 6)
    await expect(page.locator('[data-hover-line="10:00"]')).toBeVisible()

    const finger = await touch(page)
    // Measures the grip anew, since the task has moved between two calls. It then holds still for
    // 600 ms before moving, which is what turns the touch into a drag, and leaves the finger down
    // so that the caller can look before lifting it.
    async function carryTo(to: Point) {
      const grip = await middleOf(meeting.locator('[data-drag-handle]'))
      await finger.down(grip.x, grip.y)
      await page.clock.runFor(600)
      await finger.move(grip, to)
      return grip
    }
    const grip = await middleOf(meeting.locator('[data-drag-handle]'))
    // The card is one hour high, with a pixel between it and the next. Two such steps down lead
    // from 09:00 to 11:00.
    await carryTo({ x: grip.x + 60, y: grip.y + 2 * (height + 1) })
    await expect(page.locator('[data-drop-line="11:00"]')).toBeVisible()
    await finger.up()
    await expect.poll(() => readRecord(page, 'tasks', 'meeting')).toMatchObject({ date: today, startTime: '11:00' })

    const dates = page.locator('[data-day-header]')
    await carryTo(await middleOf(dates))
    // While a task is carried to the dates, the row for all-day tasks appears before them.
    await expect(dates.locator('xpath=preceding-sibling::*')).toHaveText('All Day')
    // The finger is still down, so this move begins where the last one ended.
    await finger.move(await middleOf(dates), { x: 60, y: 500 })
    await finger.move({ x: 60, y: 500 }, await middleOf(page.locator('[data-trash-target]')))
    await finger.up()
    await expect.poll(() => readRecord(page, 'recycle-bin', 'meeting')).toBeDefined()
  })

  test('an all-day task of another window covers no hour, and moves none once somebody has scrolled on', async ({
    page,
    context,
  }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Timeline' }).tap()
    const [meeting, lane] = [block(page, 'meeting'), page.locator('[data-all-day-row]')]
    await expect(meeting).toBeInViewport()
    const store = await openOtherWindow(context)
    const plan = JSON.parse(stored['dar-adarave-tasks'])

    const line = page.getByRole('paragraph').filter({ hasText: 'Now: meeting' })
    await store(...plan, task('fair', today, '', { isAllDay: true }))
    await expect(lane).toBeVisible()
    // The new row takes room above the hours, and the day must make up for it so that the meeting
    // still meets the line.
    await expect.poll(async () => (await topOf(meeting)) - (await bottomOf(line))).toBeCloseTo(0, 0)

    // By as much as the lane will take away: the day then stands where it would, had nobody scrolled.
    const { height } = await middleOf(lane)
    const before = await topOf(meeting)
    await page.mouse.move(200, 600)
    await page.mouse.wheel(0, height)
    await expect.poll(() => topOf(meeting)).toBeCloseTo(before - height, 0)
    // The row goes again. As somebody has scrolled in the meantime, the day must not be moved once
    // more.
    await store(...plan)
    await expect(lane).toHaveCount(0)
    await expect(meeting).toBeInViewport()
    expect(await topOf(meeting)).toBeCloseTo(before - height, 0)
  })

  test('a carried task stays at its hour while an all-day task comes in', async ({ page, context }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Timeline' }).tap()
    const store = await openOtherWindow(context)
    const meeting = block(page, 'meeting')
    await expect(meeting).toBeInViewport()
    await page.mouse.move(200, 600)
    // Brings the meeting farther down, so that the carried task is not near the upper edge.
    await page.mouse.wheel(0, -200)
    await expect.poll(() => topOf(meeting)).toBeGreaterThan(300)
    const finger = await touch(page)
    const grip = await middleOf(meeting.locator('[data-drag-handle]'))
    await finger.down(grip.x, grip.y)
    await page.clock.runFor(600)
    // 40 pixels down amount to a quarter of an hour once the time is rounded.
    await finger.move(grip, { x: grip.x, y: grip.y + 40 })
    const line = page.locator('[data-drop-line="09:15"]')
    await expect(line).toBeVisible()
    await store(...JSON.parse(stored['dar-adarave-tasks']), task('fair', today, '', { isAllDay: true }))
    await expect(page.locator('[data-all-day-row]')).toBeVisible()
    // A move by one pixel makes the page work out the time again, now with the row in place. It
    // must still be 09:15, though the hours have less room.
    await finger.move({ x: grip.x, y: grip.y + 40 }, { x: grip.x, y: grip.y + 41 })
    await expect(line).toBeVisible()
    await finger.up()
    await expect.poll(() => readRecord(page, 'tasks', 'meeting')).toMatchObject({ startTime: '09:15' })
  })

  test('an appointment offers its description', async ({ page }) => {
    const fair = task('fair', today, '10:00', { imported: true, importSource: 'file', notes: 'Hall 4' })
    await openWith(page, { 'dar-adarave-tasks': JSON.stringify([fair]) }, '/?layout=classic')
    await page.getByRole('button', { name: 'Timeline' }).tap()
    // The event is imported, yet its notes can be opened from its card.
    await block(page, 'fair').getByRole('button', { name: 'View/edit description' }).tap()
    await expect(page.getByText('Hall 4')).toBeVisible()
  })

  test('a marked hour goes with its day, and the next task begins on the day in sight', async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Timeline' }).tap()
    // Marks an hour on the first day, which must not be carried over to the next one.
    await page
      .locator('.calendar-slot')
      .nth(16)
      .tap({ position: { x: 20, y: 20 } })
    await expect(page.locator('[data-hover-line]')).toBeVisible()
    await page.getByRole('button', { name: 'Next, by current view' }).tap()
    await expect(page.locator('[data-day-header="2026-03-12"]')).toBeVisible()
    await page.getByRole('button', { name: 'New Scheduled Task' }).tap()
    // The date comes from the day now in sight, 12 March, and not from the hour that was marked on
    // the 11th.
    await expect(page.getByRole('dialog').getByRole('button', { name: /^Date/ })).toContainText('12')
  })
})
