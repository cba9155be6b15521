/*
 * Adds up what a day's tasks take: per tag, done and still to do, effort and rest, and the time
 * they leave free. Items first become intervals in timedItems, which drops those without a start
 * or a length, and the sums work on that list. Plain sums count overlapping tasks twice, while
 * blocked time is merged first, so the two can differ. Free time comes last because it needs the
 * blocked minutes.
 */
import i18n from 'i18next'
import { type Interval, mergeIntervals } from '../../lib/busyTime'
import { timeToMinutes } from '../../lib/civilDate'
import type { DayWindow } from '../../lib/dayWindow'
import { taskColorHex } from '../../lib/taskColors'
import { extractTags } from '../../lib/titleText'
import { isImportedEvent, type Task, taskEnergyOf } from '../../tasks'

// What the minutes of a day go to.

const dayLength = 1440

/** An end at 00:00 is the midnight that ends the day. */
export const endMinuteOf = (time: string | null | undefined) => (time ? timeToMinutes(time) || dayLength : null)

interface TimedRecord {
  startTime?: string | null
  duration?: number | null
  isAllDay?: boolean
}

/** The items that take time, with their start and end; an end may lie after midnight. */
export const timedItems = <Item extends TimedRecord>(items: Item[]) =>
  items.flatMap(item => {
    // A duration that is null, missing or not a number becomes 0, and the item is then left out.
    const minutes = Number(item.duration) || 0
    if (item.isAllDay || !item.startTime || minutes <= 0) return []
    const start = timeToMinutes(item.startTime)
    // The end is not cut at 1440: 23:00 for 150 minutes gives 1380 to 1530, which lets callers see
    // that it runs into the next day.
    return { item, start, end: start + minutes }
  })

interface SpentMinutes {
  minutes: number
  doneMinutes: number
  /** Without calendar events, which nobody can tick off. */
  completableMinutes: number
}

interface TagMinutes extends SpentMinutes {
  tag: string
  /** The colour that most of these minutes have. */
  colorHex: string
}

interface DayMinutes {
  categories: TagMinutes[]
  untaggedMinutes: number
  untaggedDoneMinutes: number
  untaggedCompletableMinutes: number
  doneMinutes: number
  completableMinutes: number
  effortMinutes: number
  restoreMinutes: number
  blockedMinutes: number
  /** Null on an empty day without a window. */
  unblockedMinutes: number | null
  windowStartMin: number | null
  windowEndMin: number | null
}

type TimedTask = ReturnType<typeof timedItems<Task>>[number]

export const minutesOf = (intervals: Interval[]) => intervals.reduce((sum, { start, end }) => sum + end - start, 0)

function spentMinutes(timed: TimedTask[]): SpentMinutes {
  // Imported events stay in minutes but not in the two other sums, so doneMinutes is a part of
  // completableMinutes.
  const completable = timed.filter(({ item }) => !isImportedEvent(item))
  return {
    minutes: minutesOf(timed),
    doneMinutes: minutesOf(completable.filter(({ item }) => item.completed)),
    completableMinutes: minutesOf(completable),
  }
}

function mainColor(timed: TimedTask[]): string {
  const shares = new Map<string, number>()
  for (const { item, start, end } of timed) {
    const color = taskColorHex(item.color, item.nativeCalendarColor)
    shares.set(color, (shares.get(color) ?? 0) + end - start)
  }
  // The sort is stable, so of two colours with equal minutes the one met first wins. Without items
  // the result is an empty string.
  return [...shares].sort(([, a], [, b]) => b - a)[0]?.[0] ?? ''
}

/** A task counts in full for each of its tags. Without a window, the day goes from its first task to its end. */
export function summarizeDayMinutes(
  tasks: Task[],
  endOfDay: string | null = null,
  dayWindow: DayWindow | null = null,
): DayMinutes {
  const timed = timedItems(tasks)
  const byTag = new Map<string, TimedTask[]>()
  for (const task of timed) {
    // The Set keeps a title that repeats a tag from adding its task twice under it.
    for (const tag of new Set(extractTags(task.item.title))) byTag.set(tag, [...(byTag.get(tag) ?? []), task])
  }
  const categories = [...byTag].map(([tag, ofTag]) => ({ tag, ...spentMinutes(ofTag), colorHex: mainColor(ofTag) }))
  const untagged = spentMinutes(timed.filter(({ item }) => extractTags(item.title).length === 0))
  const { minutes, doneMinutes, completableMinutes } = spentMinutes(timed)
  const effortMinutes = minutesOf(timed.filter(({ item }) => taskEnergyOf(item) === 'effort'))
  // Merged, so that overlaps count once: 09:00 to 10:30 and 10:00 to 11:00 block 120 minutes, not
  // 150.
  const blockedMinutes = minutesOf(mergeIntervals(timed))
  return {
    categories: categories.sort((a, b) => b.minutes - a.minutes || a.tag.localeCompare(b.tag, i18n.resolvedLanguage)),
    untaggedMinutes: untagged.minutes,
    untaggedDoneMinutes: untagged.doneMinutes,
    untaggedCompletableMinutes: untagged.completableMinutes,
    doneMinutes,
    completableMinutes,
    effortMinutes,
    restoreMinutes: minutes - effortMinutes,
    blockedMinutes,
    ...unblockedTime(timed, blockedMinutes, endOfDay, dayWindow),
  }
}

function unblockedTime(timed: Interval[], blocked: number, endOfDay: string | null, dayWindow: DayWindow | null) {
  const start = dayWindow?.start ? timeToMinutes(dayWindow.start) : null
  const stop = endMinuteOf(dayWindow?.stop)
  // A stop at 00:00 has already become 1440, so a window from 07:00 to midnight passes this check.
  const isWindow = start !== null && stop !== null && stop > start
  if (timed.length === 0 && !isWindow) return { unblockedMinutes: null, windowStartMin: null, windowEndMin: null }
  // Tasks outside the window widen it. Without a window start, 1440 is only an upper bound, and
  // the first task decides.
  const windowStartMin = Math.min(...timed.map(task => task.start), start ?? dayLength)
  // The end of the day matters only when the window has no stop.
  const windowEndMin = Math.max(...timed.map(task => task.end), stop ?? endMinuteOf(endOfDay) ?? 0)
  return { unblockedMinutes: Math.max(0, windowEndMin - windowStartMin - blocked), windowStartMin, windowEndMin }
}
