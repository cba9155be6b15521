import { useWatched } from '../core'
import type { TaskId } from '../tasks'

interface TaskRingProps {
  task: Parameters<typeof useWatched<TaskId | null>>[0]
}

/** Rings the blocks and bars of a task on both sides. A rule of style: none is drawn anew as the pointer moves on. */
export function TaskRing({ task }: TaskRingProps) {
  const id = useWatched(task)
  if (id === null) return null
  const text = `"${CSS.escape(String(id))}"`
  const bar = `[data-ruza-bar-task=${text}]`
  return (
    <style>
      {`[data-ruza-view] :is([data-task-id=${text}], [data-do-task=${text}], ${bar}) { outline: 2px solid var(--color-accent); outline-offset: 1px } ${bar} { z-index: 1 }`}
    </style>
  )
}

/** The task whose block lies under an element, as its attribute names it. */
export const taskUnder = (target: EventTarget) =>
  (target as Element).closest('[data-task-id]')?.getAttribute('data-task-id') ?? null
