import { type Count, countUpTo, mostItems } from './ical/countUpTo'

/** Each item has its texts for itself once it leaves the worker. */
export const mostLetters = 50_000_000
/** The views draw all that stands on a day. */
const mostOnDay = 1000

interface Item {
  id: string
  title: string
  notes?: string
  date: string
}

/** Counts the items of a calendar as they are made, and fails when it is too large to be shown. */
export function countCalendar() {
  const [countItems, countLetters] = [countUpTo(mostItems), countUpTo(mostLetters)]
  const days = new Map<string, Count>()
  return <Made extends Item>(items: Made[]): Made[] => {
    for (const { id, title, notes = '', date } of items) {
      countItems(1)
      countLetters(id.length + title.length + notes.length)
      if (!days.has(date)) days.set(date, countUpTo(mostOnDay))
      days.get(date)?.(1)
    }
    return items
  }
}
