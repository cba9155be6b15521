/*
 * Runs the planner built with accounts in real browsers, mostly as two devices that share one
 * account. Each worker starts a page server and an account service, and openDevice opens separate
 * browser contexts whose calls to the built-in service address are redirected there. A typical
 * test registers on one device, signs in on another with the returned email, changes plans on
 * either side and compares the screens, the stored texts or a downloaded file. The tests share one
 * service but not their plans, since each registers under a random email. Waiting for the status
 * 已同步 (synced) before turning to the other device matters, as an upload may still be under way.
 */
import { readFile } from 'node:fs/promises'
import type { AddressInfo } from 'node:net'
import type { BrowserContext, BrowserContextOptions, Page, Route } from '@playwright/test'
import { loadEnv } from 'vite'
import { startStandIn } from '../hosted/standIn'
import { startServer } from '../server/server'
import { fillStore, press, quickField, rows } from './calmSteps'
import { test as base, expect, expectAccessible, phone as onPhone, readStored, startWith } from './fixture'
import { drag } from './gestures'
import { readLedger } from './ledger'
import { sharedFolder } from './sharedFolder'
import { icloudEvents, siblingApp } from './siblingApp'

// One worker, so that one stand-in serves them all.
base.describe.configure({ mode: 'default' })

/** Where the page with accounts looks for its service: each run has one of its own. */
const builtInService = 'http://127.0.0.1:4199'

interface Devices {
  /** A browser of its own, which may hold plans already, at the sign-in screen. */
  openDevice(stored?: Record<string, unknown>, options?: BrowserContextOptions): Promise<Page>
}

/**
 * The page server and the service last as long as the worker, while openDevice is set up anew for
 * each test. The empty stored value replaces what the base fixture would put into the browser.
 */
const test = base.extend<Devices, { service: string }>({
  stored: {},
  address: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
    async ({}, use) => {
      // Port 0 lets the system choose a free port, which is then read back from the listening
      // server.
      const server = await startServer('dist-account', 0)
      await use(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
      server.close()
    },
    { scope: 'worker' },
  ],
  service: [
    // biome-ignore lint/correctness/noEmptyPattern: see above
    async ({}, use) => {
      const standIn = await startStandIn()
      await use(standIn.address)
      await standIn.close()
    },
    { scope: 'worker' },
  ],
  openDevice: async ({ browser, address, service }, use) => {
    // Collected across all calls of openDevice in a test, so that the end of the fixture can close
    // every context.
    const contexts: BrowserContext[] = []
    const errors: Error[] = []
    await use(async (stored = {}, options = {}) => {
      const context = await browser.newContext(options)
      contexts.push(context)
      // Values are given as plain data and stored as JSON text, so true becomes 'true' and a
      // string gets its quotes.
      const texts = Object.entries(stored).map(([key, value]) => [key, JSON.stringify(value)])
      await startWith(context, Object.fromEntries(texts), address)
      // Without this property the page can't register a service worker. One that answered requests
      // itself would keep them from the routes that redirect or abort them.
      await context.addInitScript('delete Navigator.prototype.serviceWorker')
      context.on('weberror', error => errors.push(error.error()))
      // The service address is fixed in the build, so it is swapped on the way out; path and query
      // stay as they are. A route set on a page takes precedence over this one, which lets a test
      // abort or delay requests.
      await context.route(`${builtInService}/**`, route =>
        route.continue({ url: route.request().url().replace(builtInService, service) }),
      )
      const page = await context.newPage()
      await page.goto('/')
      return page
    })
    for (const context of contexts) await context.close()
    // An uncaught error on any page of these devices fails the test, even if all its own
    // expectations were met.
    expect(errors).toEqual([])
  },
})

/**
 * The request does reach the service and takes effect there; only the reply is dropped. The page
 * sees a network failure and can't tell that its upload was stored.
 */
async function loseAnswer(route: Route, service: string) {
  await route.fetch({ url: route.request().url().replace(builtInService, service) })
  await route.abort()
}

const password = 'a long password'

/**
 * Serves both signing in and registering, since Enter sends whichever form is open. It returns
 * once the planner's quick field is visible, so it is of no use for an attempt that should fail.
 */
async function submit(page: Page, email: string) {
  await page.getByLabel('邮箱').fill(email)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.keyboard.press('Enter')
  await expect(quickField(page)).toBeVisible()
}

/** Answers the address of the new account. */
async function register(page: Page): Promise<string> {
  // A random address keeps the accounts of different tests apart on the service they share.
  const email = `${crypto.randomUUID()}@example.org`
  await page.getByRole('button', { name: '还没有账号？注册' }).click()
  await page.getByLabel('昵称').fill('小安')
  // The field for repeating the password exists in the registration form only, so it is filled
  // here, before submit fills the rest and sends it.
  await page.getByLabel('再输一次密码').fill(password)
  await submit(page, email)
  // Skips the introduction and starts with an empty planner.
  await page.getByRole('button', { name: '先跳过，空白开始' }).click()
  // A second device may sign in right after this, so the new account's first state has to be
  // uploaded by now.
  await expectStatus(page, '已同步')
  return email
}

/**
 * Waits for the row to show, which says nothing yet about the upload; tests that need that check
 * the status as well.
 */
async function plan(page: Page, title: string) {
  await quickField(page).fill(title)
  await quickField(page).press('Enter')
  await expect(rows(page).filter({ hasText: title })).toBeVisible()
  // Nothing is replaced under somebody who types.
  await quickField(page).blur()
}

/** In the classic layout, for the whole day: shortly before midnight, the next hour is tomorrow's. */
const beginTask = (page: Page) => page.locator('[data-today] button').first().click()

/**
 * A list of patterns has to match the rows in number and order, so a plan that shows up twice
 * fails as surely as a missing one. Each title may be just part of its row's text.
 */
const expectPlans = (page: Page, ...titles: string[]) =>
  expect(rows(page)).toHaveText(titles.map(title => new RegExp(title)))

/** The button with the state of the account, which leads to all that can be done with it. */
const accountButton = (page: Page) => page.getByRole('banner').getByRole('button').last()
const expectStatus = (page: Page, status: string | RegExp) => expect(accountButton(page)).toContainText(status)

/** What the account and this device have last agreed on is lost: who has changed what can't be told. */
const forgetAgreement = (page: Page) =>
  page.evaluate(async () => {
    const request = indexedDB.open('hush-planner-agreed')
    // The handler is attached in the same task as the request, so the event can't fire before
    // anybody listens.
    await new Promise(resolve => {
      request.onsuccess = resolve
    })
    const change = request.result.transaction('texts', 'readwrite')
    change.objectStore('texts').clear()
    // Waits for the whole transaction and not just for the clear request, so the loss is committed
    // before the test goes on.
    await new Promise(resolve => {
      change.oncomplete = resolve
    })
    // An open connection could hold up a later deletion or upgrade of this database.
    request.result.close()
  })

/** Back from another program, the page asks for news at once. */
const comeBack = (page: Page) => page.evaluate(() => dispatchEvent(new Event('focus')))

// The lost answer leaves 'Read' on the service while the desktop believes that the upload failed.
// Sending it again must neither double it nor raise a conflict.
test('plans are on every device, also when the answer to an upload gets lost', async ({ openDevice, service }) => {
  const phone = await openDevice()
  const email = await register(phone)
  await plan(phone, 'Swim')
  await expectStatus(phone, '已同步')
  const desktop = await openDevice()
  await submit(desktop, email)
  await expectPlans(desktop, 'Swim')

  // Just the first matching request loses its answer; the ones after it pass on to the redirect of
  // openDevice.
  await desktop.route('**/rest/**', route => loseAnswer(route, service), { times: 1 })
  await plan(desktop, 'Read')
  // The second where the machine itself has no network.
  await expectStatus(desktop, /同步失败|离线/)
  // A further change gets the sync going again, and 'Read' has to be settled along with it.
  await plan(desktop, 'Write')
  await expectStatus(desktop, '已同步')
  await comeBack(phone)
  await expectPlans(phone, 'Swim', 'Read', 'Write')
})

// Going back to before an import would also throw away what came from another device since. The
// settings stay open on the phone throughout, so the row has to change without being opened again.
test('settings that are open offer no way back to before an import once plans of another device come', async ({
  openDevice,
}) => {
  const phone = await openDevice()
  const email = await register(phone)
  // Written straight into the store, so no real import is needed for the row to appear.
  await phone.evaluate(() => localStorage.setItem('hush-before-import', '{"exportedAt":"2026-03-04T08:00:00.000Z"}'))
  await press(phone, '我的')
  const row = (name: RegExp) => phone.getByRole('button', { name })
  await expect(row(/^回到导入之前/)).toBeVisible()
  const desktop = await openDevice()
  await submit(desktop, email)
  await plan(desktop, 'Read')
  await expectStatus(desktop, '已同步')
  await comeBack(phone)
  // 回到导入之前 (go back to before the import) has turned into 保存导入之前的内容 (save what was there before
  // it).
  await expect(row(/^保存导入之前的内容/)).toBeVisible()
})

// Three changes travel here: the routine placed on the phone, the tick on the desktop and its
// undoing. Each is uploaded before the other device is told to look.
test('a routine that is ticked on one device is ticked on the other, until that is undone', async ({ openDevice }) => {
  const welcomed = { welcomeDismissed: true }
  const phone = await openDevice({
    ...welcomed,
    'dar-adarave-tasks': [{ id: 'done', title: 'Buy a calendar', date: '2024-01-08', isAllDay: true, completed: true }],
    'dar-adarave-routine-definitions': { everyday: [{ id: 'stretch', name: 'Stretch' }] },
    'dar-adarave-routines-enabled': true,
  })
  const email = await register(phone)
  const desktop = await openDevice(welcomed)
  await submit(desktop, email)
  for (const page of [phone, desktop]) await page.goto('/?layout=classic')
  const routine = (page: Page) => page.locator('[data-row]', { hasText: 'Stretch' })
  // Polls the stored sync state until it is no longer dirty, that is, until no local change waits
  // for its upload.
  const isUploaded = (page: Page) =>
    expect.poll(() => readStored(page, 'hush-planner-sync-state')).toMatchObject({ dirty: false })

  // The button goes by one of two names, and either will do.
  await phone
    .getByRole('button', { name: '+ Add' })
    .or(phone.getByRole('button', { name: 'Add: Routines' }))
    .click()
  await phone.getByRole('dialog').getByRole('button', { name: 'Stretch', exact: true }).click()
  await phone.getByRole('button', { name: 'Done' }).click()
  await expect(routine(phone)).toBeVisible()
  await isUploaded(phone)
  await comeBack(desktop)
  await routine(desktop).click()
  await expect(routine(desktop)).toBeHidden()
  await isUploaded(desktop)
  await comeBack(phone)
  await expect(routine(phone)).toBeHidden()
  // Undo is a change like any other and has to reach the phone too.
  await desktop.keyboard.press('Control+z')
  await expect(routine(desktop)).toBeVisible()
  await isUploaded(desktop)
  await comeBack(phone)
  await expect(routine(phone)).toBeVisible()
})

// Loading old data may fill in or reshape fields. If that counted as a change, two devices could
// go on uploading to each other with nobody touching them.
test('idle devices leave the account alone, also when they start on what an older version stored', async ({
  openDevice,
}) => {
  const phone = await openDevice({
    'dar-adarave-unscheduled': [{ id: 'swim', title: 'Swim' }],
    'dar-adarave-recurring-tasks': [
      { id: 'run', title: 'Run', recurrence: { type: 'daily', startDate: '2026-01-01' } },
    ],
    'dar-adarave-habits': [
      { id: 'water', name: 'Water', icon: 'Droplet', color: 'bg-blue-500', type: 'doMore', target: 8 },
    ],
    'dar-adarave-habit-logs': { '2026-01-01': { water: 3 } },
    'dar-adarave-daily-notes': { '2026-01-01': 'A new year' },
    'dar-adarave-routine-definitions': { monday: [{ id: 'stretch', name: 'Stretch' }] },
    'dar-adarave-goals': [{ id: 'fit', title: 'Fit', status: 'active', createdAt: '2026-01-01T09:00:00.000Z' }],
  })
  const email = await register(phone)
  const desktop = await openDevice()
  await submit(desktop, email)
  // Run is due each day and shows today, while Swim has no date and stays out of these rows.
  await expectPlans(desktop, 'Run')
  // The raw texts are compared, so any rewrite of the sync state that alters it shows up, however
  // small.
  const states = () =>
    Promise.all([phone, desktop].map(page => page.evaluate(() => localStorage.getItem('hush-planner-sync-state'))))
  const before = await states()
  // The desktop comes a second time, after the phone, to notice anything that the phone's start
  // might have uploaded.
  for (const page of [desktop, phone, desktop]) {
    await page.reload()
    await expectPlans(page, 'Run')
    await expectStatus(page, '已同步')
  }
  expect(await states()).toEqual(before)
})

// Covers both answers to a conflict in turn: merging, then taking the account's version. Either
// way the desktop's own plans must remain in a backup.
test('devices that disagree ask, and either answer keeps a copy', async ({ openDevice }) => {
  const phone = await openDevice()
  const desktop = await openDevice()
  await submit(desktop, await register(phone))

  // Brings about a conflict: both sides change while the desktop is offline and no longer knows
  // the last common state. Going offline comes first, as the desktop could otherwise sync and
  // record a new agreement before its own plan is written.
  async function disagree(own: string, other: string) {
    await desktop.context().setOffline(true)
    await forgetAgreement(desktop)
    await plan(desktop, own)
    await plan(phone, other)
    await expectStatus(phone, '已同步')
    await desktop.context().setOffline(false)
    // 有同步冲突 means that there is a sync conflict, which waits for the user's choice.
    await expectStatus(desktop, '有同步冲突')
    await accountButton(desktop).press('Enter')
    // Opens the account and sync page, where the two answers are offered.
    await desktop.getByRole('button', { name: '账户与同步' }).press('Enter')
  }
  const copy = () => desktop.evaluate(() => localStorage.getItem('hush-conflict-backup'))

  await disagree('Swim', 'Read')
  await desktop.getByRole('button', { name: '合并两边的计划' }).press('Enter')
  await expectPlans(desktop, 'Swim', 'Read')
  // Nothing was lost in the merge, yet the state from before it is kept all the same.
  expect(await copy()).toContain('Swim')
  await comeBack(phone)
  await expectPlans(phone, 'Swim', 'Read')

  await disagree('Run', 'Write')
  // Listening starts before the click, since a download that begins earlier than that would be
  // missed.
  const download = desktop.waitForEvent('download')
  await desktop.getByRole('button', { name: '使用云端版本' }).press('Enter')
  // The first press brings up a second button of the same name, which confirms the choice.
  await desktop.getByRole('button', { name: '使用云端版本' }).last().press('Enter')
  // Run existed on the desktop alone and is gone from the list; it lives on in the downloaded file
  // and in the stored copy.
  await expectPlans(desktop, 'Swim', 'Read', 'Write')
  expect(await readFile(await (await download).path(), 'utf8')).toContain('Run')
  expect(await copy()).toContain('Run')
})

// The calm and the classic page share one context, hence one store and one network state, while
// the phone is a device of its own. The question must not interrupt a task being typed, must
// survive a reload and must be reachable from the settings.
test('the classic layout says that the account waits for an answer, and leads to the question', async ({
  openDevice,
}) => {
  const phone = await openDevice()
  const calm = await openDevice()
  await submit(calm, await register(phone))
  await plan(calm, 'Swim')
  await expectStatus(calm, '已同步')
  const classic = await calm.context().newPage()
  await classic.goto('/?layout=classic')
  const choose = classic.getByRole('button', { name: 'Choose…' })
  const dialog = classic.getByRole('dialog')
  // The search button shows that the classic layout is ready for the first click.
  await expect(classic.getByRole('button', { name: /^Search/ })).toBeVisible()
  await beginTask(classic)
  await dialog.getByLabel('Title', { exact: true }).pressSequentially('Half a thou')

  await calm.context().setOffline(true)
  await forgetAgreement(calm)
  await plan(calm, 'Write')
  await plan(phone, 'Read')
  await expectStatus(phone, '已同步')
  await calm.context().setOffline(false)
  await expectStatus(calm, '有同步冲突')
  await comeBack(classic)
  // The typing goes on after the conflict has arrived, so the text would be cut short if the
  // question took the focus.
  await classic.keyboard.type('ght')
  await expect(choose).toBeHidden()
  await classic.keyboard.press('Enter')
  // With the task saved and its dialog closed, the question may appear.
  await expect(choose).toBeVisible()
  await classic.reload()
  await choose.click()
  await expectAccessible(classic)
  await classic.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  // Escape puts the question off. It stays within reach through the cloud sync settings, as the
  // next steps show.
  await expect(choose).toBeHidden()

  await classic.getByRole('button', { name: 'Settings' }).click()
  await classic.getByRole('button', { name: 'Cloud Sync' }).click()
  await expect(dialog).toContainText("Until you choose, this device doesn't sync.")
  await expect(dialog).not.toContainText('keeps your devices together')
  await choose.click()
  // One failing request makes the first attempt to merge fail. The dialog has to say so and stay
  // usable, so that the same button works the second time.
  await classic.route('**/rest/**', route => route.abort(), { times: 1 })
  await classic.getByRole('button', { name: 'Merge both' }).click()
  await expect(classic.getByRole('alert')).toContainText("That didn't work.")
  await classic.getByRole('button', { name: 'Merge both' }).click()
  await expect(dialog).toHaveCount(0)
  await expect(choose).toBeHidden()
  await comeBack(phone)
  // All four plans have to be on both sides, including the one that was half typed when the
  // conflict came.
  for (const page of [calm, phone]) {
    await expectStatus(page, '已同步')
    for (const title of ['Swim', 'Write', 'Read', 'Half a thought']) {
      await expect(rows(page).filter({ hasText: title })).toBeVisible()
    }
  }
})

// The merge is started, its dialog closed and a new task begun while the requests are held back.
// When they finally pass, the open title field must keep both its text and the focus.
test('an answer that takes its time takes nothing from whoever writes on', async ({ openDevice }) => {
  const phone = await openDevice()
  const desktop = await openDevice()
  await submit(desktop, await register(phone))
  await plan(desktop, 'Swim')
  await expectStatus(desktop, '已同步')
  await desktop.goto('/?layout=classic')
  const dialog = desktop.getByRole('dialog')
  const title = dialog.getByLabel('Title', { exact: true })
  await expect(desktop.getByRole('button', { name: /^Search/ })).toBeVisible()
  await desktop.context().setOffline(true)
  await forgetAgreement(desktop)
  await beginTask(desktop)
  await title.fill('Write')
  await desktop.keyboard.press('Enter')
  await plan(phone, 'Read')
  await expectStatus(phone, '已同步')
  await desktop.context().setOffline(false)
  await desktop.getByRole('button', { name: 'Choose…' }).click()

  // The executor of the promise runs at once, so this empty function is replaced before anybody
  // can call it.
  let arrive = () => {}
  const isOnItsWay = new Promise<void>(resolve => {
    arrive = resolve
  })
  // Holds every request to the account's data until arrive is called. Falling back, unlike
  // continuing, hands it to the context's route, which redirects it to the right service.
  await desktop.route('**/rest/**', route => isOnItsWay.then(() => route.fallback()))
  await desktop.getByRole('button', { name: 'Merge both' }).click()
  await desktop.keyboard.press('Escape')
  await expect(dialog).toBeHidden()
  await beginTask(desktop)
  await title.pressSequentially('Half a thou')
  arrive()
  // Once the state is clean, the held answer has been dealt with, and what follows is typed into a
  // planner that has taken it in.
  await expect.poll(() => readStored(desktop, 'hush-planner-sync-state')).toMatchObject({ dirty: false })
  // Goes to whatever has the focus, so the title is complete only if the field was not replaced.
  await desktop.keyboard.type('ght')
  await expect(title).toHaveValue('Half a thought')
  await desktop.keyboard.press('Enter')
  await comeBack(phone)
  for (const name of ['Swim', 'Write', 'Read', 'Half a thought']) {
    // The focus event may come before the last upload is done, so the long wait leaves room for
    // the phone to learn of it later.
    await expect(rows(phone).filter({ hasText: name })).toBeVisible({ timeout: 45_000 })
  }
})

// The desktop gets no focus event before Swim appears, so the plan has to arrive without any
// prompting. Half a title stands in the quick field meanwhile and must be neither lost nor sent
// too early.
test('news come by themselves into the running planner, and what is typed meanwhile joins them', async ({
  openDevice,
}) => {
  const phone = await openDevice()
  const desktop = await openDevice()
  await submit(desktop, await register(phone))
  await plan(desktop, 'Read')
  await press(desktop, '完成：Read')
  await expectStatus(desktop, '已同步')
  await quickField(desktop).fill('Half a thou')
  await comeBack(phone)
  await plan(phone, 'Swim')
  await expect(rows(desktop).filter({ hasText: 'Swim' })).toBeVisible({ timeout: 45_000 })
  await expect(quickField(desktop)).toBeFocused()
  await desktop.keyboard.type('ght')

  // The finished title is entered offline while the phone adds another plan. Both sides have
  // changed, but the last agreement is known this time, so they join without a question.
  await desktop.context().setOffline(true)
  await desktop.keyboard.press('Enter')
  await plan(phone, 'Write')
  await expectStatus(phone, '已同步')
  await desktop.context().setOffline(false)
  for (const page of [desktop, phone]) {
    await expectStatus(page, '已同步')
    // Makes each page fetch what the other one has uploaded in the meantime.
    await comeBack(page)
    for (const title of ['Swim', 'Write', 'Half a thought']) {
      await expect(rows(page).filter({ hasText: title })).toBeVisible()
    }
  }

  // Undo still knows what was done before the news came.
  await quickField(desktop).blur()
  // The first undo takes back the new plan, the second the completion of Read, which was done
  // before any news arrived. The field was left beforehand so that the keys reach the planner and
  // not the text.
  await desktop.keyboard.press('Control+z')
  await expect(rows(desktop).filter({ hasText: 'Half a thought' })).toHaveCount(0)
  await desktop.keyboard.press('Control+z')
  await expect(desktop.getByRole('button', { name: '完成：Read' })).toBeVisible()
})

// Every task carries a time of change that lies in the future. A merge that simply preferred the
// later time would bring back the old state of what was just scheduled, deleted or restored.
test('what is scheduled, deleted or restored stays so, also against a clock that is ahead', async ({ openDevice }) => {
  // 3,600,000 milliseconds are one hour, far longer than the test takes.
  const lastModified = new Date(Date.now() + 3_600_000).toISOString()
  const task = (id: string) => ({ id, title: id, duration: 30, lastModified })
  const desktop = await openDevice({
    'dar-adarave-unscheduled': [task('schedule'), task('delete')],
    'dar-adarave-recycle-bin': [{ ...task('restore'), _deletedFrom: 'inbox', deletedAt: lastModified }],
  })
  const phone = await openDevice()
  await submit(phone, await register(desktop))
  // The phone has already received the three tasks and now keeps their old state, with the
  // agreement lost, until it is asked to merge.
  await phone.context().setOffline(true)
  await forgetAgreement(phone)
  await plan(phone, 'Swim')

  await desktop.goto('/?layout=classic')
  await desktop.getByRole('tab', { name: 'Inbox' }).click()
  const card = (id: string) => desktop.locator(`[data-inbox] [data-task-id=${id}]`)
  // Dropping the card on the day gives the task a time, which moves it from the unscheduled list
  // to the tasks.
  await drag(desktop, card('schedule'), { x: 700, y: 400 })
  await card('delete').click({ button: 'right' })
  await desktop.getByRole('button', { name: 'Delete', exact: true }).click()
  await desktop.getByRole('tab', { name: 'ZELVO' }).click()
  await desktop.getByRole('button', { name: /^Recycle Bin/ }).click()
  await desktop.locator('[data-task-id=bin-restore]').getByRole('button').click()
  // The desktop's changes have to be on the service before the phone comes back, or there would be
  // no conflict about them.
  await expect.poll(() => readStored(desktop, 'hush-planner-sync-state')).toMatchObject({ dirty: false })

  await phone.context().setOffline(false)
  await expectStatus(phone, '有同步冲突')
  await accountButton(phone).click()
  await phone.getByRole('button', { name: '账户与同步' }).click()
  await phone.getByRole('button', { name: '合并两边的计划' }).click()
  await expectStatus(phone, '已同步')
  await desktop.reload()
  for (const page of [phone, desktop]) {
    // Sorting makes the comparison independent of the stored order. Capitals come first, so 'Swim'
    // stands before 'schedule'.
    const titles = async (list: string) =>
      (await readStored(page, `dar-adarave-${list}`)).map(({ title }: { title: string }) => title).sort()
    // Each task is expected in exactly one of the three lists, so one that was moved but also kept
    // in its old place fails here.
    await expect
      .poll(() => Promise.all(['tasks', 'unscheduled', 'recycle-bin'].map(titles)))
      .toEqual([['Swim', 'schedule'], ['restore'], ['delete']])
  }
})

// One guest goes through a wrong password, a service that fails after the password was accepted, a
// merge, and a session that vanishes. The plans made as a guest must be there after each step.
test("a guest's plans outlast a failed sign-in, a sign-in and a session that ends", async ({ openDevice }) => {
  // The account is made on another device and holds no plans of its own.
  const email = await register(await openDevice())
  const page = await openDevice({}, { ...onPhone, colorScheme: 'dark' })
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).tap()
  const openAccount = async () => {
    await accountButton(page).tap()
    await page.getByRole('button', { name: '账户与同步' }).tap()
  }
  const openSignIn = () => openAccount().then(() => tap('前往登录 / 注册'))
  const signIn = async (typed: string) => {
    await page.getByLabel('邮箱').fill(email)
    await page.getByLabel('密码', { exact: true }).fill(typed)
    await tap('登录')
  }
  await tap('先本机体验')
  // A tap right after the first, at the same place, would count as its second half.
  await page.getByRole('button', { name: '先跳过，空白开始' }).press('Enter')
  await plan(page, 'Swim')

  await openSignIn()
  await signIn('a wrong password')
  await expect(page.getByRole('status')).toHaveText('邮箱或密码不正确。')
  await expectAccessible(page)
  // Signing in itself still works, but reading the account's data answers with an error, whose
  // message the page is expected to show.
  await page.route('**/rest/**', route => route.fulfill({ status: 500, json: { message: 'Out of order' } }))
  await signIn(password)
  await expect(page.getByRole('status')).toHaveText('暂时无法读取云端资料：Out of order')
  // Waits for the running animations to finish, so the accessibility check sees the final look and
  // not a half faded one.
  await page.getByRole('main').evaluate(main => Promise.all(main.getAnimations().map(fade => fade.finished)))
  await expectAccessible(page)
  await tap('返回登录')
  // The page's own route has to go before the next attempt, or the data would still be out of
  // reach.
  await page.unroute('**/rest/**')
  await signIn(password)
  // Else somebody would look for the account's plans in vain.
  await tap('合并两边的计划')
  await expectStatus(page, '已同步')
  await expectPlans(page, 'Swim')
  // The nickname was given at registration on the other device, so it can only have come from the
  // account.
  expect(await readStored(page, 'hush-profile')).toMatchObject({ nickname: '小安' })

  // Removing the stored token ends the session without a sign-out, so nothing is cleared or saved
  // as it would be there.
  await page.evaluate(() => {
    for (const key of Object.keys(localStorage)) if (key.endsWith('-auth-token')) localStorage.removeItem(key)
  })
  await page.reload()
  await tap('先本机体验')
  await plan(page, 'Read')
  await openSignIn()
  // Signing in to the same account again goes straight to 已同步, without the question that the first
  // time had to be answered.
  await signIn(password)
  await expectStatus(page, '已同步')
  // An empty device can show only what really reached the account.
  const other = await openDevice()
  await submit(other, email)
  await expectPlans(other, 'Swim', 'Read')
})

// Pages of one context share their store, so two windows that write at the same moment could
// overwrite each other's plan.
test('two windows side by side lose nothing', async ({ openDevice }) => {
  const first = await openDevice()
  const email = await register(first)
  const second = await first.context().newPage()
  await second.goto('/')
  // Started together on purpose, so that the two changes overlap.
  await Promise.all([plan(first, 'Swim'), plan(second, 'Read')])
  for (const page of [first, second]) await expectStatus(page, '已同步')

  const other = await openDevice()
  await submit(other, email)
  // Two rows on every page mean that neither plan was lost and neither was doubled.
  for (const page of [first, second, other]) await expect(rows(page)).toHaveCount(2)
})

test('beside an account the sync through a file rests, and its settings say so', async ({ openDevice }) => {
  const page = await openDevice()
  await register(page)
  // Sets up the sync through WebDAV directly in the store, as if it had been in use before the
  // account. The server is the page's own origin.
  await page.evaluate(() => {
    const config = { enabled: true, provider: 'webdav', webdavUrl: location.origin, username: 'ann', appPassword: 'x' }
    localStorage.setItem('dar-adarave-cloud-sync-config', JSON.stringify({ ...config, syncFolder: 'plans' }))
  })
  const requests: string[] = []
  // Listening begins before the page is loaded, so that a request made during the start is
  // recorded as well.
  page.on('request', request => requests.push(request.url()))
  await page.goto('/?layout=classic')
  await page.getByRole('button', { name: 'Skip' }).click()
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByRole('button', { name: 'Cloud Sync' }).click()
  await expect(page.getByText('the sync through a file or a server of your own rests')).toBeVisible()
  await expect(page.getByRole('switch', { name: 'Sync via WebDAV' })).toBeHidden()
  // The stored setup says enabled, yet no address that mentions webdav may have been asked for.
  expect(requests.filter(address => address.includes('webdav'))).toEqual([])
})

// Walks through the introduction and the settings of the classic layout while signed in. Texts
// that hold for a planner without an account, such as being stored locally, must not appear.
test('beside an account, nothing is offered that can’t be set up, and nothing promised that isn’t so', async ({
  openDevice,
}) => {
  const page = await openDevice({ 'tolvane-multi-user-enabled': true })
  await register(page)
  await page.goto('/?layout=classic')
  const dialog = page.getByRole('dialog')
  const next = dialog.getByRole('button', { name: 'Next' })
  const told: string[] = []
  // isVisible answers at once without waiting, so the loop would end before it began if the button
  // were not there yet.
  await next.waitFor()
  // Gathers the text of each step until the last one, which has no Next button.
  while (await next.isVisible()) {
    told.push(await dialog.innerText())
    await next.click()
  }
  // Proves that the steps were really read; an empty text would pass the check for forbidden words
  // just as well.
  expect(told.join()).toContain('Calendar Sync')
  expect(told.join()).not.toMatch(/100% local|stored locally|WebDAV/)
  await expect(dialog.getByRole('button', { name: 'Set up cloud sync' })).toBeHidden()
  await dialog.getByRole('button', { name: 'Just get started' }).click()

  await page.getByRole('button', { name: 'Settings' }).click()
  await dialog.getByRole('button', { name: 'Cloud Sync' }).click()
  await expect(dialog).toContainText('Some things stay on this device')
  await dialog.getByRole('button', { name: 'Multi-User' }).click()
  const mode = dialog.getByRole('switch', { name: 'Multi-user mode' })
  await expect(mode).toBeChecked()
  await expect(dialog.getByText('Rests while you are signed in.')).toHaveCount(1)
  await mode.click()
  await expect(mode).not.toBeChecked()
  // The note stays, and stays single, whether the switch is on or off.
  await expect(dialog.getByText('Rests while you are signed in.')).toHaveCount(1)
  await expect(dialog).not.toContainText('Requires cloud sync')
  await page.keyboard.press('Escape')
  await page.keyboard.press('b')
  await dialog.getByRole('button', { name: 'Reset App Data' }).click()
  await expect(dialog).toContainText('What your account or your sync server holds stays there.')
})

// Joins two things that a guest could lose: the nickname entered while registering, and focus time
// that is still running when the account is left.
test('a guest who registers gets the nickname of the form, and minutes of focus outlast signing out', async ({
  openDevice,
}) => {
  const page = await openDevice()
  // The page's clock is taken over, so minutes of focus can pass in an instant.
  await page.clock.install()
  await page.getByRole('button', { name: '先本机体验' }).press('Enter')
  await page.getByRole('button', { name: '先跳过，空白开始' }).press('Enter')
  await accountButton(page).press('Enter')
  await page.getByRole('button', { name: '登录 / 注册' }).press('Enter')
  await page.getByRole('button', { name: '还没有账号？注册' }).press('Enter')
  await page.getByLabel('昵称').fill('小安')
  await page.getByLabel('再输一次密码').fill(password)
  await submit(page, `${crypto.randomUUID()}@example.org`)
  await expectStatus(page, '已同步')
  await press(page, /^展开专注与逾期/)
  await press(page, '开始')
  // 130 seconds hold two full minutes, the number expected in the file.
  await page.clock.fastForward(130_000)
  await accountButton(page).press('Enter')
  await expect(page.getByRole('heading', { name: '小安' })).toBeVisible()
  await page.getByRole('button', { name: '退出账户' }).press('Enter')
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '确定' }).press('Enter')
  // The file keeps each stored text as a string inside JSON, so the quotes within it are escaped.
  expect(await readFile(await (await download).path(), 'utf8')).toContain('\\"minutes\\":2')
})

/**
 * For an account with nothing left to upload, which leaves without a further question. With
 * unsynced plans a dialog has to be confirmed first, so such tests go through the steps
 * themselves.
 */
async function signOut(page: Page) {
  await expectStatus(page, '已同步')
  await accountButton(page).press('Enter')
  await page.getByRole('button', { name: '退出账户' }).press('Enter')
  await expect(page.getByRole('heading', { name: '欢迎回来' })).toBeVisible()
}

// With uploads cut off, the plan exists on this device alone. Leaving must hand it over as a file
// before the store is emptied.
test('signing out saves unsynced plans as a file, and leaves nothing', async ({ openDevice }) => {
  const page = await openDevice()
  await register(page)
  // Set before the plan is written, so that it has no chance to be uploaded.
  await page.route('**/rest/**', route => route.abort())
  await plan(page, 'Swim')
  await accountButton(page).press('Enter')
  await page.getByRole('button', { name: '退出账户' }).press('Enter')
  await expect(page.getByRole('dialog', { name: '退出账户' })).toBeVisible()
  await expectAccessible(page)
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: '确定' }).press('Enter')
  expect(await readFile(await (await download).path(), 'utf8')).toContain('Swim')
  await expect(page.getByRole('heading', { name: '欢迎回来' })).toBeVisible()
  // The whole store is searched as text, so a trace under any key would be found.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('Swim')
})

// Midnight passes while the service can't be reached. Loading the page anew would then shut the
// user out, so the running page has to show the new day itself and put off its fresh start.
test('an open planner goes on past midnight while its account is away, and begins anew once that is back', async ({
  openDevice,
}) => {
  const page = await openDevice()
  await register(page)
  // Ten minutes before midnight. The reload that follows makes the page start under this clock.
  await page.clock.install({ time: '2026-03-11T23:50:00+01:00' })
  await page.reload()
  await plan(page, 'Swim')
  await expectStatus(page, '已同步')
  // A property of the window is gone after any reload, so its presence tells that the page is
  // still the same one.
  await page.evaluate(() => Object.assign(window, { isSamePage: true }))
  const isSamePage = () => page.evaluate(() => Reflect.has(window, 'isSamePage'))

  await page.route(`${builtInService}/**`, route => route.abort())
  await accountButton(page).press('Enter')
  await page.getByRole('button', { name: '退出账户' }).press('Enter')
  // Half an hour takes the clock to twenty past midnight.
  await page.clock.runFor(30 * 60_000)
  expect(await isSamePage()).toBe(true)
  await press(page, '今日')
  await expect(page.getByText('3月12日').first()).toBeVisible()

  await page.unroute(`${builtInService}/**`)
  // Each attempt moves the clock on by another 30 seconds and looks again, since the page starts
  // anew at a time of its own choosing.
  await expect(async () => {
    await page.clock.runFor(30_000)
    expect(await isSamePage()).toBe(false)
  }).toPass()
  await expect(quickField(page)).toBeVisible()
})

// Letting a waiting service worker in would load the page again, and without the service it
// couldn't open the account. The new version therefore has to wait until the service answers.
test('a new version of the page waits for the account, without which the planner would stay closed', async ({
  openDevice,
}) => {
  const page = await openDevice()
  await register(page)
  // Plays a browser in which a new version is already waiting; any message sent to it sets a mark
  // on the window. Defined on navigator itself, it is not affected by openDevice removing the
  // property from the prototype.
  await page.addInitScript(`{
    const waiting = { postMessage: () => Object.assign(window, { isLetIn: true }) }
    const serviceWorker = { controller: {}, addEventListener() {}, register: async () => ({ waiting }) }
    Object.defineProperty(navigator, 'serviceWorker', { value: serviceWorker })
  }`)
  await page.clock.install()
  await page.reload()
  await expectStatus(page, '已同步')
  await page.route(`${builtInService}/**`, route => route.abort())
  await page.clock.runFor(60_000)
  // A whole minute has passed on the page's clock without the waiting version being called in.
  expect(await page.evaluate('window.isLetIn')).toBeUndefined()

  await page.unroute(`${builtInService}/**`)
  await expect(async () => {
    await page.clock.runFor(30_000)
    expect(await page.evaluate('window.isLetIn')).toBe(true)
  }).toPass()
})

// The folder and iCloud are connected before the account exists. Beside the account they must not
// be used, and signing out has to cut the connection.
test('a shared folder and iCloud rest beside an account, and end with it', async ({ openDevice }) => {
  const folder = sharedFolder()
  const page = await openDevice()
  await folder.join(page.context(), 'mac')
  await page.reload()
  await register(page)
  await plan(page, 'Swim')
  await signOut(page)
  await expect.poll(() => folder.connected.size).toBe(0)
  expect(await readStored(page, 'tolvane-icloud-sync-enabled')).toBe(false)
  // Counted over the whole test, so even a single read at the start would show.
  expect([folder.reads, folder.writes]).toEqual([0, 0])
})

// Unlike the sync itself, items sent by sibling apps are still taken in beside an account. Signing
// out then has to remove all that belongs to this exchange.
test('what sibling apps send comes at once beside an account, and ends with it', async ({ openDevice }) => {
  const folder = sharedFolder()
  const page = await openDevice()
  await folder.join(page.context(), 'mac')
  await page.reload()
  await register(page)
  // Sent while the exchange is still switched off, so it lies ready when the page starts with it.
  await siblingApp(icloudEvents(folder)).send('create', { title: 'Swim' }, new Date())
  await page.evaluate(() => {
    localStorage.setItem('tolvane-icloud-intents-enabled', 'true')
    const resting = { enabled: true, vaultUrl: 'https://plans.example', vaultToken: 'token', accountId: 'home' }
    localStorage.setItem('tolvane-vault-config', JSON.stringify(resting))
  })
  await page.reload()
  await expect.poll(() => readStored(page, 'dar-adarave-unscheduled')).toHaveLength(1)
  await signOut(page)
  // Looks through both the store's keys and the names of the databases, as traces could remain in
  // either.
  const left = () =>
    page.evaluate(async () => {
      const databases = (await indexedDB.databases()).map(({ name }) => String(name))
      return [...Object.keys(localStorage), ...databases].filter(name => name.includes('intent'))
    })
  await expect.poll(left).toEqual([])
})

// Two accounts take turns on one device. The ledger of the first has to disappear for the second
// and return with its owner.
test('what was done stays on the device for its account, unseen by the next one', async ({ openDevice }) => {
  const page = await openDevice({ 'dar-adarave-ruza-enabled': true })
  // Compares the complete ledger; called without titles, it expects an empty one.
  const expectDone = (...titles: string[]) =>
    expect.poll(async () => (await readLedger(page)).map(({ title }) => title)).toEqual(titles)
  const email = await register(page)
  await plan(page, 'Swim')
  await press(page, '完成：Swim')
  await expectDone('Swim')
  await signOut(page)
  await register(page)
  await expectDone()
  await signOut(page)
  await submit(page, email)
  await expectDone('Swim')
})

// Some texts stay on the device and aren't part of the account. They must vanish at sign-out, stay
// hidden from the next account, and return to their owner joined with what a guest has written
// since.
test('what no account carries is gone at sign-out, and back with its owner and what was written meanwhile', async ({
  openDevice,
}) => {
  // Each of these holds the word Private, by which the test later finds any that are still in
  // plain reach.
  const texts = {
    'dar-adarave-event-notes': '{"uid:dentist":{"text":"Private: bring the letter"}}',
    'dar-adarave-bucket-config': '{"headings":{"b1":"Private ideas"},"notes":"Private plan"}',
    'dar-adarave-daily-note-template': '## Private mood',
    'dar-adarave-weather-zip': 'Private Village',
    'dar-adarave-calendar-filter': '["Private calendar"]',
    'dar-adarave-task-completed-uid-timestamps': '{"Private to-do":"2026-03-01T08:00:00.000Z"}',
  }
  const page = await openDevice()
  const email = await register(page)
  // Assigning to localStorage stores each text under its key as it is. The void keeps the storage
  // object from being sent back as the result.
  const store = (stored: object) => page.evaluate(texts => void Object.assign(localStorage, texts), stored)
  // Whom the next one asks, and with which key, is for them to say.
  await store({ ...texts, 'dar-adarave-ai-config': '{"enabled":true,"provider":"ollama","baseUrl":"http://Private"}' })
  await page.goto('/?layout=classic')
  // The stored note is still there after the classic layout has started on it, so it is present
  // when the account is left.
  await expect.poll(() => readStored(page, 'dar-adarave-event-notes')).toHaveProperty('uid:dentist')
  await page.goto('/')
  await signOut(page)

  // Lists the keys whose text mentions Private, leaving out those that begin with hush-kept:,
  // where such texts may remain after sign-out.
  const visible = () =>
    page.evaluate(() =>
      Object.entries(localStorage).flatMap(([key, text]) =>
        text.includes('Private') && !key.startsWith('hush-kept:') ? key : [],
      ),
    )
  expect(await visible()).toEqual([])
  await register(page)
  await page.goto('/?layout=classic')
  // Checked in the classic layout too, which might write something of its own on starting.
  expect(await visible()).toEqual([])
  await page.goto('/')
  await signOut(page)

  await page.getByRole('button', { name: '先本机体验' }).press('Enter')
  await page.getByRole('button', { name: '先跳过，空白开始' }).press('Enter')
  await expect(quickField(page)).toBeVisible()
  // A guest's note under another id, which must not be replaced when the owner's notes come back.
  await store({ 'dar-adarave-event-notes': '{"uid:swim":{"text":"Bring a towel"}}' })
  await page.reload()
  await accountButton(page).press('Enter')
  await page.getByRole('button', { name: '登录 / 注册' }).press('Enter')
  await submit(page, email)
  // All six texts are back. The settings for the AI held the word as well, but they are not among
  // the keys expected here.
  expect((await visible()).sort()).toEqual(Object.keys(texts).sort())
  expect(Object.keys(await readStored(page, 'dar-adarave-event-notes')).sort()).toEqual(['uid:dentist', 'uid:swim'])
})

// The second window holds words that were never stored or uploaded. It has to save them itself
// when the first one signs out.
test('signing out in one window takes the others along at once, with what is half typed as a file', async ({
  openDevice,
}) => {
  const first = await openDevice()
  await register(first)
  await plan(first, 'Swim')
  await expectStatus(first, '已同步')
  const second = await first.context().newPage()
  await second.goto('/')
  await expectPlans(second, 'Swim')
  await fillStore(second)
  await second.getByLabel('今天的随想').fill('Half an hour of words')

  const download = second.waitForEvent('download')
  await accountButton(first).press('Enter')
  await first.getByRole('button', { name: '退出账户' }).press('Enter')
  // Four seconds is all that either window gets, so waiting for a slow regular check would not do.
  for (const page of [first, second]) {
    await expect(page.getByRole('heading', { name: '欢迎回来' })).toBeVisible({ timeout: 4000 })
  }
  expect(await readFile(await (await download).path(), 'utf8')).toContain('Half an hour of words')
  expect(await first.evaluate(() => JSON.stringify(localStorage))).not.toContain('Swim')
})

// Uses the base test and its own page, not openDevice, so the ordinary build is loaded and no
// account service is involved.
base.describe('a build without an account service', () => {
  base.use({ stored: {} })

  base('says so, and lets you plan at once', async ({ page }) => {
    const { VITE_HOSTED_PROJECT_ADDRESS } = loadEnv('production', '.')
    // Whether an account service is set up depends on the environment files of whoever builds.
    // With one, the notice isn't expected, and the test is skipped.
    base.skip(Boolean(VITE_HOSTED_PROJECT_ADDRESS), 'this build has one')
    await page.goto('/')
    await expect(page.getByText('云端账户正在准备中。')).toBeVisible()
    await expect(page.getByRole('button', { name: '登录', exact: true })).toBeDisabled()
    await expectAccessible(page)
    await page.getByRole('button', { name: '先本机体验' }).click()
    await page.getByRole('button', { name: '先跳过，空白开始' }).click()
    await plan(page, 'Swim')
    // Without an account the plan has to come back from the browser's own store.
    await page.reload()
    await expectPlans(page, 'Swim')
  })
})
