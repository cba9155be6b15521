/*
 * Builds one iCalendar text of 5000 events at load, dated from `firstDay` to `today`. All draws
 * come from one seeded chance in a fixed order, so an added draw changes all that follows it.
 */
import { seededChance, times } from './chance'
import { dayBetween, firstDay, prose, titleOf, today } from './records'

const chance = seededChance(8)

/**
 * Indexes 0, 50, 100 and so on repeat weekly without end, which makes 100 series. The second
 * description line begins with a space because it continues the first.
 */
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

/** The calendar of somebody who has kept one for ten years. */
export const tenYearsOfMeetings = [
  'BEGIN:VCALENDAR',
  'VERSION:2.0',
  ...times(5000, index => event(index)),
  'END:VCALENDAR',
].join('\r\n')
