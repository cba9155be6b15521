import { expect, guest, openWith, readStored, test } from './fixture'
import { hasRadicale, startRadicale } from './radicaleServer'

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
  await expect.poll(held).toContain(todo.replace('20260311', '20260318'))
  expect(await readStored(page, 'dar-adarave-task-completed-uids')).toEqual(['water::2026-03-11'])
  await page.getByRole('status').getByRole('button', { name: 'Undo' }).click()
  await expect.poll(held).toContain(todo)
  await expect(card.getByRole('button', { name: 'Mark complete' })).toBeVisible()

  // What else was changed here, the next refresh would take back.
  await page.goto('/?layout=classic&view=sched')
  const row = page.locator('[data-sched-task="todo:water-2026-03-11"]')
  await expect(row.getByRole('button', { name: 'Mark complete' })).toBeVisible()
  await expect(row.getByRole('button', { name: /^Edit|tomorrow/i })).toHaveCount(0)
  await server.stop()
})
