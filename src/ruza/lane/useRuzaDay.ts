/*
 * Turns the selected date into what a day lane draws: its timed tasks, a day model and the Dos
 * laid out in columns. The context's tasks and records go into one memoized builder, which is used
 * twice: with plan, scale and present time for the model, and with the date alone for the cards.
 * Dos without a time are given an estimated one before the layout.
 */
import { useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { minuteOfDay, minutesToTime, toDateKey } from '../../lib/civilDate'
import { createRuzaDayModelBuilder, type TimedDoItem } from '../dayModel'
import { layoutOverlapColumns, type OverlapColumn } from '../overlapColumns'
import { estimatePointDo, type PointDo } from './estimate'

/** A Do as the lane draws it. */
export type LaneDo = OverlapColumn & (PointDo | (TimedDoItem & { point?: undefined; estimate?: undefined }))

/**
 * Pixels at zoom 1. The layout gets it multiplied by `zoom`, so at zoom 2 the minimum is 54.
 */
export const lowestCard = 27

interface RuzaDayInput {
  /** Pixels. */
  hourHeight: number
  zoom?: number
}

/** The selected date: what was planned, and what was done. */
export function useRuzaDay({ hourHeight, zoom = 1 }: RuzaDayInput) {
  const { selectedDate, thisMinute, getTasksForDate } = useAppContext()
  const { tasks, unscheduledTasks, expandedRecurringTasks, recurringTasks } = useAppContext()
  const { shownRuzaRecords: records, isVisibleForUser } = useFeatureContext()
  const date = toDateKey(selectedDate)
  // As memo dependencies, a date key and a clock text compare by value: another `thisMinute`
  // object within the same minute doesn't by itself rebuild the model.
  const nowDate = toDateKey(thisMinute)
  const nowTime = minutesToTime(minuteOfDay(thisMinute))

  const dayTasks = useMemo(
    () => getTasksForDate(date, false).filter(task => !task.isAllDay && task.startTime),
    [getTasksForDate, date],
  )
  const lookup = useMemo(
    () => [...tasks, ...unscheduledTasks, ...expandedRecurringTasks, ...dayTasks],
    [tasks, unscheduledTasks, expandedRecurringTasks, dayTasks],
  )
  const buildDay = useMemo(
    () => createRuzaDayModelBuilder({ taskLookup: lookup, recurringTasks, records, isVisibleForUser }),
    [lookup, recurringTasks, records, isVisibleForUser],
  )
  const model = useMemo(
    () => buildDay({ date, tasks: dayTasks, scale: hourHeight, now: { date: nowDate, time: nowTime } }),
    [buildDay, date, dayTasks, hourHeight, nowDate, nowTime],
  )
  // Apart from the present minute, so that the cards aren't drawn anew with each one.
  const doItems = useMemo(() => {
    const { timedRecords, untimedRecords } = buildDay({ date, tasks: [] })
    return layoutOverlapColumns([...timedRecords, ...untimedRecords.map(estimatePointDo)], {
      scale: hourHeight,
      minHeightPx: lowestCard * zoom,
    }) as LaneDo[]
  }, [buildDay, date, hourHeight, zoom])
  /** Only of today. */
  const nowMinute = date === nowDate ? minuteOfDay(thisMinute) : null
  return { date, dayTasks, lookup, model, doItems, currentTime: thisMinute, nowMinute }
}
