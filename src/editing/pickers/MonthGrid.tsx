/*
 * Draws one month as a grid of day buttons and reports the day that is pressed. Two states work
 * side by side: `month` is the page on show, `reached` the day that takes the focus. The arrow
 * keys move both, while the buttons beside the month's name turn only the page. `tabStop` brings
 * them together again, so that the Tab key finds a day even on a page without `reached`.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { addDays, addMonthsClamped, dayAtNoon, getMonthDays, toDateKey } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { formatDateForLocale } from '../../lib/localeText'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'

interface MonthGridProps {
  /** The chosen date; the month that holds it opens, else the present one. */
  value: string | null | undefined
  /** The first day that can be picked. */
  min?: string
  onPick(date: string): void
  monthStyle: 'long' | 'short'
  weekStartDay?: number
}

/**
 * Up and down move by a week, which is one row of the grid.
 */
const daysByKey: Partial<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 }

/** A month to pick a day from, by pointer or with the arrow keys. */
export function MonthGrid({ value, min = '', onPick, monthStyle, weekStartDay = 0 }: MonthGridProps) {
  const language = useLanguage()
  const grid = useRef<HTMLDivElement>(null)
  const today = toDateKey(new Date())
  /** The day with the focus: the chosen one at first, then wherever the arrows lead. */
  const [reached, setReached] = useState(value || today)
  const [month, setMonth] = useState(() => dayAtNoon(reached))

  // Runs at the first render too, so the opened grid takes the focus. An arrow that leads into
  // another month sets page and day together, and the new button exists by the time this looks for
  // it. Turning the page leaves `reached` alone, so the focus stays on the button that turned it.
  useEffect(() => {
    grid.current?.querySelector<HTMLElement>(`[data-date="${reached}"]`)?.focus()
  }, [reached])

  // Places without a day stay in the list, which makes an index also a cell. May 2026 begins on a
  // Friday: with weeks from Monday, its 1st stands at index 4.
  const days = getMonthDays(month, weekStartDay).map(day => day && toDateKey(day))
  const firstDay = days.find(day => day && day >= min)
  // Just one day can be reached by Tab; the others have a `tabIndex` of -1. A page that lies
  // wholly before `min` has none, unless it holds `reached`.
  const tabStop = days.includes(reached) ? reached : firstDay
  const monthName = (date: Date, style: 'long' | 'short') =>
    formatDateForLocale(date, { month: style, year: 'numeric' }, language)

  // Starts from `tabStop` rather than `reached`, so after a turned page the arrows go on from the
  // page on show. Down from 2026-05-01 leads to 2026-05-08.
  const moveBy = (event: KeyboardEvent) => {
    const step = daysByKey[event.key]
    if (!step || !tabStop) return
    // Called before the check against `min`, so an arrow that can't go further doesn't scroll the
    // page either.
    event.preventDefault()
    const next = addDays(tabStop, step)
    if (next < min) return
    setMonth(dayAtNoon(next))
    setReached(next)
  }
  // Takes -1 or 1. The label names the month to which the button leads.
  const turnButton = (months: number) => (
    <IconButton
      label={monthName(addMonthsClamped(month, months), 'long')}
      onClick={() => setMonth(addMonthsClamped(month, months))}
    >
      {months < 0 ? <ChevronLeft size={20} /> : <ChevronRight size={20} />}
    </IconButton>
  )

  return (
    <>
      <div className="flex items-center justify-between">
        {turnButton(-1)}
        <span aria-live="polite" className="font-semibold">
          {monthName(month, monthStyle)}
        </span>
        {turnButton(1)}
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the arrow keys of its buttons end here */}
      <div ref={grid} className="grid grid-cols-7 text-center" onKeyDown={moveBy}>
        {Array.from({ length: 7 }, (_, index) => (
          <span key={index} aria-hidden className="text-sm text-soft">
            {weekdayName(weekStartDay + index, 'narrow', language)}
          </span>
        ))}
        {/* Always six weeks high: the buttons that turn the month stay under the pointer. */}
        {Array.from({ length: 6 * 7 }, (_, index) => days[index]).map((date, index) =>
          date ? (
            <button
              key={date}
              type="button"
              data-date={date}
              tabIndex={date === tabStop ? 0 : -1}
              aria-label={formatDateForLocale(dayAtNoon(date), { dateStyle: 'full' }, language)}
              aria-pressed={date === value}
              disabled={date < min}
              aria-current={date === today ? 'date' : undefined}
              onClick={() => onPick(date)}
              className="grid aspect-square place-items-center rounded-full tabular-nums transition-colors not-disabled:hover:bg-well disabled:opacity-40 aria-[current=date]:font-semibold aria-[current=date]:not-aria-pressed:bg-accent-well aria-pressed:bg-accent aria-pressed:text-on-accent"
            >
              {Number(date.slice(8))}
            </button>
          ) : (
            <span key={index} className="aspect-square" />
          ),
        )}
      </div>
    </>
  )
}
