/*
 * Draws one day of the month grid as a button with a small picture of its items. Timed routines
 * become thin lines; the other items go through layoutMonthCell, which sorts them into bands,
 * points, marks for those without a readable time, and those that found no lane. The sizes follow
 * from the cell's width and height through computeMonthCellMetrics, and the same metrics go on to
 * marks and fills. What finds no place is counted in a badge at the lower right. A click only
 * reports the date; the selection comes back as a prop.
 */
import { Flag } from 'lucide-react'
import { type CSSProperties, useLayoutEffect, useRef } from 'react'
import { isPastDo } from '../../editing'
import { timeToMinutes } from '../../lib/civilDate'
import { taskColorHex } from '../../lib/taskColors'
import {
  computeMonthCellMetrics,
  layoutMonthCell,
  type MonthCellMetrics,
  type MonthItem,
  monthItemKind,
  monthItemKinds,
  yOfMinute,
} from './monthCellLayout'

interface MonthCellProps {
  date: string
  items: MonthItem[]
  width: number
  height: number
  label: string
  isToday: boolean
  inMonth: boolean
  isSelected: boolean
  onSelect(date: string): void
}

/**
 * Bands of past dos don't get this: they have stripes instead of the fading.
 */
const done = (item: MonthItem) => (item.completed ? 'opacity-50' : '')

function colorOf(item: MonthItem): string {
  const kind = monthItemKind(item)
  if (kind === 'routine') return 'var(--color-teal-500)'
  // What calendars that have no colour of their own are stored with.
  const isColorless = !item.nativeCalendarColor && (!item.color || item.color === 'bg-gray-600')
  // Only an event without a colour of its own takes the neutral gray; a task stored as bg-gray-600
  // still goes through taskColorHex. A native calendar colour makes isColorless false, whatever is
  // stored beside it.
  return kind === 'event' && isColorless ? 'var(--color-gray-500)' : taskColorHex(item.color, item.nativeCalendarColor)
}

function fillOf(item: MonthItem, { capWidth }: MonthCellMetrics): CSSProperties {
  // A past do gets no background or edge here, only its colour in a custom property for the
  // stylesheet. CSSProperties doesn't know such names, hence the cast.
  if (isPastDo(item)) return { '--do-background': colorOf(item) } as CSSProperties
  // Events have a darker edge on their left.
  const boxShadow = monthItemKind(item) === 'event' ? `inset ${capWidth}px 0 rgb(0 0 0 / 0.3)` : undefined
  return { backgroundColor: colorOf(item), boxShadow }
}

/** One day of the month as a small picture. */
export function MonthCell({
  date,
  items,
  width,
  height,
  label,
  isToday,
  inMonth,
  isSelected,
  onSelect,
}: MonthCellProps) {
  const cell = useRef<HTMLButtonElement>(null)
  // The focus belongs to the date, not to the place that the next month takes over.
  useLayoutEffect(() => cell.current?.blur(), [date])
  const metrics = computeMonthCellMetrics(width, height)
  const { timelineWidth, timelineHeight, markerSize, markerGap, gutterWidth, pointSize } = metrics
  // Routines with a time stay out of the layout, so they take no lane from tasks and events and
  // are never counted as hidden. Those without a time go into it and come back as marks.
  const isLine = (item: MonthItem) => monthItemKind(item) === 'routine' && Boolean(item.startTime)
  const { bands, points, allDay, hidden, crowded } = layoutMonthCell(
    items.filter(item => !isLine(item)),
    date,
    timelineWidth,
    timelineHeight,
  )

  // With a gutter, the marks stand in a column as high as the timeline. Without one, they share
  // the top row with the date, so its circle, both insets and 4 px go off the width: a cell of 95
  // by 100 px leaves 95 - 16 - 8 - 4 = 67.
  const markRoom = gutterWidth ? timelineHeight : width - metrics.dateSize - 2 * metrics.inset - 4
  // A row of n marks has only n - 1 gaps, hence the one gap added to the room: with marks of 7 px
  // and gaps of 2 px, 67 px hold floor(69 / 9) = 7. A negative capacity would make slice cut from
  // the end, so zero is the least.
  const capacity = Math.max(0, Math.floor((markRoom + markerGap) / (markerSize + markerGap)))
  const rank = (item: MonthItem) => monthItemKinds.indexOf(monthItemKind(item))
  // By kind first, then open before completed, so completed routines are the first to fall off
  // when there are more marks than room.
  const marks = allDay
    .toSorted((a, b) => rank(a) - rank(b) || Number(a.completed ?? false) - Number(b.completed ?? false))
    .slice(0, capacity)
    .map(item => <Mark key={item.id} item={item} metrics={metrics} />)
  // Items without a lane plus marks beyond the capacity: one hidden item and nine marks for seven
  // places give 3.
  const hiddenCount = hidden.length + allDay.length - marks.length

  // MonthView finds this button by data-month-cell to focus it when the sheet closes. The label
  // has to say what the picture shows, as the spans hold no text besides the day's number.
  return (
    <button
      ref={cell}
      type="button"
      data-month-cell={date}
      data-today={isToday}
      data-in-month={inMonth}
      data-selected={isSelected || undefined}
      aria-label={label}
      aria-pressed={isSelected}
      aria-current={isToday ? 'date' : undefined}
      onClick={() => onSelect(date)}
      style={{ width, height }}
      className={`relative border-r border-b text-left hover:bg-well ${isToday ? 'bg-accent-well' : 'bg-surface'} ${inMonth || isSelected ? '' : 'opacity-40'} ${isSelected ? 'ring-2 ring-accent ring-inset' : ''}`}
    >
      <span
        className="absolute inset-x-0 top-0 flex items-center"
        style={{ height: metrics.headerHeight, paddingInline: metrics.inset, gap: markerGap }}
      >
        <span
          className={`grid shrink-0 place-items-center rounded-full leading-none ${isToday ? 'bg-accent text-on-accent' : ''}`}
          style={{ width: metrics.dateSize, height: metrics.dateSize, fontSize: metrics.dateFont }}
        >
          {Number(date.slice(8))}
        </span>
        {!gutterWidth && marks}
      </span>
      {gutterWidth > 0 && (
        <span
          className="absolute right-0 flex flex-col items-center border-l border-line/40"
          style={{ top: metrics.timelineTop, width: gutterWidth, height: timelineHeight, gap: markerGap }}
        >
          {marks}
        </span>
      )}
      <span
        className="absolute"
        style={{ left: metrics.timelineLeft, top: metrics.timelineTop, width: timelineWidth, height: timelineHeight }}
      >
        {items.filter(isLine).map(item => (
          <span
            key={item.id}
            data-routine={item.id}
            className={`absolute inset-x-0 h-[1.5px] rounded-full bg-teal-500 ${done(item)}`}
            style={{ top: yOfMinute(timeToMinutes(item.startTime), timelineHeight) }}
          />
        ))}
        {bands.map(({ item, x, y, width, height }, place) => (
          <span
            key={place}
            data-band={item.id}
            data-kind={monthItemKind(item)}
            data-ruza-do={isPastDo(item) ? item.ruzaRecordId : undefined}
            className={`absolute ${isPastDo(item) ? 'do-stripes' : done(item)}`}
            style={{
              left: x,
              top: y,
              width,
              height,
              borderRadius: Math.min(metrics.radius, height / 2),
              ...fillOf(item, metrics),
            }}
          />
        ))}
        {points.map(({ item, y }) => (
          <span
            key={item.id}
            data-point={item.id}
            data-kind={monthItemKind(item)}
            className={`absolute -translate-1/2 rotate-45 rounded-[30%] border-[1.25px] bg-white ${done(item)}`}
            style={{
              left: timelineWidth - pointSize - 1,
              top: y,
              width: pointSize * 1.6,
              height: pointSize * 1.6,
              borderColor: colorOf(item),
            }}
          />
        ))}
        {(hiddenCount > 0 || crowded) && <MoreBadge count={hiddenCount} headerHeight={metrics.headerHeight} />}
      </span>
    </button>
  )
}

/**
 * The corners are a quarter of the size, but at least 1.5 px: 3.25 px for a mark of 13 px.
 */
function Mark({ item, metrics }: { item: MonthItem; metrics: MonthCellMetrics }) {
  const kind = monthItemKind(item)
  const size = metrics.markerSize
  return (
    <span data-allday-marker={item.id} data-kind={kind} className={`shrink-0 ${done(item)}`}>
      {kind === 'deadline' ? (
        <Flag size={size} strokeWidth={3} className="block fill-current text-red" />
      ) : (
        <span
          className="block"
          style={{ width: size, height: size, borderRadius: Math.max(1.5, size / 4), ...fillOf(item, metrics) }}
        />
      )}
    </span>
  )
}

/** How much there is besides; without a number when the picture is only crowded. */
function MoreBadge({ count, headerHeight }: { count: number; headerHeight: number }) {
  // Follows the header but stays readable: a header of 18 px gives round(10.8) = 11, one of 26 px
  // gives 16.
  const height = Math.max(11, Math.round(headerHeight * 0.6))
  // The span is empty, and CSS takes its text from the attribute: a count of 3 reads +3, and 0
  // leaves a bare plus sign.
  return (
    <span
      data-month-cell-overflow={`+${count || ''}`}
      className="absolute right-0 bottom-0 grid place-items-center bg-ink/80 px-[0.3em] leading-none font-semibold text-ground before:content-[attr(data-month-cell-overflow)]"
      style={{ height, fontSize: Math.round(height * 0.72), borderRadius: height / 3 }}
    />
  )
}
