/** The ids of the shown calendars after one of them was switched. An empty list shows all. */
export function toggledFilter(filter: string[], id: string, calendars: { id: string }[]): string[] {
  if (filter.length === 0) return calendars.map(calendar => calendar.id).filter(other => other !== id)
  if (filter.includes(id)) return filter.filter(other => other !== id)
  return filter.length + 1 === calendars.length ? [] : [...filter, id]
}
