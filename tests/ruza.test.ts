/*
 * Ticks tasks in several views and windows and checks which records this leaves in the ledger. A
 * test acts through `tick` or `press` and then polls the ledger until its titles and their
 * progress match the expected list exactly, so a missing, doubled or surplus record fails. Pages
 * of one context share the database, and a record written from one window can be read through
 * another. The last tests break the database on purpose by changing the worker's script as it is
 * served, which has to be arranged before the page loads it.
 */
import type { Page } from '@playwright/test'
import { button, fillStore, press } from './calmSteps'
import { joinWindows } from './desktopShell'
import { expect, guest, readStored, test } from './fixture'
import { readLedger } from './ledger'

// The ledger of what was done, in the browser's own database.

const today = '2026-03-11'
/**
 * The title is the id, so rows and records can be found by the same word. `fields` comes last and
 * can override the defaults.
 */
const task = (id: string, fields: object = {}) => ({ id, title: id, duration: 60, color: 'bg-blue-500', ...fields })

// Taxes is left over from two days before, phone has no date and bins repeats daily, so the ticks
// cover different kinds of task. Known is completed from the start; no expected list names it, so
// a record made for it would fail the tests.
test.use({
  viewport: { width: 1500, height: 900 },
  stored: {
    ...guest,
    'dar-adarave-ruza-enabled': 'true',
    'dar-adarave-tasks': JSON.stringify([
      task('taxes', { date: '2026-03-09', startTime: '10:00' }),
      task('report', { date: today, startTime: '10:00' }),
      task('dentist', { date: today, startTime: '16:00' }),
      task('known', { date: today, startTime: '13:00', completed: true, completedAt: '2026-03-11T08:00:00+01:00' }),
    ]),
    'dar-adarave-unscheduled': JSON.stringify([task('phone')]),
    'dar-adarave-recurring-tasks': JSON.stringify([
      task('bins', { startTime: '08:00', recurrence: { type: 'daily', startDate: '2026-03-01' } }),
    ]),
  },
})

/** By title. */
const expectDos = (page: Page, dos: Record<string, string>) =>
  expect
    .poll(async () => (await readLedger(page)).map(({ title, progress }) => [title, progress]).sort())
    .toEqual(Object.entries(dos).sort())

/**
 * Matches a part of the id, since the id on the page may be longer than the word given, and takes
 * the first hit where a task is shown more than once.
 */
const tick = (page: Page, title: string, name = 'Mark complete') =>
  page.locator(`[data-task-id*=${title}]`).getByRole('button', { name }).first().click()

test('each tick leaves one record, wherever it is made, and takes it along when it goes and returns', async ({
  page,
  context,
}) => {
  // Runs in the pages of this context before their own scripts, so it has to come before the first
  // `goto`. It also reaches the tray window opened later.
  await context.addInitScript(joinWindows, undefined)
  await page.goto('/?layout=classic&view=day')
  await tick(page, 'report')
  await page.getByRole('tab', { name: 'Inbox' }).click()
  await tick(page, 'phone')
  await tick(page, 'bins')
  await expectDos(page, { report: 'completed', phone: 'completed', bins: 'completed' })
  // The record keeps the date, start and length that the task was planned with.
  expect(await readLedger(page)).toContainEqual(
    expect.objectContaining({ title: 'report', planSnapshot: { date: today, startTime: '10:00', duration: 60 } }),
  )

  // Taking a tick back by its button leaves the record in place and lowers it to partial. Undoing
  // that step makes the same record completed again and adds no second one.
  await tick(page, 'bins', 'Mark incomplete')
  await expectDos(page, { report: 'completed', phone: 'completed', bins: 'partial' })
  await page.keyboard.press('Control+z')
  await expectDos(page, { report: 'completed', phone: 'completed', bins: 'completed' })
  await tick(page, 'report', 'Mark incomplete')
  await expectDos(page, { report: 'partial', phone: 'completed', bins: 'completed' })
  await page.keyboard.press('Control+z')
  const soFar = { report: 'completed', phone: 'completed', bins: 'completed' }
  await expectDos(page, soFar)

  const tray = await context.newPage()
  await tray.goto('/?tray')
  await tray.getByRole('listitem').filter({ hasText: 'taxes' }).getByRole('button', { name: 'Mark complete' }).click()
  await expectDos(page, { ...soFar, taxes: 'completed' })
  await tray.close()

  await page.goto('/?layout=classic&view=sched')
  await tick(page, 'dentist')
  await expectDos(page, { ...soFar, taxes: 'completed', dentist: 'completed' })
  // The start page names its buttons in Chinese: 完成 marks a task as complete, 取消完成 takes that
  // back.
  await page.goto('/')
  await press(page, '取消完成：dentist')
  await expectDos(page, { ...soFar, taxes: 'completed', dentist: 'partial' })
})

test('two windows that see the same ticks write each once', async ({ page, context }) => {
  const other = await context.newPage()
  for (const window of [page, other]) await window.goto('/')
  for (const title of ['report', 'bins']) {
    await press(page, `完成：${title}`)
    // Waits until the second window has seen the tick. Only then can both have written it, and its
    // button for taking the tick back is there for the steps below.
    await expect(button(other, `取消完成：${title}`)).toBeVisible()
  }
  await press(other, '取消完成：report')
  await press(other, '取消完成：bins')
  await expectDos(page, { report: 'partial', bins: 'partial' })
  // Two undos, one for each of the two tasks that this window unticked.
  await other.keyboard.press('Control+z')
  await other.keyboard.press('Control+z')
  await expectDos(page, { report: 'completed', bins: 'completed' })
})

test('an undone tick was never done, also for a window that only watches, and returns by redo', async ({
  page,
  context,
}) => {
  const other = await context.newPage()
  for (const window of [other, page]) await window.goto('/')
  // A record that was undone may stay in the ledger with `deleted` set, so such records are left
  // out and the progress of the others is compared.
  const expectLeft = (dos: string[]) =>
    expect
      .poll(async () => (await readLedger(page)).flatMap(record => (record.deleted ? [] : [record.progress])))
      .toEqual(dos)
  for (const title of ['report', 'bins']) {
    // The first round ticks, the next two redo, and each ends with an undo. Since report ends
    // undone before bins begins, exactly one live record may exist after any tick or redo.
    for (let time = 0; time < 3; time++) {
      const isDone = (window: Page) => button(window, `取消完成：${title}`)
      if (time === 0) await press(page, `完成：${title}`)
      else await page.keyboard.press('Control+Shift+z')
      await expect(isDone(other)).toBeVisible()
      await expectLeft(['completed'])
      await page.keyboard.press('Control+z')
      await expect(isDone(other)).toBeHidden()
      await expectLeft([])
    }
  }
})

test('a reload right after a tick loses nothing', async ({ page }) => {
  await page.goto('/')
  await press(page, '完成：report')
  // There is no wait between the tick and the reload, so the record may still be on its way when
  // the page goes.
  await page.reload()
  await expectDos(page, { report: 'completed' })
})

/** What the database does wrong in the thread of the ledger. */
const disturb = (page: Page, fault: string) =>
  page.route('**/ledgerWorker*', async route => {
    // The worker has globals of its own that a script in the page cannot change. The fault is
    // therefore put in front of the worker's code, where it runs first.
    const response = await route.fetch()
    await route.fulfill({ response, body: `${fault}\n${await response.text()}` })
  })

test('what no store takes stands in the day as pending, and the browser asks before it is lost', async ({ page }) => {
  await disturb(page, "IDBObjectStore.prototype.put = () => { throw new DOMException('full', 'QuotaExceededError') }")
  await page.goto('/?layout=classic&view=ruza')
  await button(page, 'Add Do').waitFor()
  await fillStore(page)
  await button(page, 'Add Do').click()
  await page.keyboard.type('Called the office')
  await page.keyboard.press('Enter')
  const dialog = page.getByRole('dialog', { name: 'Add Do' })
  await dialog.getByRole('button', { name: 'Close' }).click()
  await expect(page.locator('[data-do]').filter({ hasText: 'Called the office' })).toBeVisible()
  // Listens before the page is closed, or the question could come and go unseen. It is awaited
  // only later, since nothing asks before the close.
  const question = page.waitForEvent('dialog')
  // By default `close` skips the `beforeunload` handlers. With this option they run, and the page
  // stays open until the dialog is accepted.
  await page.close({ runBeforeUnload: true })
  expect((await question).type()).toBe('beforeunload')
  await (await question).accept()
})

for (const [name, fault] of [
  ['does not open', "indexedDB.open = () => { throw new Error('blocked') }"],
  ['has no room', "IDBObjectStore.prototype.put = () => { throw new DOMException('full', 'QuotaExceededError') }"],
] as const) {
  test(`what was done while the database ${name} is there at the next start`, async ({ page }) => {
    await page.goto('/')
    await press(page, '完成：report')
    await expectDos(page, { report: 'completed' })

    // Takes effect with the reload, when the worker's script is fetched again. Report is already
    // in the database by then, so the test can tell old records from new.
    await disturb(page, fault)
    await page.reload()
    await press(page, '完成：dentist')
    // The tick is held under `records` outside the database for as long as the fault lasts.
    await expect.poll(() => readStored(page, 'records')).toMatchObject([{ title: 'dentist' }])
    await expectDos(page, { report: 'completed' })

    await page.unrouteAll()
    await page.reload()
    await expectDos(page, { report: 'completed', dentist: 'completed' })
    // Once the database has taken the record, the held copy must go.
    await expect.poll(() => readStored(page, 'records')).toBeNull()
  })
}
