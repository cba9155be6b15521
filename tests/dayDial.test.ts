/*
 * Tries the day dial, a round picture of one day that lies over the classic planner, by keys,
 * mouse and touch. Most tests share a small stored day, open the dial with a key, a button or the
 * address, and find tasks on the ring by working out where their hour stands. Much of it is about
 * the quiet picture, in which the buttons are hidden and the first press should do no more than
 * end it. Other tests follow the dial back to the planner, through midnight, and when it comes by
 * itself. Waiting is done with the page's clock, so the order of presses and waits matters.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, openWith, phone, readStored, test } from './fixture'
import { middleOf, touch } from './gestures'

const today = '2026-03-11'
/**
 * The id serves as the title as well, so a test can look for a task by one name on the page and in
 * the store. Given fields come last and win: Bread for tomorrow replaces the date, Pay the rent
 * becomes an all-day task.
 */
const task = (id: string, startTime: string | null, fields = {}) => ({
  id,
  title: id,
  date: today,
  startTime,
  duration: 60,
  color: 'bg-blue-500',
  completed: false,
  ...fields,
})

/**
 * On March 11 Writing lasts from 9:00 to 10:00 and Lunch from 12:30 to 13:30. The other three test
 * the edges: a task without an hour, one of the next day, and one without a date, which the inbox
 * counts.
 */
const stored = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([
    task('Writing', '09:00'),
    task('Lunch', '12:30'),
    task('Pay the rent', '00:00', { isAllDay: true }),
    task('Bread for tomorrow', '08:00', { date: '2026-03-12' }),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([task('Idea', null, { date: null })]),
}

const dial = (page: Page) => page.getByRole('dialog', { name: 'Day Dial' })
/**
 * Gives undefined when nothing is stored or the id is not found, so a poll for true or false keeps
 * waiting instead of throwing.
 */
const isDone = async (page: Page, id: string) =>
  (await readStored(page, 'dar-adarave-tasks'))?.find((record: { id: string }) => record.id === id)?.completed

/** Where the ring of tasks stands at an hour. */
async function ringAt(page: Page, hour: number) {
  const face = await middleOf(page.getByRole('img', { name: /^Day dial/ }))
  // The ring is measured from the shorter side of the face, so the place is right in windows of
  // other sizes too.
  const radius = 0.34 * Math.min(face.height, face.width)
  // The ring holds 24 hours, with midnight at the top and noon at the bottom. Hour 6 gives a
  // quarter turn, straight to the right. Hour 13 gives 195 degrees: sine -0.26 and cosine -0.97,
  // so a little left of the middle and almost a full radius below it. The cosine is subtracted
  // because y grows downwards on a page.
  const angle = (hour / 12) * Math.PI
  return { x: face.x + radius * Math.sin(angle), y: face.y - radius * Math.cos(angle) }
}

test.describe('by keys', () => {
  test.use({ stored, viewport: { width: 1440, height: 900 } })

  test('through the day: complete, fill a corner, look at tomorrow, rest, and close', async ({ page }) => {
    await page.goto('/?layout=classic')
    await expect(page.getByText('Writing').first()).toBeVisible()
    await page.keyboard.press('o')
    await expect(dial(page)).toContainText('Writing')

    await page.getByRole('listbox').focus()
    await page.keyboard.press('ArrowDown')
    await expect(page.getByRole('option', { name: /^Lunch, 12:30/ })).toHaveAttribute('aria-selected', 'true')
    // Enter works in two stages: the first opens the actions of the selected task, the second,
    // pressed inside them, completes it.
    await page.keyboard.press('Enter')
    await expect(page.getByRole('dialog', { name: 'Lunch' })).toBeVisible()
    await page.keyboard.press('Enter')
    await expect.poll(() => isDone(page, 'Lunch')).toBe(true)
    await page.keyboard.press('Control+z')
    await expect.poll(() => isDone(page, 'Lunch')).toBe(false)

    await page.keyboard.press('l')
    await page.getByLabel('Top left').focus()
    // In a focused select, typing a letter chooses the option that begins with it, here Inbox. The
    // Escape after it closes the layers but not the dial.
    await page.keyboard.press('I')
    await page.keyboard.press('Escape')
    await expect(page.getByRole('button', { name: 'Inbox: 1' })).toBeVisible()

    // Turns to the next day, where the selection has to land on its one task.
    await page.keyboard.press('ArrowRight')
    await expect(page.getByRole('option', { name: /^Bread for tomorrow/ })).toHaveAttribute('aria-selected', 'true')
    await expectAccessible(page, '#root')

    await page.keyboard.press('a')
    await expect(dial(page)).toContainText('Writing')
    await page.clock.runFor(2000)
    // The key that ends the quiet picture does nothing else.
    await page.keyboard.press('Escape')
    await expect(dial(page)).toBeVisible()
    // The full screen ends with it, and later.
    await expect(page.getByRole('button', { name: 'Full screen (F)', exact: true })).toBeAttached()
    await page.keyboard.press('ArrowDown')
    // Escape takes back one thing at a time: first the selection, then, with nothing selected, the
    // dial itself.
    await page.keyboard.press('Escape')
    await expect(page.getByRole('option', { selected: true })).toBeHidden()
    await expect(dial(page)).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(dial(page)).toBeHidden()
  })

  test('the keys work on when a button has gone with its day', async ({ page }) => {
    await page.goto('/?layout=classic&dial&date=2026-03-12')
    // On March 11 there is no need for this button, so it goes while it has the focus. The key l
    // must still reach the dial although the focused element is gone.
    await dial(page).getByRole('button', { name: 'Today', exact: true }).click()
    await page.keyboard.press('l')
    await expect(page.getByLabel('Top left')).toBeVisible()
    await page.keyboard.press('l')

    await dial(page).getByRole('button', { name: 'Pay the rent' }).click()
    await page.keyboard.press('Escape')
    // Pay the rent belongs to March 11, so its button goes with the turn of the day, and ArrowLeft
    // must work all the same.
    await page.keyboard.press('ArrowRight')
    await expect(dial(page)).toContainText('March 12')
    await page.keyboard.press('ArrowLeft')
    await expect(dial(page)).toContainText('March 11')
  })

  test('in a corner, the row that leaves hands on the focus; one of a feature that is off is empty', async ({
    page,
  }) => {
    const water = { id: 'water', name: 'Water', icon: 'Droplets', color: 'blue', type: 'doMore', target: 8 }
    // Four corners are stored as a list, with null for an empty one. The second names a habit that
    // exists, but habits are switched off below, so nothing may be shown there.
    const corners = { 'dar-adarave-dial-complications': '["done","habit:water",null,null]' }
    const habits = { 'dar-adarave-habits': JSON.stringify([water]), 'dar-adarave-habits-enabled': 'false' }
    await openWith(page, { ...corners, ...habits }, '/?layout=classic&dial')
    await page.getByRole('button', { name: /^Done/ }).press('Enter')
    await expect(page.getByRole('button', { name: /^Water/ })).toHaveCount(0)

    const done = page.getByRole('dialog', { name: 'Done' })
    await done.getByRole('button', { name: /^Writing/ }).press('Enter')
    // The completed row leaves the list, and focus that stayed with it would be lost to keyboard
    // users. It goes to the next row, and when no row is left, to the sentence that says so.
    await expect(done.getByRole('button', { name: /^Lunch/ })).toBeFocused()
    await page.keyboard.press('Enter')
    // Pay the rent is still open at this point, so an all-day task doesn't count as scheduled
    // here.
    await expect(done.getByText('Everything scheduled is done')).toBeFocused()
    // The notice lies above the dialog.
    await page.getByRole('button', { name: 'Undo' }).click()
    await expect(done.getByRole('button', { name: /^Lunch/ })).toBeVisible()
  })

  test('what was put into a corner is still there after a reload', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    await page.getByRole('listbox').focus()
    await page.keyboard.press('l')
    await page.getByLabel('Bottom right').selectOption('inbox')
    await page.keyboard.press('Escape')
    const corner = page.getByRole('button', { name: 'Inbox: 1' })
    // The place is compared as well as the text, so a corner that came back somewhere else would
    // fail.
    const place = await middleOf(corner)
    await page.reload()
    expect(await middleOf(corner)).toEqual(place)
  })

  test('the buttons stay while somebody walks through the items', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    await page.getByRole('listbox').focus()
    // Four times two seconds make eight, longer than the buttons stay when nothing is done. They
    // are still seen at the end just because each key starts the wait anew.
    for (let step = 0; step < 4; step++) {
      await page.clock.runFor(2000)
      await page.keyboard.press('ArrowDown')
    }
    await expect(page.getByRole('button', { name: 'Next day (→)' })).toHaveCSS('opacity', '1')
  })

  // The search opens over the dial; choosing a task there leads to the planner, which lies
  // underneath.
  test('a found task closes the dial, which would hide it', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    await expect(dial(page)).toBeVisible()
    await page.keyboard.press('Control+k')
    await page.keyboard.type('Lunch')
    await page.getByRole('option', { name: /Lunch.*Scheduled/ }).click()
    await expect(dial(page)).toBeHidden()
  })
})

test.describe('by mouse', () => {
  test.use({ stored, viewport: { width: 1440, height: 900 } })

  test('the press that ends the quiet picture does nothing else; the next one opens the task', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    await page.getByRole('button', { name: /^Ambient mode/ }).click()
    await page.clock.runFor(2000)
    // Hour 13 is the middle of Lunch, so the press surely hits the task and not its edge.
    const { x, y } = await ringAt(page, 13)
    await page.mouse.click(x, y)
    // Longer than the second press of a double one waits.
    await page.clock.runFor(500)
    // Checked only after the half second, because a task that opens late would otherwise slip
    // through.
    await expect(page.getByRole('dialog', { name: 'Lunch' })).toBeHidden()
    await page.mouse.click(x, y)
    await expect(page.getByRole('dialog', { name: 'Lunch' })).toBeVisible()
  })

  test('a press on its edge ends the quiet picture, and else nothing', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    await expect(dial(page)).toContainText('Writing')
    // First the same press on the open dial, where it must not close anything: the next line still
    // needs the button for the quiet picture.
    await page.mouse.click(5, 5)
    await page.getByRole('button', { name: /^Ambient mode/ }).click()
    await page.clock.runFor(2000)
    await page.mouse.click(5, 5)
    // Buttons that take presses again are the sign that the quiet picture has ended.
    await expect(page.getByRole('button', { name: /^Ambient mode/ })).toHaveCSS('pointer-events', 'auto')
    await expect(dial(page)).toBeVisible()
  })

  test('its middle names what is open, not what is done', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    await expect(dial(page).getByText(/^until 10:00/)).toBeVisible()
    // Half past nine is the middle of Writing, the task that runs now. Once it is done, the middle
    // of the dial has to name the next open one.
    const { x, y } = await ringAt(page, 9.5)
    await page.mouse.click(x, y)
    await page.getByRole('dialog').getByRole('button', { name: 'Mark complete' }).click()
    await page.mouse.move(0, 0)
    await expect(dial(page).getByText(/^next at 12:30/)).toBeVisible()
  })

  test('the arrows stay under the pointer, also where a day with all-day tasks needs more lines', async ({ page }) => {
    await page.setViewportSize({ width: 768, height: 900 })
    await page.goto('/?layout=classic&dial')
    // The place is measured once and used for all three presses. If the arrow moved when the
    // all-day task of March 11 goes from view, a later press would miss it and the day would stay.
    const { x, y } = await middleOf(page.getByRole('button', { name: 'Next day (→)' }))
    for (const day of [12, 13, 14]) {
      await page.mouse.click(x, y)
      await expect(dial(page)).toContainText(`March ${day}`)
    }
  })

  test('the arrows are hit where the dial gets smaller under the pointer', async ({ page }) => {
    await page.setViewportSize({ width: 1024, height: 768 })
    // Its figures don't fit beside an all-day task.
    const dayWindows = { 'dar-adarave-day-windows': '{"defaults":{"start":"06:45","stop":"23:00"}}' }
    await openWith(page, { ...dayWindows, i18nextLng: 'de' }, '/?layout=classic&dial&date=2026-03-12')
    const { x, y } = await middleOf(page.getByRole('button', { name: 'Vorheriger Tag (←)' }))
    for (const day of [11, 10, 9]) {
      // Goes back from March 12 to the day with the all-day task, where the dial shrinks. The
      // press lies 12 pixels below the middle of the arrow, so even a small shift upwards would
      // make the next one miss.
      await page.mouse.click(x, y + 12)
      await expect(page.getByRole('img', { name: `${day}. März` })).toBeVisible()
    }
  })

  test('a task beside an arrow opens in a wide, low window', async ({ page }) => {
    await page.setViewportSize({ width: 1100, height: 400 })
    const tasks = JSON.stringify([task('Night train', '02:00', { duration: 180 })])
    await openWith(page, { 'dar-adarave-tasks': tasks }, '/?layout=classic&dial')
    const { x, y, width, height } = await middleOf(page.getByRole('button', { name: 'Next day (→)' }))
    // Takes a point 20 pixels above the arrow and 2 pixels inside its right edge. It lies on the
    // night train, from 2:00 to 5:00, so nothing belonging to the arrow may cover it.
    await page.mouse.click(x + width / 2 - 2, y - height / 2 - 20)
    await expect(page.getByRole('dialog', { name: 'Night train' })).toBeVisible()
  })

  test('what is done on the dial is done in the planner, which shows the task of another day', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    await page.getByRole('button', { name: 'Next day (→)' }).click()
    // Half past eight is the middle of Bread for tomorrow, which lasts from 8:00 to 9:00.
    const { x, y } = await ringAt(page, 8.5)
    await page.mouse.click(x, y)
    await page.getByRole('dialog').getByRole('button', { name: 'Mark complete' }).click()
    await page.mouse.click(x + 1, y)
    await page.getByRole('button', { name: 'Open in planner' }).click()
    await expect(dial(page)).toBeHidden()
    // The card is looked for in the column of March 12, since the planner has to go to that day
    // and scroll to the task, not just open where it was.
    const card = page.locator('[data-date-column="2026-03-12"] [data-task-id="Bread for tomorrow"]')
    await expect(card).toBeInViewport()
    await expect(card.getByRole('button', { name: /incomplete|not complete/i }).first()).toBeVisible()
  })
})

test.describe('with a frame', () => {
  // Without a colour, as some are stored.
  const frame = { id: 'deep', label: 'Deep work', start: '09:00', end: '12:00', days: [3], enabled: true }
  // Lies inside the frame, which lasts 180 minutes. Without these 30 minutes 2h 30m would be left;
  // the test expects 1h 50m, another 40 minutes less, so the pauses are taken off too.
  const routine = { id: 'stretch', name: 'Stretch', bucket: 'everyday', startTime: '10:00', duration: 30 }
  // The list of routines is stored with its day, which has to be today. The frame is for weekday
  // 3, and March 11 is a Wednesday.
  test.use({
    stored: {
      ...guest,
      'dar-adarave-gtd-frames': JSON.stringify([frame]),
      'dar-adarave-routines-enabled': 'true',
      'dar-adarave-routines-date': today,
      'dar-adarave-today-routines': JSON.stringify([routine]),
    },
  })

  test('a routine takes its time, and the pauses around it, from what is free', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    await expect(dial(page)).toContainText('1h 50m available')
  })
})

test.describe('through the night', () => {
  test.use({ stored, now: '2026-03-11T23:50:00+01:00' })

  test('it shows the new day without a reload', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    await expect(dial(page)).toBeVisible()
    // Leaves a mark on the window object. A reload would make a new window without it, so finding
    // it at the end proves that the page stayed the same.
    await page.evaluate(() => Object.assign(window, { isSamePage: true }))
    // The text means minutes and seconds: 15 minutes from 23:50 lead to 00:05.
    await page.clock.runFor('15:00')
    await expect(dial(page)).toContainText('Bread for tomorrow')
    expect(await page.evaluate(() => 'isSamePage' in window)).toBe(true)
  })
})

test.describe('left alone', () => {
  const ambient = JSON.stringify({ auto: true, fromDuzaruz: true, delayMin: 1 })
  test.use({ stored: { ...stored, 'dar-adarave-dial-ambient': ambient } })

  test('it comes by itself, but not over a form that waits, and a press brings the planner back', async ({ page }) => {
    await page.goto('/?layout=classic')
    await expect(page.getByText('Writing').first()).toBeVisible()
    await page.keyboard.press('i')
    await expect(page.getByRole('dialog')).toBeVisible()
    // Three minutes are well over the delay of one minute that is set, so the open form is what
    // keeps the dial away.
    await page.clock.runFor('03:00')
    await expect(dial(page)).toBeHidden()
    await page.keyboard.press('Escape')
    await page.clock.runFor('02:00')
    await expect(dial(page)).toBeVisible()
    await page.clock.runFor(2000)
    // Here a press closes the dial as well, whereas a dial opened by hand stays open when its
    // quiet picture ends.
    await page.mouse.click(300, 300)
    await expect(dial(page)).toBeHidden()
  })
})

test.describe('on a phone', () => {
  test.use({ ...phone, stored })

  test('at rest, a tap on a button that is not seen only shows the buttons, and one on the edge does nothing', async ({
    page,
  }) => {
    await page.goto('/?layout=classic&dial')
    for (const name of ['Next day (→)', 'Close day dial (Esc)']) {
      const button = page.getByRole('button', { name })
      const { x, y } = await middleOf(button)
      // After six seconds without a touch the buttons are hidden and take no presses. The tap
      // therefore goes to the measured place; a tap on the button itself would wait for it to
      // become usable.
      await page.clock.runFor(6000)
      await expect(button).toHaveCSS('pointer-events', 'none')
      await page.touchscreen.tap(x, y)
      await expect(button).toHaveCSS('pointer-events', 'auto')
      // Neither button may have done its work: the day has not turned, and the dial has not
      // closed.
      await expect(dial(page)).toContainText('Wednesday')
    }
    await page.touchscreen.tap(4, 400)
    // Gives a delayed reaction to the tap the time to show before the dial is checked.
    await page.clock.runFor(500)
    await expect(dial(page)).toBeVisible()
    await page.getByRole('button', { name: 'Close day dial (Esc)' }).tap()
    await expect(dial(page)).toBeHidden()
  })

  test('by touch: a second tap opens the actions, a swipe turns the day, Back closes one thing at a time', async ({
    page,
  }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Day Dial' }).tap()
    await expect(dial(page)).toContainText('Writing')
    const { x, y } = await ringAt(page, 13)
    // Touch has no hovering, so the first tap shows the name and time of the task, and the second
    // on the same place opens its actions.
    await page.touchscreen.tap(x, y)
    await expect(page.getByText('12:30 PM – 1:30 PM · 1h', { exact: true })).toBeVisible()
    await expect(page.getByRole('dialog', { name: 'Lunch' })).toBeHidden()
    await page.touchscreen.tap(x, y)
    await expect(page.getByRole('dialog', { name: 'Lunch' })).toBeVisible()
    // Back closes the actions and leaves the dial open; the same is expected further down for the
    // layers, and at last for the dial itself.
    await page.goBack()
    await expect(page.getByRole('dialog', { name: 'Lunch' })).toBeHidden()
    await dial(page).getByRole('button', { name: 'Pay the rent' }).tap()
    await expect(page.getByRole('dialog', { name: 'Pay the rent' })).toBeVisible()
    await page.goBack()

    // Its buttons have gone meanwhile, and come back with the finger.
    await page.clock.runFor(6000)
    const finger = await touch(page)
    const swipe = async () => {
      await finger.down(300, 500)
      // Moves 120 pixels to the left and 10 down, so it is clearly a sideways swipe, which leads
      // to the next day.
      await finger.move({ x: 300, y: 500 }, { x: 180, y: 510 })
      await finger.up()
    }
    await swipe()
    await expect(dial(page)).toContainText('Thursday')
    await page.getByRole('button', { name: 'Layers (L)' }).tap()
    await expect(page.getByRole('dialog', { name: 'Layers' })).toBeVisible()
    // With the layers open the same swipe must not turn the day behind them; otherwise it would be
    // Friday.
    await swipe()
    await expect(dial(page)).toContainText('Thursday')
    await page.goBack()
    await expect(page.getByRole('dialog', { name: 'Layers' })).toBeHidden()
    await expect(dial(page)).toBeVisible()
    await page.goBack()
    await expect(dial(page)).toBeHidden()
  })
})

test.describe('on a slow phone, in the evening', () => {
  const visit = task('Visit', '10:00', { imported: true, importSource: 'file' })
  test.use({
    ...phone,
    now: `${today}T20:30:00+01:00`,
    stored: { ...guest, 'dar-adarave-tasks': JSON.stringify([visit]) },
  })

  test('an event of the morning is where the dial leads to', async ({ page }) => {
    await page.goto('/?layout=classic&dial')
    // Half past ten is the middle of the visit, which lasts from 10:00 to 11:00.
    const { x, y } = await ringAt(page, 10.5)
    // Both taps go to the same place: the first shows the item, the second opens its actions with
    // the button needed below. The word for the tap is given to expect, so a failure says which of
    // the two it was.
    for (const tap of ['the item', 'its actions']) {
      await page.touchscreen.tap(x, y)
      await expect(page.getByText('Visit').first(), tap).toBeVisible()
    }
    const session = await page.context().newCDPSession(page)
    // Makes the processor four times slower through the browser's debugging protocol, before the
    // planner is opened, so the scroll to the event has to succeed on a slow device too.
    await session.send('Emulation.setCPUThrottlingRate', { rate: 4 })
    await page.getByRole('button', { name: 'Open in planner' }).tap()
    const event = page.locator('[data-date-column] [data-task-id="Visit"]')
    await expect(event).toBeVisible()
    await page.clock.runFor(1000)
    // Being visible is not enough, as that also holds for an event scrolled out of sight. A second
    // later it has to be in the window itself, although it is evening and the event was in the
    // morning.
    await expect(event).toBeInViewport()
  })
})
