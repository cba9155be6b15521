/*
 * Shows one chip for each routine that `openRoutines` leaves of today's list, given the
 * completions. A press calls the shell's `toggleRoutineCompletion` and removes nothing here: the
 * chip goes when changed completions come back through the feature context and the list is worked
 * out anew.
 */
import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import { useShell } from '../shellForm'
import { PanelCard } from './PanelCard'
import { openRoutines } from './panelRules'

/** Today's routines, each to be ticked off with a press. Then it leaves the card. */
export function RoutineChips() {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const { routinesEnabled, todayRoutines, routineCompletions } = useFeatureContext()
  const { actions } = useShell()
  const routines = openRoutines(todayRoutines, routineCompletions)
  // With nothing left to tick off, the heading goes too. This return has to stay below the hooks,
  // which React needs in the same order on each render.
  if (!routinesEnabled || routines.length === 0) return null
  return (
    <PanelCard title={t('settings.routines')}>
      <div className="flex flex-wrap gap-1.5 pt-1.5">
        {routines.map(({ id, name, startTime, isAllDay }) => (
          <button
            key={id}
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
