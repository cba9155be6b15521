/*
 * Drives the editor in which a Do, the record of something done, is written, changed or deleted.
 * Each test opens the same day from the same stored tasks and records, acts by keys, mouse or
 * touch, and then looks at the screen or at the ledger. The ledger is polled, as a record may be
 * written after the editor has closed. The groups differ in the size of the screen: a desk, a
 * wider desk with notes beside the view, and a phone, where the history of the browser matters
 * too.
 */
import type { Page } from '@playwright/test'
import { button } from './calmSteps'
import { expect, expectAccessible, expectStepsBack, guest, phone, test } from './fixture'
import { readLedger } from './ledger'
import { aDo, storeWith, untimed } from './recordedDays'

// Writing down by hand what was done, beside the plan of the day.

const today = '2026-03-11'
const plan = { date: today, startTime: '08:00', duration: 45 }
const ticked = '2026-03-11T08:50:00+01:00'

// Report was planned for 45 minutes from 08:00 but ticked off at 08:50, five minutes after its
// planned end. Night shift runs from 07:00 to 08:00 of the next day, which makes 25 hours, and
// belongs to no task.
test.use({
  stored: {
    ...guest,
    ...storeWith(
      [
        { id: 'report', title: 'Report #work', ...plan, color: 'bg-blue-500', completed: true },
        { id: 'taxes', title: 'Taxes', date: today, startTime: '10:00', duration: 30, color: 'bg-red-500' },
      ],
      [
        aDo('Report', today, '08:00–08:45', {
          ...{ id: 'do:report:1', taskId: 'report', planSnapshot: plan, source: 'completion', progress: 'completed' },
          ...{ createdAt: ticked, updatedAt: ticked, observedAt: ticked },
          ...untimed,
        }),
        aDo('Night shift', today, '07:00–08:00', { taskId: null, endDate: '2026-03-12' }),
      ],
    ),
    'dar-adarave-mobile-default-view': '"ruza"',
  },
})

const openView = (page: Page) => page.goto(`/?layout=classic&view=ruza&date=${today}`)
const editor = (page: Page, name = 'Add Do') => page.getByRole('dialog', { name })
const titleField = (page: Page) => editor(page).getByRole('combobox', { name: 'Title' })
/**
 * Takes the last record of that title and passes over deleted ones, so a Do that was taken back
 * gives undefined.
 */
const stored = async (page: Page, title: string) =>
  (await readLedger(page)).findLast(record => record.title === title && !('deleted' in record && record.deleted))

test.describe('at the desk', () => {
  test.use({ viewport: { width: 1440, height: 900 } })

  test('by keys alone, a Do is linked, written and taken back', async ({ page }) => {
    await openView(page)
    await button(page, 'Add Do').press('Enter')
    await expect(titleField(page)).toBeFocused()
    await page.keyboard.type('tax')
    await expect(editor(page).getByRole('option', { name: 'Taxes 10:00 AM' })).toBeVisible()
    await expectAccessible(page, '[data-ruza-view] *')
    await page.keyboard.press('ArrowDown')
    await page.keyboard.press('Enter')
    await expect(editor(page)).toContainText('Linked to Taxes · 10:00 AM')
    // The Enter before this one chose the option in the list; with the list done, this one saves.
    await page.keyboard.press('Enter')
    await expect(editor(page)).toHaveCount(0)
    await expect(button(page, 'Add Do')).toBeFocused()
    // The Do doesn't copy the planned time. The 30 minutes of the task are laid before 10:00,
    // which gives 09:30 to 10:00, and planSnapshot keeps the planned start of 10:00.
    const taxes = { taskId: 'taxes', startTime: '09:30', endTime: '10:00', planSnapshot: { startTime: '10:00' } }
    await expect.poll(() => stored(page, 'Taxes')).toMatchObject(taxes)
    await page.keyboard.press('Control+z')
    await expect.poll(() => stored(page, 'Taxes')).toBeUndefined()
  })

  test('what is typed stays, whatever is pressed beside it', async ({ page }) => {
    await openView(page)
    await button(page, 'Add Do').click()
    await expect(titleField(page)).toBeFocused()
    await page.keyboard.type('Called the office #wo')
    await expect(editor(page).getByRole('option', { name: 'work' })).toBeVisible()
    // The first click may be spent on the open list, so a second one tries the editor itself.
    await page.mouse.click(5, 5)
    await page.mouse.click(5, 5)
    await expect(titleField(page)).toHaveValue('Called the office #wo')
    // Puts the cursor behind "#wo" again, so that the next letter makes "#wor" and Tab can
    // complete it to "#work" with a space.
    await titleField(page).press('End')
    await page.keyboard.type('r')
    await page.keyboard.press('Tab')
    await expect(titleField(page)).toHaveValue('Called the office #work ')
    // The first Escape belongs to the list.
    await page.keyboard.type(' #')
    await page.keyboard.press('Escape')
    await expect(editor(page).getByRole('listbox')).toHaveCount(0)
    await expect(titleField(page)).toBeFocused()
    await page.keyboard.press('Escape')
    await expect(editor(page)).toHaveCount(0)

    await button(page, 'Edit: Night shift').click()
    await editor(page, 'Edit').getByLabel('Progress').selectOption('Started')
    // A choice that is not saved yet must outlast a click outside, just as typed text does.
    await page.mouse.click(5, 5)
    await expect(editor(page, 'Edit').getByLabel('Progress')).toHaveValue('started')
  })

  test('a title is there again when another layout or a reload has closed the editor, but not once it is called off', async ({
    page,
  }) => {
    await openView(page)
    await button(page, 'Add Do').click()
    await titleField(page).fill('Called the office')
    await page.setViewportSize({ width: 600, height: 900 })
    // The Timeline button is there only in the narrow layout, so it tells when the layout has
    // changed. Without this wait the next check could look at the old one.
    await expect(button(page, 'Timeline')).toBeVisible()
    await expect(editor(page)).toHaveCount(0)
    await page.setViewportSize({ width: 1440, height: 900 })
    await expect(button(page, 'Timeline')).toHaveCount(0)
    // A click so soon after the first, at the same place, would count as its second half.
    await button(page, 'Add Do').press('Enter')
    await expect(titleField(page)).toHaveValue('Called the office')
    await page.reload()
    await button(page, 'Add Do').click()
    await expect(titleField(page)).toHaveValue('Called the office')
    // Escape calls the entry off, so the draft that outlived the reload must be gone when the
    // editor opens again.
    await page.keyboard.press('Escape')
    await button(page, 'Add Do').click()
    await expect(titleField(page)).toHaveValue('')

    await page.keyboard.type('tax')
    await editor(page)
      .getByRole('option', { name: /^Taxes/ })
      .click()
    // The draft has to bring back the link to the task as well as the words.
    await page.reload()
    await button(page, 'Add Do').click()
    await expect(editor(page)).toContainText('Linked to Taxes · 10:00 AM')
    await editor(page).getByRole('button', { name: 'Add Do' }).click()
    await expect.poll(() => stored(page, 'Taxes')).toMatchObject({ taskId: 'taxes' })
    // Saving uses up the draft: a new editor starts without the link.
    await button(page, 'Add Do').click()
    await expect(editor(page)).not.toContainText('Linked to')
  })

  test('an estimate is saved as it is shown, and a Do of 25 hours keeps them', async ({ page }) => {
    await openView(page)
    await button(page, 'Edit: Report').click()
    await expect(editor(page, 'Edit')).toContainText('Recorded at 2026-03-11 08:50')
    await editor(page, 'Edit').getByRole('button', { name: 'Save' }).click()
    // Nothing was altered before Save, yet the stored end moves from 08:45 to 08:50, because the
    // editor offers the time of the tick as the end.
    await expect.poll(() => stored(page, 'Report')).toMatchObject({ startTime: '08:00', endTime: '08:50' })

    await button(page, 'Edit: Night shift').click()
    await expect(editor(page, 'Edit')).toContainText('Mar 11, 7:00 AM – Mar 12, 8:00 AM')
    await editor(page, 'Edit').getByLabel('Progress').selectOption('Started')
    await editor(page, 'Edit').getByRole('button', { name: 'Save' }).click()
    // Only the progress was changed. Without its endDate the record would shrink from 25 hours to
    // the one between 07:00 and 08:00.
    await expect.poll(() => stored(page, 'Night shift')).toMatchObject({ progress: 'started', endDate: '2026-03-12' })
  })

  test('the details of a Do lead to its editor, and back to its card', async ({ page }) => {
    await openView(page)
    const card = page.locator('[data-do="do:report:1"]')
    const details = page.getByRole('dialog', { name: 'Report' })
    await card.click({ position: { x: 60, y: 12 } })
    await expect(details).toContainText('Latest: Completed')
    await expectAccessible(page, '[data-ruza-view] *')
    await page.keyboard.press('ArrowDown')
    await expect(details.locator('summary')).toBeFocused()
    await details.getByRole('button', { name: 'Edit' }).click()
    await expect(details).toHaveCount(0)
    await editor(page, 'Edit').getByRole('button', { name: 'Delete' }).press('Enter')
    await expect(card).toHaveCount(0)
    // The button that had the focus went away with the editor, and so did the card. The focus must
    // land inside another card, here Night shift, and not be lost to the page.
    await expect(page.locator('[data-do] :focus')).toHaveCount(1)
  })
})

test.describe('with notes beside the view', () => {
  test.use({ viewport: { width: 1700, height: 900 } })

  test('the note of the day is stored however it is left, and its height stays', async ({ page }) => {
    // Set before the page loads, and again on the reload, so the notes are open both times.
    await page.addInitScript(() => localStorage.setItem('tl-ruza-notes-sidebar', '1'))
    await openView(page)
    const notes = page.getByRole('complementary', { name: 'Notes', exact: true })
    await notes.getByText('No daily note yet. Click to write one.').click()
    await page.keyboard.type('Slept well')
    await page.keyboard.press('Escape')
    await expect(notes.getByRole('textbox')).toHaveCount(0)
    await notes.getByText('Slept well').click()
    await page.keyboard.type(', got up early')
    // The second way to leave the note: the first text was closed with Escape, this one is left in
    // the middle of typing by going to the next day. Both must be stored.
    await page.getByRole('button', { name: 'Next' }).first().click()
    await expect(notes).toContainText('No daily note yet.')
    const separator = notes.getByRole('separator')
    // Home gives a fixed place to start from, so one ArrowDown ends at 25 whatever the height was
    // before.
    await separator.press('Home')
    await separator.press('ArrowDown')
    await page.reload()
    await expect(notes).toContainText('Slept well, got up early')
    await expect(separator).toHaveAttribute('aria-valuenow', '25')
    await expectAccessible(page, '[data-ruza-view] *')
  })
})

test.describe('on a phone', () => {
  test.use(phone)

  test('Back closes the sheet, but not beneath a picker', async ({ page }) => {
    await openView(page)
    await page.getByRole('button', { name: 'Timeline' }).first().tap()
    await button(page, 'Add Do').tap()
    await titleField(page).fill('Walk')
    await editor(page).getByRole('button', { name: 'Start' }).tap()
    await expect(page.getByRole('dialog', { name: 'Set time' })).toBeVisible()
    // Back is pressed while the time picker lies over the sheet. The sheet must stay with its
    // title, and only the later Back, with the picker gone, may close it.
    await page.evaluate('history.back()')
    await button(page, 'Cancel').last().tap()
    await expect(titleField(page)).toHaveValue('Walk')
    await expectAccessible(page, '[data-ruza-view] *')
    await page.evaluate('history.back()')
    await expect(editor(page)).toHaveCount(0)

    await button(page, 'Add Do').tap()
    await titleField(page).fill('Walk')
    await editor(page).getByRole('button', { name: 'Add Do' }).tap()
    // Waits until the Do is saved before the steps are counted. A sheet closed by saving must
    // leave no step of its own in the history, or Back would seem to do nothing once.
    await expect(page.getByRole('status').filter({ hasText: 'Do added' })).toBeVisible()
    // The one is that of the tab.
    await expectStepsBack(page, 1)
  })
})
