/*
 * Fakes the bridge objects through which the planner talks to a desktop or phone shell. openOn
 * puts the choice of shell into sessionStorage by an init script, and device reads it there to
 * decide which bridge to build. Events are worked out anew for each date asked for, with accepted
 * changes laid over them. The calls noted by installBridges let a test see what the page last
 * sent.
 */
import type { Page } from '@playwright/test'
import { installBridges } from './fixture'

/** A device with two calendars: a meeting each weekday, a trip of three days, and a concert next month. */
function device() {
  const { shell, refuses } = JSON.parse(sessionStorage.getItem('device') ?? '{}')
  const of = (calendarId: string) => ({
    calendarId,
    calendarName: calendarId,
    color: calendarId === 'Work' ? '#0e7490' : '#be185d',
  })
  const standup = (date: string) => ({
    id: 'standup',
    title: 'Standup',
    start: `${date}T10:00`,
    end: `${date}T10:30`,
    ...of('Work'),
  })
  const trip = { id: 'trip', title: 'Trip', start: '2026-03-10', end: '2026-03-12', allDay: true, ...of('Family') }
  const concert = {
    id: 'concert',
    title: 'Concert',
    start: '2026-04-17T20:00',
    end: '2026-04-17T22:00',
    ...of('Family'),
  }
  // Kept in sessionStorage so that an accepted change outlives a reload, as it would in a real
  // calendar.
  const changes: Record<string, object> = JSON.parse(sessionStorage.getItem('changes') ?? '{}')
  const eventsOf = (date: string) =>
    [
      ...(new Date(`${date}T12:00`).getDay() % 6 > 0 ? [standup(date)] : []),
      ...(date >= trip.start && date <= trip.end ? [trip] : []),
      ...(concert.start.startsWith(date) ? [concert] : []),
    ].map(event => ({ ...event, ...changes[event.id] }))
  const calendars = [
    { ...of('Work'), id: 'Work', name: 'Work', accountName: 'ann@work.example' },
    { ...of('Family'), id: 'Family', name: 'Family', accountName: 'Ann' },
  ]
  if (shell === 'macOS') {
    return {
      DesktopShellBridge: {
        isDesktopShell: true,
        platform: 'darwin',
        requestCalendarAccess: async () => ({ granted: true }),
        getCalendars: async () => calendars,
        async getCalendarEvents(from: string, to: string) {
          const days: Record<string, object[]> = {}
          // Starts at noon UTC and reads the date in UTC as well, so a change of clocks can't skip
          // or repeat a day. Both ends count: from the 28th to the 30th gives three days.
          for (let day = new Date(`${from}T12:00Z`); ; day = new Date(day.getTime() + 86_400_000)) {
            const date = day.toISOString().slice(0, 10)
            if (date > to) return days
            days[date] = eventsOf(date)
          }
        },
      },
    }
  }
  return {
    ...(shell === 'iOS' && { TolvaneIOS: {} }),
    TolvaneNative: {
      getCalendars: () => JSON.stringify(calendars),
      getEvents: (date: string) => JSON.stringify(eventsOf(date)),
      updateEvent(text: string) {
        const { id, title } = JSON.parse(text)
        // Only the title is kept, under an id that all days of a series share. A refusal leaves
        // the changes as they were and answers success: false.
        if (!refuses) changes[id] = { title }
        sessionStorage.setItem('changes', JSON.stringify(changes))
        return JSON.stringify({ success: !refuses })
      },
      updateWidgetSnapshot() {},
      syncReminders() {},
    },
  }
}

/**
 * Opens the planner in a shell that reads these calendars: "Android", "iOS" or "macOS". Answers a function that tells what
 * a phone's operation was last given.
 */
export async function openOn(page: Page, shell: string, refuses = false) {
  // An init script runs on each load, so a reload finds the same shell again.
  await page.addInitScript(text => sessionStorage.setItem('device', text), JSON.stringify({ shell, refuses }))
  const calls = await installBridges(page, device as never)
  await page.goto('/?layout=classic')
  return (name: string) =>
    JSON.parse(String(calls.findLast(([call]) => call === `TolvaneNative.${name}`)?.[1] ?? 'null'))
}
