/*
 * Lists the all-day items of a day as buttons in one row, in the order given, and hands a pressed
 * one to `onOpen`. Items beyond `room` are replaced by a count. With no items the heading still
 * stands.
 */
import { CalendarRange } from 'lucide-react'
import { plainTitle } from '../../../lib/titleText'
import { useTranslation } from '../../../ui/useTranslation'
import { taskTone } from './dialColors'
import type { AllDayItem } from './useDialSelection'

interface AllDayStripProps {
  /**
   * Must not be negative, as `slice` would then count from the end of the list.
   */
  items: AllDayItem[]
  /** How many there is room for. */
  room: number
  onOpen(item: AllDayItem): void
  className: string
}

/** What belongs to the day, but to no hour. */
export function AllDayStrip({ items, room, onOpen, className }: AllDayStripProps) {
  const { t } = useTranslation()
  // Zero or less when all items fit, and then no count is shown. Five items with room for three
  // show "+2".
  const hidden = items.length - room
  return (
    <section className={`flex gap-x-[1.15em] text-white ${className}`}>
      <h3 className="flex items-center gap-[0.5em] text-[0.86em] whitespace-nowrap text-white/50">
        <CalendarRange size="1.25em" aria-hidden />
        {t('task.allDay')}
      </h3>
      {items.slice(0, room).map(item => (
        <button
          key={item.id}
          type="button"
          onClick={() => onOpen(item)}
          className={`-my-1 flex min-h-touch items-center gap-[0.43em] ${item.completed ? 'opacity-45' : ''}`}
        >
          <span className="size-[0.57em] shrink-0 rounded-full" style={{ backgroundColor: taskTone(item.colorHex) }} />
          <span className="max-w-[9em] truncate">{plainTitle(item.title)}</span>
        </button>
      ))}
      {hidden > 0 && (
        <span title={t('dial.allDayMore', { count: hidden })} className="text-[0.86em] text-white/50">
          +{hidden}
        </span>
      )}
    </section>
  )
}
