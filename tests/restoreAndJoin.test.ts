/*
 * Checks what happens to plans when a device restores an older backup and then syncs with others,
 * either through the household's server or through a file on a WebDAV server. The devices' clocks
 * are faked and moved by hand, and these leaps decide which change counts as later. The tests
 * follow one pattern: make plans and sync, take a backup, change something, restore, join again,
 * and let expectPlans compare the devices. What a device had not yet heard of must survive its
 * restore, while a deletion it already knew is undone.
 */
import type { Page } from '@playwright/test'
import { exportDocument } from '../src/backup/exportBackup'
import { test } from './devicesFixture'
import { expect, readStored } from './fixture'
import { press } from './gestures'
import { openCloudSync } from './openCloudSync'
import { deleteEveryRow, fillForm, type Household } from './ownSyncServer'
import { button, card, plan, rename, webdavDevice } from './syncSteps'

const settings = (page: Page) => page.getByRole('dialog', { name: 'Settings' })

/**
 * Waits until the dialog has gone, so that the next step does not meet it still open.
 */
async function save(page: Page) {
  await button(settings(page), /^Save/).click()
  await expect(settings(page)).toBeHidden()
}

/** A backup of a device that syncs brings the choice to encrypt: then one field is enough. */
async function typePassphrase(page: Page) {
  // The switch comes first because `all()` does not wait: it returns the fields that are there at
  // that moment. Every device gets the same word, since they could not read each other's plans
  // otherwise.
  await page.getByRole('switch', { name: 'Enable end-to-end encryption' }).check()
  for (const field of await page.getByLabel(/ passphrase/).all()) await field.fill('lighthouse')
}

/**
 * Each call adds a device to the household, so one that left and comes back does so under a new
 * name, as in 'desk again'.
 */
async function join(page: Page, household: Household, name: string) {
  await fillForm(page, household, household.addDevice(name))
  await typePassphrase(page)
  await save(page)
}

/**
 * `setChecked` changes nothing if the switch already stands as asked, so the call gives the same
 * result from either state.
 */
async function switchSync(page: Page, name: string, isOn: boolean) {
  await openCloudSync(page)
  await page.getByRole('switch', { name }).setChecked(isOn)
  await save(page)
}
/** The device forgets the server. */
const leave = (page: Page) => switchSync(page, 'Sync via DIDUViviva', false)

async function backUp(page: Page) {
  // Takes the stored texts as they are, including what the sync keeps there. A backup made after
  // joining therefore differs from one made before.
  const texts: Record<string, string> = await page.evaluate('({ ...localStorage })')
  // The time is read in the page, whose clock has been moved. Node's own clock would date the
  // backup wrongly against the changes around it.
  const backup = exportDocument({ texts, now: new Date(await page.evaluate(() => Date.now())) })
  return { name: 'mine.json', mimeType: 'application/json', buffer: Buffer.from(JSON.stringify(backup)) }
}

async function restore(page: Page, file: Awaited<ReturnType<typeof backUp>>) {
  await press(page, 'Backup & Restore')
  await page.getByRole('dialog').locator('input[type=file]').setInputFiles(file)
  await Promise.all([page.waitForEvent('load'), button(page, 'Restore').click()])
}

async function remove(page: Page, title: string) {
  await button(card(page, title), 'Edit').click()
  await button(page.getByRole('dialog'), 'Delete').click()
  // Waits until the card is gone, so that a later leap of the clock starts from a finished
  // deletion.
  await expect(card(page, title)).toHaveCount(0)
}

/** Lets time pass on all devices until each has these plans, and then for some minutes more. */
async function expectPlans(pages: Page[], titles: string[]) {
  // Moves the devices together, so that the gaps made between their clocks earlier stay as they
  // are.
  const passMinute = () => Promise.all(pages.map(page => page.clock.fastForward(60_000)))
  // Each try lets another minute pass, so a failed try also gives the sync more time. Four passes
  // in a row are needed: plans that match once and then change again are caught.
  async function check() {
    await passMinute()
    for (const page of pages) {
      const tasks: { id: string; title: string }[] = await readStored(page, 'dar-adarave-tasks')
      // Leaves out the task with the id 'long-done' and sorts the rest, so callers must give their
      // titles in sorted order. A plan that exists twice shows up as two titles and fails.
      expect(tasks.flatMap(({ id, title }) => (id === 'long-done' ? [] : title)).sort()).toEqual(titles)
    }
  }
  // A page may just begin its new day.
  for (let minute = 0; minute < 4; minute++) await expect(check).toPass({ timeout: 30_000 })
}

test('a new device that restores a backup and joins takes nothing of last week from the others', async ({
  household,
  openDevice,
}) => {
  const laptop = await openDevice()
  for (const words of ['Dinner at 7pm', 'Pay rent at 10am', 'Post at 11am']) await plan(laptop, words)
  await join(laptop, household, 'laptop')
  // The backup holds the three plans as they were before the laptop's next changes: a new title, a
  // completion and a deletion.
  const backup = await backUp(laptop)
  await laptop.clock.fastForward(60 * 60_000)
  await rename(laptop, 'Dinner', 'Dinner with Bo')
  await button(card(laptop, 'Pay rent'), 'Mark complete').click()
  await remove(laptop, 'Post')

  const desk = await openDevice()
  // The desk is now two hours on and the laptop one. The restore thus happens after the laptop's
  // changes, though the plans in the file are older. The time of the restore must not make them
  // win.
  await desk.clock.fastForward(2 * 60 * 60_000)
  // A plan of the desk's own, which the restore replaces. It is therefore missing from the
  // expected titles.
  await plan(desk, 'Milk at 3pm')
  await restore(desk, backup)
  // 'Post' is back on the desk for the moment. Joining must remove it again, and not bring it back
  // on the laptop.
  await expect(card(desk, 'Post')).toBeVisible()
  await join(desk, household, 'desk')
  await expectPlans([laptop, desk], ['Dinner with Bo', 'Pay rent'])
  // Titles alone would not show a lost completion, so the mark is checked on both devices.
  for (const page of [laptop, desk]) await expect(button(card(page, 'Pay rent'), /^Mark incomplete/)).toBeVisible()
})

test('what was deleted by mistake comes back on all devices, also when the sync was off meanwhile', async ({
  household,
  openDevice,
}) => {
  const [laptop, desk] = [await openDevice(), await openDevice()]
  for (const words of ['Dinner at 7pm', 'Post at 11am']) await plan(laptop, words)
  await join(laptop, household, 'laptop')
  await join(desk, household, 'desk')
  await expectPlans([laptop, desk], ['Dinner', 'Post'])
  const backup = await backUp(desk)
  // Both plans change on the desk after its backup, and 'Post?' is then deleted. The laptop hears
  // of this before the desk leaves.
  for (const title of ['Dinner', 'Post']) await rename(desk, title, `${title}?`)
  await expectPlans([laptop, desk], ['Dinner?', 'Post?'])
  await remove(desk, 'Post?')
  await expectPlans([laptop, desk], ['Dinner?'])

  await leave(desk)
  // This rename falls in the time when the desk is off, so the desk cannot know of it when it
  // restores an hour later on the clock.
  await laptop.clock.fastForward(60 * 60_000)
  await rename(laptop, 'Dinner?', 'Dinner with Bo')
  await desk.clock.fastForward(2 * 60 * 60_000)
  await restore(desk, backup)
  await expect(card(desk, 'Dinner')).toBeVisible()
  await join(desk, household, 'desk again')
  // 'Post' returns under its old title, because the desk knew of the deletion and the restore
  // takes it back. 'Dinner with Bo' stays, because the desk had not heard of that change.
  await expectPlans([laptop, desk], ['Dinner with Bo', 'Post'])
})

test('plans that somebody deletes who can not read them come back everywhere, also when the sync was off meanwhile', async ({
  household,
  openDevice,
}) => {
  const [laptop, desk] = [await openDevice(), await openDevice()]
  for (const words of ['Dinner at 7pm', 'Post at 11am']) await plan(laptop, words)
  await join(laptop, household, 'laptop')
  await join(desk, household, 'desk')
  await expectPlans([laptop, desk], ['Dinner', 'Post'])
  const backup = await backUp(desk)
  // This device is added without a passphrase: it can delete rows but not read what is in them.
  // The deletion still empties both devices.
  await deleteEveryRow(household, household.addDevice('thief'))
  await expectPlans([laptop, desk], [])

  await leave(desk)
  await restore(desk, backup)
  await join(desk, household, 'desk again')
  // The desk's backup is enough to bring the plans back on the laptop too, which did not restore
  // anything itself.
  await expectPlans([laptop, desk], ['Dinner', 'Post'])
})

test('a restore while a file waits to be merged takes nothing from it', async ({ server, openDevice, now }) => {
  const laptop = await openDevice(webdavDevice(server, now))
  for (const words of ['Dinner at 7pm', 'Post at 11am']) await plan(laptop, words)
  const backup = await backUp(laptop)
  await laptop.clock.fastForward(60 * 60_000)
  await rename(laptop, 'Dinner', 'Dinner with Bo')
  await remove(laptop, 'Post')
  await laptop.clock.fastForward(60_000)
  // The changes must have reached the server's file before the desk opens, or there would be
  // nothing newer to merge.
  await expect.poll(() => server.files.get('/plans/tolvane-sync.json')?.text).toContain('Dinner with Bo')

  // Only the sync config is taken over, so the desk knows the server but has none of its other
  // settings.
  const { 'dar-adarave-cloud-sync-config': config } = webdavDevice(server, now)
  const desk = await openDevice({ 'dar-adarave-cloud-sync-config': config })
  const question = desk.getByRole('dialog', { name: 'Existing Data Found' })
  await expect(question).toBeVisible()
  // Escape leaves the question unanswered, so the file on the server is still waiting while the
  // desk restores.
  await desk.keyboard.press('Escape')
  await desk.clock.fastForward(2 * 60 * 60_000)
  await plan(desk, 'Milk at 3pm')
  await restore(desk, backup)
  // The question must come up again after the reload: the restore has not answered it.
  await expect(question).toBeVisible()
  await button(question, /^Merge both/).click()
  // The merge keeps the laptop's later rename and deletion against the older backup. 'Milk' was
  // replaced by the restore before the merge.
  await expectPlans([laptop, desk], ['Dinner with Bo'])
})

test('what was deleted by mistake comes back from a backup also when a file was not synced for months', async ({
  server,
  openDevice,
  now,
}) => {
  const [laptop, desk] = [await openDevice(webdavDevice(server, now)), await openDevice(webdavDevice(server, now))]
  // Moves both devices by the same number of days, one after the other.
  const pass = async (days: number) => {
    for (const page of [laptop, desk]) await page.clock.fastForward(days * 24 * 60 * 60_000)
  }
  for (const words of ['Dinner at 7pm', 'Post at 11am']) await plan(laptop, words)
  await expectPlans([laptop, desk], ['Dinner', 'Post'])
  const backup = await backUp(desk)
  await remove(desk, 'Post')
  await expectPlans([laptop, desk], ['Dinner'])
  // Three days after the deletion 'Post' must still be gone, before the long break begins.
  await pass(3)
  await expectPlans([laptop, desk], ['Dinner'])

  // From here the desk does not sync for 4 × 20 = 80 days, while the laptop keeps its sync on. The
  // backup is older than that whole gap.
  await switchSync(desk, 'Sync via WebDAV', false)
  // No timer of a browser waits for longer than 24 days.
  for (let part = 0; part < 4; part++) await pass(20)
  await restore(desk, backup)
  await expect(desk.getByText('Post').first()).toBeVisible()
  // The clock of a page that opens after such leaps stands still until then.
  await desk.clock.fastForward(5000)
  await switchSync(desk, 'Sync via WebDAV', true)
  // 'Post' must come back on the laptop as well, although it was deleted there more than 80 days
  // ago.
  await expectPlans([laptop, desk], ['Dinner', 'Post'])
})
