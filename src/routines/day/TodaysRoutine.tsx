/*
 * Shows the routines picked in the draft, each with its time if it has one. Pressing a chip opens
 * the time picker, pressing the time clears it, and the chip's remove button takes the routine out
 * of today. All of these change the draft, and whoever owns it decides when it is applied. With
 * nothing picked, a hint stands there instead.
 */
import { Clock, ListChecks, X } from 'lucide-react'
import { useState } from 'react'
import { useAppContext } from '../../core'
import { TimePickerDialog } from '../../editing'
import { Button } from '../../ui/Button'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import { RoutineChip } from './RoutineChip'
import type { PickedRoutine } from './routineSelection'
import type { RoutineDraft } from './useRoutineChoices'

interface TodaysRoutineProps {
  draft: RoutineDraft
  /** There are routines to pick from. */
  hasRoutines: boolean
  /**
   * Called from the button that shows when there are no routines at all. The dashboard then opens
   * the field of the "everyday" card.
   */
  onAddFirst(): void
}

/** What is picked for today, and when. */
export function TodaysRoutine({ draft, hasRoutines, onAddFirst }: TodaysRoutineProps) {
  const { t } = useTranslation()
  const { formatTime, isMobile, isTablet, use24HourClock } = useAppContext()
  // The routine whose time is being chosen, as it was when pressed. Null means that the picker is
  // closed.
  const [timed, setTimed] = useState<PickedRoutine | null>(null)
  const close = () => setTimed(null)
  // Hooks have to run at every drawing, so the condition is handed over as a value. On the phone,
  // going back then closes the picker and not the page below it.
  useHistoryBackClose({ open: isMobile && timed !== null, key: 'routineTime', onClose: close, coveredBy: '' })
  // Removing uses the same toggle as the cards, which works as a removal because every routine
  // listed here is picked. Clearing the time sets it to null and keeps the routine. The picker
  // starts at the routine's time, or at 09:00 if it has none.
  return (
    <section className="flex flex-col rounded-lg border-2 border-dashed border-accent/40 p-3">
      <h3 className="mb-2 font-semibold">{t('routines.todaysRoutine')}</h3>
      <ul className="grid grid-cols-1 gap-1.5">
        {draft.picked.map(routine => (
          <RoutineChip
            key={routine.id}
            hint={t('routines.clickToSetTime')}
            onPress={() => setTimed(routine)}
            removeLabel={`${t('routines.removeFromToday')}${t('common.colon')}${routine.name}`}
            onRemove={() => draft.toggle(routine, routine.bucket)}
            aside={
              routine.startTime && (
                <button
                  type="button"
                  title={t('routines.clearTime')}
                  aria-label={`${t('routines.clearTime')}${t('common.colon')}${routine.name}${t('common.comma')}${formatTime(routine.startTime)}`}
                  onClick={() => draft.setTime(routine, null)}
                  className="relative my-1 mr-1 flex min-h-7 shrink-0 items-center gap-1 rounded-full bg-accent-well px-2 text-sm text-accent hover:text-red pointer-coarse:min-h-7.5 pointer-coarse:px-3 pointer-coarse:after:absolute pointer-coarse:after:inset-x-0 pointer-coarse:after:-inset-y-1.75"
                >
                  <Clock size={14} />
                  {formatTime(routine.startTime)}
                  <X size={14} />
                </button>
              )
            }
          >
            {routine.name}
          </RoutineChip>
        ))}
      </ul>
      {draft.picked.length === 0 && (
        <div className="grid grow place-content-center justify-items-center gap-3 px-4 py-6 text-center text-soft">
          <ListChecks size={32} />
          <p className="max-w-xs text-balance">
            {hasRoutines
              ? t(isMobile ? 'routines.emptyTodayWithChips' : 'routines.emptySelectedWithChips')
              : t('routines.purpose')}
          </p>
          {!hasRoutines && (
            <Button look="primary" onClick={onAddFirst}>
              {t('routines.addRoutine')}
            </Button>
          )}
        </div>
      )}
      {timed && (
        <TimePickerDialog
          value={timed.startTime ?? '09:00'}
          onChange={time => draft.setTime(timed, time)}
          onClose={close}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </section>
  )
}
