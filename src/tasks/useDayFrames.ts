/*
 * Turns the user's own frames into frames of a date, and finds the free slots in one of them from
 * the tasks and routines of its day. The frame that is running now is derived from the same
 * instances, and gives the key that tells one proposal from another. All of it follows the clock
 * by date and minute.
 */
import { useCallback, useMemo } from 'react'
import { type FrameInstance, frameInstancesForDate, freeSlotsInFrame } from '../lib/busyTime'
import { minuteOfDay, timeToMinutes, toDateKey } from '../lib/civilDate'
import type { Task } from './records'
import type { TasksInput } from './tasksInput'

type OpenFrame = Pick<FrameInstance, 'date' | 'start' | 'end' | 'bufferMinutes'>

/** The user's time frames on each date, and what is still free in them. */
export function useDayFrames(
  { ownFrames, routineState, currentTime }: TasksInput,
  getTasksForDate: (date: string, applyTagFilter: boolean) => Task[],
) {
  const { todayRoutines: routines, routinesDate, routineCompletions, routinesEnabled } = routineState
  const today = toDateKey(currentTime)
  // A number, so that renders within one minute leave the callbacks and the memo below as they
  // are, though `currentTime` is another object.
  const minute = minuteOfDay(currentTime)

  const getFrameInstancesForDate = useCallback((date: string) => frameInstancesForDate(ownFrames, date), [ownFrames])
  const computeAvailableSlots = useCallback(
    (frame: OpenFrame) =>
      freeSlotsInFrame(frame, {
        state: { routines, routinesDate, routineCompletions, routinesEnabled, todayDate: today },
        // What the filter hides takes its time, too.
        tasks: getTasksForDate(frame.date, false),
        dateStr: frame.date,
        todayStr: today,
        nowMinutes: minute,
      }),
    [routines, routinesDate, routineCompletions, routinesEnabled, getTasksForDate, today, minute],
  )

  // The end is exclusive: a frame from 9:00 to 10:30 has 30 minutes left at 10:00, and is no
  // longer active at 10:30. Where frames overlap, the first in the list counts.
  const activeFrameForNudge = useMemo(() => {
    const active = getFrameInstancesForDate(today).find(
      ({ start, end }) => timeToMinutes(start) <= minute && minute < timeToMinutes(end),
    )
    return active ? { ...active, minutesRemaining: timeToMinutes(active.end) - minute } : null
  }, [getFrameInstancesForDate, today, minute])

  return {
    getFrameInstancesForDate,
    computeAvailableSlots,
    activeFrameForNudge,
    activeFrameNudgeKey: `${today}-${activeFrameForNudge?.frameId ?? 'free'}`,
  }
}

export type DayFrames = ReturnType<typeof useDayFrames>
