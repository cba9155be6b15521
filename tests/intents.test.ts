/*
 * Drives the planner in real pages while a simulated sibling app writes events to the same place
 * and reads what comes back. The tests cover a WebDAV folder, a shared folder, iCloud and a sync
 * server, then links and the Android bridge. Most follow one path: prepare the settings, let the
 * sibling send, move the page's clock until the task shows, act on it, and compare `sibling.news`.
 * Time passes through the page's clock, so hours of waiting cost little, and each page's clock has
 * to be moved by itself.
 */
import type { Page } from '@playwright/test'
import { test } from './devicesFixture'
import { expect, installBridges, readStored } from './fixture'
import { press } from './gestures'
import { choosePassphrase, fillForm, openHousehold } from './ownSyncServer'
import { eventsFile, sharedFolder } from './sharedFolder'
import { icloudEvents, sharedEvents, siblingApp, vaultEvents, webdavEvents } from './siblingApp'
import { button, card, newDevice, openPlanner, titleField, type WebdavServer, webdavDevice } from './syncSteps'

/**
 * Used for the sync settings and for the sibling app alike: both sides must hold the same one, or
 * encrypted events can't be read.
 */
const passphrase = 'a lighthouse in the fog'

async function openSection(page: Page, name: string) {
  await press(page, 'Settings')
  const section = page.getByRole('dialog').getByRole('button', { name })
  await section.waitFor()
  // A click on an open section would close it, so the state is read first. That makes the call fit
  // for sections that are already open.
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
}

/**
 * Saves with encryption on, but doesn't wait for the outcome. Callers first wait for the dialog to
 * hide before they open the settings again.
 */
async function connectSync(page: Page, { address, user }: WebdavServer) {
  await openSection(page, 'Cloud Sync')
  await page.getByRole('switch', { name: 'Sync via WebDAV' }).check()
  await page.getByLabel('Provider').selectOption('Generic WebDAV')
  await page.getByLabel('WebDAV URL').fill(address)
  await page.getByLabel('Username').fill(user.username)
  await page.getByLabel('App Password').fill(user.appPassword)
  await page.getByRole('switch', { name: 'Enable end-to-end encryption' }).check()
  await page.getByLabel('Sync passphrase').fill(passphrase)
  await page.getByLabel('Confirm passphrase').fill(passphrase)
  await page.getByRole('button', { name: /^Save/ }).click()
}

const log = (page: Page) => page.getByRole('dialog', { name: 'Intent activity log' })
/**
 * The sync settings have fields labelled Username and App Password as well, so the fields of the
 * events folder are looked up within their own group.
 */
const form = (page: Page) => page.getByRole('group', { name: 'WebDAV Endpoint' })

/**
 * Fills in the form without saving it; that is left to the caller. The focus stays in App
 * Password, the last field filled, and tests that go on with a bare Enter rely on this.
 */
async function connectIntents(page: Page, { address, user }: WebdavServer) {
  await openSection(page, 'ZELVO Integrations')
  await form(page).getByLabel('Server URL').fill(address)
  await form(page).getByLabel('Username').fill(user.username)
  await form(page).getByLabel('App Password').fill(user.appPassword)
}

// Follows one task through three parties: the sibling creates it, the laptop renames it and the
// desk completes it. The two devices share both the plans and the events folder, so the same
// change can reach a device by two ways, and must still be told to the sibling once.
test('two devices and a sibling app share a task over a new folder, encrypted', async ({ openDevice, server, now }) => {
  const sibling = siblingApp(webdavEvents(server), passphrase)
  const [laptop, desk] = [await openDevice(), await openDevice()]
  const devices = [laptop, desk]
  for (const page of devices) {
    await connectSync(page, server)
    await expect(page.getByRole('dialog')).toBeHidden()
    await connectIntents(page, server)
    await form(page).getByRole('switch', { name: 'Encrypt events' }).check()
    await button(form(page), 'Save').click()
    await expect(button(form(page), 'Saved')).toBeVisible()
    await press(page, 'Close')
  }

  const due = '2026-03-11T15:00:00+01:00'
  await sibling.send('create', { title: 'Water the plants', due, source_entity_id: 'plants-1' }, new Date(now))
  for (const page of devices) {
    // Two minutes is the interval at which a device looks for events, so one jump brings the task
    // in.
    await page.clock.fastForward(2 * 60_000)
    await expect(card(page, 'Water the plants')).toBeVisible()
  }

  await card(laptop, 'Water the plants').press('Enter')
  await titleField(laptop).fill('Water all plants')
  await laptop.keyboard.press('Enter')
  await expect(titleField(laptop)).toBeHidden()
  // The change goes out a little after it is made, and on the clock of the laptop, not of the
  // test.
  await laptop.clock.fastForward(10_000)
  await expect.poll(sibling.news).toEqual(['updated: Water all plants'])

  await desk.clock.fastForward(2 * 60_000)
  await button(card(desk, 'Water all plants'), 'Mark complete').click()
  await desk.clock.fastForward(10_000)
  // The completion stands first although the rename happened before it. `toEqual` compares the
  // order as well, so this list can't be turned round.
  const both = ['completed: Water all plants', 'updated: Water all plants']
  await expect.poll(sibling.news).toEqual(both)

  await laptop.clock.fastForward(2 * 60_000)
  await expect(button(card(laptop, 'Water all plants'), /Mark incomplete/)).toBeVisible()
  // Gives both devices time to send something twice before the log and the news are read for the
  // last time.
  for (const page of devices) await page.clock.fastForward(5 * 60_000)
  await laptop.keyboard.press('l')
  // The rename is the laptop's one delivery. The completion was made on the desk and reached the
  // laptop by sync, so it must not be sent again from here; the second line is the task that came
  // in.
  await expect(log(laptop).getByText('delivered')).toHaveCount(1)
  await expect(log(laptop).getByRole('listitem')).toHaveCount(2)
  expect(await sibling.news()).toEqual(both)
})

test('a mistyped passphrase is told, and can be typed again', async ({ openDevice, server }) => {
  const page = await openDevice()
  await connectSync(page, server)
  await expect(page.getByRole('dialog')).toBeHidden()
  // The page then knows the key, and no longer the passphrase.
  await page.reload()
  await connectIntents(page, server)
  await form(page).getByRole('switch', { name: 'Encrypt events' }).check()
  // Enter in a field submits the form just as the Save button does.
  await form(page).getByLabel('Server URL').press('Enter')
  const field = form(page).getByLabel('Sync passphrase')
  // The passphrase is typed through the keyboard next, which goes to whatever has the focus, so
  // the focus must be here first.
  await expect(field).toBeFocused()
  await page.keyboard.type('a lighthouse in the frog')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toContainText('Setup failed: ')
  // A setup that failed must leave no configuration behind, or the device would seem connected
  // after the next start.
  expect(await readStored(page, 'tolvane-intent-config')).toBeNull()

  await field.fill(passphrase)
  await page.keyboard.press('Enter')
  await expect(button(form(page), 'Saved')).toBeVisible()
  await expect(field).toBeHidden()
  // Stringified as a whole, so the app password would be found in any field in which it stood as
  // plain text.
  const stored = JSON.stringify(await readStored(page, 'tolvane-intent-config'))
  expect(stored).toContain('"encryptionEnabled":true')
  expect(stored).not.toContain(server.user.appPassword)

  // Another device has begun the folder anew: the key that is there no longer fits.
  const salt = '/ZELVO/events/intents-encryption-salt.json'
  // The salt is 16 characters, thus 16 bytes, which `btoa` turns into 24 characters of base64.
  const text = JSON.stringify({ version: 1, salt: btoa('another salt 16b') })
  server.files.set(salt, { text, version: 0, writtenAt: 0 })
  await page.reload()
  await openSection(page, 'ZELVO Integrations')
  // Nothing was changed in the form. Saving alone has to notice the other salt and ask for the
  // passphrase again.
  await button(form(page), 'Save').click()
  await expect(field).toBeFocused()
  await page.keyboard.type(passphrase)
  await page.keyboard.press('Enter')
  await expect(button(form(page), 'Saved')).toBeVisible()
  await expect(field).toBeHidden()
  // The device has to derive its key from the salt it finds. If it wrote one of its own, the
  // device that began the folder anew could no longer read along.
  expect(server.files.get(salt)?.text).toBe(text)
})

test('settings with which no folder is reached say so', async ({ openDevice, server }) => {
  const page = await openDevice()
  await connectIntents(page, server)
  await form(page).getByLabel('App Password').fill('wrong')
  // Submits from App Password, where `fill` has left the focus.
  await page.keyboard.press('Enter')
  await expect(page.getByRole('alert')).toContainText('The login was refused')
  await form(page).getByLabel('App Password').fill('')
  // An empty field is named at once, without an attempt to save.
  await expect(form(page)).toContainText('Still needed: App Password')
  await form(page).getByLabel('App Password').fill(server.user.appPassword)
  await page.keyboard.press('Enter')
  await expect(button(form(page), 'Saved')).toBeVisible()
  // The alert about the refused login must not outlive the save that worked.
  await expect(page.getByRole('alert')).toBeHidden()
})

test('settings that were left unsaved say so, and only saved ones can be disconnected', async ({
  openDevice,
  server,
}) => {
  const page = await openDevice()
  await connectSync(page, server)
  await expect(page.getByRole('dialog')).toBeHidden()
  const leftOver = form(page).getByText('Typed earlier, not saved yet.')
  const disconnect = button(form(page), 'Disconnect')
  const address = form(page).getByLabel('Server URL')
  // Closes the dialog fully before opening it again, then waits for the form. `toBeHidden` also
  // passes for what isn't drawn yet, so without that wait the checks after it could pass too
  // early.
  async function reopen() {
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toBeHidden()
    await openSection(page, 'ZELVO Integrations')
    await expect(address).toBeVisible()
  }

  await connectIntents(page, server)
  // While the values are being typed there is no hint; it belongs to a form that is opened again.
  await expect(leftOver).toBeHidden()
  await reopen()
  await expect(leftOver).toBeVisible()
  await expect(address).toHaveValue(server.address)
  await expect(disconnect).toBeHidden()
  await button(form(page), 'Discard').click()
  await expect(leftOver).toBeHidden()
  // Discard goes back to what was saved. Nothing has been so far, hence an empty address.
  await expect(address).toHaveValue('')
  await page.keyboard.press('Escape')

  await connectIntents(page, server)
  await page.keyboard.press('Enter')
  await expect(button(form(page), 'Saved')).toBeVisible()
  const encryption = form(page).getByRole('switch', { name: 'Encrypt events' })
  await encryption.press('Space')
  await expect(encryption).toBeChecked()
  // On and off again is the saved state, so after reopening nothing counts as unsaved, though the
  // form was touched.
  await encryption.press('Space')
  await reopen()
  await expect(disconnect).toBeVisible()
  await expect(leftOver).toBeHidden()
})

/** What the store of a device holds that already shares the events folder, plain. */
const sharing = ({ address, user }: WebdavServer) => ({
  'tolvane-intent-config': JSON.stringify({ webdavUrl: address, ...user }),
})

/** The device looks every two minutes. */
const arrives = (page: Page, title: string) =>
  expect(async () => {
    // Every try moves the clock by another two minutes, so three tries are six minutes for the
    // page. The short timeout below ends a try soon enough for the next one; tests must not count
    // on an exact page time afterwards.
    await page.clock.fastForward(2 * 60_000)
    await expect(page.getByText(title).first()).toBeVisible({ timeout: 1000 })
  }).toPass()

test('what was done during hours offline arrives, and the log tells so', async ({ openDevice, server, now }) => {
  const sibling = siblingApp(webdavEvents(server))
  const page = await openDevice(sharing(server))
  await sibling.send('create', { title: 'Buy milk', source_entity_id: 'milk' }, new Date(now))
  await page.keyboard.press('.')
  await arrives(page, 'Buy milk')

  // Fetched as it first opens; these tests keep no files on the device.
  await page.keyboard.press('l')
  // The same key closes the log again, which leaves the planner free for the click that follows.
  await page.keyboard.press('l')
  await page.context().setOffline(true)
  await button(page, 'Mark complete').click()
  // `runFor` fires each timer as often as it falls due, whereas `fastForward` fires it once at
  // most. The failed attempts of three hours thus really take place.
  await page.clock.runFor(3 * 60 * 60_000)
  await page.keyboard.press('l')
  // A locator is looked up anew at each use, so this one line can be seen going from queued to
  // delivered.
  const line = log(page).getByRole('listitem').filter({ hasText: 'completed' })
  await expect(line).toContainText('queued')

  await page.context().setOffline(false)
  await page.clock.runFor(20 * 60_000)
  await expect(line).toContainText('delivered')
  // All the attempts made offline must come down to a single event.
  expect(await sibling.news()).toEqual(['completed: Buy milk'])
})

// The sibling's 'milk' fits two tasks. The phone ticks 'Buy milk', then reopens it and renames it
// to 'Buy bread', which leaves 'Oat milk' as the one that fits. A laptop that reads the event only
// then must not tick that one instead.
test('a device that comes later ticks no other task', async ({ openDevice, server, now }) => {
  const sibling = siblingApp(webdavEvents(server))
  const tasks = ['Buy milk', 'Oat milk'].map((title, index) => ({
    id: title,
    title,
    date: '2026-03-11',
    startTime: `${10 + index}:00`,
    duration: 30,
    completed: false,
    lastModified: '2026-03-10T10:00:00.000Z',
  }))
  const stored = { ...webdavDevice(server, now), ...sharing(server), 'dar-adarave-tasks': JSON.stringify(tasks) }
  const [phone, laptop] = [await openDevice(stored), await openDevice(stored)]
  await sibling.send('create', { title: 'Water', due: '2026-03-11', source_entity_id: '1' }, new Date(now))
  // Both devices have to be reading the events folder before the laptop goes offline.
  for (const page of [phone, laptop]) await arrives(page, 'Water')
  await laptop.context().setOffline(true)

  await sibling.send('complete', { title: 'milk' }, new Date(Date.parse(now) + 60_000))
  const done = button(card(phone, 'Buy milk'), /Mark incomplete/)
  await expect(async () => {
    await phone.clock.fastForward(2 * 60_000)
    await expect(done).toBeVisible({ timeout: 1000 })
  }).toPass()
  // Pressing the button of a completed task opens it again.
  await done.click()
  await card(phone, 'Buy milk').press('Enter')
  await titleField(phone).fill('Buy bread')
  await phone.keyboard.press('Enter')
  await phone.clock.fastForward(60_000)
  // The rename must have reached the server before the laptop is back, or it would fetch the older
  // plans.
  await expect.poll(() => JSON.stringify([...server.files.values()])).toContain('Buy bread')

  // The plans come first.
  server.faultOf = method => (method === 'PROPFIND' ? { status: 503 } : undefined)
  // Listing folders fails for now, which holds back the events while the plans get through. The
  // laptop therefore knows the new title before it meets the completion.
  await laptop.context().setOffline(false)
  await arrives(laptop, 'Buy bread')
  server.faultOf = () => undefined
  await expect(async () => {
    await laptop.clock.fastForward(2 * 60_000)
    // An array has to match in length, too: exactly two lines, the newer one first. `{}` accepts
    // whatever the older line holds. This proves that the laptop has handled the completion,
    // without which the check below would say nothing.
    expect(await readStored(laptop, 'tolvane-intent-activity-log')).toMatchObject([{ action: 'complete' }, {}])
  }).toPass()
  for (const title of ['Buy bread', 'Oat milk'])
    await expect(button(card(laptop, title), 'Mark complete')).toBeVisible()
})

test('what was done right before the page closed is told, too', async ({ openDevice, server, now }) => {
  const sibling = siblingApp(webdavEvents(server))
  const page = await openDevice(sharing(server))
  await sibling.send(
    'create',
    { title: 'Water', due: '2026-03-11T15:00:00+01:00', source_entity_id: '1' },
    new Date(now),
  )
  await arrives(page, 'Water')
  await button(card(page, 'Water'), 'Mark complete').click()
  // The clock isn't moved between the click and the reload, so the event may still be waiting. It
  // has to survive in storage and go out after the next start.
  await page.reload()
  await expect.poll(sibling.news).toEqual(['completed: Water'])
})

/**
 * One row for each way, with two kinds of shell that share it. `key` completes the name of the
 * stored switch: 'icloud' gives 'tolvane-icloud-intents-enabled'.
 */
const shellWays = [
  { way: 'a shared folder', shells: ['android', 'mac'], key: 'direct-access', eventsOf: sharedEvents },
  { way: 'iCloud', shells: ['ios', 'mac'], key: 'icloud', eventsOf: icloudEvents },
] as const

for (const { way, shells, key, eventsOf } of shellWays) {
  test(`over ${way}, a task comes to every device, and its completion goes back once`, async ({
    browser,
    address,
    now,
  }) => {
    const folder = sharedFolder()
    const sibling = siblingApp(eventsOf(folder))
    const pages: Page[] = []
    // Each shell gets a context of its own, hence its own storage, as two devices would have. The
    // folder is what connects them.
    for (const shell of shells) {
      const context = await newDevice(browser, { address, now, stored: { [`tolvane-${key}-intents-enabled`]: 'true' } })
      await folder.join(context, shell)
      pages.push(await context.newPage())
    }
    for (const page of pages) await openPlanner(page)
    await sibling.send(
      'create',
      { title: 'Water', due: '2026-03-11T15:00:00+01:00', source_entity_id: '1' },
      new Date(now),
    )
    for (const page of pages) await arrives(page, 'Water')
    // The cast tells TypeScript that there is a first page; both rows above name two shells.
    const [first] = pages as [Page]
    await button(card(first, 'Water'), 'Mark complete').click()
    await expect(async () => {
      // Both clocks move, not just that of the page with the click, so a second report from the
      // other device would have its chance to appear.
      for (const page of pages) await page.clock.fastForward(60_000)
      expect(await sibling.news()).toEqual(['completed: Water'])
    }).toPass()
    // Ten further minutes on both devices show that the completion isn't told again later.
    for (const page of pages) await page.clock.fastForward(10 * 60_000)
    expect(await sibling.news()).toEqual(['completed: Water'])
    for (const page of pages) await page.context().close()
  })
}

test('events still come in when their folder is encrypted only after they were switched on', async ({
  browser,
  address,
  now,
}) => {
  const folder = sharedFolder()
  const context = await newDevice(browser, { address, now })
  await folder.join(context, 'mac', false)
  const page = await context.newPage()
  await openPlanner(page)
  await openSection(page, 'ZELVO Integrations')
  // Switched on while there is neither a folder nor a passphrase yet; both follow below. This
  // order is the point of the test.
  await page.getByRole('switch', { name: 'Enable Direct Access intents' }).check()
  await press(page, 'Close')
  await openSection(page, 'Cloud Sync')
  await press(page, 'Choose folder…')
  await page.getByRole('switch', { name: 'Encrypt the file in the folder' }).check()
  await page.getByLabel('Sync passphrase').fill(passphrase)
  await page.getByLabel('Confirm passphrase').fill(passphrase)
  await page.keyboard.press('Enter')
  await page.clock.runFor(60_000)
  await press(page, 'Close')

  // The sibling starts with the passphrase, so its event is encrypted and arrives only if the
  // device has taken up the new key.
  const sibling = siblingApp(sharedEvents(folder), passphrase)
  await sibling.send('create', { title: 'Water', due: '2026-03-11', source_entity_id: '1' }, new Date(now))
  await arrives(page, 'Water')
  await context.close()
})

test('what is no event harms nothing, and holds up nothing', async ({ openDevice, server, now }) => {
  const events = webdavEvents(server)
  const sibling = siblingApp(events)
  const page = await openDevice(sharing(server))
  // The planner has to be in touch with the server before the odd files are laid out.
  await expect.poll(() => server.log.length).toBeGreaterThan(0)
  const put = (second: number, payload: object) => {
    // Only a single digit gives an id of the usual shape: 2 becomes 20260311T083102Z-000002.
    const event_id = `20260311T08310${second}Z-00000${second}`
    const header = { schema_version: 1, event_id, emitted_at: now, emitted_by: 'app.lifezelvo', action: 'create' }
    // The header is well formed, so whatever is wrong lies in the payload. They share the title
    // 'Odd', by which one search later finds any that got through.
    return events.put(`${event_id}.json`, JSON.stringify({ ...header, payload: { title: 'Odd', ...payload } }))
  }
  // JSON that breaks off in the middle, like a file read while it is being written.
  await events.put('20260311T083101Z-000001.json', '{"schema_version": 1, "event')
  await put(2, { colour: 'red' })
  // Has the form of a date, but February has no 30th day.
  await put(3, { due: '2026-02-30' })
  await put(4, { notes: 'x'.repeat(10_000_000) })
  await events.put('notes.txt', 'Not for the planner')
  await sibling.send('create', { title: 'Sound', due: '2026-03-11' }, new Date(Date.parse(now) + 65_000))

  // For one round the listing is answered with something that is no listing. The device has to get
  // over this by itself once the fault is gone.
  server.faultOf = method => (method === 'PROPFIND' ? 'login page' : undefined)
  await page.clock.fastForward(2 * 60_000)
  server.faultOf = () => undefined
  await arrives(page, 'Sound')
  // Says something only after 'Sound' has arrived; before that, the folder might not have been
  // read at all.
  await expect(page.getByText('Odd')).toHaveCount(0)
  await page.clock.fastForward(10 * 60_000)
  await page.keyboard.press('l')
  // The same failure again and again is one line.
  await expect(log(page).getByText('parse_error')).toHaveCount(2)
})

test('a copy that two devices have made of the events file goes, and what only it holds arrives', async ({
  browser,
  address,
  now,
}) => {
  const folder = sharedFolder()
  const { files } = folder
  // Puts the number before the ending: 'a.json' becomes 'a (1).json'.
  const copy = eventsFile.replace('.json', ' (1).json')
  const sibling = siblingApp(sharedEvents(folder))
  const task = (title: string) => ({ title, due: '2026-03-11', source_entity_id: title })
  await sibling.send('create', task('Only in the copy'), new Date(now))
  // The first event moves into the copy and the original goes. The next `send` then begins a new
  // original, so each file holds an event that the other lacks.
  files.folder.set(copy, files.folder.get(eventsFile) ?? '')
  files.folder.delete(eventsFile)
  await sibling.send('create', task('Water'), new Date(now))

  const stored = { 'tolvane-direct-access-intents-enabled': 'true' }
  const context = await newDevice(browser, { address, now, stored })
  await folder.join(context, 'android')
  const page = await context.newPage()
  await openPlanner(page)
  for (const title of ['Water', 'Only in the copy']) await arrives(page, title)
  // Checked after both tasks are there: the copy may go once its events have been taken in.
  await expect.poll(() => files.folder.has(copy)).toBe(false)
  await context.close()
})

test('on iOS the events file is made, chosen and forgotten on the card', async ({ browser, address, now }) => {
  const folder = sharedFolder()
  const sibling = siblingApp(sharedEvents(folder))
  const stored = { 'tolvane-direct-access-intents-enabled': 'true' }
  const context = await newDevice(browser, { address, now, stored })
  await folder.join(context, 'ios')
  const page = await context.newPage()
  await openPlanner(page)
  await openSection(page, 'Cloud Sync')
  await press(page, 'Create events file…')
  await expect(page.getByText('Events file: zelvo-events.json')).toBeVisible()
  await press(page, 'Close')
  // Sent after the file was created on the card, as the device has none to read before.
  await sibling.send('create', { title: 'Water', due: '2026-03-11', source_entity_id: '1' }, new Date(now))
  await arrives(page, 'Water')

  await openSection(page, 'Cloud Sync')
  await press(page, 'Forget events file')
  await expect(page.getByText('Events file: not chosen on this device.')).toBeVisible()
  // The file itself is still in the folder, so it can be chosen again and shows the same name.
  await press(page, 'Choose events file…')
  await expect(page.getByText('Events file: zelvo-events.json')).toBeVisible()
  await context.close()
})

test.describe('over a sync server', () => {
  // It drops what has expired by its own clock.
  test.use({ now: new Date().toISOString() })

  test('an event acts within seconds, and what is done with its task goes back', async ({ openDevice, now }) => {
    const household = await openHousehold()
    const page = await openDevice()
    await fillForm(page, household, household.addDevice('laptop'))
    await choosePassphrase(page, passphrase)
    await press(page, /^Save/)
    await expect(page.getByRole('dialog')).toBeHidden()
    await openSection(page, 'ZELVO Integrations')
    await page.getByRole('switch', { name: 'Enable DIDUViviva intents' }).check()
    // Waits until the switch has reached the storage before the dialog is closed.
    await expect.poll(() => readStored(page, 'tolvane-db-intents-config')).toMatchObject({ enabled: true })
    await press(page, 'Close')
    await page.keyboard.press('.')

    const sibling = siblingApp(vaultEvents(household), passphrase)
    await sibling.send('create', { title: 'Buy milk', source_entity_id: 'milk' }, new Date(now))
    // No clock is moved before this. The event has to show within three seconds of waiting, not at
    // a look every two minutes.
    await expect(page.getByText('Buy milk')).toBeVisible({ timeout: 3000 })
    await button(page, 'Mark complete').click()
    await page.clock.fastForward(6000)
    await expect.poll(sibling.news).toEqual(['completed: Buy milk'])
    // The title must not stand in the household's file as plain text.
    expect(await household.fileText()).not.toContain('Buy milk')
    await household.remove()
  })
})

test('a goal is tracked in the sibling app, too', async ({ openDevice, server }) => {
  const sibling = siblingApp(webdavEvents(server))
  const page = await openDevice({ ...sharing(server), 'dar-adarave-goals-projects-enabled': 'true' })
  await page.keyboard.press('g')
  await press(page, 'Add Goal')
  const editor = page.getByRole('dialog', { name: 'New Goal' })
  await editor.getByLabel('Title').fill('Run a marathon')
  await editor.getByRole('switch', { name: 'Track in lifeZELVO' }).check()
  await button(editor, 'Create Goal').click()
  // Tracking a goal sends a 'create' to the sibling, the opposite direction to the tasks above.
  await expect.poll(sibling.news).toEqual(['create: Run a marathon'])
  await expect(page.getByLabel('Linked with lifeZELVO').first()).toBeVisible()
})

for (const layout of ['/', '/?layout=classic']) {
  test(`a link at ${layout} adds its task once`, async ({ page }) => {
    // Joins with '&' where the address already has a query: '/?layout=classic&action=create…', but
    // '/?action=create…'.
    await page.goto(`${layout}${layout.includes('?') ? '&' : '?'}action=create&title=Buy%20milk&due=2026-03-11`)
    await expect(page.getByText(/^Task created: /)).toBeVisible()
    await expect(page.getByText('Buy milk').first()).toBeVisible()
    // The link's own parameters are gone and the layout stays: `slice(1)` leaves '' or
    // '?layout=classic'. If they stayed, the reload below would add the task a second time.
    expect(new URL(page.url()).search).toBe(layout.slice(1))
    await page.reload()
    await expect(page.getByText('Buy milk').first()).toBeVisible()
    expect(await readStored(page, 'dar-adarave-tasks')).toHaveLength(1)
  })
}

test('a link ticks nothing from within a frame, and elsewhere it can be undone', async ({ page }) => {
  await page.goto('/?action=create&title=Buy%20milk&due=2026-03-11')
  await expect(page.getByText('Task created: Buy milk')).toBeVisible()
  // A task may lack the field `completed`, which counts as not done.
  const isDone = async () => (await readStored(page, 'dar-adarave-tasks')).map(({ completed = false }) => completed)

  const link = '/?action=complete&title=milk'
  // Served under the planner's own origin, so the frame sees the same stored tasks and could
  // really tick one.
  await page.route('/around', route => route.fulfill({ contentType: 'text/html', body: `<iframe src="${link}">` }))
  await page.goto('/around')
  // Makes sure that the planner has started within the frame; an empty frame would tick nothing
  // either.
  await expect(page.frameLocator('iframe').getByText('Buy milk').first()).toBeVisible()
  // By then it would have acted.
  await page.clock.runFor(5000)
  expect(await isDone()).toEqual([false])

  // The very same link, now opened as the page itself, does act, so the frame made the difference.
  await page.goto(link)
  await expect(page.getByText('Task completed: Buy milk')).toBeVisible()
  expect(await isDone()).toEqual([true])
  await press(page, 'Undo')
  await expect.poll(isDone).toEqual([false])
})

test('another app on an Android phone gets its answer', async ({ page }) => {
  const calls = await installBridges(page, () => {
    const waiting = [{ action: 'app.tolvane.CREATE', payload: { title: '1984' } }]
    return {
      TolvaneNative: {
        // Hands out the waiting intent once. Later calls find the list empty and answer the text
        // 'null'.
        getPendingIntent: () => JSON.stringify(waiting.shift() ?? null),
        reportIntentResult: () => {},
      },
    }
  })
  await page.goto('/?layout=classic')
  // Each recorded call is a list with the name first and the arguments after it.
  const answers = () => calls.filter(([name]) => name === 'TolvaneNative.reportIntentResult')
  await expect.poll(answers).toHaveLength(1)
  expect(answers()[0]).toEqual([
    'TolvaneNative.reportIntentResult',
    'app.tolvane.CREATE',
    expect.stringContaining('"success":true'),
  ])
  // The title is all digits and must stay text. Without a date, the task lands among the
  // unscheduled ones.
  expect(await readStored(page, 'dar-adarave-unscheduled')).toMatchObject([{ title: '1984' }])
})
