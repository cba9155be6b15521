/*
 * Connects the planner's TRMNL settings to a local display server and checks what is pushed, how
 * refusals are reported and how often pushes go out. Each test gets a fresh server, whose address
 * goes into the form before the key is entered and sync is enabled. The server's `told` list is
 * what the tests examine, and its `refusals` list sets the statuses it answers with.
 */
import type { Page } from '@playwright/test'
import { startDisplayServer } from './displayServer'
import { expect, expectAccessible, guest, readStored, test } from './fixture'
import { press } from './gestures'
import { card } from './tasksToEdit'

const day = { date: '2026-03-11', duration: 30 }
const call = { id: 'call', title: 'Call the bank', startTime: '14:00', ...day }
const planner = (tasks: object[]) => ({
  ...guest,
  welcomeDismissed: 'true',
  'dar-adarave-tasks': JSON.stringify(tasks),
})
test.use({ stored: planner([call]) })

let display: Awaited<ReturnType<typeof startDisplayServer>>
test.beforeEach(async () => {
  display = await startDisplayServer()
})
test.afterEach(() => display.stop())

async function openForm(page: Page) {
  await page.goto('/?layout=classic')
  await press(page, 'Settings')
  await page.getByRole('dialog').getByRole('button', { name: 'TRMNL Dashboard' }).press('Enter')
  await page.getByLabel('Webhook URL').fill(display.address)
}

async function enable(page: Page) {
  await openForm(page)
  await page.getByLabel('API Key').fill('s3cret')
  await expect(page.getByRole('button', { name: 'Enable Sync' })).toBeEnabled()
  await press(page, 'Enable Sync')
}

const isSent = (page: Page) => expect(page.getByText('Data sent to TRMNL')).toBeVisible()

test('an e-ink display is told of the day, and of what has changed', async ({ page }) => {
  await enable(page)
  await isSent(page)
  expect(display.told).toMatchObject([{ login: 'Bearer s3cret', titles: ['Call the bank'] }])
  // The key must not stand in the stored settings in readable form.
  expect(JSON.stringify(await readStored(page, 'dar-adarave-trmnl-config'))).not.toContain('s3cret')
  await expectAccessible(page)

  await page.reload()
  // Nothing is pressed after the reload, so the second push has to come from the stored settings
  // and the passing of time.
  await page.clock.fastForward(16 * 60_000)
  await expect.poll(() => display.told.length).toBe(2)
})

test('what it refuses leaves the plans alone, and the form says what to do', async ({ page }) => {
  const plans = () => readStored(page, 'dar-adarave-tasks')
  // The first push meets 422 and the one by hand meets 429. The server is then stopped for the
  // third case, where no answer comes at all. `afterEach` stops it once more, so `stop` has to
  // bear a second call.
  display.refusals = [422, 429]
  await enable(page)
  await expect(page.getByText('TRMNL refused it.')).toBeVisible()
  await press(page, 'Sync Now')
  await expect(page.getByText('TRMNL takes no more updates for now.')).toBeVisible()
  display.stop()
  await press(page, 'Sync Now')
  await expect(page.getByText('TRMNL didn’t answer.')).toBeVisible()
  expect(await plans()).toMatchObject([call])
})

test.describe('a full day', () => {
  // Forty titles make the first message at least 2000 bytes long, which is what gets it refused
  // and shortened.
  const tasks = Array.from({ length: 40 }, (_, index) => ({ ...call, id: `${index}`, title: `Errand number ${index}` }))
  test.use({ stored: planner(tasks) })

  for (const status of [413, 422])
    test(`goes out shorter after a ${status}, and from then on at once`, async ({ page }) => {
      display.refusals = [status]
      await enable(page)
      await isSent(page)
      await press(page, 'Sync Now')
      await expect.poll(() => display.told.length).toBe(3)
      // The refused attempt is listed as well: one long message, its short repeat, and the push by
      // hand. The last must be short at once, without another refusal.
      expect(display.told.map(({ bytes }) => bytes < 2000)).toEqual([false, true, true])
    })
})

test.describe('an hour', () => {
  const walk = { ...call, id: 'walk', title: 'Walk', startTime: '15:00' }
  test.use({ stored: planner([call, walk]) })

  test('of changes in two windows sends no more than one would, and the last one soon', async ({ page, context }) => {
    await enable(page)
    await isSent(page)
    await page.keyboard.press('Escape')
    const other = await context.newPage()
    await other.goto('/?layout=classic')
    // A real press waits for pictures, of which a covered window draws few.
    const tick = (window: Page, id: string) =>
      card(window, id)
        .getByRole('button', { name: /^Mark (in)?complete$/ })
        .dispatchEvent('click')
    // A push holds this lock, which windows of one origin share. Being granted it means that the
    // push is over, so the next minute doesn't begin in the middle of one.
    const endOfPush = (window: Page) => window.evaluate(() => navigator.locks.request('tolvane-trmnl-push', () => true))

    display.told = []
    for (let minute = 1; minute <= 60; minute++) {
      // Odd minutes tick in one window and even ones in the other. The clock belongs to the
      // context, so moving it through `page` moves both.
      const window = minute % 2 ? page : other
      await tick(window, 'call')
      await page.clock.fastForward(60_000)
      await endOfPush(window)
    }
    // Twelve in sixty minutes is one push every five minutes, for both windows together.
    expect(display.told.length).toBeLessThanOrEqual(12)
    await tick(page, 'walk')
    await page.clock.fastForward(5 * 60_000)
    // The call was toggled 60 times, an even number, and is open again. That leaves the walk as
    // the one task done.
    await expect.poll(() => display.told.at(-1)?.done).toEqual(['Walk'])
  })
})

test.describe('behind a proxy', () => {
  test.beforeEach(() => {
    process.env.RELAY_PASSWORD = 'open sesame'
  })
  // The environment outlives a test within the same worker process, so the password has to be
  // taken out again.
  test.afterEach(() => {
    delete process.env.RELAY_PASSWORD
  })

  test('the form asks for the key of the page’s own server', async ({ page }) => {
    await enable(page)
    const password = page.getByLabel('Password of this page’s server')
    await password.fill('open sesame')
    await password.press('Tab')
    await expect(password).toBeHidden()
    await press(page, 'Sync Now')
    await isSent(page)
    // One entry shows that the first attempt, made without the password, never reached the
    // display.
    expect(display.told).toHaveLength(1)
  })
})
