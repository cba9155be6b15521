import { dayNumber } from '../../lib/civilDate'
import { readProperty, unescapeText } from './properties'
import { daysOfRule, readRule } from './rules'
import { readTime, type ZoneOf } from './times'
import { rarelyAsked, type Zone, zonedTimeToInstant, zoneNamed } from './zones'

// Some programs give zones names of their own, and say in the same text when the clocks change there.

/** From an instant on, the clocks of a zone are so many minutes ahead of UTC. */
interface Change {
  instant: number
  offset: number
}

const lastDay = dayNumber('2100-01-01')

function readOffset(text = ''): number {
  const [, sign, hours, minutes] = text.match(/^([+-])(\d\d)(\d\d)/) ?? []
  return (Number(hours ?? 0) * 60 + Number(minutes ?? 0)) * (sign === '-' ? -1 : 1)
}

/** One block of a definition: the clocks change in the same way on a single day, or on those of a rule. */
function readChanges(lines: string[]): Change[] {
  const properties = new Map(lines.map(readProperty).map(property => [property.name, property]))
  const offsetBefore = readOffset(properties.get('TZOFFSETFROM')?.value)
  const offset = readOffset(properties.get('TZOFFSETTO')?.value)
  const start = properties.get('DTSTART')
  const time = start && readTime(start)
  if (!time) return []
  const zone = () => offsetBefore
  const rule = readRule(properties.get('RRULE')?.value ?? '', { ...time, zone })
  const laterDays = rule?.frequency === 'YEARLY' ? daysOfRule(rule, Math.max(time.day + 1, 0), lastDay) : []
  return [time.day, ...laterDays].map(day => ({
    instant: zonedTimeToInstant({ day, minute: time.minute ?? 0 }, zone),
    offset,
  }))
}

/** The zone as the text itself defines it. */
function definedZone(lines: string[], name: string): Zone | undefined {
  const isItsName = (line: string) => line.startsWith('TZID') && unescapeText(readProperty(line).value) === name
  const start = lines.findIndex(isItsName)
  const end = lines.indexOf('END:VTIMEZONE', start)
  if (start < 0 || end < 0) return undefined
  const [, ...blocks] = lines
    .slice(start, end)
    .join('\n')
    .split(/^BEGIN:.*$/m)
  const changes = blocks
    .flatMap(block => readChanges(block.trim().split('\n')))
    .sort((one, other) => one.instant - other.instant)
  const [first] = changes
  return first && rarelyAsked(instant => (changes.findLast(change => change.instant <= instant) ?? first).offset)
}

/** The zones that a text names. They are looked up for thousands of dates. */
export function zonesOf(lines: string[]): ZoneOf {
  const defined = new Map<string, Zone | undefined>()
  return name => {
    const known = zoneNamed(name)
    if (known || !name) return known
    if (!defined.has(name)) defined.set(name, definedZone(lines, name))
    return defined.get(name)
  }
}
