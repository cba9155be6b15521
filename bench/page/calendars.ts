import ICAL from 'ical.js'
import { calendarItems } from '../../src/calendars/calendarItems'
import { addDays } from '../../src/lib/civilDate'
import { seededChance, times } from '../chance'
import { dayBetween, firstDay, prose, titleOf, today } from '../records'
import { offerJobs } from './offerJobs'

// A calendar of ten years, read with all days of its series within a year of today.

const chance = seededChance(8)
const now = new Date(`${today}T12:00:00`)
const [from, to] = [addDays(today, -365), addDays(today, 365)]

function event(index: number) {
  const date = dayBetween(chance, firstDay, today).replaceAll('-', '')
  const hour = chance.between(8, 19)
  return [
    'BEGIN:VEVENT',
    `UID:${chance.id()}`,
    'DTSTAMP:20260301T101112Z',
    `DTSTART:${date}T${String(hour).padStart(2, '0')}0000Z`,
    `DTEND:${date}T${hour + 1}0000Z`,
    ...(index % 50 === 0 ? ['RRULE:FREQ=WEEKLY'] : []),
    `SUMMARY:${titleOf(chance)}`,
    `DESCRIPTION:${prose(chance, 5, 12)}`,
    `  ${prose(chance, 5, 12)}`,
    'STATUS:CONFIRMED',
    'END:VEVENT',
  ].join('\r\n')
}
const calendar = ['BEGIN:VCALENDAR', 'VERSION:2.0', ...times(5000, index => event(index)), 'END:VCALENDAR'].join('\r\n')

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
