import { CalendarRange } from 'lucide-react'
import { plainTitle } from '../../../lib/titleText'
import { useTranslation } from '../../../ui/useTranslation'
import { taskTone } from './dialColors'
import type { AllDayItem } from './useDialSelection'

interface AllDayStripProps {
  items: AllDayItem[]
  /** How many there is room for. */
  room: number
  onOpen(item: AllDayItem): void
  className: string
}

/** What belongs to the day, but to no hour. */
export function AllDayStrip({ items, room, onOpen, className }: AllDayStripProps) {
  const { t } = useTranslation()
  const hidden = items.length - room
  return (
    <section className={`flex gap-x-4 text-sm text-white ${className}`}>
      <h3 className="flex items-center gap-1.5 text-xs whitespace-nowrap text-white/50">
        <CalendarRange size={15} aria-hidden />
        {t('task.allDay')}
      </h3>
      {items.slice(0, room).map(item => (
        <button
          key={item.id}
          type="button"
          onClick={() => onOpen(item)}
          className={`-my-1 flex min-h-touch items-center gap-1.5 ${item.completed ? 'opacity-45' : ''}`}
        >
          <span className="size-2 shrink-0 rounded-full" style={{ backgroundColor: taskTone(item.colorHex) }} />
          <span className="max-w-32 truncate">{plainTitle(item.title)}</span>
        </button>
      ))}
      {hidden > 0 && (
        <span title={t('dial.allDayMore', { count: hidden })} className="text-xs text-white/50">
          +{hidden}
        </span>
      )}
    </section>
  )
}
