/*
 * Reads the same calendar text with ical.js and with `calendarItems`, and offers both as jobs that
 * answer how many entries they found. Both run once before that, and unequal counts throw, so
 * readers that disagree are never timed.
 */
import ICAL from 'ical.js'
import { calendarItems } from '../../src/calendars/calendarItems'
import { addDays } from '../../src/lib/civilDate'
import { tenYearsOfMeetings as calendar } from '../meetings'
import { today } from '../records'
import { offerJobs } from './offerJobs'

// A calendar of ten years, read with all days of its series within a year of today.

const now = new Date(`${today}T12:00:00`)
const [from, to] = [addDays(today, -365), addDays(today, 365)]

/**
 * A single event counts whatever its date, a series once for each day from `from` to `to`, both
 * included. These series have no end, so only the break past `to` stops their loop. The dates
 * compare as text because year, month and day stand in that order.
 */
function readByIcalJs(): unknown[] {
  const components = new ICAL.Component(ICAL.parse(calendar)).getAllSubcomponents('vevent')
  return components.flatMap(component => {
    const event = new ICAL.Event(component)
    const { summary, description, startDate, endDate } = event
    const entry = { summary, description, start: startDate.toJSDate(), end: endDate.toJSDate() }
    if (!event.isRecurring()) return [entry]
    const found: unknown[] = []
    const iterator = event.iterator()
    for (let next = iterator.next(); next; next = iterator.next()) {
      const date = next.toString().slice(0, 10)
      if (date > to) break
      if (date >= from) found.push({ ...entry, start: next.toJSDate() })
    }
    return found
  })
}

const readOurs = () => calendarItems(calendar, { now }).items
if (readByIcalJs().length !== readOurs().length) throw new Error('ical.js finds other events')

offerJobs({ icalJs: () => readByIcalJs().length, ours: () => readOurs().length })
