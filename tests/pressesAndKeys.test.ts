/*
 * Tests what happens when presses come too fast, last too long or land outside of an open field,
 * in the classic layout, on touch screens and in the calm layout. All groups start from the same
 * stored tasks: three overdue, two today and eight in the inbox. `doubleClick` stops the page's
 * clock so that two clicks fall in one moment, and `hold` repeats a key as a keyboard does.
 * Results are read from the screen, from the focus and from the stored data.
 */
import type { Locator, Page } from '@playwright/test'
import { button as plannerButton, rows } from './calmSteps'
import { expect, guest, phone, readStored, test } from './fixture'
import { middleOf, openTab } from './gestures'

const today = '2026-03-11'
/**
 * The title is the id as well, so a card can be found by its title; titles must therefore differ.
 */
const task = (title: string, fields: object = {}) => ({
  id: title,
  title,
  duration: 30,
  color: 'bg-blue-600',
  ...fields,
})
/**
 * 118 characters, long enough to need several lines in a narrow card.
 */
const longTitle = `Ask ${'everybody in the house '.repeat(5)}`.trim()
const inboxTitles = [longTitle, 'bread', 'cheese', 'dates', 'eggs', 'flour', 'grapes', 'honey']

const stored = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([
    ...['first', 'second', 'third'].map(title => task(title, { date: '2026-03-10', startTime: '10:00' })),
    task('breakfast', { date: today, startTime: '10:00' }),
    task('lunch', { date: today, startTime: '12:00' }),
  ]),
  'dar-adarave-unscheduled': JSON.stringify(inboxTitles.map(title => task(title))),
}

const button = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name })
const card = (page: Page, title: string) => page.locator(`[data-inbox] [data-task-id="${title}"]`)
/**
 * Overdue rows are told from other list items by their button for the bin.
 */
const overdue = (page: Page) => page.getByRole('listitem').filter({ has: button(page, 'Move to Recycle Bin') })
/**
 * Reads what is stored, not what is shown. Saving may lag behind a click, so callers poll this.
 */
const doneTitles = async (page: Page) =>
  (await readStored(page, 'dar-adarave-unscheduled'))
    .filter((item: { completed?: boolean }) => item.completed)
    .map((item: { title: string }) => item.title)

/** However busy the machine is, both clicks come at once. */
async function doubleClick(page: Page, target: Locator) {
  // The clock can only be moved forward, so this must be called while the page's time is before
  // 09:40. It stays stopped until a test runs it on.
  await page.clock.pauseAt(`${today}T09:40:00+01:00`)
  await target.dblclick()
}

/** Holds a key as long as it takes to repeat. */
async function hold(page: Page, key: string) {
  // A second `down` without an `up` between arrives as a repeated key. There are five in all, 60
  // ms of real time apart, and one release.
  for (let press = 0; press < 5; press++) {
    await page.keyboard.down(key)
    await page.waitForTimeout(60)
  }
  await page.keyboard.up(key)
}

test.describe('in the classic layout', () => {
  test.use({ stored, viewport: { width: 1300, height: 900 } })
  test.beforeEach(async ({ page }) => {
    await page.goto('/?layout=classic')
    await expect(overdue(page)).toHaveCount(3)
  })

  test('Enter ends the title in a card of the week, and presses nothing beneath it', async ({ page }) => {
    await page.setViewportSize({ width: 1700, height: 950 })
    await page.goto('/?layout=classic&view=week')
    await page.locator('.week-block[data-task-id=lunch]').click()
    await page.getByTitle('Double-click to edit').getByText('lunch').last().dblclick()
    await page.keyboard.type(' with Ann')
    // The three keys follow one another without a wait. If Enter also pressed a button beneath, or
    // the focus stayed in the title, the arrow would not turn to the next week, where 18 March
    // stands.
    for (const key of ['Enter', 'Escape', 'ArrowRight']) await page.keyboard.press(key)
    await expect(page.locator('[data-week-col="2026-03-18"]')).toBeVisible()
    expect(await readStored(page, 'dar-adarave-tasks')).toContainEqual(
      expect.objectContaining({ id: 'lunch', title: 'lunch with Ann' }),
    )
  })

  test('a press outside of notes or a title does its work, and then closes them', async ({ page }) => {
    await page.getByRole('tab', { name: 'Inbox' }).click()
    await button(card(page, longTitle), 'Notes').click()
    // Typed without a click into the field: opening the notes has to put the focus there.
    await page.keyboard.type('Soon')
    // This one click has two effects to prove: the bread is ticked and the notes are closed.
    await button(card(page, 'bread'), 'Mark complete').click()
    await expect(page.getByRole('textbox', { name: 'Notes' })).toHaveCount(0)
    await expect.poll(() => doneTitles(page)).toEqual(['bread'])

    await card(page, longTitle).getByText(longTitle).dblclick()
    await page.keyboard.press('End')
    await page.keyboard.type('!')
    // The place is measured once, while the title is still being edited. Were the rows to shift
    // when the title closes during the long press, the release would miss the button on which the
    // press began.
    const { x, y } = await middleOf(button(card(page, 'cheese'), 'Mark complete'))
    await page.mouse.move(x, y)
    await page.mouse.down()
    await page.clock.runFor(500)
    await page.mouse.up()
    await expect.poll(() => doneTitles(page)).toEqual(['bread', 'cheese'])
    await expect(card(page, longTitle)).toContainText(`${longTitle}!`)
  })

  test('the second click of a double one leaves the next row alone', async ({ page }) => {
    await doubleClick(page, button(overdue(page).first(), 'To Inbox'))
    // One of three has gone. If the second click had hit the row that moved up, only one would be
    // left.
    await expect(overdue(page)).toHaveCount(2)
    // After half a second on the page's clock the next click is one of its own and counts again.
    await page.clock.runFor(500)
    await button(overdue(page).first(), 'To Inbox').click()
    await expect(overdue(page)).toHaveCount(1)
    // The clock stands still: a step taken back is done again as fast as fingers can.
    await page.keyboard.press('Control+z')
    await expect(overdue(page)).toHaveCount(2)
    // No time has passed since the click before the undo, yet this one must not be taken for the
    // second half of a double click.
    await button(overdue(page).first(), 'To Inbox').click()
    await expect(overdue(page)).toHaveCount(1)
  })

  test('a held key opens one thing and types nothing into it', async ({ page }) => {
    await hold(page, 'n')
    const title = page.getByRole('dialog').getByLabel('Title', { exact: true })
    await expect(title).toBeFocused()
    // The first `n` opened the form, and its repeats must not arrive in the title.
    await expect(title).toHaveValue('')
    // Newly pressed, the same letter is typed as usual, so the guard must end with the release of
    // the key.
    await page.keyboard.type('nn')
    await expect(title).toHaveValue('nn')
    await title.fill('')
    // Without a title nothing is added: the form stays open and the focus returns to the missing
    // field.
    await button(page.getByRole('dialog'), /^Add/).click()
    await expect(title).toBeFocused()
    await page.keyboard.press('Escape')

    const day = page.locator('[data-day-header]').first()
    // Unlike `n`, the arrow is meant to repeat: the five presses together bring the first day to
    // 21 March.
    await hold(page, 'ArrowRight')
    await expect(day).toHaveAttribute('data-day-header', '2026-03-21')
  })

  test('by keys, the next row or card goes on where one has left, and in the end the head of the day', async ({
    page,
  }) => {
    const { keyboard } = page
    await button(overdue(page).first(), 'Mark complete').focus()
    await keyboard.press('Enter')
    await expect(overdue(page)).toHaveCount(2)
    // The row is gone, so the focus moves to the same button of the row that took its place.
    await expect(button(overdue(page).first(), 'Mark complete')).toBeFocused()

    const day = page.getByRole('group', { name: 'Wed, Mar 11' })
    const cardOf = (title: string) => day.getByRole('group', { name: title })
    await expect(cardOf('lunch')).toHaveAccessibleDescription('12:00 PM – 12:30 PM')
    await cardOf('breakfast').focus()
    await keyboard.press('Enter')
    await button(page.getByRole('dialog'), 'Delete').press('Enter')
    // Breakfast is deleted from within a dialog, and the focus goes on to the next card of that
    // day. When lunch leaves too, no card is left, and the head of the day takes it.
    await expect(cardOf('lunch')).toBeFocused()
    await button(cardOf('lunch'), 'Postpone to tomorrow').press('Enter')
    await expect(button(page, 'Wed, Mar 11')).toBeFocused()
  })
})

test.describe('on a tablet', () => {
  test.use({ stored, viewport: { width: 1100, height: 820 }, isMobile: true, hasTouch: true })

  test('a tap outside of open notes ticks what it hits', async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('tab', { name: 'Inbox' }).tap()
    await button(card(page, longTitle), 'Notes').tap()
    await expect(page.getByRole('textbox', { name: 'Notes' })).toBeVisible()
    // The tap both closes the notes and ticks the bread; it must not be used up by the closing.
    await button(card(page, 'bread'), 'Mark complete').tap()
    await expect.poll(() => doneTitles(page)).toEqual(['bread'])
    await expect(page.getByRole('textbox', { name: 'Notes' })).toHaveCount(0)
  })
})

test.describe('on a phone', () => {
  test.use({ ...phone, stored })

  test('a double tap on "Add" adds the task and stays there', async ({ page }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Inbox')
    await button(page, 'New Inbox Task').click()
    await page.keyboard.type('milk')
    // The point has the column of the Timeline tab and the height of the Add button. Once the
    // first tap has closed the dialog, a second one that came through could reach the tab and
    // leave the inbox.
    const { x } = await middleOf(button(page.getByRole('navigation'), 'Timeline'))
    const { y } = await middleOf(button(page.getByRole('dialog'), /^Add/))
    await page.clock.pauseAt(`${today}T09:40:00+01:00`)
    await page.touchscreen.tap(x, y)
    await page.touchscreen.tap(x, y)
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(page.getByText('milk')).toBeVisible()
    await expect(page.getByRole('heading', { name: 'Inbox' })).toBeVisible()
  })
})

test.describe('in the calm layout', () => {
  test.use({ stored, viewport: { width: 1300, height: 900 } })

  test('a double click moves one task, and a held key opens its form once', async ({ page }) => {
    await page.goto('/')
    await button(page, /^展开专注与逾期/).click()
    await doubleClick(page, plannerButton(page, '移到今天').first())
    // The rows have the same button in the same place, so a second click that counted would leave
    // only one.
    await expect(plannerButton(page, '移到今天')).toHaveCount(2)

    const edit = plannerButton(page, '编辑：lunch')
    await edit.focus()
    // The first Enter opens the form. A repeat that reached it would save it, which the message
    // looked for below would give away.
    await hold(page, 'Enter')
    await expect(page.getByRole('dialog', { name: '编辑待办' })).toBeVisible()
    await expect(page.getByText('待办已保存。')).toHaveCount(0)
    await page.keyboard.press('Escape')
    await expect(edit).toBeFocused()
    // Breakfast, lunch and the one task that was moved to today.
    await expect(rows(page)).toHaveCount(3)
  })
})
