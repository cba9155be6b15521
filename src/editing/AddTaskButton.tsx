/*
 * Draws a round icon button that opens the new-task form through the app context. The icon has no
 * text beside it, so one translated label serves as both tooltip and accessible name.
 */
import { Plus } from 'lucide-react'
import { useAppContext } from '../core'
import { useTranslation } from '../ui/useTranslation'

/** Floats over the calendar: a new task. */
export function AddTaskButton() {
  const { t } = useTranslation()
  const { isMobile, openNewTaskForm } = useAppContext()
  const label = t('shortcuts.newScheduledTask')
  // On a phone the safe-area inset is added to the distance, which keeps the button clear of the
  // system's bottom edge.
  const place = isMobile ? 'right-4 bottom-[calc(4.5rem+env(safe-area-inset-bottom))]' : 'right-6 bottom-6'
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      onClick={() => openNewTaskForm()}
      className={`fixed z-floating grid size-14 place-items-center rounded-full bg-accent text-on-accent shadow-float transition-colors hover:bg-accent-strong ${place}`}
    >
      <Plus size={26} />
    </button>
  )
}
