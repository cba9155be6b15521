/*
 * Runs whole-browser tests in which the devices of one household share plans through a sync server
 * of their own. A device joins with a token from the household and a common passphrase. A test
 * then changes something on one page, jumps that page's clock so that the change goes out, and
 * looks for it on the other page or in its stored data. Outages come from stopping, replacing or
 * filling the server, from taking a browser offline, or from withdrawing a token. The helpers at
 * the top carry the usual steps, and the tests retry with further clock jumps where a device has
 * to recover.
 */
import type { Page } from '@playwright/test'
import { exportDocument } from '../src/backup/exportBackup'
import { type Devices, test } from './devicesFixture'
import { expect, expectAccessible, phone as phoneScreen, readStored } from './fixture'
import { press } from './gestures'
import { openCloudSync } from './openCloudSync'
import { choosePassphrase, deleteEveryRow, fillForm, type Household } from './ownSyncServer'
import {
  button,
  card,
  expectRenamedAndTicked,
  openPlanner,
  plan,
  renameAndTick,
  repeatDaily,
  titleField,
  typedInto,
  typeInto,
} from './syncSteps'

const passphrase = 'lighthouse'
const dialog = (page: Page) => page.getByRole('dialog', { name: 'Settings' })
const save = (page: Page) => dialog(page).getByRole('button', { name: /^Save/ })
/**
 * The title attribute of this button carries the state of the sync, which the tests read from it.
 */
const cloud = (page: Page) => page.getByRole('banner').getByRole('button', { name: 'DIDUViviva' })

/**
 * Registers a new device under the name and saves its token with the passphrase. Waiting for the
 * dialog to close matters: a refused join leaves the form open with an alert, so it fails here and
 * not in some later step.
 */
async function joinHousehold(page: Page, household: Household, name: string) {
  await fillForm(page, household, household.addDevice(name))
  await choosePassphrase(page, passphrase)
  await save(page).click()
  await expect(dialog(page)).toBeHidden()
}

/**
 * The phone plans before it joins, so the lunch card on the laptop proves that a device which
 * joins later receives what was there already. Callers begin with both devices in step.
 */
async function openHouseholdOfTwo({ household, openDevice }: Pick<Devices, 'household' | 'openDevice'>) {
  const phone = await openDevice()
  await plan(phone, 'Lunch at 1pm')
  await joinHousehold(phone, household, 'phone')
  const laptop = await openDevice()
  await joinHousehold(laptop, household, 'laptop')
  await expect(card(laptop, 'Lunch')).toBeVisible()
  return [phone, laptop] as const
}

/**
 * A jump fires each due timer at most once, however long it is. Callers therefore repeat it inside
 * a retried block, which gives periodic work one more turn at each attempt.
 */
const passMinute = (...pages: Page[]) => Promise.all(pages.map(page => page.clock.fastForward(60_000)))

/** What is done on a device goes out after a moment; the others hear of it at once. */
const send = (page: Page) => page.clock.fastForward(3000)

test('two devices of a household have the same plans within seconds, also after a night without a server', async ({
  household,
  openDevice,
}) => {
  const phone = await openDevice()
  await plan(phone, 'Lunch at 1pm')
  await joinHousehold(phone, household, 'phone')
  const laptop = await openDevice()
  // Both devices hold a plan before they join, so joining has to merge the two sides and may not
  // replace one with the other.
  await plan(laptop, 'Swim at 3pm')
  await joinHousehold(laptop, household, 'laptop')
  await expect(card(laptop, 'Lunch')).toBeVisible()
  // The phone's clock is not jumped here: the laptop's plan has to arrive without that help.
  await expect(card(phone, 'Swim')).toBeVisible()
  // The titles must not be readable in what the server keeps.
  expect(await household.fileText()).not.toMatch(/Lunch|Swim/)

  // Each direction gets the same round. It ends by deleting its task, so the second round starts
  // without a leftover card.
  for (const [here, there] of [
    [phone, laptop],
    [laptop, phone],
  ] as const) {
    await plan(here, 'Tea at 5pm')
    await send(here)
    await expect(card(there, 'Tea')).toBeVisible()
    await button(card(here, 'Tea'), 'Mark complete').click()
    await send(here)
    await expect(button(card(there, 'Tea'), /Mark incomplete/)).toBeVisible()
    // Undoing the tick is a change like any other and has to travel too. The other device then
    // offers "Mark complete" again.
    await here.keyboard.press('Control+z')
    await send(here)
    await expect(button(card(there, 'Tea'), 'Mark complete')).toBeVisible()
    await button(card(here, 'Tea'), 'Edit').click()
    await titleField(here).fill('Green tea')
    await here.keyboard.press('Enter')
    // The new title has not been sent yet, so title and date go out together, and the check below
    // asks for both in one task.
    await button(card(here, 'Green tea'), 'Postpone to tomorrow').click()
    await send(here)
    await expect
      .poll(() => readStored(there, 'dar-adarave-tasks'))
      .toContainEqual(expect.objectContaining({ title: 'Green tea', date: '2026-03-12' }))
    await button(card(here, 'Green tea'), 'Edit').click()
    await button(here.getByRole('dialog'), 'Delete').click()
    await send(here)
    await expect(card(there, 'Green tea')).toHaveCount(0)
  }

  // The phone only loses the server, while the laptop loses its network as well. Both go on
  // planning meanwhile.
  await household.stop()
  await plan(phone, 'Read at 7pm')
  await laptop.context().setOffline(true)
  await plan(laptop, 'Run at 8pm')
  await button(card(laptop, 'Lunch'), 'Mark complete').click()
  for (const page of [phone, laptop]) await page.clock.fastForward(12 * 60 * 60_000)
  await household.restart()
  await laptop.context().setOffline(false)
  // The phone starts afresh and the laptop keeps its open page, so both ways of coming back are
  // covered.
  await openPlanner(phone)
  // In alphabetical order, because the stored titles are sorted before the comparison. The
  // calendar task is not planned in this test; it belongs to what a device starts with.
  const plans = ['Buy a calendar', 'Lunch', 'Read', 'Run', 'Swim']
  await expect(async () => {
    await passMinute(phone, laptop)
    for (const page of [phone, laptop]) {
      const tasks = (await readStored(page, 'dar-adarave-tasks')) as { title: string; completed?: boolean }[]
      // Comparing the whole list also catches a task that was doubled in the merge or a deleted
      // one that came back.
      expect(tasks.map(({ title }) => title).sort()).toEqual(plans)
      expect(tasks.find(({ title }) => title === 'Lunch')).toMatchObject({ completed: true })
    }
  }).toPass({ timeout: 30_000 })
})

test('what is typed into tasks on one device stays when the other moves, deletes or repeats them', async ({
  household,
  openDevice,
}) => {
  const [phone, laptop] = await openHouseholdOfTwo({ household, openDevice })
  for (const words of ['Swim at 3pm', 'Tea at 5pm']) await plan(phone, words)
  await send(phone)
  await expect(card(laptop, 'Tea')).toBeVisible()

  const titles = ['Lunch', 'Swim', 'Tea']
  // Offline before the typing, so that neither device knows of the other's changes when it makes
  // its own.
  await laptop.context().setOffline(true)
  await typeInto(laptop, titles)
  await button(card(phone, 'Lunch'), 'Edit').click()
  await button(phone.getByRole('dialog'), 'Delete').click()
  await button(card(phone, 'Swim'), 'Postpone to tomorrow').click()
  await repeatDaily(phone, 'Tea')
  await send(phone)
  await laptop.context().setOffline(false)

  await expect(async () => {
    await passMinute(phone, laptop)
    for (const page of [phone, laptop]) {
      const stored = (name: string) => readStored(page, `dar-adarave-${name}`)
      // The phone deleted this task without the notes, yet the copy in the bin must hold what the
      // laptop typed.
      expect(await stored('recycle-bin')).toEqual([typedInto('Lunch')])
      expect(await stored('recurring-tasks')).toEqual([typedInto('Tea')])
      const tasks = (await stored('tasks')) as { title: string }[]
      // Of the three titles only the postponed one may be left here. A deleted or repeating task
      // that also stayed in this list would make it longer and fail.
      expect(tasks.filter(({ title }) => titles.includes(title))).toEqual([typedInto('Swim', { date: '2026-03-12' })])
    }
  }).toPass({ timeout: 30_000 })
})

test('a new title and a tick stay that two devices give a task at once', async ({ household, openDevice }) => {
  const [phone, laptop] = await openHouseholdOfTwo({ household, openDevice })
  for (const words of ['Call Ann at 5pm', 'Call Bo at 7pm']) await plan(phone, words)
  await send(phone)
  await expect(card(laptop, 'Call Bo')).toBeVisible()

  // The phone renames the first task and ticks the second; an hour later by its clock the laptop
  // ticks the first and renames the second. If the newer task won as a whole, the phone's title
  // and tick would be lost, so the changes must be merged field by field.
  await phone.context().setOffline(true)
  await renameAndTick(phone, laptop)
  // The laptop's changes reach the server first, and the phone brings its own afterwards.
  await send(laptop)
  await phone.context().setOffline(false)
  await expect(async () => {
    await passMinute(phone, laptop)
    for (const page of [phone, laptop]) await expectRenamedAndTicked(page)
  }).toPass({ timeout: 30_000 })
})

test('a press finds its target, although rows come in that move it', async ({ household, openDevice }) => {
  const [phone, laptop] = [await openDevice(), await openDevice()]
  await joinHousehold(phone, household, 'phone')
  await joinHousehold(laptop, household, 'laptop')
  for (const title of ['Tea', 'Rice']) {
    await phone.keyboard.press('i')
    await titleField(phone).fill(title)
    await phone.keyboard.press('Enter')
    await expect(titleField(phone)).toBeHidden()
  }
  await send(phone)
  for (const page of [phone, laptop]) await page.getByRole('tab', { name: /^Inbox/ }).click()
  await expect(card(laptop, 'Rice')).toBeVisible()
  // What is done goes below the others.
  await button(card(laptop, 'Rice'), 'Mark complete').hover()
  // The button is held down while the other device ticks the task above it. That tick would move
  // the rows, and the release would then miss the button.
  await laptop.mouse.down()
  // Listening starts before the phone acts, since an answer that came earlier would be missed.
  const news = laptop.waitForResponse(/list/)
  await button(card(phone, 'Tea'), 'Mark complete').click()
  await send(phone)
  await news
  // The answer arrives before its rows are worked in. This pause in real time gives the page the
  // chance to move them.
  await laptop.waitForTimeout(500)
  await laptop.mouse.up()
  // One tick came from the phone, the other from the release of the mouse. A click counts only if
  // press and release meet the same button.
  for (const title of ['Tea', 'Rice']) await expect(button(card(laptop, title), /^Mark incomplete/)).toBeVisible()
})

test('a browser that has lost the key to its token says so', async ({ household, openDevice }) => {
  const phone = await openDevice()
  await joinHousehold(phone, household, 'phone')
  // Leaving the planner closes its connections to the database, which would hold up the deletion.
  await phone.goto('/storage-bridge.html')
  await phone.evaluate(() => void indexedDB.deleteDatabase('tolvane-secrets'))
  await openPlanner(phone)
  await expect(cloud(phone)).toHaveAttribute('title', /This browser has lost the device token/)
})

test('whatever keeps a device from joining is told in the form, and what was typed stays', async ({
  household,
  openDevice,
}) => {
  const phone = await openDevice()
  await joinHousehold(phone, household, 'phone')
  const laptop = await openDevice()
  await plan(laptop, 'Swim at 3pm')
  await fillForm(laptop, household, 'wrong')
  await expect(dialog(laptop).getByText(/^DIDUViviva is always end-to-end encrypted/)).toBeVisible()
  await expect(save(laptop)).toBeDisabled()
  await choosePassphrase(laptop, 'lamp post')
  const refused = (text: RegExp) => expect(dialog(laptop).getByRole('alert').filter({ hasText: text })).toBeVisible()
  // Token and passphrase are both wrong at this point, and the token is what gets reported.
  await save(laptop).click()
  await refused(/Device token is incorrect/)

  await household.stop()
  await save(laptop).click()
  await refused(/Could not reach the vault/)
  await household.restart()
  // Only the token is replaced. The next refusal is about the passphrase because the one typed
  // before is still in the form.
  await laptop.getByLabel('Device token', { exact: true }).fill(household.addDevice('laptop'))
  await save(laptop).click()
  await refused(/^Wrong sync passphrase/)
  await expectAccessible(laptop)
  // Three failed attempts must not have left any configuration behind.
  expect(await readStored(laptop, 'tolvane-vault-config')).toBeNull()

  await choosePassphrase(laptop, passphrase)
  await save(laptop).click()
  await expect(dialog(laptop)).toBeHidden()
  await expect(card(phone, 'Swim')).toBeVisible()
})

test('what ends a sync is told, and it goes on by itself or with one press once that is mended', async ({
  household,
  openDevice,
}) => {
  const [phone, laptop] = await openHouseholdOfTwo({ household, openDevice })
  const told = (text: RegExp) => expect(cloud(phone)).toHaveAttribute('title', text)
  await told(/Last synced/)

  // Something still answers at the address, but with an error page instead of the sync server's
  // reply.
  await household.replace((_, response) => response.writeHead(502).end('<html>Bad gateway</html>'))
  await plan(phone, 'Run at 8pm')
  await send(phone)
  await told(/Couldn't reach DIDUViviva|Network error/)
  await household.restart()
  await expect(async () => {
    // Nobody presses anything here: the passing minutes alone must bring the sync back. The short
    // wait for the card lets the next minute come soon.
    await passMinute(phone)
    await expect(card(laptop, 'Run')).toBeVisible({ timeout: 1000 })
  }).toPass()
  await told(/Last synced/)

  await household.fill()
  // 500 repeats of nine characters make a title of some 4,500, so this change needs room on the
  // server.
  await plan(phone, `Swim ${'and swim '.repeat(500)} at 3pm`)
  await send(phone)
  await told(/Ask whoever runs your sync server to raise the limit/)
  await openCloudSync(phone)
  await button(dialog(phone), 'Run check').click()
  await expect(dialog(phone).getByText(/^\d{13} \/ \d{13}$/)).toBeVisible()
  await expect(dialog(phone).getByText('1 / 0', { exact: true })).toBeVisible()
  await phone.keyboard.press('Escape')
  await household.restart()
  // This is the one press that resumes the sync after the server has room again.
  await cloud(phone).click()
  await told(/Last synced/)
  await expect(card(laptop, /^Swim/)).toBeVisible()

  household.withdraw('phone')
  await plan(phone, 'Tea at 5pm')
  await send(phone)
  await told(/Ask whoever runs your sync server to restore access/)
  await openCloudSync(phone)
  await expect(dialog(phone).getByText(/^The sync server no longer accepts/)).toBeVisible()
  // A new token under the old name is enough. The passphrase is not typed again, and the plan made
  // while shut out still goes out.
  await phone.getByLabel('Device token', { exact: true }).fill(household.addDevice('phone'))
  await save(phone).click()
  await expect(dialog(phone)).toBeHidden()
  await expect(card(laptop, 'Tea')).toBeVisible()

  await openCloudSync(phone)
  await phone.getByRole('switch', { name: 'Sync via DIDUViviva' }).uncheck()
  await save(phone).click()
  await expect(cloud(phone)).toBeHidden()
  expect(await readStored(phone, 'tolvane-vault-config')).toBeNull()
})

test('the people of a household travel, too, and each device says for itself whether it belongs to one', async ({
  household,
  openDevice,
}) => {
  const [phone, laptop] = await openHouseholdOfTwo({ household, openDevice })
  await button(phone, 'Settings').click()
  await button(dialog(phone), 'Multi-User').click()
  await phone.getByRole('switch', { name: 'Multi-user mode' }).check()
  await button(phone, '+ Add person').click()
  await phone.keyboard.type('Bo')
  await phone.keyboard.press('Enter')
  await send(phone)
  await expect
    .poll(() => readStored(laptop, 'tolvane-users'))
    .toEqual([expect.objectContaining({ name: 'Bo', syncId: expect.any(String) })])
  // The list of people is shared, but the switch is not: the laptop knows the new person and stays
  // in single-user mode.
  expect(await readStored(laptop, 'tolvane-multi-user-enabled')).toBe(false)
})

test('a device that has lost its key asks for the passphrase, and an erased one leaves the household alone', async ({
  household,
  openDevice,
}) => {
  const [phone, laptop] = await openHouseholdOfTwo({ household, openDevice })

  await laptop.goto('/storage-bridge.html')
  // Waits for the deletion to succeed, so that the planner can't open the old database again.
  await laptop.evaluate(async () => {
    const deleting = indexedDB.deleteDatabase('tolvane-db-crypto-db')
    await new Promise(resolve => {
      deleting.onsuccess = resolve
    })
  })
  await openPlanner(laptop)
  const unlock = laptop.getByRole('dialog', { name: 'Unlock sync' })
  await unlock.getByLabel('Sync passphrase').fill('lamp post')
  await laptop.keyboard.press('Enter')
  await expect(unlock.getByRole('alert')).toHaveText(/^Wrong sync passphrase/)
  await unlock.getByLabel('Sync passphrase').fill(passphrase)
  await laptop.keyboard.press('Enter')
  await expect(unlock).toBeHidden()
  await plan(phone, 'Swim at 3pm')
  await send(phone)
  await expect(card(laptop, 'Swim')).toBeVisible()

  await laptop.keyboard.press('b')
  await press(laptop, 'Reset App Data')
  await press(laptop, 'Erase everything')
  // The page begins anew meanwhile.
  await expect(async () => {
    // This call can fail while the page reloads, which the retried block absorbs.
    const databases = await laptop.evaluate(async () => (await indexedDB.databases()).map(({ name }) => name))
    expect(databases).not.toContain('tolvane-db-sync')
    expect(await readStored(laptop, 'tolvane-vault-config')).toBeNull()
  }).toPass()
  await expect(card(laptop, 'Swim')).toHaveCount(0)
  // Five minutes give the phone time to hear of a deletion, had the erasing sent one to the
  // household.
  await phone.clock.fastForward(300_000)
  await openPlanner(phone)
  await expect(card(phone, 'Swim')).toBeVisible()
})

test('a task that was deleted by mistake comes back from a backup, and stays on both devices', async ({
  household,
  openDevice,
}) => {
  const [phone, laptop] = await openHouseholdOfTwo({ household, openDevice })
  // Taken while the task still exists. The spread turns the store into a plain object that can be
  // handed over to the test.
  const texts: Record<string, string> = await laptop.evaluate('({ ...localStorage })')
  const backup = exportDocument({ texts, now: new Date('2026-03-11T09:31:00+01:00') })
  await button(card(laptop, 'Lunch'), 'Edit').click()
  await button(laptop.getByRole('dialog'), 'Delete').click()
  await send(laptop)
  // The deletion must have reached the phone first. The restored task then has to prevail over a
  // deletion that both devices know.
  await expect(card(phone, 'Lunch')).toHaveCount(0)

  await laptop.keyboard.press('b')
  const file = { name: 'mine.json', mimeType: 'application/json', buffer: Buffer.from(JSON.stringify(backup)) }
  await laptop.locator('input[type=file]').first().setInputFiles(file)
  // Restoring reloads the page, so the wait for the load is set up together with the click.
  await Promise.all([
    laptop.waitForEvent('load'),
    button(laptop, /^Restore/)
      .last()
      .click(),
  ])
  await expect(card(laptop, 'Lunch')).toBeVisible()
  await expect(card(phone, 'Lunch')).toBeVisible()
  // After another round of syncing the old deletion must not take the task away again.
  await passMinute(phone, laptop)
  for (const page of [phone, laptop]) await expect(card(page, 'Lunch')).toBeVisible()
})

test('plans that somebody deletes who can not read them come back from a backup, and stay on both devices', async ({
  household,
  openDevice,
}) => {
  const [phone, laptop] = await openHouseholdOfTwo({ household, openDevice })
  await plan(phone, 'Swim at 3pm')
  await send(phone)
  await expect(card(laptop, 'Swim')).toBeVisible()
  // A token without the passphrase is enough to delete rows, though not to read them.
  await deleteEveryRow(household, household.addDevice('thief'))
  for (const page of [phone, laptop]) {
    await expect(card(page, 'Lunch')).toHaveCount(0)
    await expect(page.getByText(/^A sync has deleted many plans/)).toBeVisible()
  }
  // Whoever finds the phone empty in the morning has not seen the notice of last night.
  await openPlanner(phone)
  await press(phone, 'Show backups')
  const history = phone.getByRole('dialog', { name: 'Auto-Backup' })
  await expect(history.getByText('Before a sync deleted plans')).toHaveCount(1)
  await expectAccessible(phone)
  await phone.keyboard.press('Escape')

  // Without the classic layout in the address, the labels are Chinese. The buttons pressed are
  // "View backups", "Restore" and "Restore this backup", and the text looked for means "Before a
  // sync deleted plans".
  await laptop.goto('/')
  await press(laptop, '查看备份')
  await expect(laptop.getByText('同步删除计划之前')).toBeVisible()
  await expectAccessible(laptop)
  await press(laptop, '恢复')
  await Promise.all([laptop.waitForEvent('load'), press(laptop, '恢复这份备份')])
  await openPlanner(laptop)
  // Only the laptop restores; the phone has to get the plans back through the sync.
  for (const page of [phone, laptop]) await expect(card(page, 'Swim')).toBeVisible()
  await passMinute(phone, laptop)
  for (const page of [phone, laptop]) await expect(card(page, 'Lunch')).toBeVisible()
})

test('a passphrase is tried on the server before anything is sealed with it', async ({ household, openDevice }) => {
  const page = await openDevice()
  await joinHousehold(page, household, 'laptop')
  await openCloudSync(page)
  // One letter is missing from the real passphrase. Sealing with it would leave the other device
  // unable to read the rows.
  await page.getByLabel('Sync passphrase').fill('lighthose')
  await save(page).click()
  await expect(dialog(page).getByRole('alert')).toHaveText(/^Wrong sync passphrase/)
  await household.stop()
  await page.getByLabel('Sync passphrase').fill(passphrase)
  await save(page).click()
  // With the server down the passphrase can't be tried, so even the right one is not taken over
  // until a later save.
  await expect(dialog(page).getByRole('alert')).toHaveText(/the former one stays/)
  await household.restart()
  await save(page).click()
  await expect(dialog(page)).toBeHidden()
})

test('a phone that nothing has reached for a day says so on its tab', async ({ household, openDevice }) => {
  const page = await openDevice()
  await joinHousehold(page, household, 'phone')
  await page.setViewportSize(phoneScreen.viewport)
  const tab = page.getByRole('navigation').getByRole('button', { name: 'Settings' })
  household.withdraw('phone')
  await page.clock.fastForward(23 * 60 * 60_000)
  // Waits until the halt is recorded. Otherwise the missing title below could pass merely because
  // the page had not noticed anything yet.
  await expect.poll(() => readStored(page, 'tolvane-vault-db-sync-credential-halt')).not.toBeNull()
  await expect(tab).not.toHaveAttribute('title')
  // The tab counts whole minutes.
  await page.clock.fastForward(61 * 60_000)
  // 23 hours and 61 minutes make 1,441 minutes, just past the 1,440 of a day.
  await expect(tab).toHaveAttribute('title', 'Nothing has synced for a day')
})
