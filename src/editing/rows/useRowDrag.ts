/*
 * Keeps the state of one drag: the place it started from and the one it is over. Mouse events and
 * the touch drag both write it, and `lookOf` turns it into classes. A drop on another place goes
 * through `drop`, which alone calls `move`.
 */
import { type DragEvent, type TouchEvent, useId, useState } from 'react'
import { startLongPressTouchDrag, usesLongPressDrag } from './longPressDrag'

/**
 * Rows that are carried to another place of their list: by the mouse, by a held finger, or on iOS by their grip. `move`
 * hears the two places.
 */
export function useRowDrag(move: (from: number, to: number) => void) {
  // A finger over a row of another list finds nothing with this id, so it doesn't count.
  const list = useId()
  const [drag, setDrag] = useState<{ from: number; over: number | null } | null>(null)

  function drop(from: number, to: number | null) {
    setDrag(null)
    if (to !== null && to !== from) move(from, to)
  }
  const touch = (place: number, holdMs?: number) => ({
    onTouchStart: ({ nativeEvent }: TouchEvent) => {
      startLongPressTouchDrag(nativeEvent, {
        idx: place,
        holdMs,
        hitSelector: `[data-drag-list="${list}"]`,
        onActivate: from => setDrag({ from, over: null }),
        // The touch listeners outlive the render that made them, so the state is taken fresh.
        onOver: over => setDrag(now => now && { ...now, over }),
        onEnd: ({ activated, fromIdx, overIdx }) => activated && drop(fromIdx, overIdx),
      })
    },
  })
  const mouse = (place: number) => ({
    draggable: true,
    onDragStart({ dataTransfer }: DragEvent) {
      dataTransfer.effectAllowed = 'move'
      setDrag({ from: place, over: null })
    },
    onDragOver(event: DragEvent) {
      // A mouse drag from elsewhere left no state here; unprevented, the browser refuses the drop.
      if (!drag) return
      event.preventDefault()
      if (drag.over !== place) setDrag({ ...drag, over: place })
    },
    onDrop(event: DragEvent) {
      event.preventDefault()
      if (drag) drop(drag.from, place)
    },
    onDragEnd: () => setDrag(null),
  })
  const isHeld = usesLongPressDrag()
  return {
    rowProps: (place: number) => ({
      'data-drag-list': list,
      'data-drag-idx': place,
      ...(isHeld ? touch(place) : mouse(place)),
    }),
    gripProps: (place: number) => (isHeld ? {} : touch(place, 0)),
    lookOf: (place: number) => (drag?.from === place ? 'opacity-40' : drag?.over === place ? 'ring-2 ring-accent' : ''),
  }
}
