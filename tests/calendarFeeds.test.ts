/*
 * Checks how calendars from a feed server appear in the planner's days, from typing in an address
 * to failures, moved series and a password in between. Each test gets a fresh server, whose
 * `feeds` and `faults` are set by path, before the page asks or between two syncs. The helpers
 * open the calendar settings, find a title within the day columns, and start a sync to read its
 * message. Syncs are also provoked by moving the page's clock on by 15 minutes. The results are
 * read from the page, from its storage and from the requests in `asked`.
 */
import type { Page } from '@playwright/test'
import { calendarOf, startFeedServer } from './feedServer'
import { expect, expectAccessible, guest, longDone, openWith, phone, readStored, test } from './fixture'
import { openTab, press } from './gestures'
import { openCloudSync } from './openCloudSync'

let server: Awaited<ReturnType<typeof startFeedServer>>
test.beforeEach(async () => {
  server = await startFeedServer()
})
test.afterEach(() => server.stop())
test.use({ stored: { ...guest, ...longDone }, timezoneId: 'Europe/Berlin' })

/**
 * `start` holds whatever follows `DTSTART;`, zone included: `TZID=Europe/Berlin:20260311T100000`
 * makes a meeting from 10:00 to 10:30.
 */
const meeting = (title: string, start: string) => ({ title, lines: `DTSTART;${start}\r\nDURATION:PT30M` })
const card = (page: Page, title: string) => page.locator('[data-date-column]').getByText(title)
const notice = (page: Page) => page.getByRole('dialog', { name: /^Calendar Sync/ })

async function openCalendars(page: Page) {
  await press(page, 'Settings')
  const section = page.getByRole('dialog').getByRole('button', { name: 'Calendar Sync' })
  // Pressed just when the section is closed, since a press on an open one would close it.
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.press('Enter')
}

/**
 * Closes the message before it returns, so that the next call cannot read an old one.
 */
async function refresh(page: Page) {
  await press(page, 'Sync Now')
  await expect(notice(page)).toBeVisible()
  const message = (await notice(page).textContent()) ?? ''
  await page.keyboard.press('Escape')
  await expect(notice(page)).toBeHidden()
  return message
}

test('by keys alone: a calendar with a login stands in the day, and leaves it again', async ({ page }) => {
  const logged: string[] = []
  // Gathered from before the first load, so that the check at the end covers what the page logs
  // all along.
  page.on('console', message => logged.push(message.text()))
  // On this day New York is on summer time and Berlin is not yet, so they are five hours apart:
  // 9:00 there is 14:00 here, the 2:00 expected below.
  server.feeds.set('/dav/work', calendarOf([meeting('Call with Boston', 'TZID=America/New_York:20260311T090000')]))
  server.faults.set('/dav/work', 'login')
  await page.goto('/?layout=classic')
  await openCalendars(page)
  await page.getByRole('button', { name: 'Add calendar' }).press('Enter')
  const row = page.getByRole('listitem').filter({ has: page.getByLabel('Calendar address') })
  await expect(row.getByLabel('Name')).toBeFocused()
  await page.keyboard.type('Work')
  await row.getByLabel('Calendar address').focus()
  await page.keyboard.type(`${server.address}/dav/work`)
  // No half-typed address is asked.
  expect(server.asked).toEqual([])
  await page.keyboard.press('Tab')
  await expect(row.getByLabel('Username')).toBeFocused()
  await page.keyboard.type('ann')
  await page.keyboard.press('Tab')
  await page.keyboard.type('correct-horse')
  await page.keyboard.press('Tab')
  await row.getByRole('button', { name: 'Teal' }).press('Enter')
  await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  // Polled, as the request may leave a moment after the choice of colour. `?export` is not in what
  // was typed; the page adds it.
  await expect
    .poll(() => server.asked.at(-1))
    .toMatchObject({
      path: '/dav/work?export',
      authorization: `Basic ${btoa('ann:correct-horse')}`,
    })
  await expect(row.getByLabel('Calendar address')).toHaveValue(`${server.address}/dav/work?export`)
  const stored = JSON.stringify(await readStored(page, 'dar-adarave-ics-calendars'))
  expect(stored).toMatch(/"password":"sealed:/)
  await page.keyboard.press('Escape')
  await expect(card(page, 'Call with Boston')).toHaveCount(1)
  await expect(page.getByRole('region', { name: 'Today' })).toContainText('2:00')
  expect(JSON.stringify(await readStored(page, 'dar-adarave-tasks'))).not.toContain('Boston')
  expect(logged.join('\n')).not.toMatch(/correct-horse|sealed:/)

  await openCalendars(page)
  await page.getByRole('button', { name: 'Work', exact: true }).press('Enter')
  await page.getByRole('button', { name: 'Remove calendar' }).press('Enter')
  await page.getByRole('button', { name: 'Remove', exact: true }).press('Enter')
  await expect(row).toHaveCount(0)
  await page.keyboard.press('Escape')
  await expect(card(page, 'Call with Boston')).toHaveCount(0)
})

test('the form of the first calendar is there, and a login in its address opens it without being told', async ({
  page,
}) => {
  const row = page.getByRole('listitem').filter({ has: page.getByLabel('Calendar address') })
  const storedCalendars = () => readStored(page, 'dar-adarave-ics-calendars')
  server.feeds.set('/dav/work', calendarOf([meeting('Stand-up', 'TZID=Europe/Berlin:20260311T100000')]))
  server.faults.set('/dav/work', 'login')
  await page.goto('/?layout=classic')
  await press(page, 'Calendar Sync')
  await expect(row).toHaveCount(1)
  await expect(page.getByRole('button', { name: 'Remove calendar' })).toBeHidden()
  await row.getByRole('button', { name: 'Teal' }).click()
  await press(page, 'Add calendar')
  await expect(row.getByLabel('Name')).toBeFocused()
  // A chosen colour alone makes no calendar: without an address nothing is stored.
  expect(await storedCalendars()).toEqual([])
  await page.keyboard.type('Work')
  // `%40` stands for `@` in a login within an address, so the server must be sent `c@rrect-horse`.
  await row.getByLabel('Calendar address').fill(`${server.address.replace('//', '//ann:c%40rrect-horse@')}/dav/work`)
  // As if that finished the form.
  await press(page, 'Add calendar')
  await expect(row.getByLabel('Calendar address')).toHaveValue(`${server.address}/dav/work?export`)
  await expect(row).toHaveCount(1)
  expect(server.asked.at(-1)?.authorization).toBe(`Basic ${btoa('ann:c@rrect-horse')}`)
  await expect.poll(storedCalendars).toMatchObject([{ name: 'Work', color: 'bg-teal-500', username: 'ann' }])
  // Leaves out the start of the password, so that both spellings, with `@` and with `%40`, would
  // be found.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('rrect-horse')
  await page.keyboard.press('Escape')
  await expect(card(page, 'Stand-up')).toHaveCount(1)

  await openCalendars(page)
  await press(page, 'Work')
  await press(page, 'Remove calendar')
  await page.getByRole('button', { name: 'Remove', exact: true }).click()
  await expect(row).toHaveCount(0)
  await press(page, 'Add calendar')
  await expect(row.getByLabel('Name')).toBeFocused()
})

test('a calendar that fails by itself is named at the sign and in the settings until it is back', async ({ page }) => {
  // The name serves as id and path, too, so a fault for one calendar is set by its name.
  const feedOf = (name: string) => ({ id: name, name, url: `${server.address}/${name}?export`, enabled: true })
  for (const name of ['Shifts', 'Work'])
    server.feeds.set(`/${name}`, calendarOf([meeting(name, 'TZID=Europe/Berlin:20260311T100000')]))
  const feeds = JSON.stringify(['Shifts', 'Work'].map(feedOf))
  await openWith(page, { 'dar-adarave-ics-calendars': feeds }, '/?layout=classic')
  const sign = page.getByRole('button', { name: 'Sync Calendars' })
  const settings = page.getByRole('dialog', { name: 'Settings' })
  // One event of two is counted, as the failing calendar's is left out. The closing quote and `$`
  // make sure that no second calendar is named.
  const [synced, failed] = [/Last synced/, /Synced: 1 event — failed: calendar "Shifts"$/]
  // Compares the expressions themselves, so `told` has to be `synced` or `failed` and not an equal
  // copy. The other of the two must be absent.
  const expectState = async (color: 'red' | 'green', told: RegExp) => {
    await expect(sign).toHaveAttribute('title', told)
    await expect(sign.locator(`.bg-${color}`)).toBeVisible()
    await openCalendars(page)
    await expect(settings.getByRole('button', { name: 'Calendar Sync' }).locator(`.bg-${color}`)).toBeVisible()
    for (const text of [synced, failed]) await expect(settings.getByText(text)).toHaveCount(text === told ? 1 : 0)
    await page.keyboard.press('Escape')
  }
  await expectState('green', synced)
  server.faults.set('/Shifts', 'login')
  // Brings the next sync by the clock, without a press on a button; hence no message may pop up
  // either.
  await page.clock.fastForward(15 * 60_000)
  await expectState('red', failed)
  await expect(notice(page)).toBeHidden()

  // With no network both calendars fail, so none is to blame by itself: the sign is red, but it
  // names no calendar.
  await page.context().setOffline(true)
  await page.clock.fastForward(15 * 60_000)
  await expectState('red', synced)
  await page.context().setOffline(false)
  server.faults.delete('/Shifts')
  await page.clock.fastForward(15 * 60_000)
  await expectState('green', synced)
})

test('over plain HTTP, where browsers hide some functions, a calendar is shown', async ({ page, address }) => {
  const body = calendarOf([meeting('Stand-up', 'TZID=Europe/Berlin:20260311T100000')])
  // The page comes from the `address` of the test but under a host name that is not local, as
  // browsers count plain HTTP on the local machine as secure. Requests to `/api/` get the calendar
  // at once.
  await page.route('http://planner.lan/**', async route => {
    const { pathname, search } = new URL(route.request().url())
    if (pathname.startsWith('/api/')) return route.fulfill({ body })
    await route.fulfill({ response: await route.fetch({ url: `${address}${pathname}${search}` }) })
  })
  const stored = { ...guest, ...longDone, 'dar-adarave-sync-url': 'https://calendar.example.com/work.ics?export' }
  await openWith(page, stored, 'http://planner.lan/?layout=classic')
  // Makes sure of the premise: in a secure context the test would prove nothing.
  expect(await page.evaluate('isSecureContext')).toBe(false)
  await expect(card(page, 'Stand-up')).toHaveCount(1)
})

test('what was written on appointments is there again once the address of their calendar is', async ({ page }) => {
  server.feeds.set('/work', calendarOf([meeting('Stand-up', 'TZID=Europe/Berlin:20260311T100000')]))
  const address = `${server.address}/work?export`
  await openWith(page, { 'dar-adarave-sync-url': address }, '/?layout=classic')
  const standUp = page.locator('[data-date-column]').getByRole('group', { name: 'Stand-up' })
  await standUp.getByRole('button', { name: /notes/ }).click()
  await page.keyboard.type('Bring cake')
  await page.keyboard.press('Escape')
  const field = page.getByLabel('Calendar address')
  // Emptying the address takes the appointment away, and typing it again brings it back; the note
  // must outlive the gap.
  for (const typed of ['', address]) {
    await openCalendars(page)
    if (typed === '') await page.getByRole('button', { name: '127.0.0.1' }).click()
    await field.fill(typed)
    await field.press('Tab')
    await page.keyboard.press('Escape')
    await expect(standUp).toHaveCount(typed ? 1 : 0)
  }
  await standUp.getByRole('button', { name: /notes/ }).click()
  await expect(standUp).toContainText('Bring cake')
})

test('a fair of three days is there on each, and a note goes along when its series is moved', async ({ page }) => {
  const berlin = (name: string, time: string) => `${name};TZID=Europe/Berlin:${time}`
  // A weekly series from 4 March falls on the 11th; from 5 March it falls on the 12th. So a new
  // date moves each occurrence by a day.
  const choirOn = (date: string) =>
    calendarOf([
      { title: 'Fair', lines: `${berlin('DTSTART', '20260310T180000')}\r\n${berlin('DTEND', '20260312T110000')}` },
      { title: 'Choir', lines: `${berlin('DTSTART', `${date}T150000`)}\r\nRRULE:FREQ=WEEKLY` },
    ])
  server.feeds.set('/choir', choirOn('20260304'))
  const feeds = [{ id: 'a', name: 'Choir', url: `${server.address}/choir?export`, enabled: true }]
  await openWith(page, { 'dar-adarave-ics-calendars': JSON.stringify(feeds) }, '/?layout=classic')
  const on = (date: string, title: string) =>
    page.locator(`[data-date-column="2026-03-${date}"]`).getByRole('group', { name: title })
  // The fair lasts from the 10th at 18:00 to the 12th at 11:00. Its share of the 11th starts at
  // midnight, written 12:00, and that of the 12th ends at 11:00.
  await expect(on('11', 'Fair')).toHaveAttribute('aria-description', /^12:00/)
  await expect(on('12', 'Fair')).toHaveAttribute('aria-description', /11:00/)

  await on('11', 'Choir').getByRole('button', { name: /notes/ }).click()
  await page.keyboard.type('Bring cake')
  await page.keyboard.press('Escape')
  // The array makes the whole key one name, and polling waits for the note to be stored before the
  // series moves.
  await expect.poll(() => readStored(page, 'dar-adarave-event-notes')).toHaveProperty(['a:Choir-2026-03-11'])
  server.feeds.set('/choir', choirOn('20260305'))
  await page.clock.fastForward(15 * 60_000)
  await expect(on('11', 'Choir')).toHaveCount(0)
  await on('12', 'Choir').getByRole('button', { name: /notes/ }).click()
  await expect(on('12', 'Choir')).toContainText('Bring cake')
})

test.describe('with two calendars', () => {
  test.use({ serviceWorkers: 'allow' })

  test('whatever a server does instead, its events stay and the message names it', async ({ page }) => {
    const path = '/secret-token/family'
    const family = calendarOf([meeting('Dinner', 'TZID=Europe/Berlin:20260311T190000')])
    server.feeds.set(path, family)
    server.feeds.set('/work', calendarOf([meeting('Stand-up', 'TZID=Europe/Berlin:20260311T100000')]))
    const feed = (id: string, name: string, at: string) => ({ id, name, url: `${server.address}${at}`, enabled: true })
    // Runs at each load, the later reload too, and so sets the calendars just where none are
    // stored; what the page has saved since is kept.
    await page.addInitScript(
      feeds => {
        if (!localStorage.getItem('dar-adarave-ics-calendars')) localStorage.setItem('dar-adarave-ics-calendars', feeds)
      },
      JSON.stringify([feed('a', 'Family', path), feed('b', 'Work', '/work?export')]),
    )
    await page.goto('/?layout=classic')
    await expect(card(page, 'Dinner')).toHaveCount(1)
    await openCalendars(page)
    expect(await refresh(page)).toContain('Synced: 2 events')
    // Entries whose keys speak of an edit or update; they must be the same after all these syncs.
    const stamps = () =>
      page.evaluate(() => Object.entries(localStorage).filter(([key]) => /updated-at|local-edit|modified/.test(key)))
    const before = await stamps()

    for (const fault of ['moved', undefined] as const) {
      if (fault) server.faults.set(path, fault)
      else server.faults.delete(path)
      expect(await refresh(page)).toContain('Synced: 2 events')
    }
    for (const fault of ['web page', 'cut', 'gone', 'login'] as const) {
      server.faults.set(path, fault)
      // The fault is given as the message of the check, so a failure tells which of the four it
      // was.
      expect(await refresh(page), fault).toContain('failed: calendar "Family"')
    }
    server.faults.delete(path)
    // A new event begins each day and lasts 730 days, so from the start on they pile up until some
    // 730 lie on a single day.
    const endless = 'DTSTART;VALUE=DATE:20260311\r\nDURATION:P730D\r\nRRULE:FREQ=DAILY'
    server.feeds.set(path, calendarOf([{ title: 'Spam', lines: endless }]))
    expect(await refresh(page)).toContain('failed: calendar "Family"')
    const tooLarge = page.getByRole('listitem').filter({ hasText: 'Family' }).getByText('holds too much')
    await expect(tooLarge).toBeVisible()
    server.feeds.set(path, family)
    expect(await refresh(page)).toContain('Synced: 2 events')
    await expect(tooLarge).toBeHidden()
    expect(await stamps()).toEqual(before)

    // A slow one holds up nobody else.
    server.faults.set(path, 'slow')
    server.feeds.set('/work', calendarOf([meeting('Lunch', 'TZID=Europe/Berlin:20260311T120000')]))
    await press(page, 'Sync Now')
    // Two seconds are all it gets, as the quick calendar must not wait for the slow one. The
    // message afterwards counts both.
    await expect(card(page, 'Lunch')).toHaveCount(1, { timeout: 2000 })
    await expect(card(page, 'Dinner')).toHaveCount(1)
    await expect(notice(page)).toContainText('Synced: 2 events')

    // With the server gone, the events after the reload can come from nowhere but what the browser
    // kept.
    server.stop()
    await page.reload()
    await expect(card(page, 'Dinner')).toHaveCount(1)
    await expect(card(page, 'Lunch')).toHaveCount(1)
  })
})

test.describe('behind a proxy', () => {
  test.beforeEach(() => {
    // Set in the process of the tests and taken out afterwards, as later tests in the same process
    // would inherit it.
    process.env.RELAY_PASSWORD = 'open sesame'
  })
  test.afterEach(() => {
    delete process.env.RELAY_PASSWORD
  })

  test('the password of the page’s own server is typed once, and opens every way to others', async ({ page }) => {
    server.feeds.set('/work', calendarOf([meeting('Stand-up', 'TZID=Europe/Berlin:20260311T100000')]))
    await page.goto('/?layout=classic')
    await openCalendars(page)
    await press(page, 'Add calendar')
    await page.getByLabel('Calendar address').fill(`${server.address}/work?export`)
    await page.keyboard.press('Tab')
    const password = page.getByLabel('Password of this page’s server')
    // A wrong guess first, sent by Enter; the right one is then sent by leaving the field. Both
    // ways have to work.
    await password.fill('guessed')
    await password.press('Enter')
    await expect(page.getByText('That server doesn’t accept it.')).toBeVisible()
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
    await password.fill('open sesame')
    await password.press('Tab')
    await expect(password).toBeHidden()
    await page.keyboard.press('Escape')
    await expect(card(page, 'Stand-up')).toHaveCount(1)
    expect(await page.evaluate(() => localStorage.getItem('tolvane-relay-key'))).toMatch(/^sealed:/)

    // Also the form of the synced file asks for it no more.
    await page.reload()
    await openCloudSync(page)
    await page.getByRole('switch', { name: 'Sync via WebDAV' }).check()
    await page.getByLabel('Provider').selectOption('webdav')
    await page.getByLabel('WebDAV URL').fill(server.address)
    await page.getByLabel('Username').fill('ann')
    await page.getByLabel('Password / App Password').fill('correct-horse')
    await press(page, 'Test Connection')
    await expect(page.getByText('Connection successful!')).toBeVisible()
    await expect(password).toBeHidden()
  })
})

test.describe('on a phone', () => {
  test.use(phone)

  test('an appointment says when and where it is', async ({ page }) => {
    // In calendar files a line break in a text is written `\n` and a comma `\,`. The sheet joins
    // the two lines by a comma: `Town hall, Main St 12, Bonn`.
    const lines =
      'DTSTART;TZID=Europe/Berlin:20260311T100000\r\nDURATION:PT30M\r\nLOCATION:Town hall\\nMain St 12\\, Bonn'
    // Starts the day before and ends the day after, so it covers the whole of the 11th and is
    // shown as `All Day`.
    const fair = { title: 'Fair', lines: 'DTSTART:20260310T080000\r\nDTEND:20260312T180000\r\nLOCATION:Hall 3' }
    server.feeds.set('/work', calendarOf([{ title: 'Wedding', lines }, fair]))
    await openWith(page, { 'dar-adarave-sync-url': `${server.address}/work?export` }, '/?layout=classic')
    await openTab(page, 'Timeline')
    await card(page, 'Fair').tap()
    await expect(page.getByRole('dialog', { name: 'Fair' })).toContainText('All Day · Hall 3')
    await page.keyboard.press('Escape')
    await card(page, 'Wedding').tap()
    const sheet = page.getByRole('dialog', { name: 'Wedding' })
    await expect(sheet).toContainText(/10:00.* – 10:30.* · Town hall, Main St 12, Bonn/)
  })

  test('an address that other programs publish is read as HTTPS', async ({ page }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Settings')
    await press(page, 'App Settings')
    await page.getByRole('button', { name: 'Add calendar' }).tap()
    const address = page.getByLabel('Calendar address')
    // The scheme is written in mixed case, which the change to `https` must not mind; host, port
    // and path stay as they are.
    await address.fill('WebCal://127.0.0.1:1/feed.ics')
    await expect(address).toHaveValue('https://127.0.0.1:1/feed.ics')
    await expectAccessible(page)
  })
})
