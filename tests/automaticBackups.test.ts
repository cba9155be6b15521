/*
 * Drives the backup settings in a phone-sized page, once with copies kept in the browser and once
 * with a WebDAV server. Both tests start from a stored task `Tea` and open the page through
 * `openPage`. The first changes the stored plan after a backup, so that restoring has something to
 * undo. The second goes from a wrong password to a right one, then reads the uploaded file on the
 * server, deletes it and provokes a refusal.
 */
import type { Page } from '@playwright/test'
import { test as base, expect, expectAccessible, guest, longDone, phone, readStored } from './fixture'
import { openTab, press } from './gestures'
import { startWebdavServer } from './webdavServer'

/**
 * Started just for a test that names `server`, and stopped after it.
 */
const test = base.extend<{ server: Awaited<ReturnType<typeof startWebdavServer>> }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  server: async ({}, use) => {
    const server = await startWebdavServer()
    await use(server)
    server.stop()
  },
})

const task = (title: string) => ({ id: title, title, date: '2026-03-11', startTime: '15:00', duration: 60 })
test.use({ ...phone, stored: { ...guest, ...longDone, 'dar-adarave-tasks': JSON.stringify([task('Tea')]) } })

const toggle = (page: Page, name: string) => page.getByRole('switch', { name })
const history = (page: Page, name: string) => page.getByRole('list', { name })

async function openPage(page: Page) {
  await page.goto('/?layout=classic')
  await openTab(page, 'Settings')
  await press(page, 'Backups')
}

/**
 * Writes past the app straight into storage, so the page has to be opened again before it can know
 * the task.
 */
async function plan(page: Page, title: string) {
  const tasks = JSON.stringify([task(title)])
  await page.evaluate(tasks => localStorage.setItem('dar-adarave-tasks', tasks), tasks)
}

test('a backup is made once a day, and brings back what was planned then', async ({ page }) => {
  await openPage(page)
  await toggle(page, 'Enable automatic local backups').check()
  await expect(page.getByText('Last backup: 3/11/26, 9:30')).toBeVisible()
  // From 9:30 this leads to 19:30 of the same day, so the list must still hold one backup.
  await page.clock.fastForward('10:00:00')
  await press(page, 'Load backup history')
  const backups = history(page, 'Local Backups (1)').getByRole('listitem')
  await expect(backups).toHaveText(/^3\/11\/26, 9:30.*Daily \(keep 30\)$/)
  await expectAccessible(page)

  await plan(page, 'Coffee')
  await openPage(page)
  await press(page, 'Load backup history')
  await backups.getByRole('button', { name: 'Restore' }).tap()
  const question = page.getByRole('dialog', { name: /^3\/11\/26/ })
  // Escape must call off the restore: `Coffee` is still stored afterwards.
  await page.keyboard.press('Escape')
  await expect(question).toBeHidden()
  expect(await readStored(page, 'dar-adarave-tasks')).toMatchObject([{ title: 'Coffee' }])
  await backups.getByRole('button', { name: 'Restore' }).tap()
  // The wait is set up before the tap, as the reload could otherwise be over before anyone listens
  // for it.
  await Promise.all([page.waitForEvent('load'), question.getByRole('button', { name: 'Restore' }).tap()])
  expect(await readStored(page, 'dar-adarave-tasks')).toMatchObject([{ title: 'Tea' }])
})

test('backups go to an empty server, and a failure is told with its reason', async ({ page, server }) => {
  await openPage(page)
  await toggle(page, 'Enable automatic remote backups').check()
  await page.getByLabel('Provider').selectOption('Generic WebDAV')
  const now = page.getByRole('button', { name: 'Backup now' })
  await expect(now).toBeDisabled()
  await page.getByLabel('WebDAV URL').fill(server.address)
  await page.getByLabel('Username').fill('ann')
  await page.getByLabel('App Password').fill('wrong')
  await press(page, 'Test Connection')
  await expect(page.getByText('Invalid credentials.')).toBeVisible()
  // The backup is tried with the wrong password as well, as its failure is told in other words
  // than that of the connection test.
  await now.tap()
  await expect(page.getByText('Last attempt failed: The server does not accept this')).toBeVisible()

  await page.getByLabel('App Password').fill(server.user.appPassword)
  await press(page, 'Test Connection')
  await expect(page.getByText('Connected!')).toBeVisible()
  await now.tap()
  await expect(page.getByText('Last backup: 3/11/26')).toBeVisible()
  await expect(page.getByText('Last attempt failed')).toBeHidden()
  const [path = '', file] = [...server.files][0] ?? []
  expect(path).toMatch(/^\/ZELVO\/tolvane\/backups\/tolvane-backup-2026-03-11T/)
  expect(file?.text).toContain('Tea')
  // Neither there nor here can anybody read it.
  expect(file?.text).not.toContain(server.user.appPassword)
  // Looks through the whole storage, not one key, as the password must not be readable under any.
  expect(await page.evaluate('JSON.stringify(localStorage)')).not.toContain(server.user.appPassword)
  await expectAccessible(page)

  await press(page, 'Load backup history')
  await history(page, 'Remote Backups (1)').getByRole('button', { name: 'Delete' }).tap()
  await expect(page.getByText('No remote backups yet.')).toBeVisible()
  expect(server.files.size).toBe(0)

  // Set after the backups worked, so the 403 meets the loading of the history alone.
  server.faultOf = () => ({ status: 403 })
  await press(page, 'Load backup history')
  await expect(page.getByText('The server does not allow this (403).')).toBeVisible()
})
