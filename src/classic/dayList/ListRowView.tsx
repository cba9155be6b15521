/*
 * Turns a row of the day list into what is seen: a gap, an overlap, lines of routines or a single
 * item beside the spine. ListRowView reduces the clock to isOver and minutesLeft before it hands
 * an item on, so that memo can skip rows for which the minute changes nothing. Held wraps whatever
 * can be lifted or dropped on, and ItemRow chooses the mark and the card by the kind of item.
 */
import { memo, type ReactNode, type TouchEvent } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { minutesToTime } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { useTranslation } from '../../ui/useTranslation'
import { FrameCard } from './FrameCard'
import { GapRow, OverlapRow } from './GapRow'
import { accentOf } from './itemLooks'
import type { ListItem } from './listItems'
import { type ListRow, spineColourAt } from './listRows'
import { useRowTarget } from './listTarget'
import { RoutinePill } from './RoutinePill'
import { SessionCard } from './SessionCard'
import { EventMark, RoutineMark, SessionMark, SpineRow, TaskMark } from './SpineRow'
import { TaskCard } from './TaskCard'

interface ListRowViewProps {
  row: ListRow
  /** The present minute; null on any day but today. */
  now: number | null
  /**
   * Marks the row as running: it gets data-present, by which BackToPresent finds it, and a single
   * item also shows the time it has left.
   */
  isCurrent: boolean
  /** On a day that is over, so are its events. */
  isDayOver: boolean
  liftedId: ListItem['id'] | undefined
  endOfDay: number | null
  /**
   * Should stay the same function between renders; a new one each time would make memo redraw the
   * item rows.
   */
  onTouch(event: TouchEvent, item: ListItem): void
}

/** Each kind of row gets no more of the clock than it shows. */
export function ListRowView({ row, now, isDayOver, endOfDay, ...view }: ListRowViewProps) {
  switch (row.type) {
    case 'gap':
      // The end of the day goes to the trailing gap alone. The others get null, so a change of it
      // doesn't touch them.
      return <GapRow {...row} endOfDay={row.id === 'gap-trail' ? endOfDay : null} />
    case 'overlap':
      return <OverlapRow minutes={row.overlapMin} />
    case 'multi-routine':
      return <RoutineLines {...row} {...view} />
    case 'item': {
      // An item that ends at 600 is over when now is 600. On a past day now is null, so tasks and
      // sessions aren't called over there, but events are.
      const isOver = (now !== null && row.item.endMin <= now) || (isDayOver && row.item._kind === 'calendar-event')
      // A current row that ends at 640 has 15 minutes left at 625. The others get null, which
      // doesn't change from minute to minute.
      const minutesLeft = view.isCurrent && now !== null ? row.endMin - now : null
      return <ItemRow {...row} {...view} isOver={isOver} minutesLeft={minutesLeft} />
    }
  }
}

/**
 * Picks the variant of ListRow by its type, so that a component sees the fields of its own kind
 * without another check.
 */
type RowProps<Type extends ListRow['type']> = Pick<ListRowViewProps, 'isCurrent' | 'liftedId' | 'onTouch'> &
  Extract<ListRow, { type: Type }>

interface HeldProps extends Pick<ListRowViewProps, 'onTouch'> {
  item: ListItem
  isPresent: boolean
  isLifted: boolean
  className?: string
  children: ReactNode
}

/** What a held finger lifts, and what something else can be dropped on. */
function Held({ item, isPresent, isLifted, onTouch, className = '', children }: HeldProps) {
  // A gapFrom of null means that the drag points at an item, not at a gap. The start minute is
  // compared, so items that start together light up together.
  const isTarget = useRowTarget(({ gapFrom, minute }) => gapFrom === null && minute === item.startMin) !== null
  // An attribute data-present="false" would still match the selector [data-present]. Undefined
  // makes React leave it out.
  return (
    <div
      data-item-startmin={item.startMin}
      data-item-dur={item.endMin - item.startMin}
      data-task-id={item.id}
      data-present={isPresent || undefined}
      onTouchStart={item._kind === 'calendar-event' ? undefined : event => onTouch(event, item)}
      className={`rounded-sm -outline-offset-2 [-webkit-touch-callout:none] ${isLifted ? 'opacity-25 outline-2 outline-edge outline-dashed' : isTarget ? 'outline-2 outline-green' : ''} ${className}`}
    >
      {children}
    </div>
  )
}

/** Two a line. */
function RoutineLines({ items, startMin, isCurrent, liftedId, onTouch }: RowProps<'multi-routine'>) {
  const { formatTime } = useAppContext()
  const { routineCompletions } = useFeatureContext()
  // Even indexes cut a pair, odd ones give an empty array that flatMap drops: five routines become
  // lines of 2, 2 and 1.
  const lines = items.flatMap((_, index) => (index % 2 ? [] : [items.slice(index, index + 2)]))
  return lines.map((line, index) => {
    // Goes by the line, not by the whole row: the mark is done when both routines of the line are,
    // while the next line can still be open.
    const isDone = line.every(item => item._kind === 'routine' && routineCompletions[item.routine.id])
    const accent = 'var(--color-teal-500)'
    return (
      <SpineRow
        key={line[0]?.id}
        time={index === 0 && formatTime(minutesToTime(startMin))}
        color={spineColourAt(startMin)}
        mark={<RoutineMark color={accent} isDone={isDone} />}
        accent={isDone ? undefined : accent}
      >
        <div className="flex gap-2">
          {line.map(
            item =>
              item._kind === 'routine' && (
                <Held
                  key={item.id}
                  item={item}
                  isPresent={isCurrent}
                  isLifted={item.id === liftedId}
                  onTouch={onTouch}
                  className="min-w-0 grow basis-0 rounded-full!"
                >
                  <RoutinePill routine={item.routine} className="h-9.5 w-full text-sm" />
                </Held>
              ),
          )}
        </div>
      </SpineRow>
    )
  })
}

interface ItemRowProps extends RowProps<'item'> {
  isOver: boolean
  /** How long the item runs still; null when it doesn't run. */
  minutesLeft: number | null
}

/**
 * Frames return before Held, so they can neither be lifted nor light up as a target.
 */
const ItemRow = memo(function ItemRow(props: ItemRowProps) {
  const { item, startMin, endMin, isCurrent, isOver, minutesLeft, liftedId, onTouch } = props
  const { formatTime } = useAppContext()
  const color = spineColourAt(startMin)
  const time = formatTime(minutesToTime(startMin))
  if (item._kind === 'frame') {
    return (
      <SpineRow time={time} color={color} className="min-h-11">
        <FrameCard frame={item.frame} isPast={isOver} />
      </SpineRow>
    )
  }
  // RoutineLines draws the routines. The return also narrows the type, so that below an item has
  // either a session or a task.
  if (item._kind === 'routine') return null

  const accent = accentOf(item)
  // The times are those of the row, and both kinds of card get the same set.
  const card = { startMin, endMin, isRunning: isCurrent, isPast: isOver }
  return (
    <Held item={item} isPresent={isCurrent} isLifted={item.id === liftedId} onTouch={onTouch}>
      <SpineRow
        time={minutesLeft === null ? time : <TimeLeft minutes={minutesLeft} />}
        color={color}
        timeColor={isCurrent ? accent : color}
        mark={<ItemMark item={item} color={accent} isOver={isOver} />}
        accent={item._kind === 'hz-session' ? undefined : accent}
        className="min-h-18"
      >
        {item._kind === 'hz-session' ? (
          <SessionCard session={item.session} {...card} />
        ) : (
          <TaskCard task={item.task} accent={accent} {...card} />
        )}
      </SpineRow>
    </Held>
  )
})

/**
 * The mark of a task can be ticked. That of a session shows its stored completion, and that of any
 * other item follows the clock through isOver.
 */
function ItemMark({ item, color, isOver }: { item: ListItem; color: string; isOver: boolean }) {
  const { toggleComplete } = useAppContext()
  if (item._kind === 'task') {
    const { id, completed } = item.task
    return <TaskMark color={color} isDone={completed === true} onToggle={() => toggleComplete(id)} />
  }
  if (item._kind === 'hz-session') return <SessionMark color={color} isDone={item.session.isCompleted} />
  return <EventMark color={color} isDone={isOver} />
}

/** At least a minute: then the item is over. */
function TimeLeft({ minutes }: { minutes: number }) {
  const { t } = useTranslation()
  // A number and its unit stay on one line.
  const left = formatDuration(minutes, t).replace(/(\d) /g, '$1\u00a0')
  // Eight characters without a space between them get the small type, or the word would not fit
  // beside the spine. The no-break space counts as a space in this test, so a number and its unit
  // don't add up to one long word.
  const text = t('dial.timeLeft', { left })
  return (
    <span className={`block pl-1 ${/\S{8}/.test(text) ? '-ml-1 text-[0.5625rem]/3 font-normal tracking-tighter' : ''}`}>
      {text}
    </span>
  )
}
