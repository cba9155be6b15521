/*
 * Gathers what the dial draws of one date: its tasks and those of the day before, frames with
 * their free slots, routines, focus spans and the day's window. A layer that is off empties or
 * thins its part but keeps the shape of the result. The derived parts are memoised on what they
 * read, so their references hold until an input changes.
 */
import { useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { addDays } from '../../lib/civilDate'
import type { Task } from '../../tasks'
import { focusSpansForDate } from './dialBlocks'
import { withFreeSlots } from './dialFrames'

const isOwnOrFromVault = (task: Task) => !task.imported || task.importSource === 'obsidian'
/**
 * One shared array: a fresh [] on each render would look like a change to whatever compares
 * references.
 */
const none: never[] = []

/** What the dial shows of a date, by its layers. The records last from tick to tick, and so does what is drawn of them. */
export function useDialDay(date: string, isToday: boolean) {
  const { getTasksForDate, getFrameInstancesForDate } = useAppContext()
  const feature = useFeatureContext()
  const { todayRoutines, routinesDate, routineCompletions, routinesEnabled, focusLog, getDayWindow } = feature
  const { calendars, frames, routines, focus } = feature.dialLayers

  const [dayTasks, prevDayTasks] = useMemo(() => {
    const shown = (tasks: Task[]) => (calendars ? tasks : tasks.filter(isOwnOrFromVault))
    return [shown(getTasksForDate(date)), shown(getTasksForDate(addDays(date, -1)))] as const
  }, [getTasksForDate, date, calendars])
  const shownFrames = useMemo(() => {
    // Today's date is taken from routinesDate, so it moves together with the list of routines and
    // not by a clock of its own.
    const state = {
      routines: todayRoutines,
      routinesDate,
      routineCompletions,
      routinesEnabled,
      todayDate: routinesDate,
    }
    // What a filter or a layer hides takes its time, too.
    return frames ? withFreeSlots(getFrameInstancesForDate(date), getTasksForDate(date, false), state) : none
  }, [
    frames,
    getFrameInstancesForDate,
    getTasksForDate,
    date,
    todayRoutines,
    routinesDate,
    routineCompletions,
    routinesEnabled,
  ])
  return {
    dayTasks,
    prevDayTasks,
    frames: shownFrames,
    routines: routines && routinesEnabled && isToday ? todayRoutines : none,
    routineCompletions,
    focusSpans: useMemo(() => (focus ? focusSpansForDate(focusLog, date) : none), [focus, focusLog, date]),
    dayWindow: useMemo(() => getDayWindow(date), [getDayWindow, date]),
  }
}
