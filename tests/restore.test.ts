/*
 * Drives the app through restoring a backup file and checks what ends up on the screen, in
 * localStorage and in the ledger. The tests seed a device through `stored`, build a file in
 * memory, hand it to a file input and follow the questions that come up. A restore that succeeds
 * reloads the page, so the wait for `load` has to begin before the click or key that sets it off.
 * The fake IndexedDB is imported first because app modules also run here in Node, which has no
 * IndexedDB of its own.
 */
import 'fake-indexeddb/auto'
import type { Page } from '@playwright/test'
import { exportDocument } from '../src/backup/exportBackup'
import { encryptData, setupEncryptionKey } from '../src/sync/crypto/fileKey'
import { startDisplayServer } from './displayServer'
import { expect, expectAccessible, guest, longDone, phone, startWith, test } from './fixture'
import { fullPlan } from './fullPlan'
import { readLedger } from './ledger'
import { recordedDays } from './recordedDays'
import { webdavDevice } from './syncSteps'
import { startWebdavServer } from './webdavServer'
import { yearOfGoals } from './yearOfGoals'
import { yearOfUse } from './yearOfUse'

/**
 * Joins the lists of several plans key by key: tasks '[a]' in one and '[b]' in the next give
 * '[a,b]', with duplicates kept. `year` spreads the result after the plans themselves, because a
 * plain spread would keep only the last plan's list for a shared key.
 */
const listsOf = (...plans: Record<string, string>[]) => {
  // A plan without a key counts as an empty list, so the plans need not have the same keys.
  const lists = (key: string) => plans.flatMap(plan => JSON.parse(plan[key] ?? '[]'))
  const keys = ['tasks', 'unscheduled', 'goals', 'projects', 'areas'].map(name => `dar-adarave-${name}`)
  return Object.fromEntries(keys.map(key => [key, JSON.stringify(lists(key))]))
}

/** A year in both layouts. */
const year: Record<string, string> = {
  ...recordedDays,
  ...fullPlan,
  ...yearOfUse,
  ...listsOf(yearOfUse, fullPlan, yearOfGoals),
  'dar-adarave-day-windows': JSON.stringify({ defaults: { start: '06:30', stop: '22:00' } }),
  'dar-adarave-darkmode': 'true',
  'hush-theme': '"dark"',
}

/**
 * Playwright takes this object in place of a path, so no file is written to disk. The name
 * matters: the restore question repeats it.
 */
const jsonFile = (value: object) => ({
  name: 'mine.json',
  mimeType: 'application/json',
  buffer: Buffer.from(JSON.stringify(value)),
})

/** What the page holds, as its user would export it. */
async function exported(page: Page) {
  // The parentheses make the braces an object literal and not a block. The spread copies the
  // stored entries into a plain object, which can be passed back to Node.
  const texts: Record<string, string> = await page.evaluate('({ ...localStorage })')
  // The ledger is read apart because the texts cover localStorage alone. The fixed time keeps the
  // export independent of the day on which the test runs.
  return jsonFile(exportDocument({ texts, ruza: await readLedger(page), now: new Date('2026-03-11T09:30:00+01:00') }))
}

/**
 * The title does double duty: tests look for it after a restore, and the full store refuses any
 * text that contains "Tea".
 */
const task = { id: 'tea', title: 'Tea with Anna', date: '2026-03-11', startTime: '15:00', duration: 60 }

/** Once it has come to rest: long lists fill between frames. */
async function textOf(page: Page): Promise<string> {
  let text = ''
  // Passes once two reads in a row agree. With reads of 'A', 'AB' and 'AB', the first is compared
  // with '' and fails, the second differs from 'A', and the third passes. `text` is set before the
  // check, so a failed try still leaves its reading for the next one.
  await expect(async () => {
    const before = text
    text = await page.locator('body').innerText()
    expect(text).toBe(before)
  }).toPass({ intervals: [300] })
  return text
}

/** What stands on every screen of both layouts. */
async function screensOf(page: Page): Promise<string[]> {
  // The result is compared by position, so the order of visits is part of it: six screens, five
  // classic views, then the class of the root element.
  const texts: string[] = []
  await page.goto('/')
  for (const name of ['今日', '本月', '年度', '日历', '日记', '我的']) {
    await page.getByRole('button', { name, exact: true }).first().click()
    await expect(page.getByRole('main')).toBeVisible()
    texts.push(await textOf(page))
  }
  // The classic views are reached by address, so each starts from a fresh load and needs its own
  // sign that it is ready before its text is read.
  for (const view of ['multi', 'week', 'month', 'sched', 'ruza']) {
    await page.goto(`/?layout=classic&view=${view}`)
    await expect(page.getByRole('button', { name: /^Search/ })).toBeVisible()
    // Being in the document is enough here: this day shows that the long list has been filled that
    // far, and textOf then waits until it stops growing.
    if (view === 'sched') await expect(page.getByText('Tuesday, March 24').first()).toBeAttached()
    if (['multi', 'week', 'ruza'].includes(view))
      await expect(page.getByText('Breakfast with Tom').first()).toBeVisible()
    texts.push(await textOf(page))
  }
  // Looks that are set by a class on the root leave no trace in the text, so the class is compared
  // as well. A missing attribute counts as ''.
  texts.push((await page.locator('html').getAttribute('class')) ?? '')
  return texts
}

const welcome = (page: Page) => page.getByRole('dialog', { name: 'Welcome to your day planner' })
/**
 * Bound to the welcome dialog, so it cannot pick a file input elsewhere on the page. Like every
 * locator it is looked up anew at each use, also after a reload.
 */
const chooser = (page: Page) => welcome(page).locator('input[type=file]')

test.describe('a year of use', () => {
  // The second device below gets the same viewport. Another width could change what is shown, and
  // the texts would differ without any fault in the restore.
  test.use({ stored: year, viewport: { width: 1500, height: 950 } })

  test('comes back from a file onto an empty device, and every screen looks as before', async ({
    page,
    browser,
    address,
    now,
  }) => {
    const screens = await screensOf(page)
    const file = await exported(page)
    // A new context shares no storage with the first one, so it stands for another device.
    const context = await browser.newContext({
      baseURL: address,
      viewport: { width: 1500, height: 950 },
    })
    // Storage and clock are prepared before the page exists, so that its first scripts already
    // find them. Both devices need the same time, since the screens show dates.
    await startWith(context, { 'hush-planner-local-guest': 'true' }, address)
    await context.clock.install({ time: now })
    const other = await context.newPage()
    await other.goto('/?layout=classic')
    // Choosing the file is enough here: nothing on this device would be lost, so no question has
    // to be answered before the page reloads.
    await Promise.all([other.waitForEvent('load'), chooser(other).setInputFiles(file)])
    await expect(welcome(other)).toHaveCount(0)
    const restored = await screensOf(other)
    // After the import, some screen also offers the way back to what was there before. The dot
    // does not match a line break, so the pattern takes this offer and the single line after it,
    // and no plans below. The offer must appear at least once, and is then cut out so that the
    // rest can be compared exactly.
    const wayBack = /回到导入之前\n.* 的内容\n/
    expect(restored.some(text => wayBack.test(text))).toBe(true)
    expect(restored.map(text => text.replace(wayBack, ''))).toEqual(screens)
    await context.close()
  })
})

// Registers the same test twice, once for each size. The empty object leaves the default settings
// as they are.
for (const [place, use] of [
  ['at a desk', {}],
  ['on a phone', phone],
] as const) {
  test.describe(`the welcome ${place}`, () => {
    // One diary entry means that there is something to lose. That is why a file leads to a
    // question here, while the empty device above restores at once.
    const diary = JSON.stringify({ '2026-03-10': { text: 'Rain', lastModified: '2026-03-10T08:00:00.000Z' } })
    test.use({ ...use, stored: { ...guest, 'dar-adarave-daily-notes': diary } })

    test('asks before a file replaces a diary, and says what is wrong with a file', async ({ page }) => {
      await page.goto('/?layout=classic')
      const question = page.getByRole('dialog', { name: 'Restore from "mine.json"?' })
      // `tasks` is a string where a list belongs. The question still comes first, and the file is
      // refused only after Restore has been pressed.
      await chooser(page).setInputFiles(jsonFile({ version: 1, data: { tasks: 'none' } }))
      await expectAccessible(page)
      await question.getByRole('button', { name: 'Restore' }).click()
      await expect(page.getByText('Failed to restore backup: Invalid backup file format')).toBeVisible()
      // Enter dismisses the message. The welcome must still be there, or the user could not try
      // another file.
      await page.keyboard.press('Enter')
      await expect(welcome(page)).toBeVisible()

      // The first round with a good file is cancelled and the second confirmed, so the same file
      // must be accepted again after a Cancel.
      await chooser(page).setInputFiles(jsonFile({ version: 1, data: { tasks: [task] } }))
      await question.getByText('Cancel').click()
      await expect(welcome(page)).toBeVisible()
      await chooser(page).setInputFiles(jsonFile({ version: 1, data: { tasks: [task] } }))
      await Promise.all([page.waitForEvent('load'), question.getByRole('button', { name: 'Restore' }).click()])
      await expect(page.getByText('Tea with Anna').first()).toBeVisible()
    })
  })
}

test.describe('an encrypted backup', () => {
  test.use({ stored: guest })

  test('asks for its passphrase, and closing the question changes nothing', async ({ page }) => {
    // The key is set up in the test process, not in the page, so the page has to ask for the
    // passphrase. It must precede encryptData, which takes no key as an argument.
    await setupEncryptionKey('correct horse')
    const file = jsonFile(await encryptData({ version: 1, data: { tasks: [task] } }))
    await page.goto('/?layout=classic')
    await chooser(page).setInputFiles(file)
    const passphrase = page.getByLabel('Sync passphrase')
    await passphrase.fill('wrong')
    await passphrase.press('Enter')
    await expect(page.getByRole('alert')).toContainText('Wrong sync passphrase')
    await page.keyboard.press('Escape')
    await expect(passphrase).toBeHidden()
    // The one dialog left is the welcome: Escape closes the question alone.
    await expect(page.getByRole('dialog')).toHaveCount(1)

    // The file has to be chosen again after the question was closed. The wrong passphrase from
    // before must not stand in the way of the right one.
    await chooser(page).setInputFiles(file)
    await passphrase.fill('correct horse')
    await Promise.all([page.waitForEvent('load'), passphrase.press('Enter')])
    await expect(page.getByText('Tea with Anna').first()).toBeVisible()
  })
})

test.describe('a page that closes during a restore', () => {
  test.use({ stored: { ...guest, 'dar-adarave-ruza-enabled': 'true' } })

  test('leaves both the plans and what was done to the next one', async ({ page, context }) => {
    await page.goto('/?layout=classic')
    await expect(welcome(page)).toBeVisible()
    // Patching the prototype also reaches workers that the page has already started. Messages pass
    // as usual until the marker is in localStorage and are dropped from then on, which holds the
    // restore between its two halves. The patch ends with this page, so the next one has working
    // workers.
    await page.evaluate(() => {
      const { postMessage } = Worker.prototype
      // No other store hears of anything once the texts stand.
      Worker.prototype.postMessage = function (...values: unknown[]) {
        if (localStorage.getItem('tolvane-ruza-restored') === null) Reflect.apply(postMessage, this, values)
      }
    })
    const ruzaRecords = [{ id: 'manual:1' }]
    await chooser(page).setInputFiles(jsonFile({ version: 1, data: { tasks: [task], ruzaRecords } }))
    // The marker shows that the first half is done. The ledger must still be empty at this point,
    // or the test would not have caught the restore midway.
    await expect.poll(() => page.evaluate(() => localStorage.getItem('tolvane-ruza-restored'))).not.toBeNull()
    expect(await readLedger(page)).toEqual([])
    await page.close()

    // A page of the same context finds the same storage, and with it the marker and the records
    // that still wait.
    const next = await context.newPage()
    await next.goto('/?layout=classic&view=ruza')
    await expect.poll(() => readLedger(next)).toEqual(ruzaRecords)
    // Read once and not polled: by the time the ledger holds the records, the marker must already
    // be gone.
    expect(await next.evaluate(() => localStorage.getItem('tolvane-ruza-restored'))).toBeNull()
  })
})

test.describe('a file of another program', () => {
  test.use({ stored: { ...guest, 'dar-adarave-tasks': JSON.stringify([{ ...task, title: 'Own plan' }]) } })

  test('replaces nothing, and one with some odd records asks first', async ({ page }) => {
    await page.goto('/?layout=classic')
    // This device has plans of its own, so the way in is the backup dialog and not the welcome.
    // The exact name keeps 'Backup & Restore' from matching 'Restore'.
    const restore = async (data: object) => {
      await page.getByRole('button', { name: 'Backup & Restore' }).click()
      await page
        .getByRole('dialog')
        .locator('input[type=file]')
        .setInputFiles(jsonFile({ version: '7.2', data }))
      await page.getByRole('button', { name: 'Restore', exact: true }).click()
    }
    // No record here has the shape of a task, so the file is refused as a whole and the own plan
    // stays.
    await restore({ tasks: [{ uuid: 'a', name: 'Buy milk' }] })
    await expect(page.getByText('Failed to restore backup: Invalid backup file format')).toBeVisible()
    await page.getByRole('button', { name: 'OK' }).click()
    await expect(page.getByText('Own plan').first()).toBeVisible()

    // With one usable record out of two, the file is no longer refused. The question names the
    // count that would be left out, here 1.
    await restore({ tasks: [task, { uuid: 'a', name: 'Buy milk' }] })
    const question = page.getByRole('dialog').filter({ hasText: "1 record in this backup can't be shown here" })
    await expectAccessible(page)
    await question.getByRole('button', { name: 'Cancel' }).last().click()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(page.getByText('Own plan').first()).toBeVisible()

    // The same file once more, now confirmed: the good task arrives although its neighbour can't
    // be shown.
    await restore({ tasks: [task, { uuid: 'a', name: 'Buy milk' }] })
    await Promise.all([page.waitForEvent('load'), question.getByRole('button', { name: 'Restore' }).click()])
    await expect(page.getByText('Tea with Anna').first()).toBeVisible()
  })
})

test.describe('with a full store', () => {
  test.use({ stored: guest })

  test('a restore changes nothing, and says why', async ({ page }) => {
    await page.goto('/?layout=classic')
    await expect(welcome(page)).toBeVisible()
    // Only texts that contain 'Tea' fail, so smaller writes of the same restore can still succeed
    // and would leave new keys behind if they were not undone. The key names are taken after the
    // patch and sorted, because localStorage promises no useful order.
    const before = await page.evaluate(() => {
      const write = Storage.prototype.setItem
      Storage.prototype.setItem = function (key, text) {
        if (text.includes('Tea')) throw new DOMException('The store is full', 'QuotaExceededError')
        write.call(this, key, text)
      }
      return Object.keys(localStorage).sort()
    })
    // The file also carries a ledger record, so that a restore which fails on the texts can be
    // seen to leave the ledger alone too.
    const ruzaRecords = [{ id: 'manual:1' }]
    await chooser(page).setInputFiles(jsonFile({ version: 1, data: { tasks: [task], ruzaRecords } }))
    await expect(page.getByText(/^Failed to restore backup:/)).toBeVisible()
    expect(await page.evaluate(() => Object.keys(localStorage).sort())).toEqual(before)
    await expect.poll(() => readLedger(page)).toEqual([])
  })
})

test.describe('a file that names servers of a stranger', () => {
  test.use({ stored: { ...guest, ...longDone } })

  test('sends them nothing, and the next page says what is off', async ({ page }) => {
    const [files, display] = [await startWebdavServer(), await startDisplayServer()]
    // The device texts hold the config as JSON. The backup carries it as an object, hence the
    // parse, while `deviceSettings` below keeps its values as texts.
    const { 'dar-adarave-cloud-sync-config': text } = webdavDevice(files, '')
    const cloudSyncConfig = JSON.parse(text)
    const trmnl = JSON.stringify({ enabled: true, webhookUrl: display.address, apiKey: '' })
    // The servers are named in three places: the sync, the remote backups and the dashboard. The
    // notice after the restore must list these three.
    const data = {
      tasks: [task],
      cloudSyncConfig,
      autoBackupConfig: { remote: { ...cloudSyncConfig, frequency: 'hourly' } },
      deviceSettings: { 'dar-adarave-trmnl-config': trmnl },
    }
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Backup & Restore' }).click()
    const chosen = page.getByRole('dialog').locator('input[type=file]')
    await chosen.setInputFiles(jsonFile({ version: 1, data }))
    const restore = page.getByRole('button', { name: 'Restore', exact: true })
    await Promise.all([page.waitForEvent('load'), restore.click()])
    const notice = page.getByText('off for now: Cloud Sync, Remote Backups, TRMNL Dashboard.')
    await expect(notice).toBeVisible()
    await expectAccessible(page)
    await page.getByRole('status').getByRole('button', { name: 'OK' }).click()
    await expect(notice).toBeHidden()
    await expect(page.getByText('Tea with Anna').first()).toBeVisible()
    // Three leaps of an hour give an hourly backup several chances to run. Both servers must still
    // have heard nothing.
    for (let hour = 0; hour < 3; hour++) await page.clock.fastForward(3_600_000)
    expect([files.log, display.told]).toEqual([[], []])
    // Once the notice has been answered with OK, a reload must not bring it back.
    await page.reload()
    await expect(page.getByText('Tea with Anna').first()).toBeVisible()
    await expect(notice).toBeHidden()
    files.stop()
    display.stop()
  })
})

test.describe('what a restore has left off', () => {
  const trmnl = { enabled: false, webhookUrl: 'http://127.0.0.1:9/hook', apiKey: '' }
  // Starts in the state after such a restore: two features are listed as switched off, and the
  // dashboard's own config is disabled to match.
  test.use({
    stored: {
      ...guest,
      ...longDone,
      'tolvane-restored-switched-off': '["cloudSync","trmnl"]',
      'dar-adarave-trmnl-config': JSON.stringify(trmnl),
    },
  })

  test('is named until it is switched on, and not again once it is switched off', async ({ page }) => {
    await page.goto('/?layout=classic')
    // Matches only the fixed part of the notice, because the names after it change during the
    // test.
    const notice = page.getByText(/off for now:/)
    await expect(notice).toContainText('off for now: Cloud Sync, TRMNL Dashboard.')
    await page.getByRole('button', { name: 'Settings' }).first().click()
    const settings = page.getByRole('dialog', { name: 'Settings' })
    await settings.getByRole('button', { name: 'TRMNL Dashboard' }).press('Enter')
    await settings.getByRole('button', { name: 'Enable Sync' }).click()
    // Switching the dashboard on takes it off the list at once, without a reload. The full stop
    // right after 'Cloud Sync' proves that no second name follows.
    await expect(notice).toContainText('off for now: Cloud Sync.')
    await settings.getByRole('button', { name: 'Disable' }).click()
    await expect(settings.getByRole('button', { name: 'Enable Sync' })).toBeVisible()
    // The dashboard is off again, but now by the user's own choice, so the notice must not name it
    // after a reload.
    await page.reload()
    await expect(notice).toContainText('off for now: Cloud Sync.')
  })
})
