/*
 * Opens the backup menu with the `b` key before each test and goes through what it offers: export,
 * automatic backups, erasing everything and restoring from a file. `pressByKeys` moves the focus
 * by Tab, so a button out of reach of the keyboard fails the test. Actions that reload the page
 * are checked by what is stored afterwards. The last test uses a phone's settings and closes the
 * dialogs by going back.
 */
import type { Page } from '@playwright/test'
import { expect, expectStepsBack, guest, longDone, phone, readStored, test } from './fixture'

const menu = (page: Page) => page.getByRole('dialog', { name: 'Backup & Restore' })
const question = (page: Page) => page.getByRole('dialog', { name: 'Restore Backup' })

test.use({
  stored: {
    ...guest,
    ...longDone,
    'dar-adarave-auto-backup-config': '{"folder":{"enabled":true,"snapshotFrequency":"daily"}}',
  },
})
test.beforeEach(async ({ page }) => {
  await page.goto('/?layout=classic')
  // The key is pressed once the main part is visible, as a key pressed before the page listens is
  // lost.
  await expect(page.getByRole('main')).toBeVisible()
  await page.keyboard.press('b')
  await expect(menu(page)).toBeVisible()
})

/** Goes on to the button that bears the name, and presses it. */
async function pressByKeys(page: Page, name: string) {
  // Where a dialog repeats a name from the page behind it, the last match in the document is
  // taken.
  const button = page.getByRole('button', { name }).last()
  // Asks for the focus before each Tab, so a button that has it already needs none. After 12 steps
  // it gives up, and the check below fails.
  for (let steps = 0; steps < 12 && !(await button.evaluate(it => it === document.activeElement)); steps++) {
    await page.keyboard.press('Tab')
  }
  await expect(button).toBeFocused()
  await page.keyboard.press('Enter')
}

test('by keys alone, everything is within reach', async ({ page }) => {
  await page.keyboard.press('b')
  await expect(menu(page)).toBeHidden()
  await page.keyboard.press('b')

  // Waited for from before the press, so that a quick download is not missed.
  const download = page.waitForEvent('download')
  await pressByKeys(page, 'Export Backup')
  await download
  await expect(menu(page)).toBeHidden()

  await page.keyboard.press('b')
  // Not for the folder alone.
  await expect(menu(page).getByText('Active')).toBeHidden()
  await pressByKeys(page, 'Auto-Backup')
  const manager = page.getByRole('dialog', { name: 'Auto-Backup' })
  await pressByKeys(page, 'History')
  await expect(manager.getByRole('button', { name: 'Local Backups' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(manager).toBeHidden()

  await page.keyboard.press('b')
  await pressByKeys(page, 'Reset App Data')
  await page.keyboard.press('Tab')
  await expect(page.getByRole('button', { name: 'Export a backup first' })).toBeFocused()
  // The second Tab reaches a button whose Enter brings the focus back to `Reset App Data`; the
  // next Enter opens the question anew, this time to go through with it.
  await page.keyboard.press('Tab')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('button', { name: 'Reset App Data' })).toBeFocused()
  await page.keyboard.press('Enter')
  const reloading = page.waitForEvent('load')
  await pressByKeys(page, 'Erase everything')
  await reloading
  expect(await readStored(page, 'dar-adarave-tasks')).toBeNull()
})

test('a chosen file replaces everything after a question, and not when that is called off', async ({ page }) => {
  const tasks = [{ id: 'tea', title: 'Tea', date: '2026-03-11', startTime: '15:00', duration: 60 }]
  const buffer = Buffer.from(JSON.stringify({ version: 1, data: { tasks } }))
  const file = { name: 'of March.json', mimeType: 'application/json', buffer }
  for (const answer of ['Escape', 'Cancel']) {
    await page.locator('input[type=file]').setInputFiles(file)
    await expect(question(page)).toContainText('Restore from "of March.json"?')
    if (answer === 'Escape') await page.keyboard.press('Escape')
    else await question(page).getByText('Cancel', { exact: true }).click()
    await expect(question(page)).toBeHidden()
    await page.keyboard.press('b')
  }
  // After both refusals the stored task is still the one from before.
  expect(await readStored(page, 'dar-adarave-tasks')).toMatchObject([{ id: 'long-done' }])

  await page.locator('input[type=file]').setInputFiles(file)
  const reloading = page.waitForEvent('load')
  await question(page).getByRole('button', { name: 'Restore' }).click()
  await reloading
  await expect(page.getByText('Tea').first()).toBeVisible()
  await expect(page.getByRole('dialog')).toBeHidden()
  expect(await readStored(page, 'dar-adarave-tasks')).toMatchObject([{ id: 'tea' }])
})

test.describe('on a phone', () => {
  test.use(phone)
  test('Back closes each of the dialogs', async ({ page }) => {
    await page.goBack()
    await expect(menu(page)).toBeHidden()
    await page.keyboard.press('b')
    await page.getByRole('button', { name: 'Auto-Backup' }).tap()
    await page.goBack()
    await expect(page.getByRole('dialog')).toBeHidden()
    await expectStepsBack(page, 0)
  })
})
