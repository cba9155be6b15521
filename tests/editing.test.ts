/*
 * Works the classic layout as a user would, by keys and mouse, and compares what the page shows
 * with what it has stored. A shared setup gives each test the same stored tasks and an open page;
 * a test that needs other data, another time or another window size replaces just that. A test is
 * mostly one long path: each step takes up the focus, the open form or the kept draft that the
 * step before left, so the order of its lines matters. The day is Wednesday, 11 March 2026, unless
 * a block sets its own time.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, openWith, readStored, test } from './fixture'
import { middleOf } from './gestures'
import { button, card, openClassic, recycleBin, storedTask, tasksToEdit, topDialog, yogaToday } from './tasksToEdit'

test.use({ stored: { ...tasksToEdit, ...recycleBin }, viewport: { width: 1440, height: 900 } })
// The classic page is already open when a test body begins. Tests with data of their own therefore
// open it a second time through openWith.
test.beforeEach(({ page }) => openClassic(page))

const title = (page: Page) => page.getByRole('combobox', { name: 'Title' })
/**
 * Takes the last entry, which is the newest series only as long as new ones are appended. An empty
 * list gives undefined, and callers that read a field of it then fail.
 */
const storedSeries = async (page: Page) => (await readStored(page, 'dar-adarave-recurring-tasks')).at(-1)

/**
 * Each press is awaited before the next, so a later key meets the page as the earlier one left it:
 * Escape closes a form, and only then can n open one again.
 */
async function pressKeys(page: Page, ...keys: string[]) {
  for (const key of keys) await page.keyboard.press(key)
}

/**
 * Looks before it presses, so a target that has the focus already costs no key. The focus is
 * checked at most 30 times with a Tab in between, which means that the target has to come within
 * 29 presses. It goes forward only.
 */
async function tabTo(page: Page, target: Locator) {
  for (let presses = 0; presses < 30; presses++) {
    if (await target.evaluate(element => element === document.activeElement)) return
    await page.keyboard.press('Tab')
  }
  // Makes a control that keys can't reach a failure of the test, instead of letting the following
  // Enter press something else.
  throw new Error('Tab does not lead there')
}

/**
 * Unlike a click, this fails for a button that is visible but can't be reached by Tab. That is why
 * the test by keys alone uses it throughout.
 */
async function pressByKeys(page: Page, name: string | RegExp) {
  await tabTo(page, button(page, name))
  await page.keyboard.press('Enter')
}

/**
 * Doesn't wait for the search field, so the field has to take the focus by the time the words are
 * typed. Enter then takes the hit that is chosen without any arrow key.
 */
async function findByKeys(page: Page, words: string) {
  await page.keyboard.press('Control+k')
  await page.keyboard.type(words)
  await page.keyboard.press('Enter')
}

test('by keys alone, a task is added, changed in every way, found and deleted for one day', async ({ page }) => {
  // The n is the command that opens the form, and the rest lands in its title. Of that, "tomorrow
  // at 3pm for 45 min" turns into 2026-03-12, 15:00 and 45, while #sport remains part of the
  // stored title.
  await page.keyboard.type('nSwim tomorrow at 3pm for 45 min #sport')
  await page.keyboard.press('Enter')
  const added = await storedTask(page, 'Swim #sport')
  expect(added).toMatchObject({ date: '2026-03-12', startTime: '15:00', duration: 45 })

  await findByKeys(page, 'swim')
  await expect(card(page, added.id)).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(title(page)).toBeFocused()
  await page.keyboard.press('Tab')
  // One Tab leads from the title to the choice of a project, where these letters select an entry.
  // The stored projectId "launch" proves it further down.
  await page.keyboard.type('Lau')

  await pressByKeys(page, 'Date, Mar 12')
  // Only moves from 12 to 13 March; Enter is what chooses. The clock runs on in between, so the
  // marked day must survive a new drawing, or Enter would take another one.
  await page.keyboard.press('ArrowRight')
  // The clock draws the page anew.
  await page.clock.runFor(16_000)
  await page.keyboard.press('Enter')
  await expect(button(page, 'Date, Mar 13')).toBeFocused()
  // The date comes first because the choices for repeating follow it: 13 March 2026 is a Friday,
  // hence "Every week on Friday".
  await pressByKeys(page, /^Repeat/)
  await pressByKeys(page, 'Every week on Friday')
  await expect(button(page, 'Repeat, Weekly on Fri')).toBeFocused()
  await pressByKeys(page, /^Time/)
  await pressByKeys(page, '17')
  await pressByKeys(page, '30')
  await pressByKeys(page, 'OK')
  await expect(button(page, 'Time, 17:30')).toBeFocused()

  await pressByKeys(page, 'Notes & subtasks')
  await page.keyboard.press('Tab')
  await page.keyboard.type('Bring the goggles')
  await page.keyboard.press('Tab')
  // Each line break is an Enter in the field for subtasks, so one run of typing adds three of
  // them, the last one included.
  await page.keyboard.type('Towel\nSoap\nCoin\n')
  await pressByKeys(page, 'Save Changes')
  // By repeating, the task has moved from the plain tasks to the series, and so it is read from
  // there. In daysOfWeek, Friday is 5, as Monday is 1 in the test of the weekdays below.
  expect(await storedSeries(page)).toMatchObject({
    title: 'Swim #sport',
    startTime: '17:30',
    projectId: 'launch',
    notes: 'Bring the goggles',
    subtasks: [{ title: 'Towel' }, { title: 'Soap' }, { title: 'Coin' }],
    recurrence: { type: 'weekly', daysOfWeek: [5], startDate: '2026-03-13' },
  })

  await findByKeys(page, 'goggles')
  // One day of a series has no stored id of its own. Its card is found by the id of the series
  // together with the date.
  const friday = card(page, `recurring-${(await storedSeries(page)).id}-2026-03-13`)
  await expect(friday).toBeFocused()
  await expect(friday).toBeInViewport()
  await page.keyboard.press('Enter')
  await pressByKeys(page, 'Delete')
  await expect(topDialog(page)).toHaveAccessibleName('Delete Recurring Task')
  // With the question open, n must not start a new task. The hidden title also shows that the form
  // beneath has gone.
  await page.keyboard.press('n')
  await expect(title(page)).toBeHidden()
  await pressByKeys(page, /^This occurrence/)
  await expect(friday).toBeHidden()
  // Deleting a single day leaves the series where it is and notes the day among its exceptions,
  // under its date.
  expect((await storedSeries(page)).exceptions).toMatchObject({ '2026-03-13': { deleted: true } })
})

for (const [task, now] of [
  ['a task', '09:30'],
  // The new one takes half of its place.
  ['a running task', '11:30'],
] as const) {
  test.describe(`whoever has ticked ${task} and scrolled away`, () => {
    // The offset makes it a fixed instant, 08:30 or 10:30 UTC, not a local time of the machine
    // that runs the test.
    test.use({ now: `2026-03-11T${now}:00+01:00` })

    test('stays there as a form closes, and Enter presses nothing unseen', async ({ page }) => {
      const plumber = card(page, 'call')
      await plumber.getByRole('button', { name: 'Mark complete' }).click()
      await page.mouse.wheel(0, 1200)
      await expect(plumber).not.toBeInViewport()
      // Measured after the wheel has moved the card out of sight. The same value at the end proves
      // that neither the closing form nor the returning focus has scrolled the page.
      const { y } = await middleOf(plumber)
      await page.keyboard.type('nx')
      // A loop over a string runs once per character, here five times. The first Enter adds the
      // task "x"; the others come when the focus is back on the ticked button out of sight, and
      // must not take the tick off.
      for (const _ of 'twice') await page.keyboard.press('Enter')
      await expect(page.getByRole('dialog')).toHaveCount(0)
      // The focus is back by then, and so would be the card.
      await page.clock.runFor(1000)
      expect((await middleOf(plumber)).y).toBe(y)
      await expect(plumber.getByRole('button', { name: 'Mark incomplete' })).toBeFocused()

      // The next key that moves the focus goes on from the unseen button, not from the top of the
      // page, and brings the card back into view.
      await page.keyboard.press('Tab')
      await expect(plumber.getByRole('button').nth(1)).toBeFocused()
      await expect(plumber.getByRole('button').nth(1)).toBeInViewport()
      await page.keyboard.press('Shift+Tab')
      // Now that the card is in sight again, a key does press its button: Space takes off the tick
      // that Enter had to leave alone.
      await page.keyboard.press('Space')
      await expect(plumber.getByRole('button', { name: 'Mark complete' })).toBeFocused()
    })
  })
}

test('whoever opens the form of a card by a key sees it again afterwards, wherever it stands', async ({ page }) => {
  const edit = card(page, 'call').getByRole('button', { name: 'Edit' })
  await card(page, 'call').hover()
  await edit.focus()
  // The wheel leaves the focus where it is. As this focus came without a click, Enter opens the
  // form here even though the button is out of sight, unlike in the test above.
  await page.mouse.wheel(0, 1200)
  await expect(edit).not.toBeInViewport()
  // Again one round per character, so five. Only the first starts with the button scrolled away;
  // the later ones start where the former round has left it, in view.
  for (const _ of 'twice') {
    await page.keyboard.press('Enter')
    await topDialog(page).waitFor()
    await page.keyboard.press('Escape')
    await expect(edit).toBeFocused()
    await expect(edit).toBeInViewport()
  }
})

test.describe('on a small laptop', () => {
  test.use({ viewport: { width: 1366, height: 768 } })

  test('a card stays in sight above its notes and subtasks', async ({ page }) => {
    const plumber = card(page, 'call')
    await plumber.getByRole('button', { name: 'Notes' }).click()
    for (const title of ['Ask for a day', 'Find the key']) {
      await page.getByLabel('Add subtask').fill(title)
      await page.keyboard.press('Enter')
    }
    // Timers in the page follow the test's clock and not real time. A second of it has to pass
    // before positions are measured, or they might be those of a page still moving.
    await page.clock.runFor(1000)
    await expect(page.getByLabel('Add subtask')).toBeInViewport({ ratio: 1 })
    const circle = plumber.getByRole('button', { name: 'Mark complete' })
    const { x, y } = await middleOf(circle)
    // Asks which element is topmost at the middle of the circle. A child of the button, such as
    // its icon, counts as the button itself. A point outside the window gives null, which counts
    // as covered, too.
    const isCovered = await circle.evaluate(
      (button, [left, top]) => !button.contains(document.elementFromPoint(left, top)),
      [x, y] as const,
    )
    expect(isCovered, 'the head of the days lies on it').toBe(false)
  })

  test('no notice lies on the notes that are opened after it', async ({ page }) => {
    await card(page, 'report').getByRole('button', { name: 'Mark complete' }).click()
    await page.getByRole('button', { name: 'Undo' }).waitFor()
    await card(page, 'call').getByRole('button', { name: 'Notes' }).click()
    const { x, y } = await middleOf(page.getByLabel('Add subtask'))
    // Presses a bare point on the screen, which hits whatever is on top there. A click on the
    // field itself would wait until nothing covers it, and so could hide a notice that is in the
    // way.
    await page.mouse.click(x, y)
    await page.keyboard.type('Find the key')
    await page.keyboard.press('Enter')
    await expect
      .poll(() => storedTask(page, 'Call the plumber'))
      .toMatchObject({ subtasks: [{ title: 'Find the key' }] })
  })
})

test.describe('on New Year’s Eve', () => {
  test.use({ now: '2026-12-31T20:00:00+01:00' })

  test('the form and the notice tell the next 30 December from yesterday', async ({ page }) => {
    // On 31 December 2026, 30 December has just gone by, so the words mean the one in 2027. The
    // year is written out because "Dec 30" alone would read as yesterday.
    await page.keyboard.type('nPay the bill December 30')
    await expect(button(page, 'Date, Dec 30, 2027')).toBeVisible()
    await page.keyboard.press('Enter')
    await expect(page.getByText('Added: Dec 30, 2027')).toBeVisible()
  })
})

test('Escape and a press on the backdrop close what lies on top, and nothing else', async ({ page }) => {
  await card(page, 'call').press('Enter')
  // A # with a letter opens the completions above the form. The first Escape may close only these,
  // which leaves the form open for the loop below.
  await page.keyboard.type(' #w')
  await expect(page.getByRole('option', { name: 'work' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('listbox')).toBeHidden()

  // Four menus, each closed in two ways, make eight rounds. After each one, a single dialog is
  // left, no button in it is expanded and the title is unchanged: the menu went, the form and its
  // text stayed.
  for (const name of [/^Color/, /^Date/, /^Repeat/, /^Time/]) {
    for (const close of [() => page.keyboard.press('Escape'), () => page.mouse.click(100, 500)]) {
      await button(page, name).click()
      await close()
      await expect(page.getByRole('dialog')).toHaveCount(1)
      await expect(topDialog(page).getByRole('button', { expanded: true })).toHaveCount(0)
      await expect(title(page)).toHaveValue('Call the plumber #w')
    }
  }

  // A selection that is dragged out of the title.
  const { x, y } = await middleOf(title(page))
  // Pressed inside the title and released on the backdrop at x = 100. This must not count as a
  // press on the backdrop; the form is still needed at the end, when the title gets the focus
  // back.
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(100, y)
  await page.mouse.up()

  // Piles up three layers: the form, the task that was found, and a new search above it. Each
  // Escape then takes one off from the top, and the focus returns to the title and at last to the
  // card where it all began.
  await findByKeys(page, 'dentist')
  await expect(topDialog(page)).toContainText('Planned for Wed, Mar 11')
  await expect(button(page, 'Close')).toBeFocused()
  await page.keyboard.press('Control+k')
  await page.keyboard.press('Escape')
  await expect(topDialog(page)).toHaveAccessibleName('Earlier task')
  await page.keyboard.press('Escape')
  await expect(title(page)).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(card(page, 'call')).toBeFocused()
})

test('a day is found by its name or its date, also beneath the open form', async ({ page }) => {
  await findByKeys(page, 'friday')
  await expect(page.locator('[data-day-header="2026-03-13"]')).toBeVisible()
  // The day that was just found becomes the day of the new task, which the button "Date, Mar 13"
  // shows at the end.
  await page.keyboard.press('n')
  await title(page).fill('Lunch with Anna')
  // With the form open, a found day only moves the calendar behind it. The title and the date in
  // the form must stay as they are.
  await findByKeys(page, '2026-03-20')
  await expect(page.locator('[data-day-header="2026-03-20"]')).toBeVisible()
  await expect(title(page)).toHaveValue('Lunch with Anna')
  await expect(button(page, 'Date, Mar 13')).toBeVisible()
})

test('what was typed outlasts Escape and a reload, until it is called off', async ({ page }) => {
  await page.keyboard.type('nLunch with Anna at 1pm')
  // Escape closes the form but keeps the draft, and n brings it back together with what was read
  // from it, such as 13:00 from "at 1pm".
  await pressKeys(page, 'Escape', 'n')
  await expect(title(page)).toHaveValue('Lunch with Anna at 1pm')
  await expect(button(page, 'Time, 13:00')).toBeVisible()
  await page.reload()
  // Wait for a card after the reload: before the page is drawn, n might not be heard.
  await expect(card(page, 'call')).toBeVisible()
  await page.keyboard.press('n')
  await expect(title(page)).toHaveValue('Lunch with Anna at 1pm')
  // Cancel is what throws the draft of a new task away, so the next form is empty.
  await button(page, 'Cancel').click()
  await page.keyboard.press('n')
  await expect(title(page)).toHaveValue('')
  await page.keyboard.press('Escape')

  await card(page, 'call').press('Enter')
  await page.keyboard.type(' again')
  await page.keyboard.press('Escape')
  await expect(card(page, 'call')).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(title(page)).toHaveValue('Call the plumber again')
  // For a task that exists, Discard goes back to the stored title and leaves the form open.
  await button(page, 'Discard').click()
  await expect(title(page)).toHaveValue('Call the plumber')
})

test('Escape calls off the day and hour of a new task, which a press beside the form keeps', async ({ page }) => {
  const plus = page.getByRole('button', { name: 'New scheduled task' })
  await plus.click()
  await title(page).fill('Parents evening')
  await button(page, /^Date/).click()
  await button(page, /March 19,/).click()
  await button(page, /^Time/).click()
  for (const name of ['19', '30', 'OK']) await button(page, name).click()
  // A press beside the form keeps everything, the day and the hour included. Compare the Escape
  // below, which keeps the title but lets the day fall back to 11 March.
  await page.mouse.click(100, 500)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await plus.click()
  await expect(button(page, 'Date, Mar 19')).toBeVisible()
  await expect(button(page, 'Time, 19:30')).toBeVisible()
  await page.keyboard.press('Escape')
  await plus.click()
  await expect(title(page)).toHaveValue('Parents evening')
  await expect(button(page, 'Date, Mar 11')).toBeVisible()
})

test('notes that come back with a new task are known above its title, and go without another one', async ({ page }) => {
  // The text is typed as **IBAN** 123, so "IBAN 123" matches only where the notes are drawn with
  // their formatting, not in a field that shows the asterisks.
  const notes = topDialog(page).getByText('IBAN 123')
  const reopen = () => pressKeys(page, 'Escape', 'n')
  await page.keyboard.type('nTaxes')
  await button(page, 'Notes & subtasks').click()
  await topDialog(page).getByRole('textbox', { name: 'Notes' }).fill('**IBAN** 123')
  // Where they are seen anyway, they stand once.
  await reopen()
  await expect(notes).toHaveCount(1)
  // In a laptop's window, they lie below the edge.
  await page.setViewportSize({ width: 1280, height: 640 })
  // The window is now too low to show the notes in their own place, so they stand twice: there,
  // and above the title.
  await reopen()
  await expect(notes).toHaveCount(2)
  await page.setViewportSize({ width: 1440, height: 900 })
  await reopen()
  // Folding the section alone doesn't bring the notes above the title; they appear there when the
  // form is opened the next time.
  await button(page, 'Notes & subtasks').click()
  await expect(notes).toHaveCount(0)
  await reopen()
  await expect(notes).toBeVisible()
  await title(page).fill('Ring Tom')
  // Kept for the comparison below: the title must not jump while the section is unfolded, edited
  // and folded again.
  const { y } = await middleOf(title(page))
  await button(page, 'Notes & subtasks').click()
  await button(page, 'Edit Notes').press('Enter')
  await page.keyboard.type(' Number 45')
  await expect(notes).toBeHidden()
  await button(page, 'Notes & subtasks').click()
  expect((await middleOf(title(page))).y).toBe(y)

  // Discard takes off only what came back with the form. The title and the words typed since then
  // stay, so the task is stored with "Number 45" and without the IBAN.
  await button(page, 'Discard').click()
  await expect(title(page)).toHaveValue('Ring Tom')
  await button(page, 'Add to Schedule').click()
  expect(await storedTask(page, 'Ring Tom')).toMatchObject({ notes: 'Number 45' })
})

test('a form that was left with an open menu opens without it', async ({ page }) => {
  // The ^ at the end ticks "All Day" and is not kept in the title.
  await page.keyboard.type('nWater the plants^')
  await expect(page.getByRole('checkbox', { name: 'All Day' })).toBeChecked()
  await button(page, /^Repeat/).click()
  // Aims near the upper left corner of the button, because the menu for repeating is still open.
  // Saving in this state is what could leave the menu open for the next form.
  await button(page, 'Add to Schedule').click({ position: { x: 20, y: 20 } })
  expect(await storedTask(page, 'Water the plants')).toMatchObject({ isAllDay: true })
  await page.keyboard.press('n')
  await expect(title(page)).toHaveValue('')
  await expect(button(page, /^Repeat/)).toHaveAttribute('aria-expanded', 'false')
})

test('weekdays are pressed one after the other where they stand', async ({ page }) => {
  await page.keyboard.type('nSwim')
  await button(page, /^Repeat/).click()
  // Both places are measured before the first press. If choosing Monday moved the menu, the second
  // press would miss Friday, and daysOfWeek would not be [1, 5].
  const days = [await middleOf(button(page, 'Monday')), await middleOf(button(page, 'Friday'))]
  for (const { x, y } of days) await page.mouse.click(x, y)
  // Else the menu covers what comes next.
  await button(page, 'Done').click()
  await button(page, 'Add to Schedule').click()
  expect((await storedSeries(page)).recurrence).toMatchObject({ type: 'weekly', daysOfWeek: [1, 5] })
})

test('a dead key switches to the whole day, and an input method keeps its Escape', async ({ page }) => {
  const session = await page.context().newCDPSession(page)
  // Starts a composition as a dead key or an input method does, which ordinary key presses can't.
  // It goes through the DevTools protocol, so it needs a Chromium browser.
  const compose = (text: string) =>
    session.send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 })
  await page.keyboard.type('nHike')
  await compose('^')
  await page.keyboard.insertText('^')
  await expect(page.getByRole('checkbox', { name: 'All Day' })).toBeChecked()
  await expect(title(page)).toHaveValue('Hike')
  await compose('s')
  // While a composition is going on, Escape belongs to the input method, and the form must stay
  // open with the focus in its title.
  await page.keyboard.press('Escape')
  await expect(title(page)).toBeFocused()
})

test('by mouse, an empty hour becomes a series, which gets an end and becomes one task again', async ({ page }) => {
  const hour = page.locator('.calendar-slot[data-date="2026-03-12"]').nth(11)
  const { x, y, height } = await middleOf(hour)
  // The slots of a day are counted from midnight, so index 11 is the one at 11:00. The press lands
  // 5 px below its upper edge, at the very start of the hour.
  await page.mouse.click(x, y - height / 2 + 5)
  await page.keyboard.type('Piano')
  await page.getByLabel('Project', { exact: true }).selectOption('Launch')
  await button(page, /^Repeat/).click()
  await button(page, 'Every day').click()
  await button(page, 'Add to Project and Schedule').click()
  // The id is split off for finding the card. The rest is kept as it was before any end was set,
  // for the exact comparison further down.
  const { id, ...series } = await storedSeries(page)
  expect(series).toMatchObject({ title: 'Piano', startTime: '11:00', recurrence: { startDate: '2026-03-12' } })

  await card(page, `recurring-${id}-2026-03-12`).getByRole('button', { name: 'Edit Recurrence' }).click()
  await button(page, 'After').click()
  await page.getByRole('spinbutton').press('Backspace')
  await page.getByRole('spinbutton').fill('5')
  expect((await storedSeries(page)).recurrence.maxOccurrences).toBe(5)
  await button(page, 'On date').click()
  // May has a week more than April: the button stays where it is.
  const turn = await middleOf(button(page, 'April 2026'))
  await page.mouse.click(turn.x, turn.y)
  await page.mouse.click(turn.x, turn.y)
  expect(await middleOf(button(page, 'June 2026'))).toEqual(turn)
  await button(page, /May 20,/).click()
  // toEqual allows no further field with a value, so the end by date has to replace the limit of
  // 5, not join it.
  expect((await storedSeries(page)).recurrence).toEqual({ ...series.recurrence, endDate: '2026-05-20' })

  // Without repetition, the series becomes one task on its first day. Undo must bring back the
  // series under its old id and remove that task, or both would stand side by side.
  await button(page, /^None/).click()
  expect(await storedTask(page, 'Piano')).toMatchObject({ date: '2026-03-12', projectId: 'launch' })
  await page.keyboard.press('Control+z')
  expect(await storedSeries(page)).toMatchObject({ id })
  expect(await storedTask(page, 'Piano')).toBeUndefined()
})

test('a row of the inbox gets its deadline', async ({ page }) => {
  await page.getByRole('tab', { name: 'Inbox' }).click()
  const deadline = card(page, 'bicycle').getByRole('button', { name: 'Deadline' })
  await deadline.click()
  await button(page, 'Tomorrow').click()
  expect(await storedTask(page, 'Repair the bicycle')).toMatchObject({ deadline: '2026-03-12' })

  await page.getByRole('tabpanel').getByRole('group', { name: 'Book a train' }).getByLabel('Deadline').press('Enter')
  await pressByKeys(page, 'Pick date...')
  await expect(topDialog(page)).toBeInViewport({ ratio: 1 })
  // ArrowDown goes one week on. The 27th comes out when the picker starts at 20 March; from today
  // it would be the 18th.
  await pressKeys(page, 'ArrowDown', 'Enter')
  expect(await storedTask(page, 'Book a train')).toMatchObject({ deadline: '2026-03-27' })
})

test('a task that was left behind twice tells how it was planned', async ({ page }) => {
  await page.keyboard.type('nPiano at 9:45am\n')
  const piano = card(page, (await storedTask(page, 'Piano')).id)
  for (const [day, hours] of [
    [12, 3],
    [13, 24],
  ] as const) {
    // Sets the date of the page ahead without running its timers, first by 3 hours and then by a
    // whole day, so that the task lies in the past each time. The key t then leads to the new
    // today.
    await page.clock.setSystemTime((await page.evaluate(() => Date.now())) + hours * 3_600_000)
    await page.keyboard.press('t')
    await piano.press('Enter')
    await button(page, /^Date/).click()
    await button(page, new RegExp(`March ${day},`)).click()
    await button(page, 'Save Changes').click()
  }
  await piano.getByRole('button', { name: 'Schedule history' }).click()
  await expect(topDialog(page)).toHaveText(
    /Now.*Mar 13 · 09:45.*Recent moves.*Mar 12 · 09:45.*Originally planned.*Mar 11 · 09:45.*Deferred 2 times/,
  )
})

test('what lasts a whole day has no hour among missed tasks, nor in the recycle bin', async ({ page }) => {
  const holiday = {
    id: 'holiday',
    title: 'Holiday',
    date: '2026-03-10',
    startTime: '00:00',
    duration: 30,
    isAllDay: true,
  }
  const now = { ...holiday, id: 'now', title: 'Now', date: '2026-03-11', startTime: '09:30', isAllDay: false }
  const stored = {
    'dar-adarave-tasks': JSON.stringify([holiday, now]),
    'dar-adarave-recycle-bin': JSON.stringify([{ ...holiday, id: 'old', _deletedFrom: 'calendar' }]),
  }
  await openWith(page, stored, '/?layout=classic')
  await page.getByRole('button', { name: /^Recycle Bin/ }).click()
  // The bin's copy still has 00:00 stored as its start, but only "All Day" may be shown. Title and
  // label are separate elements, hence no space between them.
  await expect(card(page, 'bin-old')).toHaveText('HolidayAll Day')
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Daily Summary' }).click()
  await page.getByText('All-Time Summary').click()
  await page.getByRole('button', { name: '2 incomplete' }).click()
  await button(page, 'Holiday Mar 10 · All Day').click()
  await page.clock.runFor(1000)
  // The holiday must not lead to its stored midnight: the card at 09:30 has to be in view.
  await expect(card(page, 'now')).toBeInViewport()
})

test('the toast of a finished task leads to its follow-up, whose notes lead back', async ({ page }) => {
  await card(page, 'call').getByRole('button', { name: 'Mark complete' }).click()
  await page.locator('[data-follow-up-action]').click()
  // The form opens with text that is selected, and typing replaces a selection. Letters that come
  // earlier would not replace it.
  await expect.poll(() => page.evaluate(() => String(getSelection()))).not.toBe('')
  await page.keyboard.type('Pay')
  await button(page, 'Notes & subtasks').click()
  await page.getByRole('link', { name: 'Call the plumber' }).click()
  await expect(topDialog(page)).toContainText('Done Wed, Mar 11')
  await page.keyboard.press('Escape')
  await button(page, 'Add to Inbox').click()

  // Moves the calendar on, so that "Go to task" at the end has to find the way back to the card.
  await page.keyboard.press('ArrowRight')
  await page.getByRole('tab', { name: 'Inbox' }).click()
  await page.getByRole('group', { name: /^Pay/ }).getByRole('button', { name: 'Notes' }).click()
  await page.getByRole('link', { name: 'Call the plumber' }).click()
  await button(page, 'Go to task').click()
  await expect(card(page, 'call')).toBeFocused()
})

test('a link in notes leads into the inbox, its bucket and its archive, too', async ({ page }) => {
  const inbox = [
    { id: 'milk', title: 'Buy milk' },
    { id: 'sail', title: 'Sail to Norway', bucketId: 'b1' },
    { id: 'paint', title: 'Paint the door', completed: true, archived: true },
  ]
  // One note with three links, one for each place in which an inbox task can be kept: the plain
  // list, a bucket and the archive.
  const notes = inbox.map(({ id, title }) => `[${title}](tolvane://task?id=${id})`).join(' ')
  const plan = { id: 'plan', title: 'Plan', date: '2026-03-11', startTime: '10:00', duration: 60, notes }
  const stored = { 'dar-adarave-unscheduled': JSON.stringify(inbox), 'dar-adarave-tasks': JSON.stringify([plan]) }
  await openWith(page, stored, '/?layout=classic')
  for (const { id, title } of inbox) {
    await card(page, 'plan').getByRole('button', { name: 'Notes' }).click()
    await page.getByRole('link', { name: title }).click()
    await button(page, 'Go to task').click()
    await expect(card(page, id)).toBeInViewport()
    await page.keyboard.press('Escape')
  }
})

test('a search hit is shown wherever it is kept', async ({ page }) => {
  await card(page, yogaToday).focus()
  for (const [words, id] of [
    ['red folder', 'taxes'],
    ['train', 'train'],
    ['charts', 'report'],
  ] as const) {
    await findByKeys(page, words)
    // The focus is part of the selector, so the hit has to be focused and in view, not merely
    // present.
    await expect(page.locator(`[data-task-id=${id}]:focus`)).toBeInViewport()
  }

  // In this view the same task is a row and not a card, so the hit is known by its button "Edit:
  // Dentist".
  await page.keyboard.press('5')
  await findByKeys(page, 'dentist')
  await expect(page.getByRole('button', { name: 'Edit: Dentist' })).toBeFocused()

  await findByKeys(page, 'look good')
  await expect(topDialog(page)).toHaveAccessibleName('Daily Note · Thursday, Mar 12')
  await page.keyboard.press('Escape')
  await findByKeys(page, 'old fig')
  await expect(card(page, 'bin-old')).toBeVisible()
})

test('the hits of a search that are out of sight come by the wheel, by keys, and when its field is left', async ({
  page,
}) => {
  const ideas = Array.from({ length: 40 }, (_, index) => ({ id: `idea-${index}`, title: `Idea ${index}` }))
  await openWith(page, { 'dar-adarave-unscheduled': JSON.stringify(ideas) }, '/?layout=classic')
  await page.getByRole('button', { name: /^Search/ }).click()
  const field = topDialog(page).getByRole('combobox')
  const hits = page.getByRole('option')
  // Waits for the old hits to go before it types, and for the new words to be marked in the first
  // hit. Otherwise a check could count the hits of the search before.
  async function search(words: string) {
    await field.clear()
    await expect(hits).toHaveCount(0)
    await field.fill(words)
    await expect(hits.first().locator('mark')).toHaveText(words)
  }

  await search('Idea')
  // As many presses as there are hits, 40. The last one, Idea 39, has to end up selected and in
  // view, with no jump back to the first.
  await pressKeys(page, ...ideas.map(() => 'ArrowDown'))
  await expect(page.getByRole('option', { name: 'Idea 39', selected: true })).toBeInViewport()

  await search('dea')
  await hits.first().hover()
  await page.mouse.wheel(0, 100)
  await expect(hits).toHaveCount(ideas.length)

  await search('Ide')
  await field.blur()
  await expect(hits).toHaveCount(ideas.length)
})

for (const [width, digits] of [
  [1700, '12345'],
  [1300, '145'],
  [500, ''],
] as const) {
  test(`in a window of ${width} px the help lists the keys that work`, async ({ page }) => {
    await page.setViewportSize({ width, height: 900 })
    await expect(page.getByRole('tab', { name: 'Inbox' })).toHaveCount(digits ? 1 : 0)
    await page.keyboard.press('?')
    await expect(topDialog(page)).toContainText('Go to today')
    // The keys as the help names them, to be compared with the keys that really act.
    const caps = await topDialog(page).getByRole('term').allTextContents()
    await page.keyboard.press('?')
    await expect(page.getByRole('dialog')).toBeHidden()

    // What is fetched when it first opens would come after the Escape below. On a phone, the first three are no dialogs.
    for (const key of digits ? 'shruolv' : 'uolv') {
      await page.keyboard.press(key)
      await expect(page.getByRole('dialog')).toBeVisible()
      // A key may come before the dialog that was only just drawn hears any.
      await expect(async () => {
        await page.keyboard.press('Escape')
        await expect(page.getByRole('dialog')).toBeHidden({ timeout: 2000 })
      }).toPass()
    }

    // A key that acts keeps the browser from acting.
    const acting: string[] = []
    for (const key of 'abcdefghijklmnopqrstuvwxyz0123456789/.,') {
      // dispatchEvent returns false when a listener has prevented the default, which marks a key
      // that the page uses. True means that the browser may have it.
      const isFree = await page.evaluate(
        key => document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true })),
        key,
      )
      if (isFree) continue
      acting.push(key.toUpperCase())
      // Among the goals, the calendar's keys rest.
      await page.keyboard.press(key === 'g' ? 'g' : 'Escape')
    }
    // The help must name the acting keys exactly, none missing and none too many. Longer names,
    // such as those of arrows, are left out, since only single characters were tried.
    expect(acting.sort()).toEqual(caps.filter(cap => /^[\w/.,]$/.test(cap)).sort())
    expect(acting.filter(cap => /\d/.test(cap)).join('')).toBe(digits)
  })
}

test('the calm layout has none of these keys', async ({ page }) => {
  await page.goto('/')
  // The absence of a dialog proves something only once the page is there to hear the keys.
  await page.getByRole('main').waitFor()
  await pressKeys(page, 'Control+k', '?', 'i')
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('typing in the middle of a title keeps the caret there, while completions and chips come and go', async ({
  page,
}) => {
  await page.keyboard.type('nSwim with Ana')
  // Nine characters make nine presses, which put the caret right behind "Swim". A caret that
  // jumped to the end later would scatter the typed letters.
  for (const _ of ' with Ana') await page.keyboard.press('ArrowLeft')
  await page.keyboard.type(' #wo')
  await expect(page.getByRole('listbox')).toBeVisible()
  await page.keyboard.press('Escape')
  await page.keyboard.type(' at 3pm')
  await expect(title(page)).toHaveValue('Swim #wo at 3pm with Ana')
  await expect(button(page, 'Time, 15:00')).toBeVisible()
})

test('typing in the middle of a card’s title keeps the caret there', async ({ page }) => {
  await card(page, 'call').getByText('plumber').dblclick()
  await title(page).fill('Call Ana')
  for (const _ of ' Ana') await page.keyboard.press('ArrowLeft')
  await page.keyboard.type(' #wo')
  await expect(page.getByRole('listbox')).toBeVisible()
  await expect(title(page)).toHaveValue('Call #wo Ana')
})

test('a title names its day in the language of the interface, and each piece can be taken off', async ({ page }) => {
  await openWith(page, { i18nextLng: 'de' }, '/?layout=classic')
  await card(page, 'call').waitFor()
  await page.keyboard.press('n')
  const field = page.getByRole('combobox', { name: 'Titel' })
  await field.pressSequentially('Zahnarzt übermorgen um halb vier')
  await expect(button(page, 'Entfernen: um halb vier')).toBeVisible()
  await button(page, 'Entfernen: übermorgen').click()
  await expect(button(page, 'Entfernen: um halb vier')).toBeVisible()
  // "übermorgen" was taken off as a day, and stays off when the title is written anew: it is
  // stored as a plain word, the date remains 11 March, and only "um 16 Uhr" is read.
  await field.fill('Zahnarzt übermorgen um 16 Uhr')
  await page.keyboard.press('Enter')
  expect(await storedTask(page, 'Zahnarzt übermorgen')).toMatchObject({ date: '2026-03-11', startTime: '16:00' })
  await page.keyboard.press('n')
  await field.pressSequentially('Zahnarzt nächsten Monat um 10:00')
  await page.keyboard.press('Enter')
  // "nächsten Monat" is not understood as a day. Then the hour behind it isn't taken either, and
  // the title is stored whole, as it was typed.
  const unread = await storedTask(page, 'Zahnarzt nächsten Monat um 10:00')
  expect(unread.date).toBe('2026-03-11')
  expect(unread.startTime).not.toBe('10:00')
})
