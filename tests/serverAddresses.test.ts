/*
 * Types addresses of servers into the settings and checks, from the side of local servers, what is
 * asked for and when. An address in the middle of being typed must neither be stored nor called,
 * even if the window is left and time passes; Enter or Tab completes it. Emptying the address of
 * the task calendar asks before its tasks go, and the main calendar goes only by its own button.
 * Both tests move the page's storage, the field and the server along together, so their steps
 * depend on the order.
 */
import type { Page } from '@playwright/test'
import { startDisplayServer } from './displayServer'
import { calendarOf, startFeedServer } from './feedServer'
import { expect, guest, longDone, openWith, readStored, test, wholeBrowser } from './fixture'
import { press, visitOtherWindow } from './gestures'

test.use(wholeBrowser)

/**
 * The calendar is left open at its end; the test that serves it adds the closing line.
 */
const todos = ['BEGIN:VCALENDAR', 'BEGIN:VTODO', 'UID:water', 'SUMMARY:Water', 'DUE:20260311T100000Z', 'END:VTODO']

async function openSection(page: Page, name: string) {
  await press(page, 'Settings')
  const section = page.getByRole('dialog').getByRole('button', { name })
  // Enter toggles the section, so pressing it on one that is already open would hide the fields.
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.press('Enter')
}

test('half an address is asked by nobody while the rest is copied elsewhere', async ({ page }) => {
  const [display, calendars] = [await startDisplayServer(), await startFeedServer()]
  // Only the full path has a feed; a request for the beginning of it would show in the list of
  // what was asked.
  calendars.feeds.set('/work', calendarOf([]))
  const config = { enabled: true, webhookUrl: 'http://127.0.0.1:1/hook', apiKey: 's3cret' }
  await openWith(
    page,
    { ...guest, ...longDone, 'dar-adarave-trmnl-config': JSON.stringify(config) },
    '/?layout=classic',
  )
  const stored = () => readStored(page, 'dar-adarave-trmnl-config')

  await openSection(page, 'TRMNL Dashboard')
  const webhook = page.getByLabel('Webhook URL')
  // Without its path this is still a well-formed URL, so its form alone cannot tell that it is
  // unfinished.
  const half = display.address.replace('/hook', '')
  await webhook.fill(half)
  await visitOtherWindow(page)
  // Sixteen minutes pass with the field still half filled, and neither the server nor the store
  // may have heard of it.
  await page.clock.fastForward(16 * 60_000)
  expect([display.told, (await stored()).webhookUrl]).toEqual([[], config.webhookUrl])
  await expect(webhook).toHaveValue(half)
  // Puts the caret behind what is there, so that the rest completes the address.
  await webhook.press('End')
  await page.keyboard.type('/hook')
  await page.keyboard.press('Enter')
  await page.clock.fastForward(16 * 60_000)
  await expect.poll(() => display.told.length).toBeGreaterThan(0)
  // The key belongs to the display before.
  expect(display.told[0]?.login).toBeUndefined()

  await page.keyboard.press('Escape')
  await openSection(page, 'Calendar Sync')
  await press(page, 'Add calendar')
  const address = page.getByLabel('Calendar address')
  await address.fill(`${calendars.address}/wo`)
  await visitOtherWindow(page)
  await expect(address).toHaveValue(`${calendars.address}/wo`)
  expect(calendars.asked).toEqual([])
  await address.press('End')
  await page.keyboard.type('rk')
  await page.keyboard.press('Tab')
  await expect.poll(() => calendars.asked.length).toBeGreaterThan(0)
  // The beginning must not have been asked for on the way to the full address either.
  expect(calendars.asked.map(({ path }) => path)).not.toContain('/wo')
  display.stop()
  calendars.stop()
})

test('an emptied address takes no calendar away unasked', async ({ page }) => {
  const server = await startFeedServer()
  server.feeds.set('/main', calendarOf([]))
  server.feeds.set('/tasks', [...todos, 'END:VCALENDAR'].join('\r\n'))
  // The address carries a query, while the feed is kept under the path alone.
  const address = `${server.address}/tasks?export`
  const texts = {
    'dar-adarave-sync-url': `${server.address}/main`,
    'dar-adarave-task-calendar-url': address,
  }
  await openWith(page, { ...guest, ...longDone, ...texts }, '/?layout=classic')
  // The address is stored as bare text, so it is read without parsing.
  const kept = () => page.evaluate(() => localStorage.getItem('dar-adarave-task-calendar-url'))
  const titles = async () => (await readStored(page, 'dar-adarave-tasks')).map(({ title }: { title: string }) => title)
  await expect.poll(titles).toContain('Water')
  await openSection(page, 'Calendar Sync')
  const field = page.getByLabel('Task Calendar URL')
  await field.fill('')
  // Closing the dialog on an emptied field counts as no decision: the old address stays and no
  // question is put.
  await page.keyboard.press('Escape')
  await expect(field).toBeHidden()
  expect(await kept()).toBe(address)

  await openSection(page, 'Calendar Sync')
  await field.fill('')
  await page.keyboard.press('Tab')
  const question = page.getByRole('dialog', { name: 'Remove the task calendar?' })
  await question.getByText('Cancel').click()
  // Cancel brings the address back into the field, and the tasks have never left.
  await expect(field).toHaveValue(address)
  expect(await titles()).toContain('Water')
  await field.fill('')
  await page.keyboard.press('Tab')
  // Without the exact match, the title of the question would fit too.
  await question.getByText('Remove', { exact: true }).click()
  await expect.poll(kept).toBe('')
  await expect.poll(titles).not.toContain('Water')

  // The main calendar has a row until it is removed.
  await page.getByRole('button', { name: new URL(address).host }).click()
  const main = page.getByLabel('Calendar address')
  await main.fill('')
  await page.keyboard.press('Tab')
  // Emptied and left, the row still stands, and it does so after the settings are opened again.
  await expect(main).toBeVisible()
  await page.keyboard.press('Escape')
  await openSection(page, 'Calendar Sync')
  await expect(main).toBeVisible()
  await press(page, 'Remove calendar')
  await expect(main).toBeHidden()
  server.stop()
})
