import { useEffect, useEffectEvent } from 'react'
import type { TaskId } from '../tasks'

/** Until the view that shows it has been drawn. */
const settleMs = 300
const ringMs = 2000

const hidingViews = new Set<(id: TaskId) => void>()

/** For a view that folds tasks away: it is asked to draw one at once that is wanted and not there. */
export function useMissedTask(show: (id: TaskId) => void): void {
  const showLatest = useEffectEvent(show)
  useEffect(() => {
    const listener = (id: TaskId) => showLatest(id)
    hidingViews.add(listener)
    return () => void hidingViews.delete(listener)
  }, [])
}

/** Brings a task into view and rings it for a moment. It gets the focus, so that a key can open it. */
export function revealTask(id: TaskId): void {
  setTimeout(() => {
    const mark = CSS.escape(String(id))
    const find = () => document.querySelector<HTMLElement>(`[data-task-id="${mark}"], [data-sched-task="${mark}"]`)
    if (!find()) for (const show of hidingViews) show(id)
    const element = find()
    if (!element) return
    element.scrollIntoView({ behavior: 'smooth', block: 'center' })
    const outline = '2px solid var(--color-accent)'
    element.animate({ outline: [outline, outline], outlineOffset: ['2px', '2px'] }, ringMs)
    if (document.activeElement === document.body) element.focus({ preventScroll: true })
  }, settleMs)
}
