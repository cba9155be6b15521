/*
 * Shows the switch for routines and, while they are on, the dashboard with a draft of its own.
 */
import { useFeatureContext } from '../../core'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { useTranslation } from '../../ui/useTranslation'
import { FeatureSwitch } from '../FeatureSwitch'
import { RoutinesDashboard } from './RoutinesDashboard'
import { useRoutineChoices } from './useRoutineChoices'

/** In the phone's settings. */
export function RoutinesPage() {
  const { t } = useTranslation()
  const { routinesEnabled, setRoutinesEnabled } = useFeatureContext()
  return (
    <div className="grid grid-cols-1 gap-4">
      <FeatureSwitch label={t('settings.routines')} isOn={routinesEnabled} onChange={setRoutinesEnabled} />
      {routinesEnabled && <Dashboard />}
    </div>
  )
}

/** Every way out of it counts as done. */
function Dashboard() {
  // The draft belongs to this component and not to the page, so switching routines off takes it
  // away and applies it, too.
  const draft = useRoutineChoices()
  useBeforeGone(draft.apply)
  return <RoutinesDashboard draft={draft} place="phone" />
}
