import { endMinuteOf } from '../../routines'
import type { ListItem } from './listItems'

// The rows of the phone's day list: items along a coloured spine, free time between them, and where they collide.

export type ListRow =
  | { type: 'gap'; id: string; fromMin: number; toMin: number }
  | { type: 'overlap'; id: string; overlapMin: number }
  | { type: 'multi-routine'; id: string; startMin: number; items: ListItem[] }
  | { type: 'item'; id: string; startMin: number; endMin: number; item: ListItem }

const shortestGap = 5
const lastGap = 30

interface RowOptions {
  /** The present minute; null on any day but today. */
  now: number | null
  showsEarlier: boolean
  /** "HH:MM", as the user has set it. */
  endOfDay: string | null
}

/** Routines that start together share a row. */
function groupRoutines(items: ListItem[]): ListItem[][] {
  const groups: ListItem[][] = []
  for (const item of items) {
    const [first] = groups.at(-1) ?? []
    const joins = item._kind === 'routine' && first?._kind === 'routine' && first.startMin === item.startMin
    if (joins) groups.at(-1)?.push(item)
    else groups.push([item])
  }
  return groups
}

export function buildListRows(items: ListItem[], { now, showsEarlier, endOfDay }: RowOptions): ListRow[] {
  const rows: ListRow[] = []
  const firstStart = items[0]?.startMin ?? now ?? 0
  let cursor = Math.min(firstStart, now ?? firstStart)
  // What is dropped into a time that is over would vanish among the earlier items.
  const offeredFrom = showsEarlier ? 0 : (now ?? 0)

  for (const group of groupRoutines(items)) {
    const [item] = group
    if (!item) continue
    const { id, startMin, _kind } = item
    const fromMin = Math.max(cursor, offeredFrom)
    const overlapMin = Math.round(cursor - startMin)
    if (startMin - fromMin >= shortestGap) rows.push({ type: 'gap', id: `gap-${id}`, fromMin, toMin: startMin })
    if (_kind === 'frame') {
      rows.push({ type: 'item', id: String(id), startMin, endMin: startMin, item })
      cursor = Math.max(cursor, startMin)
      continue
    }
    if (overlapMin >= 1) rows.push({ type: 'overlap', id: `overlap-${id}`, overlapMin })
    if (_kind === 'routine') rows.push({ type: 'multi-routine', id: `mr-${startMin}`, startMin, items: group })
    else rows.push({ type: 'item', id: String(id), startMin, endMin: item.endMin, item })
    cursor = Math.max(cursor, ...group.map(({ endMin }) => endMin))
  }

  const fromMin = Math.max(cursor, now ?? 0)
  rows.push({ type: 'gap', id: 'gap-trail', fromMin, toMin: endOfTrail(fromMin, endMinuteOf(endOfDay)) })
  return rows
}

/** Half an hour, or to a little after the end of the day. */
function endOfTrail(from: number, endOfDay: number | null): number {
  const shortest = from + lastGap
  if (endOfDay === null || endOfDay <= shortest) return shortest
  return endOfDay === 1440 ? endOfDay : endOfDay + lastGap
}

// Looks

const gapHeights = [
  [240, 80],
  [120, 64],
  [60, 48],
  [30, 32],
  [15, 20],
] as const

export const gapHeightFor = (minutes: number) => gapHeights.find(([from]) => minutes >= from)?.[1] ?? 12

const [orange, green, blue] = [
  [254, 139, 0],
  [34, 197, 94],
  [59, 130, 246],
] as const

/** Orange until 06:00, green at noon, blue from 18:00 on. */
export function spineColourAt(minute: number): string {
  const place = Math.min(2, Math.max(0, minute / 360 - 1))
  const [from, to, share] = place < 1 ? [orange, green, place] : [green, blue, place - 1]
  return `rgb(${from.map((value, at) => Math.round(value + ((to[at] ?? value) - value) * share)).join(',')})`
}

/** The line behind all rows, from the first minute that they show to the last. */
export function spineGradient(rows: ListRow[], now: number | null): string {
  const minutes = rows.flatMap(row =>
    'toMin' in row ? [row.fromMin, row.toMin] : 'startMin' in row ? row.startMin : [],
  )
  const start = Math.min(...minutes, now ?? 1440)
  const end = Math.max(...minutes)
  const stops = [0, 0.25, 0.5, 0.75, 1].map(share => spineColourAt(start + share * (end - start)))
  return `linear-gradient(${stops.join(', ')})`
}
