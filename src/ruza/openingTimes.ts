import { minuteOfDay, toDateKey } from '../lib/civilDate'
import { nearestStart } from '../views'

// At which minute of a day its view begins, and a new Do.

export const newDoMinutes = 30
export const lastNewDo = 1440 - newDoMinutes
const [morning, firstNewDo] = [480, 540]

/** What "Add Do" offers. */
export const newDoMinute = (date: string, now: Date) =>
  date === toDateKey(now) ? nearestStart(minuteOfDay(now), lastNewDo) : firstNewDo

/** What the view scrolls to: the present hour, or the first thing of another day. */
export const openingMinute = (date: string, now: Date, starts: number[]) =>
  date === toDateKey(now) ? now.getHours() * 60 : Math.min(morning, ...starts)
