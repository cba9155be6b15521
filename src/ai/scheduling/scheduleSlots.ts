import type { FrameInstance, FreeSlot } from '../../lib/busyTime'
import { addDays } from '../../lib/civilDate'
import type { ScheduleSlot } from '../prompts/scheduling'
import type { SchedulingFeature } from './schedulableTasks'

export interface FrameDays {
  today: string
  currentTimeMinutes: number
  getFrameInstancesForDate(date: string): FrameInstance[]
  /** `from`: the minute of today before which nothing is free; the present one, if left out. */
  computeAvailableSlots(frame: FrameInstance, from?: number): FreeSlot[]
}

const slotsOn = (
  days: number[],
  { today, getFrameInstancesForDate, computeAvailableSlots }: FrameDays,
  from?: number,
): ScheduleSlot[] =>
  days.flatMap(day =>
    getFrameInstancesForDate(addDays(today, day)).flatMap(frame => {
      const { date, label: frameLabel, energyLevel, tagAffinity } = frame
      return computeAvailableSlots(frame, from).map(slot => ({ date, frameLabel, energyLevel, tagAffinity, ...slot }))
    }),
  )

/** What is free in the time frames of the days that a model may use. */
export const offeredSlots = (feature: SchedulingFeature, days: FrameDays) =>
  slotsOn(feature === 'smartScheduling' ? [0, 1, 2] : [1, 2, 3], days)

/** To think and to read takes some minutes. A task that was to begin meanwhile can still begin. */
const patience = 15

export const usableSlots = (days: FrameDays) => slotsOn([0, 1, 2, 3], days, days.currentTimeMinutes - patience)
