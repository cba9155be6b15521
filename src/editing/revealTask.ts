import type { TaskId } from '../tasks'

/** Until the view that shows it has been drawn. */
const settleMs = 300
const ringMs = 2000

/** Brings a task into view and rings it for a moment. It gets the focus, so that a key can open it. */
export function revealTask(id: TaskId): void {
  setTimeout(() => {
    const element = document.querySelector<HTMLElement>(`[data-task-id="${CSS.escape(String(id))}"]`)
    if (!element) return
    element.scrollIntoView({ behavior: 'smooth', block: 'center' })
    const outline = '2px solid var(--color-accent)'
    element.animate({ outline: [outline, outline], outlineOffset: ['2px', '2px'] }, ringMs)
    if (document.activeElement === document.body) element.focus({ preventScroll: true })
  }, settleMs)
}
