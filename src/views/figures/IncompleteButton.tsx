/*
 * Turns the tasks left undone in one span into a button with their number, and a press swaps the
 * daily summary for the list of that span.
 */
import { useAppContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'

/** How much was left undone; a press shows what, in place of the summary. */
export function IncompleteButton({ span }: { span: 'today' | 'allTime' }) {
  const { t } = useTranslation()
  const { todayIncompleteTasks, allTimeIncompleteTasks } = useAppContext().getIncompleteTasks()
  const { setShowIncompleteTasks, setShowMobileDailySummary } = useAppContext()
  const { length: count } = span === 'today' ? todayIncompleteTasks : allTimeIncompleteTasks
  // With nothing left undone it renders nothing, so callers can place it without a check.
  if (!count) return null
  return (
    <button
      type="button"
      onClick={() => {
        setShowMobileDailySummary(false)
        setShowIncompleteTasks(span)
      }}
      className="relative block text-sm text-gold underline underline-offset-2 after:absolute after:-inset-1"
    >
      {t('app.incompleteCount', { count })}
    </button>
  )
}
