/*
 * Shows the Dos of one date as a column of cards over striped hours, and lets a press on an empty
 * place add another. The lane owns what its cards share: the minute under the pointer, the card
 * whose notes are open and the drag that is going on. Pointer positions become minutes through
 * `minuteAt` of the drag hook, for hovering, adding and dragging alike. Saving is left to the
 * callbacks in the props.
 */
import { type MouseEvent, type PointerEvent, useRef, useState } from 'react'
import { useAppContext, useCommands, useWatchableState, useWatched } from '../../core'
import type { Interval } from '../../lib/busyTime'
import { minutesToTime } from '../../lib/civilDate'
import type { Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { dragState, type FittedColumn, fittedColumn, HoverLine, NowLine, underDayHead } from '../../views'
import { newDoMinutes } from '../openingTimes'
import type { DoPatch, RuzaRecord } from '../records'
import { snapToQuarterHour } from './dragRange'
import { HourStripes } from './HourStripes'
import { type DoActions, RuzaDoCard } from './RuzaDoCard'
import { useDoDrag } from './useDoDrag'
import type { LaneDo } from './useRuzaDay'

/**
 * The two actions left out are supplied by the lane itself, from its drag hook and its state of
 * open notes.
 */
interface RuzaDoLaneProps extends Omit<DoActions, 'onPull' | 'onNotes'> {
  date: string
  hourHeight: number
  zoom?: number
  startHour?: number
  endHour?: number
  /** The present minute, on today. */
  nowMinute: number | null
  items: LaneDo[]
  writable: boolean
  pendingIds: string[]
  compact?: boolean
  onAddAt(minute: number): void
  /** Only where Dos can be dragged. */
  onSaveEdit?(record: RuzaRecord, patch: DoPatch): void
  /** Shows the notes of a task elsewhere than beside its card. */
  onNotesElsewhere?(task: Task): void
}

/**
 * A point counts on both borders, while an interval has to overlap the minutes shown. In a lane
 * from 480 to 1320, a point at 480 is shown, but a Do from 420 to 480 is not.
 */
const isShown = ({ startMinute, endMinute }: LaneDo, from: number, to: number) =>
  startMinute === endMinute ? from <= startMinute && startMinute <= to : endMinute > from && startMinute < to

/** What was done on a date, hour by hour. A press on an empty hour records something. */
export function RuzaDoLane(props: RuzaDoLaneProps) {
  const { date, hourHeight, zoom = 1, startHour = 0, endHour = 24, nowMinute, items, writable, pendingIds } = props
  const { compact, onSaveEdit, onNotesElsewhere } = props
  const { t } = useTranslation()
  const lane = useRef<HTMLElement>(null)
  // Cards, present minute, hover line and drag preview take their scale from the same column or
  // the same values, which keeps them aligned.
  const column = fittedColumn({ date, startHour, endHour, hourHeight, nowMinute, zoom })
  const { startMinute, endMinute } = column
  const [hovered, setHovered] = useWatchableState<number | null>(null)
  // The id of one Do, so opening the notes of a second card closes those of the first.
  const [openNotes, setOpenNotes] = useState<string | null>(null)
  const { preview, minuteAt, startDrag } = useDoDrag({
    lane,
    date,
    hourHeight,
    startMinute,
    onSaveEdit: (record, patch) => onSaveEdit?.(record, patch),
  })

  // False when the lane can't be written to. Spreading false adds no handlers.
  const slot = writable && {
    // The line follows a mouse only, and it disappears during a drag, which has its own preview.
    onPointerMove: ({ pointerType, clientY }: PointerEvent) =>
      setHovered(pointerType === 'mouse' && !dragState().isResizing ? snapToQuarterHour(minuteAt(clientY)) : null),
    onPointerLeave: () => setHovered(null),
    // Held back from the end of the lane so that a new Do fits in. If `newDoMinutes` were 30, a
    // press at 23:50 in a full day would begin at 1410, which is 23:30.
    onClick: ({ clientY }: MouseEvent) =>
      props.onAddAt(Math.min(snapToQuarterHour(minuteAt(clientY)), endMinute - newDoMinutes)),
  }
  // The cards are memoized, so a callback with a new identity at each render would redraw them
  // all.
  const actions = useCommands({
    onEdit: props.onEdit,
    onKeep: props.onKeep,
    onContinue: props.onContinue,
    onDetails: props.onDetails,
    onHover: (task: Task | null) => props.onHover?.(task),
    onPull: startDrag,
    // Notes go elsewhere if the lane was given a way to do so and the Do has a task. Otherwise the
    // same id closes what it opened, which is also how dismissing the notes works.
    onNotes({ id, sourceTask }: LaneDo) {
      if (onNotesElsewhere && sourceTask) onNotesElsewhere(sourceTask)
      else setOpenNotes(open => (open === id ? null : id))
    },
  })
  const shown = items.filter(item => isShown(item, startMinute, endMinute))
  // The layer of cards lies over the one that takes presses but lets them through. Each card takes
  // them back for itself, so the gaps between cards still add a Do.
  return (
    <section
      ref={lane}
      data-do-lane={date}
      {...underDayHead(date)}
      className={`relative select-none ${nowMinute === null ? '' : 'bg-accent-well/40'}`}
    >
      <HourStripes startHour={startHour} endHour={endHour} hourHeight={hourHeight} />
      <div className={`absolute inset-0 ${writable ? 'cursor-pointer' : ''}`} {...slot} />
      <div className="pointer-events-none absolute inset-0">
        {shown.length === 0 && (
          <p className="sticky top-16 px-4 pt-6 text-center text-sm text-soft">{t('ruza.view.emptyDo')}</p>
        )}
        {shown.map(item => (
          <RuzaDoCard
            key={item.id}
            item={item}
            startMinute={startMinute}
            endMinute={endMinute}
            hourHeight={hourHeight}
            zoom={zoom}
            writable={writable}
            isPending={pendingIds.includes(item.id)}
            canDrag={Boolean(onSaveEdit)}
            compact={compact}
            hasOpenNotes={openNotes === item.id}
            {...actions}
          />
        ))}
        <NowLine column={column} />
        <PointerMinute column={column} hovered={hovered} />
        <DragPreview column={column} preview={preview} />
      </div>
    </section>
  )
}

/**
 * Derived from the parameter of `useWatched`, so it follows that hook's own type.
 */
type Watched<T> = Parameters<typeof useWatched<T>>[0]

/** Where a press would begin a new Do. */
function PointerMinute({ column, hovered }: { column: FittedColumn; hovered: Watched<number | null> }) {
  const minute = useWatched(hovered)
  // Compared with null because minute 0 is midnight and has to show its line.
  return minute !== null && <HoverLine column={column} time={minutesToTime(minute)} />
}

/** What the release of a drag would write. */
function DragPreview({ column, preview }: { column: FittedColumn; preview: Watched<Interval | null> }) {
  const { formatTime } = useAppContext()
  const range = useWatched(preview)
  if (!range) return null
  // The preview keeps at least 2 pixels of height. An end at 1440 is labelled as 00:00, since 1440
  // % 1440 is 0.
  const top = column.topOf(range.start)
  return (
    <div
      data-do-preview
      className="absolute inset-x-1 z-20 rounded-sm border-2 border-dashed border-accent bg-accent/15"
      style={{ top, height: Math.max(2, column.topOf(range.end) - top) }}
    >
      <span className="absolute top-0 right-0 rounded-sm bg-accent px-1 text-xs/4 font-medium whitespace-nowrap text-on-accent">
        {formatTime(minutesToTime(range.start))}–{formatTime(minutesToTime(range.end % 1440))}
      </span>
    </div>
  )
}
