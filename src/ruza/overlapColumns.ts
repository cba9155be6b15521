import { packLanes } from '../lib/packLanes'

interface MinuteItem {
  id: string
  startMinute: number
  endMinute: number
}

interface ColumnScale {
  /** Pixels per hour; without it nothing is drawn longer than it lasts. */
  scale?: number
  minHeightPx?: number
  gapPx?: number
}

export interface OverlapColumn {
  column: number
  columnCount: number
  leftPct: number
  widthPct: number
}

/** Puts what would cover each other as it is drawn into columns, in the order of the day. */
export function layoutOverlapColumns<Item extends MinuteItem>(
  items: readonly Item[],
  options: number | ColumnScale = {},
): (Item & OverlapColumn)[] {
  const { scale = 0, minHeightPx = 40, gapPx = 2 } = typeof options === 'number' ? { scale: options } : options
  function drawnEnd({ startMinute, endMinute }: Item): number {
    if (!(scale > 0 && Number.isFinite(scale))) return endMinute
    const height = (Math.max(0, endMinute - startMinute) / 60) * scale
    return startMinute + ((Math.max(minHeightPx, height - gapPx) + gapPx) / scale) * 60
  }
  const inOrder = items.toSorted(
    (a, b) => a.startMinute - b.startMinute || a.endMinute - b.endMinute || (a.id < b.id ? -1 : 1),
  )
  return packLanes(inOrder.map(item => ({ item, startMin: item.startMinute, endMin: drawnEnd(item) }))).map(
    ({ item, lane, laneCount }) => ({
      ...item,
      column: lane,
      columnCount: laneCount,
      leftPct: (lane / laneCount) * 100,
      widthPct: 100 / laneCount,
    }),
  )
}
