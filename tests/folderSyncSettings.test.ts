/*
 * Works through the sync card of the settings as a user would, with a simulated shared folder
 * behind it. Each test gets a new folder from a fixture and joins its context to it under a shell,
 * except the last, which stays a plain browser. What the card says is checked against the files in
 * the folder, and in the long test also against a second device. Closing the card matters to the
 * order of steps, since plans are added and looked for outside it.
 */
import type { Page } from '@playwright/test'
import { test as base, expect, expectAccessible, guest, longDone } from './fixture'
import { press } from './gestures'
import { openCloudSync } from './openCloudSync'
import { type Shell, sharedFolder } from './sharedFolder'
import { card, newDevice, openPlanner, plan } from './syncSteps'

/**
 * The length of the title serves as id: 3 for Tea, 12 for 'Pay the rent'. A further title needs
 * another length, or two tasks would share an id.
 */
const task = (title: string) => ({ id: title.length, title, date: '2026-03-11', startTime: '15:00', duration: 60 })
const stored = { ...guest, ...longDone, 'dar-adarave-tasks': JSON.stringify([task('Tea')]) }

/**
 * The fixture runs once per test that asks for it, so no files are carried from one test to the
 * next.
 */
const test = base.extend<{ folder: ReturnType<typeof sharedFolder> }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  folder: async ({}, use) => use(sharedFolder()),
})
test.use({ stored })

const encryption = (page: Page) => page.getByRole('switch', { name: 'Encrypt the file in the folder' })
const direct = (page: Page) => page.getByRole('switch', { name: 'Direct Access' })

async function openCard(page: Page) {
  await page.goto('/?layout=classic')
  await openCloudSync(page)
}

for (const shell of ['mac', 'android', 'ios'] satisfies Shell[]) {
  test(`${shell}: a place is chosen, encrypted, opened elsewhere, made plain again, switched off and left`, async ({
    page,
    context,
    browser,
    address,
    now,
    folder,
  }) => {
    await folder.join(context, shell, false)
    await openCard(page)
    // On iOS a single file is chosen, elsewhere a folder, and the labels differ accordingly.
    const [choose, change] =
      shell === 'ios' ? ['Choose sync file…', 'Change file'] : ['Choose folder…', 'Change folder']
    await press(page, choose)
    await expect(page.getByText('Syncing through Plans')).toBeVisible()
    await expect.poll(folder.text).toContain('Tea')

    await encryption(page).click()
    await page.getByLabel('Sync passphrase').fill('lighthouse')
    // Misspelt on purpose. Only this field is corrected afterwards, so the refusal must leave the
    // first one filled.
    await page.getByLabel('Confirm passphrase').fill('lighthose')
    await press(page, 'Turn on encryption')
    await expect(page.getByRole('alert')).toHaveText('Passphrases do not match.')
    await page.getByLabel('Confirm passphrase').fill('lighthouse')
    await press(page, 'Turn on encryption')
    await expect(encryption(page)).toBeChecked()
    await page.keyboard.press('Escape')
    // A new plan gives the planner something to write, and Coffee is later the proof that the
    // other device can read the encrypted file.
    await plan(page, 'Coffee')
    await expect(async () => {
      // Fires the timers due within 15 seconds and is repeated until the encrypted file is there,
      // since one stretch may not be enough.
      await page.clock.runFor(15_000)
      expect(folder.text()).toContain('AES-GCM-256')
    }).toPass()

    // A separate context shares the folder but not the store, so it does not know the passphrase
    // and has to ask.
    const device = await newDevice(browser, { address, now })
    await folder.join(device, 'mac')
    const other = await device.newPage()
    await openPlanner(other)
    await other.getByRole('textbox', { name: 'Sync passphrase' }).fill('in the fog')
    await press(other, 'Unlock')
    await expect(other.getByText('Wrong sync passphrase')).toBeVisible()
    await other.getByRole('textbox', { name: 'Sync passphrase' }).fill('lighthouse')
    await press(other, 'Unlock')
    await expect(card(other, 'Coffee')).toBeVisible()
    await device.close()

    // The card was closed with Escape before Coffee was planned, so it is opened again.
    await openCloudSync(page)
    await press(page, 'Remove encryption from the file…')
    await page
      .getByRole('dialog', { name: 'Remove encryption' })
      .getByRole('button', { name: 'Remove encryption' })
      // A second press at the place of the first counts as a slip.
      .press('Enter')
    await expect(page.getByText('Done. The file is plaintext again')).toBeVisible()
    expect(folder.text()).toContain('Tea')
    await press(page, 'OK')
    // The focus returns to the button that opened the dialog, which matters to those who work by
    // keys.
    await expect(page.getByRole('button', { name: 'Remove encryption from the file…' })).toBeFocused()
    await expect(encryption(page)).not.toBeChecked()

    // Off and on again must keep the chosen place: the buttons to change and to disconnect are
    // used right after, without choosing anew.
    await direct(page).click()
    await expect(page.getByText('Off on this device.')).toBeVisible()
    await direct(page).click()
    await press(page, change)
    await press(page, 'Disconnect')
    await expect(page.getByRole('button', { name: choose })).toBeVisible()
    // Disconnecting forgets the place but leaves the file there for other devices.
    expect(folder.text()).toContain('Tea')
  })
}

test('a check shows a conflict copy; once it is merged, its task is in the plan and the copy is gone', async ({
  page,
  context,
  folder,
}) => {
  // Reading the clipboard back further down needs this permission.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await folder.join(context, 'mac')
  const copy = { version: 2, lastModified: '2026-03-11T08:00:00Z', data: { tasks: [task('Pay the rent')] } }
  // A second file beside the main one, named as a numbered copy, holding one task that the device
  // does not have.
  folder.files.folder.set('tolvane-sync (1).json', JSON.stringify(copy))
  await openCard(page)
  await press(page, 'Run check')
  await expect(page.getByText('tolvane-sync (1).json')).toBeVisible()
  await expectAccessible(page, 'main')

  await press(page, 'Merge and remove copies')
  await expect(page.getByText('1 merged, 0 removed, 0 left')).toBeVisible()
  // The main file alone remains, so the copy was removed and not just marked as merged.
  expect([...folder.files.folder.keys()]).toEqual(['tolvane-sync.json'])
  await press(page, 'Copy report')
  await expect(page.getByRole('button', { name: 'Copied' })).toBeVisible()
  const report = await page.evaluate(() => navigator.clipboard.readText())
  expect(report).toContain('platform:        macos')
  expect(report).toMatch(/last sweep: .*\(1 merged\)/)
  // The report must not give away titles of tasks. The pattern is also found inside longer words
  // such as 'current', so new wording in the report can trip it.
  expect(report).not.toMatch(/rent|Tea/)
  await page.keyboard.press('Escape')
  await expect(page.locator('[data-date-column]').getByText('Pay the rent')).toBeVisible()
})

test('iCloud is switched off for this device alone', async ({ page, context, folder }) => {
  await folder.join(context, 'ios', false)
  await openCard(page)
  const icloud = page.getByRole('switch', { name: 'iCloud sync' })
  await expect(icloud).toBeChecked()
  await icloud.click()
  // The switch must still be off after a reload, so the choice has to be stored.
  await page.reload()
  await openCloudSync(page)
  await expect(icloud).not.toBeChecked()
  await expect(page.getByText('Off on this device. The iCloud copy')).toBeVisible()
})

test('a plain browser offers the check alone', async ({ page }) => {
  await openCard(page)
  await press(page, 'Run check')
  await expect(page.getByText('Web / PWA')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Run check' })).toBeFocused()
  await expect(page.getByText('Direct Access', { exact: true })).toHaveCount(0)
  await expect(page.getByRole('switch', { name: 'iCloud sync' })).toHaveCount(0)
  await expectAccessible(page, 'main')
})
