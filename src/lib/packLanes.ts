export interface MinuteSpan {
  startMin: number
  endMin: number
}

/** Which of the lanes side by side an item takes, and how many there are where it stands. */
export type InLane<T> = T & { lane: number; laneCount: number }

/**
 * Puts items that overlap into lanes. They come sorted by their start; whatever hangs together by overlaps shares the
 * same number of lanes. An item without length stands alone.
 */
export function packLanes<T extends MinuteSpan>(items: readonly T[]): InLane<T>[] {
  let laneEnds: number[] = []
  let clusterEnd = Number.NEGATIVE_INFINITY
  const placed = items.map(item => {
    const { startMin, endMin } = item
    if (endMin <= startMin) return { item, lane: 0, lanes: [endMin] }
    if (startMin >= clusterEnd) laneEnds = []
    const free = laneEnds.findIndex(end => end <= startMin)
    const lane = free < 0 ? laneEnds.length : free
    laneEnds[lane] = endMin
    clusterEnd = Math.max(clusterEnd, endMin)
    return { item, lane, lanes: laneEnds }
  })
  return placed.map(({ item, lane, lanes }) => ({ ...item, lane, laneCount: lanes.length }))
}
