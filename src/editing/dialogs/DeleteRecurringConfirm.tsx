/*
 * Lets the user choose how much of a repeating task goes: one day, that day and the later ones, or
 * the whole series. The dialog is open while recurringDeleteConfirm holds a day and its series,
 * and closing sets that to null. The pressed button hands its days to deleteRecurringInstance,
 * which gets no date from here.
 */
import { useAppContext, useFeatureContext } from '../../core'
import { hasId } from '../../tasks'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'
import { useBackOnPhone } from '../useBackOnPhone'

/** Asks which days of a series are to be deleted. */
export function DeleteRecurringConfirm() {
  const { t } = useTranslation()
  const { recurringDeleteConfirm, setRecurringDeleteConfirm, deleteRecurringInstance, recurringTasks } = useAppContext()
  const { isVisibleForUser } = useFeatureContext()
  const close = () => setRecurringDeleteConfirm(null)
  // Stands before the early return, as hooks have to run in the same order with each drawing, also
  // while nothing is asked.
  useBackOnPhone('tlDeleteRecurring', close)
  if (!recurringDeleteConfirm) return null
  const date = recurringDeleteConfirm.dateStr
  // A series that isn't found leaves all three choices, as does one that the user can see. One of
  // somebody else's leaves just "this".
  const series = recurringTasks.find(hasId(recurringDeleteConfirm.taskId))
  // With "as const", days keeps its three exact values as its type instead of becoming any string.
  const allChoices = [
    { days: 'this', label: t('modal.deleteThisOccurrence'), hint: t('modal.deleteThisOccurrenceHint', { date }) },
    { days: 'future', label: t('modal.deleteThisAndFuture'), hint: t('modal.deleteThisAndFutureHint', { date }) },
    { days: 'series', label: t('modal.deleteEntireSeries'), hint: t('modal.deleteEntireSeriesHint') },
  ] as const
  // Of somebody else's series, only this day is the user's.
  const choices = allChoices.filter(({ days }) => days === 'this' || !series || isVisibleForUser(series))
  return (
    <Dialog level={90} title={t('modal.confirmDeleteRecurring')} closeLabel={t('common.close')} onClose={close}>
      <p>{t('modal.confirmDeleteRecurringMessage')}</p>
      <div className="my-4 grid gap-2">
        {choices.map(({ days, label, hint }) => (
          <button
            key={days}
            type="button"
            onClick={() => deleteRecurringInstance(days)}
            className={`rounded-md border px-4 py-2 text-left transition-colors ${days === 'series' ? 'border-red text-red hover:bg-red/10' : 'border-edge hover:bg-well'}`}
          >
            <span className="block font-medium">{label}</span>
            <span className="block text-sm text-soft">{hint}</span>
          </button>
        ))}
      </div>
      <p className="text-sm text-soft">{t('modal.confirmDeleteRecurringNote')}</p>
      <Button className="mt-4 w-full" onClick={close}>
        {t('common.cancel')}
      </Button>
    </Dialog>
  )
}
