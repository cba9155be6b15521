import { useSyncExternalStore } from 'react'
import type { DropTarget } from './listDrop'

// Where what a finger carries would land. Kept apart from the list, so that a move draws the mark there and nothing else.

interface RowTarget extends DropTarget {
  /** The start of the gap that the finger is over; null over an item. */
  gapFrom: number | null
}

export type ListTarget = RowTarget | 'all-day' | null

let target: ListTarget = null
const listeners = new Set<() => void>()

/** For events; to draw, use the hooks. */
export const listTarget = () => target

export function aimAt(next: ListTarget): void {
  if (JSON.stringify(next) === JSON.stringify(target)) return
  target = next
  for (const listener of listeners) listener()
}

function subscribe(listener: () => void) {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export const useIsAllDayTarget = () => useSyncExternalStore(subscribe, () => target === 'all-day')

/** The target among the rows, while it is one that concerns the caller. */
export const useRowTarget = (concerns: (target: RowTarget) => boolean) =>
  useSyncExternalStore(subscribe, () => (target && target !== 'all-day' && concerns(target) ? target : null))
