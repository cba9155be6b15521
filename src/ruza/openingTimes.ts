import { minuteOfDay, toDateKey } from '../lib/civilDate'
import { snapToQuarter } from '../views'

// At which minute of a day its view begins.

const [morning, firstNewDo, lastNewDo] = [480, 540, 1410]

/** What "Add Do" offers. */
export const newDoMinute = (date: string, now: Date) =>
  date === toDateKey(now) ? snapToQuarter(minuteOfDay(now), lastNewDo) : firstNewDo

/** What the view scrolls to: the present hour, or the first thing of another day. */
export const openingMinute = (date: string, now: Date, starts: number[]) =>
  date === toDateKey(now) ? now.getHours() * 60 : Math.min(morning, ...starts)
