/*
 * Gathers what a day holds for an assistant: tasks, occurrences of recurring ones, routine items,
 * frames with their free time, and the daily note. A week is seven such days, so both reads give
 * the same records.
 */
import { type FrameInstance, type FreeSlot, frameInstancesForDate, freeSlotsInFrame } from '../../lib/busyTime'
import { dayAtNoon, minuteOfDay, toDateKey, toMinutesLoose, weekGridDates } from '../../lib/civilDate'
import { routineItemsForDate } from '../../lib/routineItems'
import {
  allOnOwnClock,
  type DailyNote,
  dailyNoteText,
  hasNoteText,
  recurringOccurrence,
  seriesOn,
  tasksOn,
} from '../../tasks'
import type { McpParams } from '../protocol'
import type { McpView } from '../view'
import { blockRecord } from './taskRecords'

// What lies on a day, and what is still free of it.

const frameRecord = (frame: FrameInstance, slots: FreeSlot[]) => ({
  id: `frame-${frame.frameId}-${frame.date}`,
  type: 'frame',
  label: frame.label,
  date: frame.date,
  start: frame.start,
  end: frame.end,
  energy_level: frame.energyLevel,
  buffer_minutes: frame.bufferMinutes,
  tag_affinity: frame.tagAffinity,
  available_minutes: slots.reduce((sum, { minutes }) => sum + minutes, 0),
  available_slots: slots,
  read_only: true,
})

/**
 * A note without text is told as null, just like a day that has none.
 */
const noteRecord = (note: DailyNote | undefined) =>
  hasNoteText(note)
    ? { text: dailyNoteText(note), ...(note?.lastModified && { last_modified: note.lastModified }) }
    : null

/** All-day items first, those without a readable start last. */
const placeOf = (block: { all_day: boolean; start_time: string | null }) =>
  block.all_day ? -1 : (toMinutesLoose(block.start_time) ?? Number.MAX_VALUE)

export function getDayView(view: McpView, { date, include_native = false }: McpParams['get_day']) {
  const { isVisibleForUser } = view
  const scheduled = tasksOn(date, allOnOwnClock(view.tasks)).filter(task => include_native || !task._native)
  const occurrences = seriesOn(date, view.recurringTasks).map(template => recurringOccurrence(template, date))
  // Only what is left after both filters takes time from the frames below, so the blocks and the
  // free slots rest on the same tasks.
  const shown = [...scheduled, ...occurrences].filter(isVisibleForUser)
  const blocks = [...shown.map(item => blockRecord(item, include_native)), ...routineItemsForDate(view, date)]
  const taken = {
    state: view,
    tasks: shown,
    dateStr: date,
    todayStr: view.todayDate,
    nowMinutes: minuteOfDay(view.now),
  }
  // All-day items count as -1 and so come before one at midnight. Unreadable starts get the
  // greatest finite number: two of them differ by 0, where two infinities would give NaN. Equal
  // places keep their order, tasks before routine items.
  return {
    blocks: blocks.sort((one, other) => placeOf(one) - placeOf(other)),
    frames: frameInstancesForDate(view.frames, date).map(frame => frameRecord(frame, freeSlotsInFrame(frame, taken))),
    daily_note: noteRecord(view.dailyNotes[date]),
  }
}

/**
 * An absent `include_native` is passed on as undefined, for which the day view puts in its own
 * default.
 */
export function getWeekView(view: McpView, { date, include_native }: McpParams['get_week']) {
  const week_start_day = Number.isInteger(view.weekStartDay) ? view.weekStartDay : 0
  // The grid needs a weekday from 0 to 6; a 9, say, makes it begin with day 0.
  const firstWeekday = week_start_day >= 0 && week_start_day <= 6 ? week_start_day : 0
  const dates = weekGridDates(dayAtNoon(date), firstWeekday, 7).map(toDateKey)
  return {
    week_start_day,
    days: dates.map(day => ({ date: day, ...getDayView(view, { date: day, include_native }) })),
  }
}
