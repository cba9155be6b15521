import { type ComponentProps, type DragEvent, useState } from 'react'
import { useBusyWhile, useCommands } from '../core'
import { type SchedTaskRow, startLongPressTouchDrag, usesLongPressDrag } from '../editing'
import { taskColorHex } from '../lib/taskColors'
import type { Task, TaskId } from '../tasks'
import { startCarrying } from '../ui/startCarrying'

export type RowDragging = NonNullable<ComponentProps<typeof SchedTaskRow>['dnd']>

interface Drag {
  id: TaskId
  overId: TaskId | null
}

/**
 * Lets the rows of these tasks be carried over each other. What is carried are ids: places change under a finger. A list
 * beside others names its rows for the finger.
 */
export function useTaskReorder(tasks: Task[], onReorder: (ids: TaskId[]) => void, hitSelector?: string) {
  const [drag, setDrag] = useState<Drag | null>(null)
  useBusyWhile(drag !== null)

  const { idAt, land } = useCommands({
    idAt: (place: number): TaskId | null => tasks[place]?.id ?? null,
    land(id: TaskId, overId: TaskId | null) {
      setDrag(null)
      const ids = tasks.map(task => task.id)
      const [from, to] = [ids.indexOf(id), overId === null ? -1 : ids.indexOf(overId)]
      if (from >= 0 && to >= 0 && from !== to) onReorder(ids.toSpliced(from, 1).toSpliced(to, 0, id))
    },
  })

  function startTouch(id: TaskId, idx: number, event: TouchEvent, holdMs?: number) {
    let overId: TaskId | null = null
    startLongPressTouchDrag(event, {
      idx,
      holdMs,
      hitSelector,
      onActivate: () => setDrag({ id, overId }),
      onOver(place) {
        overId = idAt(place)
        setDrag({ id, overId })
      },
      onEnd: ({ activated, overIdx }) => land(id, activated && overIdx !== null ? overId : null),
    })
  }

  /** Null where there is nothing to put in order. */
  function draggingOf({ id, title, color }: Task, idx: number): RowDragging | null {
    if (tasks.length < 2) return null
    return {
      idx,
      rowDraggable: matchMedia('(pointer: fine)').matches,
      isSource: drag?.id === id,
      isTarget: drag?.overId === id && drag.id !== id,
      onDragStart(event: DragEvent) {
        startCarrying(event.dataTransfer, id, title, taskColorHex(color))
        setDrag({ id, overId: null })
      },
      onDragEnd: () => setDrag(null),
      onDragOver(event: DragEvent) {
        if (!drag) return
        event.preventDefault()
        if (drag.overId !== id) setDrag({ ...drag, overId: id })
      },
      onDrop(event: DragEvent) {
        event.preventDefault()
        if (drag) land(drag.id, id)
      },
      // Where a held finger means something else, the grip carries at once.
      ...(usesLongPressDrag()
        ? { onRowTouchStart: ({ nativeEvent }) => startTouch(id, idx, nativeEvent) }
        : { onGripTouchStart: ({ nativeEvent }) => startTouch(id, idx, nativeEvent, 0) }),
    }
  }

  /** For the element around the rows: what is let go between two of them lands where the line is. */
  const betweenRows = {
    onDragOver(event: DragEvent) {
      if (drag) event.preventDefault()
    },
    onDrop(event: DragEvent) {
      if (!drag || event.defaultPrevented) return
      event.preventDefault()
      land(drag.id, drag.overId)
    },
  }
  return { draggingOf, betweenRows }
}
