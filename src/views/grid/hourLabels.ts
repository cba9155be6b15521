/** An hour of the gutter: "07:00", or "7" with its "AM", which is written smaller. */
export function gutterHourLabel(hour: number, use24HourClock: boolean): { text: string; suffix: string } {
  const wrapped = ((Math.trunc(hour) % 24) + 24) % 24
  if (use24HourClock) return { text: `${String(wrapped).padStart(2, '0')}:00`, suffix: '' }
  return { text: String(wrapped % 12 || 12), suffix: wrapped < 12 ? 'AM' : 'PM' }
}
