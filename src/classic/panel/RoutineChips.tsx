/*
 * Narrows and sorts today's routines with `openRoutines` and draws one button for each that is
 * left. A press passes the routine's id to `toggleRoutineCompletion`; once the completions hold
 * that id, the next render filters the chip out, so the component keeps no state of its own.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'
import { EmptyCard } from './EmptyCard'
import { PanelCard } from './PanelCard'
import { openRoutines } from './panelRules'

/** Today's routines, each to be ticked off with a press. Then it leaves the card. */
export function RoutineChips() {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const { routinesEnabled, todayRoutines, routineCompletions } = useFeatureContext()
  const { actions, places } = useClassic()
  const routines = openRoutines(todayRoutines, routineCompletions)
  // Has to stay below the hooks: React needs them called in the same order at each render, also
  // while routines are switched off.
  if (!routinesEnabled) return null
  const title = t('settings.routines')
  // Asks for the unfiltered list. With two routines, both done, `routines` is empty but
  // `todayRoutines` is not, so the card vanishes instead of saying that none are scheduled.
  if (todayRoutines.length === 0) {
    return <EmptyCard title={title} text={t('common.noneScheduled')} onAdd={places.openRoutines} />
  }
  if (routines.length === 0) return null
  return (
    <PanelCard
      title={title}
      action={
        <button
          type="button"
          aria-label={`${t('common.add')}${t('common.colon')}${title}`}
          onClick={places.openRoutines}
          className="relative text-sm font-medium text-accent after:absolute after:-inset-2.5"
        >
          + {t('common.add')}
        </button>
      }
    >
      <div className="flex flex-wrap gap-1.5 pt-1.5">
        {routines.map(({ id, name, startTime, isAllDay }) => (
          <button
            key={id}
            data-row
            type="button"
            onClick={() => actions.toggleRoutineCompletion(id)}
            className="min-h-8 max-w-full truncate rounded-full border bg-surface px-3 text-sm transition-colors hover:bg-well pointer-coarse:min-h-touch"
          >
            {!isAllDay && startTime && <span className="mr-1.5 text-xs text-soft">{formatTime(startTime)}</span>}
            {name}
          </button>
        ))}
      </div>
    </PanelCard>
  )
}
