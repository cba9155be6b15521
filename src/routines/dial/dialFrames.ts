import { type FrameInstance, freeSlotsInFrame } from '../../lib/busyTime'
import type { RoutineState } from '../../lib/routineItems'
import type { Task } from '../../tasks'
import type { FrameWithSlots } from './dialBlocks'

/** A day's time frames with what its items leave free in them, as if the day had not begun. */
export const withFreeSlots = (frames: FrameInstance[], dayTasks: Task[], state: RoutineState): FrameWithSlots[] =>
  frames.map(frame => ({
    ...frame,
    slots: freeSlotsInFrame(frame, { state, tasks: dayTasks, dateStr: frame.date, todayStr: frame.date }),
  }))
