/*
 * Draws the items of a day that have no time as pills in a wrapping strip, which is a drop place
 * as well. While the drag points here, useIsAllDayTarget turns the strip green. Touches go up
 * through onTouch with their item, and liftedId comes back down to fade the pill that has been
 * picked up. Routines have a pill of their own; tasks, deadlines and calendar events share another
 * one, tinted by their accent.
 */
import { ChevronDown, ChevronUp, Flag } from 'lucide-react'
import { type TouchEvent, useState } from 'react'
import { useAppContext } from '../../core'
import type { Task } from '../../tasks'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'
import { accentOf, tinted } from './itemLooks'
import type { ListItem } from './listItems'
import { useIsAllDayTarget } from './listTarget'
import { RoutinePill } from './RoutinePill'

interface AllDayStripProps {
  items: ListItem[]
  /**
   * Undefined while nothing is lifted. The lifted pill keeps its place at a quarter of its
   * opacity, so the others don't shift.
   */
  liftedId: ListItem['id'] | undefined
  /** The height of the dates above the strip. */
  headerHeight: number
  /**
   * Not called for calendar events, which therefore can't be lifted out of the strip.
   */
  onTouch(event: TouchEvent, item: ListItem): void
}

const foldedCount = 5

/** What the day holds without a time. An item that is dropped here loses its own. */
export function AllDayStrip({ items, liftedId, headerHeight, onTouch }: AllDayStripProps) {
  const { t } = useTranslation()
  const isTarget = useIsAllDayTarget()
  const [isUnfolded, setUnfolded] = useState(false)
  // Eight folded items give 8 - 5 = 3: five pills stand and the button says +3. With four the
  // difference is -1, which Math.max lifts to 0, so four pills stand and there is no button.
  const hidden = isUnfolded ? 0 : Math.max(0, items.length - foldedCount)
  const FoldIcon = isUnfolded ? ChevronUp : ChevronDown
  // Empty, it is only there for a drag: over the dates, so that no row moves under the finger.
  const place = items.length > 0 ? 'max-h-[30dvh]' : 'absolute inset-x-0 bottom-full'
  return (
    <div
      data-allday-drop
      style={{ height: items.length > 0 ? undefined : headerHeight }}
      className={`flex flex-wrap items-center gap-1.5 overflow-y-auto border-b px-3 py-2 -outline-offset-2 ${place} ${isTarget ? 'bg-[color-mix(in_srgb,var(--color-green)_15%,var(--color-surface))] outline-2 outline-green' : 'bg-surface'}`}
    >
      <span className="mr-1 text-xs text-soft uppercase">{t('task.allDay')}</span>
      {items.length === 0 && <span className="text-sm">{t('task.dropToAllDay')}</span>}
      {items.slice(0, items.length - hidden).map(item => (
        <span
          key={item.id}
          data-task-id={item.id}
          onTouchStart={item._kind === 'calendar-event' ? undefined : event => onTouch(event, item)}
          className={`flex max-w-45 ${item.id === liftedId ? 'opacity-25' : ''}`}
        >
          {item._kind === 'routine' ? (
            <RoutinePill routine={item.routine} className="h-7 text-sm" />
          ) : (
            'task' in item && <AllDayTaskPill task={item.task} kind={item._kind} accent={accentOf(item)} />
          )}
        </span>
      ))}
      {items.length > foldedCount && (
        <button
          type="button"
          aria-expanded={isUnfolded}
          aria-label={isUnfolded ? t('settings.showLess') : t('sched.moreItems', { count: hidden })}
          onClick={() => setUnfolded(!isUnfolded)}
          className="flex h-7 items-center gap-1 rounded-full bg-well px-2.5 text-sm"
        >
          {hidden > 0 && `+${hidden}`}
          <FoldIcon size={14} />
        </button>
      )}
    </div>
  )
}

interface AllDayTaskPillProps {
  task: Task
  /**
   * Decides on the flag of a deadline and on whether the pill is a button or plain text.
   */
  kind: ListItem['_kind']
  accent: string
}

/** A press ticks the task off; an event is only there to be read. */
function AllDayTaskPill({ task, kind, accent }: AllDayTaskPillProps) {
  const { toggleComplete } = useAppContext()
  // Spread on either a span or a button below, children included, so that both look the same.
  const pill = {
    className: `flex h-7 min-w-0 items-center overflow-hidden rounded-full border pr-3 text-sm ${task.completed ? 'line-through opacity-50' : ''}`,
    style: tinted(accent),
    children: (
      <>
        <span className="mr-2 w-1 shrink-0 self-stretch" style={{ backgroundColor: accent }} />
        {kind === 'deadline' && <Flag size={12} className="mr-1 shrink-0" />}
        <span className="truncate">
          <TitleText title={task.title} />
        </span>
      </>
    ),
  }
  if (kind === 'calendar-event') return <span {...pill} />
  // React leaves out aria-pressed when it is undefined, and the button would no longer be
  // announced as a toggle. The comparison makes that false.
  return (
    <button type="button" aria-pressed={task.completed === true} onClick={() => toggleComplete(task.id)} {...pill} />
  )
}
