/*
 * Shows the dashboard as a dialog and owns the draft of today's routines while it is open. Presses
 * in the dashboard change the draft, and finish applies it and closes. The cross closes without
 * applying, but routines that were added or deleted on the cards don't go through the draft, so it
 * doesn't take those back.
 */
import { X } from 'lucide-react'
import { useAppContext, useBusyWhile, useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { BrandWordmark } from '../../ui/BrandWordmark'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { Layer } from '../../ui/Layer'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { RoutinesDashboard } from './RoutinesDashboard'
import { useRoutineChoices } from './useRoutineChoices'

/** On wide screens. Only its cross leaves today as it was. */
export function RoutinesDashboardModal() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { today } = useAppContext()
  const { setShowRoutinesDashboard } = useFeatureContext()
  const draft = useRoutineChoices()
  // Picks that aren't applied yet live in this component alone.
  useBusyWhile(draft.hasChanged)
  // At noon, a clock change of an hour can't turn the date shown into a neighbouring one.
  const day = dayAtNoon(today)
  const close = () => setShowRoutinesDashboard(false)

  // The Done button, Enter on the dialog itself and the closing by Layer all end here. The draft
  // goes away with the dialog, so it is applied first.
  function finish() {
    draft.apply()
    close()
  }
  // Key presses inside bubble up to onKeyDown. Without its check of the target, Enter in the field
  // for a new routine would close the whole dialog.
  return (
    <Layer
      level={50}
      aria-labelledby="routines-title"
      onClose={finish}
      onKeyDown={event => {
        // Enter presses what has the focus; the dialog itself has it at first.
        if (event.key === 'Enter' && event.target === event.currentTarget) finish()
      }}
      backdrop={{ className: 'grid grid-rows-1 place-items-center bg-backdrop p-3 desk:p-6' }}
      className="flex max-h-full w-full max-w-5xl animate-appear flex-col rounded-xl bg-surface shadow-float"
    >
      <div className="flex items-start gap-4 border-b py-3 pr-3 pl-6">
        <BrandWordmark className="text-2xl" />
        <div className="min-w-0 grow text-center">
          <p className="text-sm text-soft">
            {formatDateForLocale(day, { weekday: 'long' }, language)} ·{' '}
            {formatDateForLocale(day, { month: 'long', day: 'numeric' }, language)}
          </p>
          <h2 id="routines-title" className="text-lg font-semibold">
            {t('routines.whatsInRoutine')}
          </h2>
        </div>
        <IconButton label={t('common.close')} onClick={close}>
          <X size={20} />
        </IconButton>
      </div>
      <div className="min-h-0 overflow-y-auto overscroll-contain p-4 desk:p-6">
        <RoutinesDashboard draft={draft} place="dialog" />
      </div>
      <div className="flex justify-end border-t px-6 py-3">
        <Button look="primary" onClick={finish}>
          {t('routines.done')}
        </Button>
      </div>
    </Layer>
  )
}
