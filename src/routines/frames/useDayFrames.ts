/*
 * Derives from the list of all frames what concerns one user: the frames they own, their instances
 * on a date, the free time within a frame and the frame that is running now. It stores nothing;
 * everything follows from the input. The clock enters as the minute of the day, on which both the
 * free time and the running frame depend.
 */
import { useCallback, useMemo } from 'react'
import { type Frame, type FrameInstance, frameInstancesForDate, freeSlotsInFrame } from '../../lib/busyTime'
import { minuteOfDay, timeToMinutes } from '../../lib/civilDate'
import type { DayRoutine, RoutineCompletions } from '../../lib/routineItems'
import type { Task } from '../../tasks'
import type { Household } from '../household'

/**
 * The free time needs no more than this, so a caller can ask without a whole FrameInstance.
 */
type OpenFrame = Pick<FrameInstance, 'date' | 'start' | 'end' | 'bufferMinutes'>

interface DayFramesInput extends Pick<Household, 'ownedBy'> {
  gtdFrames: Frame[]
  todayRoutines: DayRoutine[]
  routinesDate: string
  routineCompletions: RoutineCompletions
  routinesEnabled: boolean
  getTasksForDate(date: string, applyTagFilter: boolean): Task[]
  today: string
  currentTime: Date
}

/** The user's time frames on each date, and what is still free in them. */
export function useDayFrames(input: DayFramesInput) {
  const { gtdFrames, ownedBy, getTasksForDate, today } = input
  const { todayRoutines: routines, routinesDate, routineCompletions, routinesEnabled } = input
  const minute = minuteOfDay(input.currentTime)
  // ownedBy should stay the same function between renders; a new one rebuilds this list and all
  // that is memoised on it.
  const ownFrames = useMemo(() => gtdFrames.filter(frame => ownedBy(frame)), [gtdFrames, ownedBy])

  const getFrameInstancesForDate = useCallback((date: string) => frameInstancesForDate(ownFrames, date), [ownFrames])
  // With `from` at 600, nothing of today before 10:00 counts as free; without it, the present
  // minute is the limit.
  const computeAvailableSlots = useCallback(
    /** `from`: the minute before which nothing of today is free. */
    (frame: OpenFrame, from = minute) =>
      freeSlotsInFrame(frame, {
        state: { routines, routinesDate, routineCompletions, routinesEnabled, todayDate: today },
        // What the filter hides takes its time, too.
        tasks: getTasksForDate(frame.date, false),
        dateStr: frame.date,
        todayStr: today,
        nowMinutes: from,
      }),
    [routines, routinesDate, routineCompletions, routinesEnabled, getTasksForDate, today, minute],
  )

  // The start belongs to a frame, its end doesn't: at minute 720 a frame from 09:00 to 12:00 is
  // over and one from 12:00 has begun.
  const activeFrameForNudge = useMemo(() => {
    const active = getFrameInstancesForDate(today).find(
      ({ start, end }) => timeToMinutes(start) <= minute && minute < timeToMinutes(end),
    )
    // Above zero, as the end lies after the present minute: at 11:45 a frame until 12:00 has 15
    // left.
    return active ? { ...active, minutesRemaining: timeToMinutes(active.end) - minute } : null
  }, [getFrameInstancesForDate, today, minute])

  // The key of the nudge stays the same while one frame runs and differs on the next day. Between
  // frames it ends in "free".
  return {
    ownFrames,
    hasEnabledFrame: ownFrames.some(frame => frame.enabled),
    getFrameInstancesForDate,
    computeAvailableSlots,
    activeFrameForNudge,
    activeFrameNudgeKey: `${today}-${activeFrameForNudge?.frameId ?? 'free'}`,
  }
}
