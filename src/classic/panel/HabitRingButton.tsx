import { RefreshCw, TriangleAlert } from 'lucide-react'
import { type MouseEvent, useRef } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { type Habit, HabitRing, isAutoSynced, isSyncPaused } from '../../routines'
import { useLongPress } from '../../ui/useLongPress'
import { useTranslation } from '../../ui/useTranslation'

interface HabitRingButtonProps {
  habit: Habit
  count: number
  onCount(): void
  /** After a long press, or with the other mouse button. */
  onEdit(ring: Element): void
}

/** The ring of a habit. One that the phone's health data count is only looked at. */
export function HabitRingButton({ habit, count, onCount, onEdit }: HabitRingButtonProps) {
  const { t } = useTranslation()
  const app = useAppContext()
  const button = useRef<HTMLButtonElement>(null)
  const edit = () => {
    if (button.current) onEdit(button.current)
  }
  const press = useLongPress(onCount, edit)
  const { healthPerms } = useFeatureContext()
  const isSynced = Boolean(habit.lastAutoSync) && isAutoSynced(habit, app.thisMinute)
  const isPaused = isSyncPaused(habit, healthPerms)
  const SyncIcon = isPaused ? TriangleAlert : RefreshCw
  const isFed = isSynced || Boolean(habit.source)
  return (
    <button
      ref={button}
      type="button"
      data-ctx-menu
      disabled={isFed}
      aria-label={`${habit.name}${t('common.colon')}${count}/${habit.target}`}
      title={habit.name}
      className="relative touch-manipulation rounded-md transition-transform select-none enabled:active:scale-95 [-webkit-touch-callout:none]"
      {...press}
      // A phone raises this too when a press is long: both only open.
      onContextMenu={(event: MouseEvent) => {
        event.preventDefault()
        if (!isFed) edit()
      }}
    >
      <HabitRing habit={habit} count={count} />
      {isSynced && (
        <SyncIcon
          size={14}
          strokeWidth={3}
          className={`absolute top-0 right-0 rounded-full p-0.5 text-white ${isPaused ? 'bg-orange-600' : 'bg-green-600'}`}
        />
      )}
    </button>
  )
}
