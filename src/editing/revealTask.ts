import { useEffect, useEffectEvent } from 'react'
import { isTextTarget } from '../lib/textTarget'
import type { TaskId } from '../tasks'
import { topPanel } from '../ui/escapeStack'
import { scrollPace } from '../ui/scrollPace'

/** Until the view that shows it has been drawn, and has scrolled to where it begins. */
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

/** A space that lies hidden behind another keeps its rows. */
function findShown(attributes: string[], id: TaskId): HTMLElement | undefined {
  const selector = attributes.map(name => `[${name}="${CSS.escape(String(id))}"]`).join()
  return [...document.querySelectorAll<HTMLElement>(selector)].find(element => element.checkVisibility())
}

export const isTaskDrawn = (id: TaskId) => findShown(['data-task-id'], id) !== undefined

/** Brings a task into view and rings it for a moment. It gets the focus, so that a key can open it. */
export function revealTask(id: TaskId, triesLeft = 5): void {
  setTimeout(() => {
    // On a day that is over, what was done may stand in its place.
    const find = () => findShown(['data-task-id', 'data-ruza-task'], id)
    if (!find()) for (const show of hidingViews) show(id)
    const element = find()
    // The view that shows the task may still be on its way.
    if (!element) return triesLeft > 1 && revealTask(id, triesLeft - 1)
    element.scrollIntoView({ behavior: scrollPace(), block: 'center' })
    const outline = '2px solid var(--color-accent)'
    element.animate({ outline: [outline, outline], outlineOffset: ['2px', '2px'] }, ringMs)

    const hasGoneOn = isTextTarget(document.activeElement) || topPanel()?.contains(element) === false
    const target = element.querySelector<HTMLElement>('[data-opens-task]') ?? element
    if (!hasGoneOn) target.focus({ preventScroll: true })
  }, settleMs)
}
