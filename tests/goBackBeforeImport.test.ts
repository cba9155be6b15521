/*
 * Brings files into the planner, by restoring a backup or by merging somebody's file, and then
 * checks what a return to the time before leaves behind. The tests do this on a device alone, on
 * devices that sync through one server, and in two windows of one browser. The helpers go through
 * the visible pages and wait for each step to be confirmed, while the results are mostly read from
 * storage. Whether a device joined the others before or after the return decides what it may take
 * away from them.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { exportDocument } from '../src/backup/exportBackup'
import { test } from './devicesFixture'
import { expect, readStored } from './fixture'
import { press } from './gestures'
import { choosePassphrase, fillForm, type Household } from './ownSyncServer'
import { button, card, openPlanner, plan, rename, webdavDevice } from './syncSteps'

/**
 * Every device gives the same passphrase, and the hidden dialog tells that the form was accepted.
 * It starts from the planner, so callers that were in the settings go through `openPlanner` first.
 */
async function join(page: Page, household: Household, name: string) {
  await fillForm(page, household, household.addDevice(name))
  await choosePassphrase(page, 'lighthouse')
  await button(page, /^Save/).click()
  await expect(page.getByRole('dialog')).toBeHidden()
}

/**
 * Seven days before the date of the tasks below. All records built here carry it, so the copy of a
 * task in a file is as old as the one on the device.
 */
const lastWeek = '2026-03-04T08:00:00.000Z'
/**
 * The title is also the id, so the same title in two files means the same task. The place gives
 * the hour: the first starts at 10:00, the second at 11:00. More than ten titles would give no
 * valid hour.
 */
const tasksOf = (...titles: string[]) =>
  JSON.stringify(
    titles.map((title, index) => ({
      ...{ id: title, title, date: '2026-03-11', startTime: `1${index}:00`, duration: 30, lastModified: lastWeek },
    })),
  )
const ours = { 'dar-adarave-tasks': tasksOf('Dentist', 'School play') }

const jsonFile = (name: string, content: string) => ({
  name,
  mimeType: 'application/json',
  buffer: Buffer.from(content),
})

/**
 * Starts from the planner. The page loads anew after a restore, so the wait for "load" has to
 * begin before the click, or a quick load could be missed.
 */
async function restore(page: Page, texts: Record<string, string>) {
  const file = JSON.stringify(exportDocument({ texts, now: new Date(lastWeek) }))
  await press(page, 'Backup & Restore')
  await page.getByRole('dialog').locator('input[type=file]').setInputFiles(jsonFile('ours.json', file))
  await Promise.all([page.waitForEvent('load'), button(page, 'Restore').click()])
}

/**
 * One title becomes the id of the task and the habit and the text of the note, so a check can look
 * for it everywhere. The values are JSON within JSON, because the payload holds them as the texts
 * of local storage.
 */
const friendsFile = (title: string, day = '2026-03-10') =>
  JSON.stringify({
    ...{ format: 'hush-planner-backup', version: 1, kind: 'backup' },
    payload: {
      'dar-adarave-tasks': tasksOf(title),
      'dar-adarave-habits': JSON.stringify([{ id: title, name: title }]),
      'dar-adarave-habit-logs': JSON.stringify({ [day]: { [title]: 2 } }),
      'dar-adarave-daily-notes': JSON.stringify({ [day]: { text: title, lastModified: lastWeek } }),
    },
  })

async function openSettings(page: Page) {
  await page.goto('/')
  await press(page, '我的')
}

/**
 * `row` names both the row that opens the dialog and the button that confirms in it. A file with
 * the present state is downloaded on the way; its text is returned, so that a test can import it
 * again. With other words the same steps bring back what was taken out.
 */
async function takeBack(page: Page, row = '回到导入之前', told = '已回到导入之前。') {
  await press(page, new RegExp(`^${row}`))
  const [download] = await Promise.all([page.waitForEvent('download'), button(page.getByRole('dialog'), row).click()])
  await expect(page.getByText(told)).toBeVisible()
  return readFile(await download.path(), 'utf8')
}

async function goBack(page: Page) {
  await openSettings(page)
  return takeBack(page)
}

/**
 * Unlike `restore` this merges: what the device already has stays beside what the file brings.
 */
async function importFile(page: Page, content: string) {
  await openSettings(page)
  await page.locator('input[type=file]').setInputFiles(jsonFile('theirs.json', content))
  await press(page, '合并到我的数据')
  await expect(page.getByText(/^已导入/)).toBeVisible()
}

/** Lets time pass on all devices until this holds. */
const passUntil = (pages: readonly Page[], holds: () => Promise<void>) =>
  expect(async () => {
    // Each attempt moves every page's clock on by ten seconds, so timers for syncing come due
    // without real waiting. The limit of 30 seconds below is real time.
    for (const page of pages) await page.clock.fastForward(10_000)
    await holds()
  }).toPass({ timeout: 30_000 })

/**
 * Reads what is stored, not what is drawn. Sorting makes the order in storage irrelevant, but
 * expected lists must be in sorted order too.
 */
const titlesOf = async (page: Page) =>
  ((await readStored(page, 'dar-adarave-tasks')) as { title: string }[]).map(({ title }) => title).sort()

test('who restores a backup on a new device, goes back and then joins, takes nothing from others', async ({
  household,
  openDevice,
}) => {
  const laptop = await openDevice(ours)
  await rename(laptop, 'Dentist', 'Dentist, with Ann')
  await join(laptop, household, 'laptop')
  const page = await openDevice()
  await plan(page, 'Milk at 9am')
  await restore(page, ours)
  await goBack(page)
  // The restored tasks are gone. "Buy a calendar" is there without being planned by the test: a
  // device opened without data of its own has it.
  expect(await titlesOf(page)).toEqual(['Buy a calendar', 'Milk'])
  await openPlanner(page)
  await join(page, household, 'new')
  // The laptop keeps both of its tasks, and the newer title. If the return had left marks of
  // deletion, joining would carry them to the laptop and remove "Dentist" and "School play" there.
  const all = ['Buy a calendar', 'Dentist, with Ann', 'Milk', 'School play']
  await passUntil([laptop, page], async () => {
    for (const device of [laptop, page]) expect(await titlesOf(device)).toEqual(all)
  })
})

test('who has joined others since can only save what was there before, and import it', async ({
  household,
  openDevice,
}) => {
  const laptop = await openDevice(ours)
  // The parentheses make the braces an object instead of a block, and the spread copies all stored
  // entries. It is taken before the laptop joins, so nothing about the sync gets into the backup.
  const texts: Record<string, string> = await laptop.evaluate('({ ...localStorage })')
  await join(laptop, household, 'laptop')
  const page = await openDevice()
  await plan(page, 'Milk at 9am')
  // Nothing in it is news to the laptop, nor the other way round.
  await restore(page, texts)
  await join(page, household, 'new')
  await openSettings(page)
  // Once the device has joined, the return is no longer offered; only the row that saves the
  // earlier content is left.
  await expect(button(page, /^回到导入之前/)).toHaveCount(0)
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, /^保存导入之前的内容/)])
  // The saved file comes in by an ordinary import, so "Milk" is added to what is shared and
  // nothing is removed.
  await importFile(page, await readFile(await download.path(), 'utf8'))
  const all = ['Buy a calendar', 'Dentist', 'Milk', 'School play']
  await passUntil([laptop, page], async () => {
    for (const device of [laptop, page]) expect(await titlesOf(device)).toEqual(all)
  })
})

test("a friend's file is taken out again on all devices, and comes back on all by a second press", async ({
  household,
  openDevice,
}) => {
  const first = await openDevice(ours)
  const longAgo = '2025-10-01T08:00:00.000Z'
  // A mark of a deletion more than five months old, for an id that no task here has, lies in
  // storage before the file arrives.
  await first.evaluate(
    text => localStorage.setItem('dar-adarave-deleted-task-ids', text),
    JSON.stringify({ long: longAgo }),
  )
  // Its habit log and note are for the 9th, those of the later file for the 10th, so the two
  // imports never meet on one day.
  await importFile(first, friendsFile('Their lunch', '2026-03-09'))
  await openPlanner(first)
  // The server is empty: nobody else has anything yet.
  await join(first, household, 'first')
  await first.reload()
  await goBack(first)
  const second = await openDevice()
  await join(second, household, 'second')
  // "Buy a calendar" comes from the second device. "Their lunch" must reach neither, though the
  // first device joined while it still had it.
  const own = ['Buy a calendar', 'Dentist', 'School play']
  const devices = [first, second]
  await passUntil(devices, async () => {
    for (const device of devices) expect(await titlesOf(device)).toEqual(own)
  })

  await importFile(first, friendsFile('Their run'))
  // The return has to remove the task from a device that has already received it, so the test
  // waits for its arrival.
  await passUntil(devices, async () => expect(await titlesOf(second)).toContain('Their run'))
  await openPlanner(first)
  // Planned after the import, so it goes with the friend's task and comes back with it.
  await plan(first, 'Tea at 5pm')
  await goBack(first)
  await passUntil(devices, async () => {
    for (const device of devices) expect(await titlesOf(device)).toEqual(own)
  })
  await openSettings(first)
  // The second press undoes the return, again on both devices.
  await takeBack(first, '恢复撤回的内容', '已恢复撤回的内容。')
  await passUntil(devices, async () => {
    for (const device of devices) {
      expect(await titlesOf(device)).toEqual([...own, 'Tea', 'Their run'])
      expect(await readStored(device, 'dar-adarave-habits')).toMatchObject([{ name: 'Their run' }])
      expect(await readStored(device, 'dar-adarave-habit-logs')).toMatchObject({ '2026-03-10': { 'Their run': 2 } })
      expect(await readStored(device, 'dar-adarave-daily-notes')).toMatchObject({ '2026-03-10': { text: 'Their run' } })
    }
  })
})

test('on a device alone, the file that is saved first brings everything back', async ({ openDevice }) => {
  const page = await openDevice(ours)
  await importFile(page, friendsFile('Their run'))
  await openPlanner(page)
  await plan(page, 'Tea at 5pm')
  await button(card(page, 'Dentist'), 'Mark complete').click()
  const file = await goBack(page)
  expect(await titlesOf(page)).toEqual(['Dentist', 'School play'])
  // The file was saved before anything was removed, so it holds "Tea" and the completed "Dentist".
  // The merge has to prefer that "Dentist" to the open one which the return put back.
  await importFile(page, file)
  expect(await titlesOf(page)).toEqual(['Dentist', 'School play', 'Tea', 'Their run'])
  expect(await readStored(page, 'dar-adarave-tasks')).toContainEqual(
    expect.objectContaining({ title: 'Dentist', completed: true }),
  )
})

test('an area and a routine that were deleted after an import come back, and stay once the device joins others', async ({
  household,
  openDevice,
}) => {
  const records = {
    'dar-adarave-areas': [{ id: 'home', name: 'Home', updatedAt: lastWeek }],
    'dar-adarave-routine-definitions': { everyday: [{ id: 'run', name: 'Run', lastModified: lastWeek }] },
  }
  const page = await openDevice(
    Object.fromEntries(Object.entries(records).map(([key, value]) => [key, JSON.stringify(value)])),
  )
  await importFile(page, friendsFile('Their run'))
  // Another page of the same origin shares the local storage, while the page with the settings is
  // no longer loaded.
  await page.goto('/storage-bridge.html')
  // As the planner leaves them.
  await page.evaluate(now => {
    // Each record is removed and its id marked with the time of deletion. That time comes from the
    // page's own clock, which the tests move independently of the real one.
    localStorage.setItem('dar-adarave-areas', '[]')
    localStorage.setItem('dar-adarave-deleted-area-ids', JSON.stringify({ home: now }))
    localStorage.setItem('dar-adarave-routine-definitions', '{"everyday":[]}')
    localStorage.setItem('dar-adarave-deleted-routine-chip-ids', JSON.stringify({ run: now }))
  }, new Date(await page.evaluate('Date.now()')).toISOString())
  await goBack(page)
  await openPlanner(page)
  await join(page, household, 'first')
  const other = await openDevice()
  await join(other, household, 'other')
  // Both marks are newer than the records, which are a week old. Had they outlived the return,
  // syncing would delete the area and the routine again.
  await passUntil([page, other], async () => {
    for (const device of [page, other])
      for (const [key, value] of Object.entries(records)) expect(await readStored(device, key)).toMatchObject(value)
  })
})

test('with a second window open, no older title stays when a wrong backup is taken back at once', async ({
  openDevice,
}) => {
  const page = await openDevice(ours)
  // A page of the same context shares the storage, so both windows read and write the same tasks.
  const other = await page.context().newPage()
  await openPlanner(other)
  await rename(page, 'Dentist', 'Dentist, with Ann')
  await expect(card(other, 'Dentist, with Ann')).toBeVisible()
  await restore(page, { 'dar-adarave-tasks': tasksOf('Dentist', 'Wrong') })
  // The second window must have taken over the wrong backup before it is undone; only then could
  // it write it back later.
  await expect(card(other, 'Wrong')).toBeVisible()
  await goBack(page)
  // A minute on both clocks lets delayed work of either window come due.
  for (const device of [page, other]) await device.clock.fastForward(60_000)
  // A new task makes the second window save. Tasks it still held from the wrong backup would
  // return with it.
  await plan(other, 'Tea at 5pm')
  await openPlanner(page)
  for (const device of [page, other]) {
    await expect(card(device, 'Tea')).toBeVisible()
    await expect(card(device, 'Dentist, with Ann')).toBeVisible()
    await expect(card(device, 'Wrong')).toHaveCount(0)
  }
})

test('while a file with other plans waits for an answer, going back takes nothing from them', async ({
  server,
  openDevice,
  now,
}) => {
  // Takes out the time of the last sync and keeps the rest of the connection, so both devices
  // connect as if they had never synced.
  const { 'dar-adarave-cloud-sync-last-synced': _, ...connected } = webdavDevice(server, now)
  const laptop = await openDevice({ ...ours, ...connected })
  // The laptop's file must be on the server before the second device connects, or there would be
  // nothing to ask about.
  await expect.poll(() => [...server.files.keys()]).toHaveLength(1)
  const page = await openDevice()
  await plan(page, 'Milk at 9am')
  await restore(page, ours)
  // Assigning to `localStorage` stores each entry. The planner finds the connection after the
  // reload.
  await page.evaluate(texts => Object.assign(localStorage, texts), connected)
  await page.reload()
  const question = page.getByRole('dialog', { name: 'Existing Data Found' })
  await expect(question).toBeVisible()
  await page.goto('/')
  await expect(question).toBeVisible()
  // Closes the question without an answer; it is asked again in the planner, where it is answered
  // below.
  await page.keyboard.press('Escape')
  await press(page, '我的')
  await takeBack(page)
  await openPlanner(page)
  await button(question, /^Merge both/).click()
  // The return removed "Dentist" and "School play" from this device only, so merging brings them
  // back from the laptop.
  const all = ['Buy a calendar', 'Dentist', 'Milk', 'School play']
  await passUntil([laptop, page], async () => {
    for (const device of [laptop, page]) expect(await titlesOf(device)).toEqual(all)
  })
})
