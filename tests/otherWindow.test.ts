/*
 * Leaves text half written, looks into another window and goes on typing, so that lost words or a
 * lost caret would show. After the return the tests type through `page.keyboard`, which goes to
 * whatever has the focus, and not to a field they name. The outcome is read from the field or from
 * the stored records. Two tests also change the same record from the other window.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, readStored, test, wholeBrowser } from './fixture'
import { press, visitOtherWindow } from './gestures'
import { card, openClassic, storedTask, tasksToEdit, today, topDialog } from './tasksToEdit'

const stored = { ...tasksToEdit, 'dar-adarave-ruza-enabled': 'true' }
test.use({ ...wholeBrowser, stored, viewport: { width: 1440, height: 900 } })

test('half a subtask and half a title go on after a look into another window', async ({ page }) => {
  const lookUpAndType = async (words: string) => {
    await visitOtherWindow(page)
    await page.keyboard.type(words)
    await page.keyboard.press('Enter')
  }
  await openClassic(page)
  await card(page, 'dentist').getByRole('button', { name: 'Notes' }).click()
  // The space at the end is part of the test: were it lost on the way, the title would read 'Ask
  // Ann for thenumber'.
  await page.getByLabel('Add subtask').pressSequentially('Ask Ann for the ')
  await lookUpAndType('number')
  await expect
    .poll(() => storedTask(page, 'Dentist'))
    .toMatchObject({ subtasks: [{ title: 'Ask Ann for the number' }] })

  await page.getByRole('button', { name: 'Ask Ann for the number', exact: true }).dblclick()
  await page.keyboard.type(' and ')
  await lookUpAndType('the street')
  const whole = 'Ask Ann for the number and the street'
  await expect.poll(() => storedTask(page, 'Dentist')).toMatchObject({ subtasks: [{ title: whole }] })

  await page.keyboard.press('Escape')
  await card(page, 'dentist').getByText('Dentist').dblclick()
  await page.keyboard.type(' in ')
  await lookUpAndType('Baker Street')
  // Found by its new title but with the old id, so it is the same task under another name.
  await expect.poll(() => storedTask(page, 'Dentist in Baker Street')).toMatchObject({ id: 'dentist' })
})

test('half a subtask that is finished in another window stays as it is there', async ({ page }) => {
  await openClassic(page)
  await card(page, 'dentist').getByRole('button', { name: 'Notes' }).click()
  await page.getByLabel('Add subtask').pressSequentially('Ask Ann ')
  await visitOtherWindow(page, async other => {
    // This page shares the planner's origin and so its `localStorage`, and a browser reports a
    // change there to the other windows.
    await other.goto('/storage-bridge.html')
    // The search is for 'Ask Ann' without its last space, so the half subtask must have been
    // stored by the time the window is left. Otherwise nothing is replaced, and the wait below
    // fails.
    await other.evaluate(key => {
      localStorage[key] = localStorage[key].replace('"Ask Ann"', '"Ask Ann for the number"')
    }, 'dar-adarave-tasks')
    await expect(page.getByText('Ask Ann for the number')).toBeVisible()
  })
  // The half subtask has been finished elsewhere, so these words make a second one instead of
  // being added to it.
  await page.keyboard.type('Buy stamps')
  await page.keyboard.press('Enter')
  await expect
    .poll(() => storedTask(page, 'Dentist'))
    .toMatchObject({ subtasks: [{ title: 'Ask Ann for the number' }, { title: 'Buy stamps' }] })
})

test.describe('a half written list goes on in its next line after a look into another window', () => {
  // The day's note stands beside RUZA only in a wide one.
  test.use({ viewport: { width: 1700, height: 900 } })

  const fields: Record<string, (page: Page) => Promise<Locator>> = {
    async 'of a project'(page) {
      await openClassic(page)
      await press(page, /^Goals & Projects/)
      await press(page, 'Career')
      await page.locator('[data-project-id=launch]').getByRole('button', { name: 'Duzaruz' }).click()
      await page.locator('[aria-pressed]', { hasText: 'Notes' }).click()
      return topDialog(page).getByRole('textbox', { name: 'Notes' }).first()
    },
    async 'above the ideas'(page) {
      await openClassic(page)
      await page.keyboard.press('u')
      return topDialog(page).getByRole('textbox', { name: 'Notes' })
    },
    async 'of the day, beside RUZA'(page) {
      await page.goto('/?layout=classic&view=ruza')
      await page.getByTitle('Show notes sidebar').click()
      await page.getByRole('button', { name: 'Edit Daily Note' }).press('Enter')
      return page.getByRole('textbox', { name: 'Daily Note' })
    },
  }
  for (const [name, open] of Object.entries(fields)) {
    test(name, async ({ page }) => {
      const field = await open(page)
      await field.fill('- seeds')
      // The line break is the last thing in the field when the window is left; if it were trimmed,
      // the outcome would be '- seeds- soil'.
      await page.keyboard.press('Enter')
      await visitOtherWindow(page)
      await page.keyboard.type('- soil')
      await expect(field).toHaveValue('- seeds\n- soil')
    })
  }

  test('and leaves what that one has written into the same note', async ({ page }) => {
    const field = await fields['of the day, beside RUZA']?.(page)
    await field?.fill('- seeds')
    await page.keyboard.press('Enter')
    await visitOtherWindow(page, async other => {
      await other.goto('/storage-bridge.html')
      await other.evaluate(key => {
        // This changes JSON text, in which a line break is written as a backslash and an n; a real
        // one would make it unreadable. The first window then has to keep the new line above while
        // its own list goes on below.
        localStorage[key] = localStorage[key].replace('- seeds', '- pots\\n- seeds')
      }, 'dar-adarave-daily-notes')
    })
    await page.keyboard.type('- soil')
    await page.keyboard.press('Escape')
    await expect
      .poll(async () => (await readStored(page, 'dar-adarave-daily-notes'))[today].text)
      .toBe('- pots\n- seeds\n- soil')
  })
})
