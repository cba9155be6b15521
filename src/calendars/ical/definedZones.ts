import { dayNumber } from '../../lib/civilDate'
import type { Count } from './countUpTo'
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
function readChanges(lines: string[], countDays?: Count): Change[] {
  const properties = new Map(lines.map(readProperty).map(property => [property.name, property]))
  const offsetBefore = readOffset(properties.get('TZOFFSETFROM')?.value)
  const offset = readOffset(properties.get('TZOFFSETTO')?.value)
  const start = properties.get('DTSTART')
  const time = start && readTime(start)
  if (!time) return []
  const zone = () => offsetBefore
  const rule = readRule(properties.get('RRULE')?.value ?? '', { ...time, zone })
  const laterDays = rule?.frequency === 'YEARLY' ? daysOfRule(rule, Math.max(time.day + 1, 0), lastDay, countDays) : []
  return [time.day, ...laterDays].map(day => ({
    instant: zonedTimeToInstant({ day, minute: time.minute ?? 0 }, zone),
    offset,
  }))
}

/** By name, the lines of each zone that the text itself defines. */
function definitionsIn(lines: string[]): Map<string, string[]> {
  const definitions = new Map<string, string[]>()
  let start = 0
  for (const [index, line] of lines.entries()) {
    if (line === 'BEGIN:VTIMEZONE') start = index
    else if (line === 'END:VTIMEZONE') {
      const definition = lines.slice(start, index)
      const id = definition.find(line => line.startsWith('TZID'))
      const name = id && unescapeText(readProperty(id).value)
      if (name && !definitions.has(name)) definitions.set(name, definition)
      start = index
    }
  }
  return definitions
}

function definedZone(lines: string[], countDays?: Count): Zone | undefined {
  const [, , ...blocks] = lines.join('\n').split(/^BEGIN:.*$/m)
  const changes = blocks
    .flatMap(block => readChanges(block.trim().split('\n'), countDays))
    .sort((one, other) => one.instant - other.instant)
  const [first] = changes
  return first && rarelyAsked(instant => (changes.findLast(change => change.instant <= instant) ?? first).offset)
}

/** The zones that a text names. They are looked up for thousands of dates. */
export function zonesOf(lines: string[], countDays?: Count): ZoneOf {
  let definitions: Map<string, string[]> | undefined
  const defined = new Map<string, Zone | undefined>()
  return name => {
    const known = zoneNamed(name)
    if (known || !name) return known
    definitions ??= definitionsIn(lines)
    if (!defined.has(name)) defined.set(name, definedZone(definitions.get(name) ?? [], countDays))
    return defined.get(name)
  }
}
