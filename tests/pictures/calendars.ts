/*
 * Pictures the calendar section of the settings and a timeline full of imported meetings. Scenes
 * made by section load a set of stored feeds, open the settings by the way that fits the screen,
 * take an optional further step and end with an accessibility check. The last scene skips the
 * settings and answers the calendar proxy itself. It shares its meetings with the scene that
 * imports a file.
 */
import type { Page } from '@playwright/test'
import { calendarOf } from '../feedServer'
import { expect, expectAccessible, longDone, openWith, phone } from '../fixture'
import { openTab, press } from '../gestures'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

const isPhone = (page: Page) => page.viewportSize()?.width === phone.viewport.width

/**
 * The fields come last, so that the choir's feed can replace enabled with false and the family's
 * can add a username.
 */
const feed = (id: string, name: string, color: string, fields = {}) => ({
  id,
  name,
  color,
  url: `https://cloud.example.com/remote.php/dav/calendars/marta/${id}/?export`,
  enabled: true,
  ...fields,
})
const feeds = {
  ...longDone,
  'dar-adarave-sync-url': 'https://calendar.example.com/calendar/ical/marta%40example.com/private-3f0c/basic.ics',
  'dar-adarave-primary-cal-meta': JSON.stringify({ name: 'Work', color: 'bg-teal-500', enabled: true }),
  'dar-adarave-ics-calendars': JSON.stringify([
    feed('family', 'Birthdays and anniversaries of the whole family, from both sides', 'bg-pink-500', {
      username: 'marta',
    }),
    feed('choir', '', 'bg-blue-600', { enabled: false }),
  ]),
  'dar-adarave-task-calendar-url': 'https://cloud.example.com/remote.php/dav/calendars/marta/tasks/?export',
  'dar-adarave-cal-sync-last-synced': '2026-03-11T08:15:00Z',
}

async function openSection(page: Page, stored: Record<string, string>) {
  await openWith(page, stored, '/?layout=classic')
  if (isPhone(page)) {
    await openTab(page, 'Settings')
    await press(page, 'App Settings')
  } else {
    await press(page, 'Settings')
    const section = page.getByRole('dialog').getByRole('button', { name: 'Calendar Sync' })
    // A click toggles the section, so it is pressed just when it is folded; pressing an open one
    // would close it.
    if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
  }
  await page.getByRole('button', { name: 'Add calendar' }).scrollIntoViewIfNeeded()
}

/**
 * For example, at(9, '0930', 15) gives a start of 20260309T093000 and a duration of PT15M. The
 * padding matters, since iCalendar dates need two digits for the day.
 */
const at = (day: number, time: string, minutes: number) =>
  `DTSTART;TZID=Europe/Berlin:202603${String(day).padStart(2, '0')}T${time}00\r\nDURATION:PT${minutes}M`
/**
 * The stand-ups fill five days in a row, and 11 March has two more meetings at set times. The
 * trade fair lasts whole days: as DTEND is exclusive in iCalendar, it covers 11 to 13 March and
 * not the 14th.
 */
const meetings = [
  ...[9, 10, 11, 12, 13].map(day => ({ title: `Stand-up ${day}`, lines: at(day, '0930', 15) })),
  { title: 'Quarterly review of everything that the whole department has planned', lines: at(10, '1100', 90) },
  { title: 'Call with Boston', lines: at(11, '1400', 45) },
  { title: 'Lunch with Marta', lines: at(11, '1200', 60) },
  { title: 'Interview', lines: at(12, '1400', 60) },
  { title: 'Trade fair', lines: 'DTSTART;VALUE=DATE:20260311\r\nDTEND;VALUE=DATE:20260314' },
]

const section = (name: string, stored: Record<string, string>, then?: Scene['open']): Scene => ({
  name,
  async open(page) {
    await openSection(page, stored)
    await then?.(page)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

/**
 * Returns a step for a scene. The instant scroll has ended when the step returns, whereas a smooth
 * one could still be moving in the picture.
 */
const showTop = (label: string) => (page: Page) =>
  page
    .getByLabel(label)
    .first()
    .evaluate(field => field.scrollIntoView({ block: 'start', behavior: 'instant' }))

export const scenes: Scene[] = [
  section('no calendars', longDone),
  section('feeds', feeds),
  section('a feed', feeds, async page => {
    await press(page, /^Birthdays/)
    // showTop only builds the step, so it has to be called with the page here.
    await showTop('Calendar address')(page)
  }),
  section('task calendar', feeds, showTop('Task Calendar URL')),
  section('a calendar is removed', feeds, async page => {
    await press(page, 'Work')
    await press(page, 'Remove calendar')
    // The question may have either dialog role, and the settings can be an open dialog themselves.
    // The last match is the one later in the document.
    await expect(page.getByRole('alertdialog').or(page.getByRole('dialog')).last()).toContainText('Work')
  }),
  section('a file is imported', longDone, async page => {
    const name = 'Calendar of the whole family, with all birthdays.ics'
    const buffer = Buffer.from(calendarOf(meetings))
    await page.locator('input[type=file]').first().setInputFiles({ name, mimeType: 'text/calendar', buffer })
    await expect(page.getByRole('dialog', { name: 'Import Calendar' })).toBeVisible()
  }),
  {
    name: 'days full of meetings',
    async open(page) {
      // Set before loading, so that the planner's first requests already get the meetings.
      await page.route('**/api/calendar-proxy/**', route => route.fulfill({ body: calendarOf(meetings) }))
      // Drops the addresses of the main and the task calendar. Of the two feeds that remain, just
      // the family's is enabled, which matters because the route gives each request the same
      // meetings.
      const { 'dar-adarave-sync-url': _, 'dar-adarave-task-calendar-url': __, ...family } = feeds
      await openWith(page, family, '/?layout=classic')
      if (isPhone(page)) await openTab(page, 'Timeline')
      await expect(page.locator('[data-date-column]').getByText('Call with Boston').first()).toBeVisible()
    },
  },
]
