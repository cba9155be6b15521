/*
 * Goes through the settings of the WebDAV sync: typing, testing and saving the form, unlocking an
 * encrypted file, answering what to do with existing plans, and allowing a private address. Each
 * test that needs a server gets a fresh one, seeds or reads its `files`, and replaces `faultOf` to
 * make requests fail and later succeed on the same page. `connect` chains the steps of a
 * successful setup, while tests of a failing one call the smaller helpers themselves. Results are
 * checked on both sides, in the page and its stored settings and in the file on the server.
 */
import type { Page } from '@playwright/test'
import {
  test as base,
  expect,
  expectAccessible,
  guest,
  installBridges,
  longDone,
  phone,
  readStored,
  startWith,
} from './fixture'
import { openTab, press } from './gestures'
import { startWebdavServer } from './webdavServer'

type Server = Awaited<ReturnType<typeof startWebdavServer>>

const test = base.extend<{ server: Server }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  server: async ({}, use) => {
    const server = await startWebdavServer()
    await use(server)
    server.stop()
  },
})

const task = (title: string) => ({ id: title, title, date: '2026-03-11', startTime: '15:00', duration: 60 })
/**
 * The last key wins in a spread, so Tea replaces a task list that the fixtures before it may bring
 * along.
 */
const stored = {
  ...guest,
  ...longDone,
  'dar-adarave-tasks': JSON.stringify([task('Tea')]),
}
test.use({ stored })

/**
 * The path at which the planner looks for its file on this server. A seed under another path would
 * not be found.
 */
const file = '/ZELVO/tolvane/tolvane-sync.json'
const configKey = 'dar-adarave-cloud-sync-config'

/**
 * Puts a plain file on the server as if another device had written it the evening before the day
 * of the test's tasks.
 */
function putFile({ files }: Server, ...titles: string[]) {
  const lastModified = '2026-03-10T18:00:00Z'
  const value = { schemaVersion: 1, appId: 'tolvane', lastModified, data: { tasks: titles.map(task) } }
  files.set(file, { text: JSON.stringify(value), version: 1, writtenAt: 0 })
}
/**
 * A missing file gives an empty text, so a poll for some content goes on trying instead of
 * throwing.
 */
const fileText = ({ files }: Server) => files.get(file)?.text ?? ''

const dialog = (page: Page) => page.getByRole('dialog', { name: 'Settings' })
/**
 * Looks in the day columns alone, so a title in a dialog or a message does not count as a planned
 * task.
 */
const shownTask = (page: Page, title: string) => page.locator('[data-date-column]').getByText(title)
const encryption = (page: Page) => page.getByRole('switch', { name: 'Enable end-to-end encryption' })
const save = (page: Page) => dialog(page).getByRole('button', { name: /^Save/ })

/**
 * Also used on a page whose section may still be open: the button toggles, so it is clicked only
 * when it reports that it is collapsed.
 */
async function openSection(page: Page) {
  await press(page, 'Settings')
  const section = dialog(page).getByRole('button', { name: 'Cloud Sync' })
  await section.waitFor()
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
}

/**
 * Reads just the address and the user, so a test can pass a copy of the server with one wrong
 * value.
 */
async function fillForm(page: Page, { address, user }: Server) {
  await page.getByRole('switch', { name: 'Sync via WebDAV' }).check()
  await page.getByLabel('Provider').selectOption('Generic WebDAV')
  await page.getByLabel('WebDAV URL').fill(address)
  await page.getByLabel('Username').fill(user.username)
  await page.getByLabel('App Password').fill(user.appPassword)
}

async function choosePassphrase(page: Page, text: string) {
  await page.getByLabel('Sync passphrase').fill(text)
  await page.getByLabel('Confirm passphrase').fill(text)
}

/**
 * Returns when the dialog has closed, which a wrong password or passphrase would prevent. The
 * first sync may still be running then.
 */
async function connect(page: Page, server: Server, passphrase?: string) {
  await page.goto('/?layout=classic')
  await openSection(page)
  await fillForm(page, server)
  if (passphrase) {
    await encryption(page).check()
    await choosePassphrase(page, passphrase)
  }
  await save(page).click()
  await expect(dialog(page)).toBeHidden()
}

test('by keys alone: what is typed outlasts Escape, Save says what it lacks, and then the plans are on the server', async ({
  page,
  server,
}) => {
  await page.goto('/?layout=classic')
  await openSection(page)
  await page.getByRole('switch', { name: 'Sync via WebDAV' }).focus()
  await page.keyboard.press('Space')
  await page.keyboard.press('Tab')
  // Typing in a focused select picks the option that begins so, here "Generic WebDAV". The Tabs
  // around it also fix the order of the fields.
  await page.keyboard.type('Gen')
  await page.keyboard.press('Tab')
  await page.keyboard.type(server.address)
  await page.keyboard.press('Tab')
  await page.keyboard.type('ann')
  await expect(page.getByText('Still needed: Password / App Password')).toBeVisible()
  await expect(save(page)).toBeDisabled()
  await page.keyboard.press('Escape')
  await expect(dialog(page)).toBeHidden()
  // Closing keeps the typed values for the next opening of the form but writes no configuration.
  expect(await readStored(page, configKey)).toBeNull()

  await openSection(page)
  await expect(page.getByLabel('WebDAV URL')).toHaveValue(server.address)
  await page.getByLabel('App Password').focus()
  await page.keyboard.type('correct-horse')
  await page.keyboard.press('Enter')
  await expect(dialog(page)).toBeHidden()
  await expect.poll(() => fileText(server)).toContain('Tea')
  // The app password must not be readable in the stored configuration.
  expect(JSON.stringify(await readStored(page, configKey))).not.toContain('correct-horse')

  const cloud = page.getByRole('banner').getByRole('button', { name: 'Cloud Sync' })
  // Accepts 9:30 to 9:39, because the page's clock goes on while the test runs.
  await expect(cloud).toHaveAttribute('title', /Last synced: 9:3\d/)
  server.faultOf = () => ({ status: 403 })
  await cloud.click()
  await expect(cloud).toHaveAttribute('title', /Sync blocked/)
  await openSection(page)
  await expect(dialog(page).getByText('Sync blocked')).toBeVisible()
  server.faultOf = () => undefined
  await press(page, 'Sync Now')
  await expect(dialog(page).getByText('Last synced')).toBeVisible()
})

test('an address may lack its "https://", and a wrong password is told before the form closes', async ({
  page,
  server,
}) => {
  await page.goto('/?layout=classic')
  await openSection(page)
  // Without a scheme, and with a port at which nothing should listen. The message about a silent
  // server shows that the address was understood and tried.
  await fillForm(page, { ...server, address: '127.0.0.1:1' })
  await press(page, 'Test Connection')
  await expect(dialog(page).getByRole('alert')).toHaveText(/^No server answers at this address/)
  await fillForm(page, { ...server, user: { ...server.user, appPassword: 'wrong' } })
  await save(page).click()
  // The message has to be within view, not merely somewhere in a long form.
  await expect(dialog(page).getByText('Authentication failed')).toBeInViewport()
  await page.getByLabel('App Password').fill(server.user.appPassword)
  await page.keyboard.press('Enter')
  await expect(dialog(page)).toBeHidden()
  expect(fileText(server)).toContain('Tea')
})

test('a sync that was tested, but never saved, says so until it is saved', async ({ page, server }) => {
  const toggle = page.getByRole('switch', { name: 'Sync via WebDAV' })
  const beginsLater = dialog(page).getByText('This sync begins when you save below.')
  const leftOver = dialog(page).getByText('Typed earlier, not saved yet.')
  async function reopen() {
    await page.keyboard.press('Escape')
    await expect(dialog(page)).toBeHidden()
    await openSection(page)
    await expect(toggle).toBeVisible()
  }

  await page.goto('/?layout=classic')
  await openSection(page)
  // On and off again equals the saved state, so reopening must not speak of something left over.
  await toggle.press('Space')
  await toggle.press('Space')
  await reopen()
  await expect(leftOver).toBeHidden()

  await fillForm(page, server)
  await press(page, 'Test Connection')
  await expect(dialog(page).getByText('Connection successful!')).toBeVisible()
  await expect(beginsLater).toBeVisible()
  // While the form is still open its values are not yet "typed earlier"; that note belongs to the
  // next opening.
  await expect(leftOver).toBeHidden()
  await reopen()
  await expect(leftOver).toBeVisible()
  await press(page, 'Discard')
  await expect(leftOver).toBeHidden()
  await expect(toggle).not.toBeChecked()

  await fillForm(page, { ...server, user: { ...server.user, appPassword: 'wrong' } })
  await reopen()
  await expect(beginsLater).toBeVisible()
  await save(page).click()
  await expect(dialog(page).getByText('Authentication failed')).toBeVisible()
  await page.getByLabel('App Password').fill(server.user.appPassword)
  // `or` matches either note, so being hidden means that neither of them shows.
  await expect(leftOver.or(beginsLater)).toBeHidden()
  await page.keyboard.press('Enter')
  await expect(dialog(page)).toBeHidden()
  await openSection(page)
  await expect(toggle).toBeChecked()
  await expect(leftOver.or(beginsLater)).toBeHidden()

  const lastSynced = dialog(page).getByText('Last synced')
  await expect(lastSynced).toBeVisible()
  await toggle.press('Space')
  await save(page).click()
  await expect(dialog(page)).toBeHidden()
  await openSection(page)
  // Switched on again but not saved, the sync has yet to begin, so the time of the previous one
  // must not show.
  await toggle.press('Space')
  await expect(beginsLater).toBeVisible()
  await expect(lastSynced).toBeHidden()
})

test('a round that nobody has asked for shows only when it fails, also in the calm layout', async ({
  page,
  server,
}) => {
  await connect(page, server)
  const cloud = page.getByRole('banner').getByRole('button', { name: 'Cloud Sync' })
  await expect(cloud).toHaveAttribute('title', /Last synced/)
  // Lets the rounds that follow the connection finish, so that the recording below sees just an
  // unasked one.
  await page.clock.runFor(10_000)
  await page.evaluate(() => {
    const titles: unknown[] = []
    Object.assign(window, { titles })
    // Records each change of the title. A short "Syncing" could come and go between two polls and
    // remain unnoticed.
    new MutationObserver(changes => titles.push(...changes.map(({ target }) => (target as HTMLElement).title))).observe(
      document.querySelector('[title*="Last synced"]') as Element,
      { attributeFilter: ['title'] },
    )
  })
  // Empties the list in place, because the server goes on writing to this same array.
  server.log.length = 0
  await page.clock.runFor(60_000)
  // A quiet minute costs one request, answered as unchanged, and no write.
  await expect.poll(() => server.log).toEqual(['GET 304'])
  // Proves that the observer saw a change; with an empty list the check below would pass without
  // meaning.
  await expect.poll(() => page.evaluate('titles.length')).toBeGreaterThan(0)
  expect(await page.evaluate('titles.join()')).not.toContain('Syncing')

  server.faultOf = () => ({ status: 401 })
  await page.goto('/')
  await press(page, '同步失败')
  await press(page, '账户与同步')
  await expect(page.getByText('Authentication failed')).toBeVisible()
  server.faultOf = () => undefined
  await press(page, '立即同步文件')
  await expect(page.getByText('服务器上的计划文件：已同步')).toBeVisible()
})

test('a file with other plans raises a question, which can wait, and whose answer keeps both', async ({
  page,
  server,
}) => {
  putFile(server, 'Swim')
  const before = fileText(server)
  await connect(page, server)
  const question = page.getByRole('dialog', { name: 'Existing Data Found' })
  await expect(question).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(question).toBeHidden()
  // Two minutes with the question put off: until it is answered, the file must stay as it was.
  await page.clock.runFor(120_000)
  expect(fileText(server)).toBe(before)

  await expect(page.getByTitle('Cloud Sync — Existing Data Found')).toBeVisible()
  await press(page, 'Cloud Sync')
  await question.getByRole('button', { name: 'Use server data' }).click()
  // Taking the server's data asks for a confirmation. Cancelling that leads back to the question,
  // with its other answers still open.
  await press(page, 'Cancel')
  await question.getByRole('button', { name: 'Merge both' }).click()
  await expect(shownTask(page, 'Swim')).toBeVisible()
  await expect(shownTask(page, 'Tea')).toBeVisible()
  await expect.poll(() => fileText(server)).toContain('Tea')
})

test('who replaces the file is told that other devices bring their plans back', async ({ page, server }) => {
  putFile(server, 'Swim')
  await connect(page, server)
  await press(page, 'Use local data')
  const told = page.getByText('They bring them back when they next sync.')
  await expect(page.getByRole('dialog', { name: 'Use local data' })).toContainText('bring them back')
  // The button in the question and the one that confirms have the same name, so the search is
  // limited to the confirming dialog.
  await page.getByRole('dialog', { name: 'Use local data' }).getByRole('button', { name: 'Use local data' }).click()
  await expect(page.getByRole('status').filter({ has: told })).toBeVisible()
  await press(page, 'OK')
  await expect(told).toBeHidden()
  expect(fileText(server)).not.toContain('Swim')
})

test('a passphrase counts once it opens the file, and encryption ends only with the server', async ({
  page,
  server,
  browser,
  baseURL,
}) => {
  await connect(page, server, 'lighthouse')
  // The encrypted file names its cipher in readable text, which tells it from a plain one.
  await expect.poll(() => fileText(server)).toContain('AES-GCM')
  const before = fileText(server)

  // Another device, whose user mistypes it: in the form first, then where it is asked for.
  const context = await browser.newContext()
  // A context made by hand lacks what the fixtures store, so the same starting data has to be put
  // in here.
  await startWith(context, stored, baseURL)
  const laptop = await context.newPage()
  await laptop.goto('/?layout=classic')
  await openSection(laptop)
  await fillForm(laptop, server)
  await encryption(laptop).check()
  await choosePassphrase(laptop, 'lighthose')
  await save(laptop).click()
  await expect(dialog(laptop).getByText('Wrong sync passphrase')).toBeVisible()
  expect(await readStored(laptop, configKey)).toBeNull()
  // Saved without encryption, the device learns from the file itself that it needs a passphrase,
  // and asks for it in a dialog of its own.
  await encryption(laptop).uncheck()
  await save(laptop).click()

  const unlock = laptop.getByRole('dialog', { name: 'Unlock sync' })
  await unlock.getByLabel('Sync passphrase').fill('lighthose')
  await laptop.keyboard.press('Enter')
  await expect(unlock).toContainText('Wrong sync passphrase')
  await laptop.keyboard.press('Escape')
  await expect(unlock).toBeHidden()
  await press(laptop, 'Cloud Sync')
  // Spaces around the passphrase do not count: with them, it still opens the file.
  await unlock.getByLabel('Sync passphrase').fill(' lighthouse ')
  await laptop.keyboard.press('Enter')
  await expect(unlock).toBeHidden()
  await expect(laptop.getByText('Existing Data Found')).toBeVisible()
  // Neither the wrong attempts nor the unlocking has written anything; the laptop still waits for
  // an answer about the existing data.
  expect(fileText(server)).toBe(before)
  await context.close()

  await openSection(page)
  await encryption(page).uncheck()
  // Ending encryption needs the file to be written anew. While the server cannot be reached, the
  // dialog stays open with the error, and saving can be repeated.
  server.faultOf = () => 'cut before'
  // By key: it may lie where the switch was, and would pass for its double press.
  await save(page).press('Enter')
  await expect(dialog(page).getByText('Network error')).toBeVisible()
  server.faultOf = () => undefined
  await save(page).click()
  await expect(dialog(page)).toBeHidden()
  expect(fileText(server)).toContain('Tea')
})

test('the desktop shell lets the page reach a server at home once the user has allowed it', async ({ page }) => {
  const calls = await installBridges(page, () => {
    // Shared by the four functions below, so `inspect` reports the address as blocked until
    // `request` has added it.
    const allowed: { origin: string }[] = []
    const origin = 'http://192.168.1.20'
    return {
      DesktopShellBridge: {
        // A 404 still counts as a working connection: the server has answered, and there is just
        // no file yet.
        proxyFetch: async () => ({ status: 404, ok: false }),
        proxyTrust: {
          inspect: async () => ({ blocked: allowed.length === 0, canGrant: true, origin }),
          // `push` returns the new length, so this reports success each time.
          request: async () => ({ ok: allowed.push({ origin }) > 0 }),
          list: async () => [...allowed],
          revoke: async () => allowed.pop(),
        },
      },
    }
  })
  await page.goto('/?layout=classic')
  await openSection(page)
  await fillForm(page, { address: 'http://192.168.1.20/dav', user: { username: 'ann', appPassword: 'x' } } as Server)
  await press(page, 'Test Connection')
  await expect(page.getByText('http://192.168.1.20 is on a private network')).toBeVisible()
  // Before the user has allowed the address, no request may go out through the shell.
  expect(calls.flat()).not.toContain('DesktopShellBridge.proxyFetch')
  await press(page, 'Allow this address…')
  await expect(page.getByText('Connection successful!')).toBeVisible()
  await press(page, 'Remove')
  await expect(page.getByText('Allowed private addresses')).toBeHidden()
})

test.describe('on a phone', () => {
  test.use(phone)

  test('the welcome leads there', async ({ page }) => {
    // Runs before the page's own scripts at each load, so the planner starts without tasks and
    // shows its welcome.
    await page.addInitScript(() => localStorage.removeItem('dar-adarave-tasks'))
    await page.goto('/?layout=classic')
    const setUp = page.getByRole('button', { name: 'Set up cloud sync' })
    await page.getByRole('button', { name: 'Next' }).waitFor()
    // Goes by what is visible and not by a number of steps, so the welcome may gain or lose a
    // page.
    while (!(await setUp.isVisible())) await press(page, 'Next')
    await setUp.tap()
    await expect(page.getByRole('switch', { name: 'Sync via WebDAV' })).toBeInViewport()
  })

  test('the page is left by Back, keeps what was typed, and sets up the sync by touch', async ({ page, server }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Settings')
    await press(page, 'Cloud Sync')
    await fillForm(page, server)
    await expectAccessible(page)
    // On a phone the section is a page of its own, and Back leaves it without saving; the user
    // name must be there on return.
    await page.goBack()
    await press(page, 'Cloud Sync')
    await expect(page.getByLabel('Username')).toHaveValue('ann')
    await page.getByRole('button', { name: 'Save & Enable' }).tap()
    await expect(page.getByRole('heading', { name: 'Cloud Sync' })).toBeHidden()
    await expect.poll(() => fileText(server)).toContain('Tea')
  })
})
