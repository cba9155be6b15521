/*
 * Draws one habit in the manager's list: a grip to drag it by, its icon, goal or limit, weekdays,
 * and buttons to move, edit and archive it. The row changes nothing itself; drag and edits come
 * from the list, so that both ways of moving act on the same places. A badge beside the name tells
 * whether health data feeds the habit and from which device.
 */
import { Archive, ArrowDown, ArrowUp, GripVertical, Pencil, RefreshCw, Target, TriangleAlert } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import type { useRowDrag } from '../../editing'
import { weekdayName } from '../../lib/dateLabels'
import { getDeviceId } from '../../platform/deviceId'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { habitIconMap } from './habitIcons'
import type { Habit } from './habits'
import { isAutoSynced, isSyncPaused } from './healthImport'
import { habitColor } from './ringLook'
import type { useHabitEdits } from './useHabitEdits'

interface HabitListRowProps {
  habit: Habit
  /**
   * Index in the list as shown, from 0. Both the drag and the arrows use it, so it must match the
   * order that edits.move works on.
   */
  place: number
  isLast: boolean
  drag: ReturnType<typeof useRowDrag>
  edits: ReturnType<typeof useHabitEdits>
  onEdit(): void
}

export function HabitListRow({ habit, place, isLast, drag, edits, onEdit }: HabitListRowProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { name, type, target, unit, scheduledDays = [] } = habit
  // An icon name that the map does not know falls back to Target.
  const Icon = habitIconMap[habit.icon] ?? Target
  // No days and all seven both give a remainder of 0, so the line is left out; Monday, Wednesday
  // and Friday give 3 and are named.
  const days = scheduledDays.length % 7 > 0 && scheduledDays.map(day => weekdayName(day, 'short', language))
  // The units steps and min are stored as fixed words and translated here; any other unit is shown
  // as stored.
  const shownUnit = unit === 'steps' ? t('habit.unitSteps') : unit === 'min' ? t('habit.unitMinutes') : unit
  return (
    <li
      data-row
      {...drag.rowProps(place)}
      className={`flex flex-wrap items-center gap-x-2 rounded-lg border bg-surface py-1 pr-1 pl-2 select-none ${drag.lookOf(place)}`}
    >
      <span
        {...drag.gripProps(place)}
        className="-my-1 -ml-2 grid h-touch w-8 cursor-grab touch-none place-items-center"
      >
        <GripVertical size={16} className="text-soft" />
      </span>
      <Icon size={22} className="shrink-0" style={{ color: habitColor(habit) }} />
      <div className="min-w-36 grow basis-0 py-1">
        <p className="font-medium wrap-anywhere">
          {name} <SyncBadge habit={habit} />
        </p>
        <p className="text-sm text-soft">
          {t(type === 'limit' ? 'habit.habitLimitPrefix' : 'habit.habitGoalPrefix')}
          {t('common.colon')}
          {target} {shownUnit}
        </p>
        {days && (
          <p className="text-sm text-soft">
            {new Intl.ListFormat(language, { style: 'short', type: 'unit' }).format(days)}
          </p>
        )}
      </div>
      <div className="ml-auto flex">
        {place > 0 && (
          <IconButton
            label={`${t('goals.moveUp')}${t('common.colon')}${name}`}
            onClick={() => edits.move(place, place - 1)}
          >
            <ArrowUp size={18} />
          </IconButton>
        )}
        {!isLast && (
          <IconButton
            label={`${t('goals.moveDown')}${t('common.colon')}${name}`}
            onClick={() => edits.move(place, place + 1)}
          >
            <ArrowDown size={18} />
          </IconButton>
        )}
        <IconButton label={`${t('common.edit')}${t('common.colon')}${name}`} onClick={onEdit}>
          <Pencil size={18} />
        </IconButton>
        <IconButton
          label={`${t('habit.archiveHabit')}${t('common.colon')}${name}`}
          onClick={() => edits.archive(habit.id)}
        >
          <Archive size={18} />
        </IconButton>
      </div>
    </li>
  )
}

/** Which device feeds the habit with health data, and whether it still may. */
function SyncBadge({ habit }: { habit: Habit }) {
  const { t } = useTranslation()
  const { thisMinute } = useAppContext()
  const { healthPerms } = useFeatureContext()
  if (!isAutoSynced(habit, thisMinute)) return null
  const isHere = habit.lastAutoSync?.deviceId === getDeviceId()
  // Only a habit last synced from this device can show as paused; one fed by another device shows
  // that device's platform instead.
  const isPaused = isHere && isSyncPaused(habit, healthPerms)
  // An empty platform falls back too, which ?? would let through.
  const platform = habit.lastAutoSync?.platform || t('habit.anotherDevice')
  const Icon = isPaused ? TriangleAlert : RefreshCw
  // isPaused implies isHere, so exactly one of the three texts shows.
  return (
    <span
      className={`inline-flex items-center gap-1 text-xs font-normal whitespace-nowrap ${isPaused ? 'text-gold' : 'text-green'}`}
    >
      <Icon size={12} />
      {isPaused && t('habit.habitNotSyncing')}
      {!isPaused && isHere && t('habit.habitAutoSyncedThisDevice')}
      {!isHere && t('habit.habitAutoSyncedOtherDevice', { platform })}
    </span>
  )
}
