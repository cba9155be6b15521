import { dateOfDayNumber, dayNumber } from '../../lib/civilDate'
import { zonesOf } from '../ical/definedZones'
import { logicalLines, type Property, readProperty } from '../ical/properties'
import { type DayRule, daysOfRule, readRule } from '../ical/rules'
import { dayInSeries, type IcsTime, readTime, readTimes, timeIn, type ZoneOf } from '../ical/times'

// Ticks and reopens a to-do in the text that its server keeps. Other programs have lines of their own in there: only those
// of the to-do itself that say when it is, and whether it is done, are changed.

export interface TodoChange {
  completed: boolean
  /** Which day of a series, as this device shows it. */
  date: string
  now: Date
}

interface Line extends Property {
  /** With its line breaks. */
  written: string
}

/** Without the lines of its alarms. */
type Todo = Line[]

/** Long lines go on after a blank. */
const writtenLines = (text: string) => text.match(/[^\r\n]*(?:\r\n?|\n|$)(?:[ \t][^\r\n]*(?:\r\n?|\n|$))*/g) ?? []

function todosOf(lines: Line[]): Todo[] {
  const todos: Todo[] = []
  const open: string[] = []
  for (const line of lines) {
    if (line.name === 'BEGIN') {
      open.push(line.value)
      if (line.value === 'VTODO') todos.push([])
    }
    if (open.at(-1) === 'VTODO') todos.at(-1)?.push(line)
    if (line.name === 'END') open.pop()
  }
  return todos
}

const lineNamed = (todo: Todo, name: string) => todo.find(line => line.name === name)

// Series

interface Series {
  start: IcsTime
  rule: DayRule
  excluded: Set<number>
}

function readSeries(todo: Todo, zoneOf: ZoneOf): Series | undefined {
  const first = lineNamed(todo, 'DTSTART') ?? lineNamed(todo, 'DUE')
  const start = first && readTime(first, zoneOf)
  const rule = start && readRule(lineNamed(todo, 'RRULE')?.value ?? '', start)
  if (!rule) return undefined
  const exceptions = todo.filter(({ name }) => name === 'EXDATE').flatMap(line => readTimes(line, zoneOf))
  return { start, rule, excluded: new Set(exceptions.map(time => dayInSeries(time, start))) }
}

/** In the zone of the series, it may be the day before or after. */
function dayShownOn(date: string, start: IcsTime): number {
  const shown = dayNumber(date)
  return [shown - 1, shown, shown + 1].find(day => timeIn({ ...start, day }).day === shown) ?? shown
}

/** As long may a series rest between two of its days. */
const longestRest = 20 * 366

function dayAfter(done: number, { rule, excluded }: Series): number | undefined {
  for (const day of daysOfRule(rule, done + 1, done + longestRest)) if (!excluded.has(day)) return day
  return undefined
}

/** The rule of a series that begins on another of its days. */
function movedRule(text: string, { start, rule }: Series, day: number): string {
  const isLater = day > start.day
  const fromEarlier = isLater ? rule : readRule(text.replace(/COUNT=\d+/i, ''), { ...start, day })
  const between = fromEarlier
    ? [...daysOfRule(fromEarlier, Math.min(day, start.day), Math.max(day, start.day) - 1)]
    : []
  const counted = text.replace(
    /(COUNT=)(\d+)/i,
    (_, name, count) => name + (Number(count) + between.length * (isLater ? -1 : 1)),
  )
  // From the last day of a short month on, it would stay on that date.
  const [date, other] = [start.day, day].map(of => Number(dateOfDayNumber(of).slice(8)))
  const losesDate = isLater && rule.frequency === 'MONTHLY' && !/;BY/i.test(text) && date !== other
  return losesDate ? `${counted};BYMONTHDAY=${date}` : counted
}

const movedTime = (value: string, days: number) =>
  value.replace(/^(\d{4})(\d\d)(\d\d)/, (_, ...date) =>
    dateOfDayNumber(dayNumber(date.slice(0, 3).join('-')) + days).replaceAll('-', ''),
  )

/** The properties that say when it is, on another of its days. */
const movedValues = (todo: Todo, series: Series, day: number) =>
  todo.flatMap(({ name, value }): [string, string][] => {
    if (name === 'RRULE') return [[name, movedRule(value, series, day)]]
    return name === 'DTSTART' || name === 'DUE' ? [[name, movedTime(value, day - series.start.day)]] : []
  })

/** Days that somebody has changed are to-dos of their own, and go when they have passed. */
function isPassedDay(todo: Todo, { start }: Series, done: number, zoneOf: ZoneOf): boolean {
  const line = lineNamed(todo, 'RECURRENCE-ID')
  const time = line && readTime(line, zoneOf)
  return time !== undefined && dayInSeries(time, start) <= done
}

// Texts

/** The new text; undefined when there is nothing to write: it has no to-do, or that is as wanted already. */
export function rewriteTodo(text: string, { completed, date, now }: TodoChange): string | undefined {
  const lines = writtenLines(text).map(written => ({ ...readProperty(logicalLines(written).join('')), written }))
  const todos = todosOf(lines)
  const todo = todos.find(other => !lineNamed(other, 'RECURRENCE-ID'))
  if (!todo) return undefined
  const zoneOf = zonesOf(logicalLines(text))
  const series = readSeries(todo, zoneOf)
  const day = series ? dayShownOn(date, series.start) : 0

  const state = lineNamed(todo, 'STATUS')?.value.toUpperCase()
  const isDone = state ? state === 'COMPLETED' : lineNamed(todo, 'COMPLETED') !== undefined
  const isPassed = series !== undefined && day < series.start.day
  if (completed === (isDone || isPassed)) return undefined

  const stamp = now.toISOString().replace(/[-:]|\.\d+/g, '')
  const next = series && (completed ? dayAfter(day, series) : day)
  const isOver = completed && next === undefined
  const done = { STATUS: 'COMPLETED', COMPLETED: stamp, 'PERCENT-COMPLETE': '100' }
  const open = { STATUS: 'NEEDS-ACTION', COMPLETED: null, 'PERCENT-COMPLETE': '0' }
  /** Null takes a line away. */
  const values = new Map<string, string | null>([
    ...Object.entries(isOver ? done : open),
    ['LAST-MODIFIED', stamp],
    ...(series && next !== undefined ? movedValues(todo, series, next) : []),
  ])

  const lineBreak = text.match(/\r\n?|\n/)?.[0]
  const lineOf = (name: string, value: string | null) => (value === null ? '' : `${name}:${value}${lineBreak}`)
  const missing = isOver ? Object.entries(done).filter(([name]) => !lineNamed(todo, name)) : []
  const lastOwn = todo.at(-2)
  const passed = completed && series ? todos.filter(other => isPassedDay(other, series, day, zoneOf)) : []
  const wholeOf = (other: Todo) => lines.slice(lines.indexOf(other[0] as Line), lines.indexOf(other.at(-1) as Line) + 1)
  const [own, gone] = [new Set(todo), new Set(passed.flatMap(wholeOf))]
  const rewritten = lines.map(line => {
    const { name, params, value, written } = line
    if (gone.has(line)) return ''
    if (!own.has(line)) return written
    const changed = values.has(name) ? (values.get(name) ?? null) : value
    const kept = changed === value ? written : lineOf(name + params, changed)
    return line === lastOwn ? kept + missing.map(added => lineOf(...added)).join('') : kept
  })
  return rewritten.join('')
}
