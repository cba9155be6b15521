/*
 * Draws the weekday heads and the cells of a month in rows of seven. The caller owns the measured
 * room: its ref goes on the box for the cells, the size comes back through the area prop, and
 * computeMonthCellSize turns it into one size for every cell. Items are fetched date by date and
 * go both to the picture and to its label.
 */
import type { Ref } from 'react'
import { dayAtNoon, toDateKey } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import type { MonthGrid as Grid } from '../days/dates'
import { MonthCell } from './MonthCell'
import { describeMonthCell } from './monthCellLabel'
import type { MonthItem } from './monthCellLayout'
import { computeMonthCellSize } from './monthGridSize'

interface MonthGridProps {
  grid: Grid
  selectedDate: string
  itemsForDate(date: string): MonthItem[]
  onSelectDate(date: string): void
  /** The room for the cells, and its size. */
  area: { ref: Ref<HTMLDivElement>; width: number; height: number }
}

/** Short in each language: European Portuguese has whole words for short ones. */
function weekdayHead(date: string, language: string): string {
  const name = formatDateForLocale(dayAtNoon(date), { weekday: 'short' }, language)
  // Names under five characters or with a point stay as they are, such as Mon. The others are cut
  // to three, so terça becomes ter.
  return name.length < 5 || name.includes('.') ? name : name.slice(0, 3)
}

export function MonthGrid({ grid, selectedDate, itemsForDate, onSelectDate, area }: MonthGridProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  // Read at each render, so after midnight the highlight of today moves only with the next render.
  const today = toDateKey(new Date())
  const { cellWidth, cellHeight, scrolls } = computeMonthCellSize(area.width, area.height, grid.rows)
  // The box with the ref is rendered even without a size, since it is what gets measured; only its
  // cells wait. Until then the heads take the full width, and afterwards that of seven cells, so
  // that they stand over their columns.
  const isMeasured = area.width > 0 && area.height > 0
  return (
    <div data-month-grid={selectedDate.slice(0, 7)} className="flex min-w-0 grow flex-col">
      <div className="mx-auto flex" style={{ width: isMeasured ? 7 * cellWidth : '100%' }}>
        {grid.cells.slice(0, 7).map(({ dateStr }) => (
          <span key={dateStr} className="flex-1 py-1 text-center text-sm text-soft">
            {weekdayHead(dateStr, language)}
          </span>
        ))}
      </div>
      <div ref={area.ref} className={`min-h-0 grow ${scrolls ? 'overflow-y-auto' : 'overflow-hidden'}`}>
        {isMeasured && (
          <div className="mx-auto flex flex-wrap border-t" style={{ width: 7 * cellWidth }}>
            {grid.cells.map(({ dateStr, inMonth }, place) => {
              const items = itemsForDate(dateStr)
              const isToday = dateStr === today
              return (
                <MonthCell
                  // By its place: another month takes over the cells and bands, which is quicker than making new ones.
                  key={place}
                  date={dateStr}
                  items={items}
                  width={cellWidth}
                  height={cellHeight}
                  label={describeMonthCell(dateStr, items, isToday, t, language)}
                  isToday={isToday}
                  inMonth={inMonth}
                  isSelected={dateStr === selectedDate}
                  onSelect={onSelectDate}
                />
              )
            })}
          </div>
        )}
      </div>
    </div>
  )
}
