/*
 * Drives two browser devices that share one plan file on a WebDAV server, and checks that changes
 * made on either, with or without a network, end up on both. The fixtures start a server for each
 * test and hand out separate browser contexts that are configured for it. Tests alternate user
 * actions with `pass`, which waits for the sender's write before the receiver asks, or with
 * `passUntil`, which keeps the clocks moving until a condition holds. The server's log tells them
 * that a round has really taken place, because moving a page's clock does not wait for its
 * requests.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { exportDocument } from '../src/backup/exportBackup'
import { fillStore, press } from './calmSteps'
import { test as base, expect, readStored } from './fixture'
import {
  button,
  card,
  expectRenamedAndTicked,
  newDevice,
  openPlanner,
  plan,
  renameAndTick,
  repeatDaily,
  titleField,
  typedInto,
  typeInto,
  type WebdavServer,
  webdavDevice,
} from './syncSteps'
import { startWebdavServer } from './webdavServer'

interface Devices {
  server: WebdavServer
  /**
   * Set per group through `test.use`. It decides both the settings a device starts with and
   * whether a key is stored for it.
   */
  isEncrypted: boolean
  /** A browser of its own that shares the server's file. */
  openDevice(): Promise<Page>
}

/** As if each device had been given the passphrase. */
const storeKey = (page: Page) =>
  page.evaluate(async () => {
    // The upgrade handler runs only if the database does not exist yet at this version, so a store
    // that is already there is left alone.
    const request = indexedDB.open('tolvane-crypto', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('keys')
    await new Promise(resolve => {
      request.onsuccess = resolve
    })
    // Counts up from 0, so `bytes(32)` is 0 to 31 on each device. With equal keys and salts, one
    // device can read what another has encrypted.
    const bytes = (length: number) => Array.from({ length }, (_, index) => index)
    const writing = request.result.transaction('keys', 'readwrite')
    writing.objectStore('keys').put({ rawKey: bytes(32), salt: bytes(16) }, 'sync-key')
    // Waits for the transaction and not just for the put, so the key is committed before the page
    // goes on to the planner.
    await new Promise(resolve => {
      writing.oncomplete = resolve
    })
    // An open connection could block a later upgrade or deletion of this database.
    request.result.close()
  })

const test = base.extend<Devices>({
  isEncrypted: [false, { option: true }],
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  server: async ({}, use) => {
    const server = await startWebdavServer()
    await use(server)
    server.stop()
  },
  openDevice: async ({ browser, address, server, now, isEncrypted }, use) => {
    // Collects what a test opens, so that the end of the fixture can close each context however
    // many there are.
    const pages: Page[] = []
    await use(async () => {
      const context = await newDevice(browser, {
        address,
        now,
        stored: webdavDevice(server, now, isEncrypted),
      })
      const page = await context.newPage()
      pages.push(page)
      // Storage belongs to an origin, so a page of the planner's origin has to be open before the
      // key can be written. The planner itself is opened afterwards and finds the key from its
      // start.
      await page.goto('/storage-bridge.html')
      if (isEncrypted) await storeKey(page)
      await openPlanner(page)
      return page
    })
    // This fixture depends on `server`, so it is torn down first, and the pages are gone before
    // the server stops.
    for (const page of pages) await page.context().close()
  },
})

/**
 * Counts successful writes alone: a PUT that was answered with a 4xx or 5xx status does not match.
 */
const writesTo = (server: WebdavServer) => server.log.filter(line => line.startsWith('PUT 2')).length

/** Lets the first device send what was done on it, and the other one ask for it. */
async function pass(server: WebdavServer, from: Page, to: Page) {
  // Must be read before the clock moves. A quick write would otherwise be part of the count
  // already, and the wait below would never end.
  const before = writesTo(server)
  await from.clock.fastForward(6000)
  await expect.poll(() => writesTo(server)).toBeGreaterThan(before)
  await to.clock.fastForward(60_000)
}

/** Lets time pass on both devices until this holds. A page that has just loaded may have sent everything already. */
const passUntil = (pages: readonly Page[], holds: () => Promise<void>) =>
  expect(async () => {
    // Each attempt moves the clocks again. The callers give the checks in `holds` a timeout of one
    // second, since a long one would use up the 20 seconds before many rounds could run.
    for (const page of pages) await page.clock.fastForward(60_000)
    await holds()
  }).toPass({ timeout: 20_000 })

for (const isEncrypted of [false, true]) {
  test.describe(isEncrypted ? 'with an encrypted file' : 'with a plain file', () => {
    test.use({ isEncrypted })

    test('each step is on the other device within a minute, while one types there', async ({ openDevice, server }) => {
      const [laptop, desk] = [await openDevice(), await openDevice()]
      // The desk keeps a half-typed title open through all the rounds that follow. At the end the
      // field must still have its focus and its text, with the caret where it was.
      await desk.keyboard.press('n')
      await titleField(desk).fill('Half a thou')

      await plan(laptop, 'Lunch at 1pm')
      await pass(server, laptop, desk)
      await expect(card(desk, 'Lunch')).toBeVisible()
      // The title is readable in the plain file and must not be in the encrypted one. If there is
      // no file, the value is undefined and both variants fail.
      expect(server.files.get('/plans/tolvane-sync.json')?.text.includes('Lunch')).toBe(!isEncrypted)

      const onCard = (name: string) => button(card(laptop, 'Lunch'), name).click()
      await onCard('Mark complete')
      await pass(server, laptop, desk)
      await expect(button(card(desk, 'Lunch'), /Mark incomplete/)).toBeVisible()

      // Undoing has to travel like a change of its own, or the desk would keep the tick.
      await laptop.keyboard.press('Control+z')
      await pass(server, laptop, desk)
      await expect(button(card(desk, 'Lunch'), 'Mark complete')).toBeVisible()

      await onCard('Postpone to tomorrow')
      await pass(server, laptop, desk)
      // The whole stored list is compared, which also shows that no second Lunch is left behind on
      // the old day.
      await expect
        .poll(() => readStored(desk, 'dar-adarave-tasks'))
        .toMatchObject([{ id: 'long-done' }, { title: 'Lunch', date: '2026-03-12' }])

      await onCard('Edit')
      await titleField(laptop).fill('Long lunch')
      await laptop.keyboard.press('Enter')
      await pass(server, laptop, desk)
      await expect(card(desk, 'Long lunch')).toBeVisible()

      await button(card(laptop, 'Long lunch'), 'Edit').click()
      await button(laptop.getByRole('dialog'), 'Delete').click()
      await pass(server, laptop, desk)
      await expect(card(desk, 'Long lunch')).toHaveCount(0)

      await expect(titleField(desk)).toBeFocused()
      await desk.keyboard.type('ght')
      await expect(titleField(desk)).toHaveValue('Half a thought')
      await desk.keyboard.press('Enter')
      await pass(server, desk, laptop)
      await expect(card(laptop, 'Half a thought')).toBeVisible()

      // Then the file rests.
      const writes = writesTo(server)
      for (const page of [laptop, desk, laptop, desk]) {
        const asked = server.log.length
        await page.clock.fastForward(60_000)
        // Without this wait the final comparison could run before the request has been made, and
        // pass for that reason.
        await expect.poll(() => server.log.length).toBeGreaterThan(asked)
      }
      expect(writesTo(server)).toBe(writes)
    })
  })
}

for (const laptopFirst of [true, false]) {
  const order = laptopFirst ? 'the laptop' : 'the desk'
  test(`what was done without a network is on both afterwards, whichever comes back first: ${order}`, async ({
    openDevice,
    server,
  }) => {
    const [laptop, desk] = [await openDevice(), await openDevice()]
    // Both devices must know these tasks before the network goes, so that the deletion and the
    // tick below concern tasks that the other side still holds.
    for (const title of ['Swim at 1pm', 'Run at 3pm']) await plan(laptop, title)
    await pass(server, laptop, desk)
    await expect(card(desk, 'Run')).toBeVisible()

    for (const page of [laptop, desk]) await page.context().setOffline(true)
    await plan(laptop, 'Read at 5pm')
    await button(card(laptop, 'Swim'), 'Edit').click()
    await button(laptop.getByRole('dialog'), 'Delete').click()
    await plan(desk, 'Cook at 7pm')
    await button(card(desk, 'Run'), 'Mark complete').click()
    // Eight hours of failed attempts must not cost a device what it has still to send.
    for (const page of [laptop, desk]) await page.clock.fastForward(8 * 60 * 60_000)

    const pages = laptopFirst ? [laptop, desk] : [desk, laptop]
    for (const page of pages) {
      const writes = writesTo(server)
      await page.context().setOffline(false)
      // A machine without a network tells no page that it has one again.
      await page.evaluate(() => dispatchEvent(new Event('online')))
      // Waiting for the write before the next device returns is what fixes the order named in the
      // title.
      await expect.poll(() => writesTo(server)).toBeGreaterThan(writes)
    }
    // The second device has met the first one's changes on its return. The first has not seen what
    // the second wrote, so it alone needs another round.
    await pages[0]?.clock.fastForward(60_000)
    for (const page of pages) {
      for (const title of ['Read', 'Cook', 'Run']) await expect(card(page, title)).toBeVisible()
      await expect(button(card(page, 'Run'), /Mark incomplete/)).toBeVisible()
      // The desk still had Swim when it came back; its old copy must not undo the deletion.
      await expect(card(page, 'Swim')).toHaveCount(0)
    }
  })
}

for (const laptopFirst of [true, false]) {
  const order = laptopFirst ? 'the laptop' : 'the desk'
  test(`what was typed into tasks stays whatever happens to them elsewhere, whichever comes back first: ${order}`, async ({
    openDevice,
    server,
  }) => {
    const [laptop, desk] = [await openDevice(), await openDevice()]
    const titles = ['Lunch', 'Swim', 'Tea', 'Run']
    // The index gives each task an hour of its own: Lunch at 1pm, Swim at 2pm, Tea at 3pm and Run
    // at 4pm.
    for (const [index, title] of titles.entries()) await plan(laptop, `${title} at ${index + 1}pm`)
    await pass(server, laptop, desk)
    await expect(card(desk, 'Run')).toBeVisible()

    for (const page of [laptop, desk]) await page.context().setOffline(true)
    await typeInto(laptop, titles)
    // Puts the desk's actions an hour after the typing. A merge that took the newer copy of a task
    // as a whole would lose the typed text.
    await desk.clock.fastForward(60 * 60_000)
    await button(card(desk, 'Lunch'), 'Edit').click()
    await button(desk.getByRole('dialog'), 'Delete').click()
    await button(card(desk, 'Swim'), 'Postpone to tomorrow').click()
    await repeatDaily(desk, 'Tea')
    await button(card(desk, 'Run'), 'Mark complete').click()
    for (const page of [laptop, desk]) await page.clock.fastForward(60 * 60_000)

    for (const page of laptopFirst ? [laptop, desk] : [desk, laptop]) {
      const writes = writesTo(server)
      await page.context().setOffline(false)
      await page.evaluate(() => dispatchEvent(new Event('online')))
      await expect.poll(() => writesTo(server)).toBeGreaterThan(writes)
      await expect.poll(() => writesTo(server)).toBeGreaterThan(writes)
    }
    await expect(async () => {
      for (const page of [laptop, desk]) {
        await page.clock.fastForward(60_000)
        const stored = (name: string) => readStored(page, `dar-adarave-${name}`)
        // Each task ends where the desk has put it, with the laptop's text in it. `toEqual` on the
        // whole list also rules out a second copy there.
        expect(await stored('recycle-bin')).toEqual([typedInto('Lunch')])
        expect(await stored('recurring-tasks')).toEqual([typedInto('Tea')])
        const tasks = (await stored('tasks')) as { title: string }[]
        // Leaves out tasks that the test has not made, and sorts by title because the two devices
        // may hold them in a different order.
        expect(
          tasks.filter(({ title }) => titles.includes(title)).sort((one, other) => (one.title < other.title ? -1 : 1)),
        ).toEqual([typedInto('Run', { completed: true }), typedInto('Swim', { date: '2026-03-12' })])
      }
    }).toPass({ timeout: 30_000 })
  })
}

test('a new title and a tick stay that two devices give a task without a network', async ({ openDevice, server }) => {
  const [laptop, desk] = [await openDevice(), await openDevice()]
  for (const words of ['Call Ann at 1pm', 'Call Bo at 3pm']) await plan(laptop, words)
  await pass(server, laptop, desk)
  await expect(card(desk, 'Call Bo')).toBeVisible()

  for (const page of [laptop, desk]) await page.context().setOffline(true)
  await renameAndTick(laptop, desk)
  // No order is forced here: neither device waits for the other's write, and the check is repeated
  // until both hold both changes.
  for (const page of [laptop, desk]) {
    await page.context().setOffline(false)
    await page.evaluate(() => dispatchEvent(new Event('online')))
  }
  await expect(async () => {
    for (const page of [laptop, desk]) {
      await page.clock.fastForward(60_000)
      await expectRenamedAndTicked(page)
    }
  }).toPass({ timeout: 30_000 })
})

test('a task that was deleted by mistake comes back from a backup, and stays on both devices', async ({
  openDevice,
  server,
}) => {
  const [laptop, desk] = [await openDevice(), await openDevice()]
  await plan(laptop, 'Lunch at 1pm')
  await pass(server, laptop, desk)
  await expect(card(desk, 'Lunch')).toBeVisible()
  const texts: Record<string, string> = await laptop.evaluate('({ ...localStorage })')
  // Made before the deletion, so the task in the backup is older than the deletion that both
  // devices learn of next. Restoring has to win all the same.
  const backup = exportDocument({ texts, now: new Date('2026-03-11T09:31:00+01:00') })

  await button(card(laptop, 'Lunch'), 'Edit').click()
  await button(laptop.getByRole('dialog'), 'Delete').click()
  await pass(server, laptop, desk)
  await expect(card(desk, 'Lunch')).toHaveCount(0)

  // Without a task, the planner offers to restore one.
  await laptop.evaluate(() => localStorage.setItem('dar-adarave-tasks', '[]'))
  await laptop.reload()
  const file = { name: 'mine.json', mimeType: 'application/json', buffer: Buffer.from(JSON.stringify(backup)) }
  await laptop.locator('input[type=file]').setInputFiles(file)
  // The wait for the load starts together with the click, so a quick reload cannot slip past it.
  await Promise.all([laptop.waitForEvent('load'), button(laptop, 'Restore').click()])
  // The desk knows of the deletion and could pass it on again in a later round, so one exchange
  // would not prove that the task stays.
  for (let round = 0; round < 3; round++) {
    for (const page of [laptop, desk]) {
      const asked = server.log.length
      await page.clock.fastForward(60_000)
      await expect.poll(() => server.log.length).toBeGreaterThan(asked)
    }
  }
  for (const page of [laptop, desk]) await expect(card(page, 'Lunch')).toBeVisible()
})

test("a friend's file that was imported by mistake is taken out again, and no other device brings it back", async ({
  openDevice,
  server,
}) => {
  const [laptop, desk] = [await openDevice(), await openDevice()]
  await plan(laptop, 'Lunch at 1pm')
  await pass(server, laptop, desk)
  await laptop.goto('/')
  await press(laptop, '我的')
  // There is nothing to go back to until something has been imported.
  await expect(laptop.getByText('回到导入之前')).toHaveCount(0)

  // One task, one habit and one daily note: these are the 3 additions that the message after the
  // import counts.
  const tasks = [{ id: 'theirs', title: 'Their dentist', date: '2026-03-11', startTime: '16:00' }]
  const payload = {
    'dar-adarave-tasks': JSON.stringify(tasks),
    'dar-adarave-habits': JSON.stringify([{ id: 'run', name: 'Their run' }]),
    'dar-adarave-daily-notes': JSON.stringify({ '2026-03-11': { text: 'Their day' } }),
  }
  const file = JSON.stringify({ format: 'hush-planner-backup', version: 1, kind: 'backup', payload })
  await laptop
    .locator('input[type=file]')
    .setInputFiles({ name: 'theirs.json', mimeType: 'application/json', buffer: Buffer.from(file) })
  await press(laptop, '合并到我的数据')
  await expect(laptop.getByText('已导入：新增 3 条。')).toBeVisible()
  // The desk must have received the friend's task first. Otherwise its later absence would not
  // show that the desk refrains from bringing it back.
  await passUntil([laptop, desk], () => expect(card(desk, 'Their dentist')).toBeVisible({ timeout: 1000 }))

  await press(laptop, '我的')
  await press(laptop, /^回到导入之前/)
  await expect(laptop.getByRole('dialog')).toContainText('2026年3月11日')
  // Listening begins before the press. Going back also downloads the data that is about to go, so
  // the file still contains the friend's task.
  const download = laptop.waitForEvent('download')
  await press(laptop, '回到导入之前')
  expect(await readFile(await (await download).path(), 'utf8')).toContain('Their dentist')
  await expect(laptop.getByText('已回到导入之前。')).toBeVisible()
  await passUntil([laptop, desk], () => expect(card(desk, 'Their dentist')).toHaveCount(0, { timeout: 1000 }))
  // The laptop asks once more after the desk has had its turn, which is when the removed entries
  // could return.
  for (const page of [laptop, desk, laptop]) await page.clock.fastForward(60_000)
  await expect(card(desk, 'Their dentist')).toHaveCount(0)
  await expect(card(desk, 'Lunch')).toBeVisible()
  for (const page of [laptop, desk]) {
    expect(await readStored(page, 'dar-adarave-tasks')).toMatchObject([{ id: 'long-done' }, { title: 'Lunch' }])
    expect(await readStored(page, 'dar-adarave-habits')).toEqual([])
    // The note's entry stays with an empty text, while the imported habit leaves an empty list.
    expect(await readStored(page, 'dar-adarave-daily-notes')).toMatchObject({ '2026-03-11': { text: '' } })
  }
})

const diary = (page: Page) => page.getByRole('textbox', { name: '今天的随想' })

/** Two devices whose diary begins with the same lines. */
async function openDiaries({ openDevice, server }: Pick<Devices, 'openDevice' | 'server'>) {
  // The calm layout is loaded on both, and the common text is passed on before a test begins, so
  // later differences come from that test's typing alone.
  const [laptop, desk] = [await openDevice(), await openDevice()]
  for (const page of [laptop, desk]) await page.goto('/')
  await diary(laptop).fill('Rain.\nTea.\nNap.')
  await diary(laptop).blur()
  await pass(server, laptop, desk)
  await expect(diary(desk)).toHaveValue('Rain.\nTea.\nNap.')
  return [laptop, desk] as const
}

const expectDiaries = (pages: readonly Page[], text: string) =>
  passUntil(pages, async () => {
    for (const page of pages) await expect(diary(page)).toHaveValue(text, { timeout: 1000 })
  })

test('two write in the diary of one day, and each goes on in their own line', async ({ openDevice, server }) => {
  const [laptop, desk] = await openDiaries({ openDevice, server })
  // Neither field is left between the rounds, so the merged text arrives while both are being
  // edited.
  await diary(laptop).press('Control+Home')
  await laptop.keyboard.type('Much ')
  await diary(desk).press('Control+End')
  await desk.keyboard.type(' Cake')
  await expectDiaries([laptop, desk], 'Much Rain.\nTea.\nNap. Cake')
  await laptop.keyboard.type('warm ')
  // The desk's caret stood at 20, after "Nap. Cake". The five characters of "Much " come in before
  // it, so it has to move to 25; left at 20, "s." would land in front of " Cake".
  await desk.keyboard.type('s.')
  await expectDiaries([laptop, desk], 'Much warm Rain.\nTea.\nNap. Cakes.')
})

test('what is written while the store is full reaches the other device', async ({ openDevice, server }) => {
  const [laptop, desk] = await openDiaries({ openDevice, server })
  // From here on the laptop may be unable to store what is typed, so the text has to reach the
  // server without relying on the local copy.
  await fillStore(laptop)
  await diary(laptop).press('Control+End')
  await laptop.keyboard.type(' Cakes.')
  await diary(laptop).blur()
  await laptop.clock.fastForward(60_000)
  // The file is plain in this test, since encryption is off by default, and so its text can be
  // searched.
  await expect.poll(() => server.files.get('/plans/tolvane-sync.json')?.text).toContain('Cakes.')
  await expectDiaries([laptop, desk], 'Rain.\nTea.\nNap. Cakes.')
})
