import { useState } from 'react'
import { useAppContext, useWatchableState, useWatchedPart } from '../../core'
import type { TaskId } from '../../tasks'

type ElementCallback = (element: HTMLElement | null) => (() => void) | undefined

/**
 * How wide the blocks are drawn. One observer measures them all, together and before they are seen for the first time;
 * each id has one lasting callback, so that a redrawn block stays with it.
 */
export function useTaskWidths() {
  const [taskWidths, setTaskWidths] = useWatchableState<Readonly<Record<string, number>>>({})
  const [setTaskRef] = useState(() => {
    const ids = new WeakMap<Element, string>()
    const callbacks = new Map<string, ElementCallback>()
    const observer = new ResizeObserver(entries => {
      setTaskWidths(widths => {
        const measured = entries.map(({ target, contentRect }) => [ids.get(target) ?? '', contentRect.width] as const)
        const changed = measured.filter(([id, width]) => width > 0 && widths[id] !== width)
        return changed.length > 0 ? { ...widths, ...Object.fromEntries(changed) } : widths
      })
    })
    return (taskId: TaskId): ElementCallback => {
      const id = String(taskId)
      const known = callbacks.get(id)
      if (known) return known
      const observe: ElementCallback = element => {
        if (!element) return
        ids.set(element, id)
        observer.observe(element)
        return () => observer.unobserve(element)
      }
      callbacks.set(id, observe)
      return observe
    }
  })
  return { taskWidths, setTaskRef }
}

/** Undefined until the block is measured. Draws again only when the answer changes, not with every width. */
export function useIsNarrowerThan(limit: number, id: TaskId): boolean | undefined {
  const { taskWidths } = useAppContext()
  return useWatchedPart(taskWidths, ({ [id]: width }) => (width === undefined ? undefined : width < limit))
}
