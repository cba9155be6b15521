// How many cards of a day's strip are shown. Empty stand-ins are measured, so that what the cards hold changes nothing.

export const rowHeight = 40
export const gap = 4
const visibleRows = 2
const tolerance = 2

/** All of them, or one fewer than there is room for, so that a button with the rest finds its place. */
export function visibleCount(places: { top: number; height: number }[]): number {
  const limit = (places[0]?.top ?? 0) + visibleRows * (rowHeight + gap) - gap + tolerance
  const firstOutside = places.findIndex(({ top, height }) => top + height > limit)
  return firstOutside < 0 ? places.length : Math.max(0, firstOutside - 1)
}
