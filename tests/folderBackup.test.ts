/*
 * Runs the planner against a folder in the browser's private file system and checks what lands in
 * its backup file. An init script makes the folder picker return that folder, so the planner and
 * the helpers here open the same 'Backups'. One test follows plans out to the file and back into
 * an emptied planner; the other starts with a different backup already in place. The planner
 * writes some time after a change, so the file is mostly polled.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, longDone, test } from './fixture'

const planned = {
  ...guest,
  ...longDone,
  'dar-adarave-tasks': JSON.stringify([
    { id: 'tea', title: 'Tea', date: '2026-03-11', startTime: '15:00', duration: 60 },
  ]),
}

test.use({ stored: planned, viewport: { width: 1700, height: 950 } })

// The picker answers a folder of the page's own, which the browser keeps over a reload like any other.
test.beforeEach(({ page }) =>
  page.addInitScript(() => {
    const pick = async () => (await navigator.storage.getDirectory()).getDirectoryHandle('Backups', { create: true })
    // Init scripts run at each navigation before the page's own scripts, so the picker is still
    // replaced after a reload.
    Object.assign(window, { showDirectoryPicker: pick })
  }),
)

const liveFile = (page: Page) =>
  page.evaluate(async () => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('Backups', { create: true })
    // A folder without the file gives null here, and read then answers null as well instead of
    // failing.
    const file = await folder.getFileHandle('tolvane-data.json').catch(() => null)
    const read = async () => file && (await file.getFile()).text()
    // Once more, if it was replaced just now.
    return read().catch(read)
  })

const writeLiveFile = (page: Page, text: string) =>
  page.evaluate(async content => {
    const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle('Backups', { create: true })
    const stream = await (await folder.getFileHandle('tolvane-data.json', { create: true })).createWritable()
    await stream.write(content)
    // The text reaches the file only when the stream closes; until then a newly created file stays
    // empty.
    await stream.close()
  }, text)

/**
 * A missing file counts as a backup without tasks, so a poll can begin before the first write.
 */
const titles = async (page: Page) =>
  JSON.parse((await liveFile(page)) ?? '{"data":{"tasks":[]}}').data.tasks.map(({ title }: { title: string }) => title)

async function openSettings(page: Page) {
  // A key pressed before the planner has drawn itself could be lost, so a date column must show
  // first.
  await expect(page.locator('[data-date-column]').first()).toBeVisible()
  await page.keyboard.press('b')
  await page.getByRole('button', { name: /^Auto-Backup/ }).click()
  return page.getByRole('dialog', { name: 'Auto-Backup' })
}

async function plan(page: Page, title: string) {
  await expect(page.locator('[data-date-column]').first()).toBeVisible()
  await page.keyboard.press('n')
  await page.getByRole('dialog').getByRole('combobox').first().fill(title)
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

test('a folder holds all plans within seconds, and gives them back to an emptied planner', async ({ page }) => {
  await page.goto('/?layout=classic')
  const settings = await openSettings(page)
  await settings.getByRole('button', { name: 'Choose folder…' }).press('Enter')
  await expect(settings).toContainText('Backing up to Backups')
  // The button is gone, and whoever works by keys stays here.
  await expect(settings.getByLabel('Snapshot frequency')).toBeFocused()
  await expect(settings).toContainText('Last saved')
  await expectAccessible(page)
  await page.keyboard.press('Escape')
  await plan(page, 'Feed the cat')
  await expect.poll(() => titles(page)).toEqual(['Tea', 'Feed the cat'])

  await page.reload()
  await plan(page, 'Water the plants')
  await expect.poll(() => titles(page)).toContain('Water the plants')

  // The store now has no task while the folder still holds Tea and the two added plans. After the
  // reload the backup has to pause, or the empty list would replace them.
  await page.evaluate(() => localStorage.setItem('dar-adarave-tasks', '[]'))
  await page.reload()
  await expect(page.getByText(/^Folder backup paused/)).toBeVisible()
  await page.getByRole('button', { name: 'Skip' }).click()
  await plan(page, 'Begin anew')
  // The locator from the first call is looked up anew at each use, so it serves after the reloads
  // too and this result can be dropped.
  await openSettings(page)
  await expect(settings).toContainText('Backup paused')
  await settings.getByRole('button', { name: 'Restore Backup' }).click()
  // It takes the place of what was planned since.
  await page.getByRole('button', { name: 'Restore', exact: true }).click()
  await expect(page.locator('[data-date-column]').getByText('Water the plants')).toBeVisible()
  await expect(page.getByText('Begin anew')).toHaveCount(0)
  // From now on, the folder follows again.
  await plan(page, 'Go on')
  await expect.poll(() => titles(page)).toContain('Go on')
})

test('a folder with a backup keeps it until the user has chosen', async ({ page }) => {
  // 08:15 UTC is expected below as 9:15 AM, so the page's time zone must be one hour ahead. The
  // dot before AM accepts whichever space the browser puts there.
  const other = { version: 1, timestamp: '2026-03-01T08:15:00Z', data: { tasks: [{ id: 'old', title: 'Old' }] } }
  await page.goto('/?layout=classic')
  // The file system belongs to the origin, so the page has to be open before this, and the file
  // has to exist before the folder is chosen.
  await writeLiveFile(page, JSON.stringify(other))
  const settings = await openSettings(page)
  const choose = settings.getByRole('button', { name: 'Choose folder…' })
  await choose.click()
  await expect(settings).toContainText(/already contains a Tolvane backup \(.*3\/1\/26, 9:15.AM\)/)
  await settings.getByRole('button', { name: 'Cancel' }).click()
  await choose.click()
  // Read once and not polled: with the question open for the second time, the old backup must
  // still be untouched.
  expect(await titles(page)).toEqual(['Old'])
  await settings.getByRole('button', { name: 'Replace with current data' }).click()
  await expect.poll(() => titles(page)).toContain('Tea')
  await expect(settings).toContainText('Backing up to Backups')
  await settings.getByRole('button', { name: 'Disconnect' }).click()
  await expect(choose).toBeVisible()
})
