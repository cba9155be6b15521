import type { LaneItem } from '../grid/laneLayout'

/** The items as lanes have to see them: one that is shorter than its title takes the time that the title covers. */
export function withTitleRoom(items: LaneItem[], hourHeight: number, titleHeight: number): LaneItem[] {
  const titleMinutes = (titleHeight / hourHeight) * 60
  return items.map(({ id, title, startTime, duration, imported, isTaskCalendar }) => ({
    id,
    title,
    startTime,
    duration: Math.max(duration ?? 0, titleMinutes),
    // A fraction of a minute hides nothing.
    titleMinutes: Math.floor(titleMinutes),
    imported,
    isTaskCalendar,
  }))
}
