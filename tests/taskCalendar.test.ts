/*
 * Checks how to-dos of a CalDAV calendar behave in the planner: one is ticked and reopened on a
 * single page, then two devices in different time zones share a calendar and a WebDAV file. Each
 * test starts its own servers, puts its to-dos there by plain HTTP and opens the planner with a
 * prepared local store. It then compares the cards, that store and the text on the server. What a
 * click does to the server arrives later than the click, so it is polled for.
 */
import type { Page } from '@playwright/test'
import type { Task } from '../src/tasks'
import { expect, guest, openWith, readStored, test } from './fixture'
import { hasRadicale, startRadicale } from './radicaleServer'
import { newDevice, openPlanner, webdavDevice } from './syncSteps'
import { startWebdavServer } from './webdavServer'

/** Who has none sees the introduction. */
const own = { id: 'own', title: 'Buy a calendar', date: '2026-03-12', startTime: '10:00', duration: 30 }
const wednesday = (date: string) => ({
  id: `todo:water-${date}`,
  title: 'Water the plants',
  date,
  startTime: '10:30',
  duration: 15,
  color: 'task-calendar',
  imported: true,
  isTaskCalendar: true,
  isRecurringSeries: true,
  importSource: 'sync',
  icalUid: 'water',
  notes: 'Not the cactus',
  completed: false,
})

test('a to-do is ticked on its server, and opened there again by undo', async ({ page }) => {
  test.skip(!hasRadicale, 'needs Radicale')
  const server = await startRadicale()
  // Kept as one string, because the checks below look for it as a whole in the server's file.
  // `X-OTHER` shows that a property which the planner has no use for survives the rewrite.
  const todo = [
    'BEGIN:VTODO',
    'DTSTAMP:20260101T000000Z',
    'DUE;TZID=Europe/Berlin:20260311T103000',
    'RRULE:FREQ=WEEKLY',
    'SUMMARY:Water the plants',
    'UID:water',
    'X-OTHER:kept',
    'END:VTODO',
  ].join('\r\n')
  const headers = { Authorization: `Basic ${btoa(`${server.user.username}:${server.user.appPassword}`)}` }
  const address = `${server.calendar}/water.ics`
  const body = `BEGIN:VCALENDAR\r\nVERSION:2.0\r\nPRODID:other\r\n${todo}\r\nEND:VCALENDAR\r\n`
  await fetch(address, { method: 'PUT', headers, body })
  const held = async () => (await fetch(address, { headers })).text()

  const stored = {
    ...guest,
    'dar-adarave-tasks': JSON.stringify([own, wednesday('2026-03-11'), wednesday('2026-03-18')]),
    'dar-adarave-task-calendar-auth': JSON.stringify({ ...server.user, caldavBaseUrl: server.calendar }),
  }
  await openWith(page, stored, '/?layout=classic&view=day')
  const card = page.locator('[data-date-column]').getByRole('group', { name: 'Water the plants' })
  await expect(card).not.toHaveAttribute('draggable', 'true')
  await card.getByRole('button', { name: 'Mark complete' }).click()
  // Ticking a weekly to-do moves it on by a week instead of closing it: the due date goes from
  // 20260311 to 20260318, and all other lines must stay as they were.
  await expect.poll(held).toContain(todo.replace('20260311', '20260318'))
  expect(await readStored(page, 'dar-adarave-task-completed-uids')).toEqual(['water::2026-03-11'])
  await page.getByRole('status').getByRole('button', { name: 'Undo' }).click()
  await expect.poll(held).toContain(todo)
  await expect(card.getByRole('button', { name: 'Mark complete' })).toBeVisible()

  // What else was changed here, the next refresh would take back.
  await page.goto('/?layout=classic&view=sched')
  const row = page.locator('[data-sched-task="todo:water-2026-03-11"]')
  await expect(row.getByRole('button', { name: 'Mark complete' })).toBeVisible()
  // The pattern finds names that begin with "Edit" and names with "tomorrow" anywhere in them.
  await expect(row.getByRole('button', { name: /^Edit|tomorrow/i })).toHaveCount(0)
  await server.stop()
})

test('two devices in different time zones share a list and a file, and leave them in peace', async ({
  browser,
  address,
  now,
}) => {
  test.skip(!hasRadicale, 'needs Radicale')
  const [calendars, files] = [await startRadicale(), await startWebdavServer()]
  const headers = { Authorization: `Basic ${btoa(`${calendars.user.username}:${calendars.user.appPassword}`)}` }
  const todo = (uid: string, title: string, due: string) =>
    `BEGIN:VTODO\r\nDTSTAMP:20260101T000000Z\r\nUID:${uid}\r\nSUMMARY:${title}\r\nDUE;TZID=Europe/Berlin:${due}\r\nEND:VTODO`
  // Berlin is five hours ahead of New York on this date. 18:00 in Berlin is 13:00 there, and 00:30
  // on 12 March is still 19:30 on 11 March, so the second to-do falls on different days.
  for (const [uid, title, due] of [
    ['water', 'Water', '20260311T180000'],
    ['night', 'Call Boston', '20260312T003000'],
  ] as const) {
    const body = `BEGIN:VCALENDAR\r\nVERSION:2.0\r\nPRODID:other\r\n${todo(uid, title, due)}\r\nEND:VCALENDAR\r\n`
    await fetch(`${calendars.calendar}/${uid}.ics`, { method: 'PUT', headers, body })
  }
  // A context of its own gives each device its own local store, so the two can meet only through
  // the servers.
  const openIn = async (timezoneId: string) => {
    const stored = {
      ...webdavDevice(files, now),
      'dar-adarave-task-calendar-url': `${calendars.calendar}/`,
      'dar-adarave-task-calendar-auth': JSON.stringify({ ...calendars.user, caldavBaseUrl: calendars.calendar }),
    }
    const context = await newDevice(browser, { address, now, stored, timezoneId })
    const page = await context.newPage()
    await openPlanner(page)
    return page
  }
  const [berlin, boston] = [await openIn('Europe/Berlin'), await openIn('America/New_York')]
  const card = (page: Page, title: string) =>
    page.locator('[data-date-column="2026-03-11"]').getByRole('group', { name: title })
  // Sorted by title, as the devices may hold the list in different orders. `lastModified` is
  // compared too, so a device that merely stamps a to-do anew counts as different.
  const todosOf = async (page: Page) => {
    const tasks: Task[] = await readStored(page, 'dar-adarave-tasks')
    const todos = tasks.filter(task => task.imported).toSorted((one, other) => (one.title < other.title ? -1 : 1))
    return todos.map(({ title, completed, ...todo }) => [title, completed, todo.id, todo.startTime, todo.lastModified])
  }
  // The jump of the page's clock sets off what is due within 15 minutes; the 500 ms are real time,
  // in which the servers can answer.
  const passQuarterHour = async () => {
    for (const page of [berlin, boston]) {
      await page.clock.fastForward(15 * 60_000)
      await page.waitForTimeout(500)
    }
  }
  await expect(card(berlin, 'Water')).toHaveAttribute('aria-description', /^6:00/)
  await expect(card(boston, 'Water')).toHaveAttribute('aria-description', /^1:00/)
  await expect(card(berlin, 'Call Boston')).toHaveCount(0)
  await card(boston, 'Call Boston').getByRole('button', { name: 'Mark complete' }).click()
  await expect
    .poll(async () => (await fetch(`${calendars.calendar}/night.ics`, { headers })).text())
    .toContain('STATUS:COMPLETED')
  // A change may need several rounds to reach the other device, so a failed try lets another
  // quarter of an hour pass.
  await expect(async () => {
    await passQuarterHour()
    const todos = await todosOf(berlin)
    expect(todos.map(([title, completed]) => `${title} ${completed}`)).toEqual(['Call Boston true', 'Water false'])
    expect(await todosOf(boston)).toEqual(todos)
  }).toPass()

  const writes = () => files.log.filter(line => line.startsWith('PUT 2')).length
  const before = writes()
  // Two rounds, so that Berlin also gets a turn after Boston's and could answer a write of
  // Boston's with one of its own.
  await passQuarterHour()
  await passQuarterHour()
  expect(writes()).toBe(before)
  for (const page of [berlin, boston]) await page.context().close()
  files.stop()
  await calendars.stop()
})
