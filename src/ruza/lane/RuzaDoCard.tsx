/*
 * Draws one recorded Do as a card in a lane, placed and sized by its minutes, and turns presses on
 * it into calls of the actions that the lane hands in. Small helpers derive the place, the time
 * text and the comparison with the plan, and the card then shows as much of them as its height
 * without zoom allows. The card writes nothing itself: a press on a point, or on the handle at the
 * end, picks a drag and passes it up through `onPull`. The notes hang inside the card's element,
 * while the lane decides whether they are open.
 */
import { Check, CircleDot, Clock, Pencil, StepForward } from 'lucide-react'
import { type CSSProperties, memo, type PointerEvent, type RefObject, useRef } from 'react'
import { useAppContext } from '../../core'
import { doGround, TaskNotesPanel, useDoTexts } from '../../editing'
import { dayAtNoon, minutesToTime } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { displayTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { TitleText } from '../../ui/TitleText'
import { useLanguage } from '../../ui/useLanguage'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { useTranslation } from '../../ui/useTranslation'
import { CardButton, quietGround, useNotesAction } from '../../views'
import type { RuzaRecord } from '../records'
import { describeTimingRows } from '../summary'
import { type DoDrag, dragOfEnd, dragOfPoint, isOfOneDay } from './dragRange'
import { isFinishedLater } from './finishedLater'
import type { PressOnDo } from './useDoDrag'
import { type LaneDo, lowestCard } from './useRuzaDay'

export interface DoActions {
  onEdit(record: RuzaRecord): void
  /** Writes an estimate as it is shown. */
  onKeep(item: LaneDo): void
  /** Records another session of the task. */
  onContinue(item: LaneDo): void
  onDetails(item: LaneDo, card: HTMLElement): void
  /** With the task of the Do under the pointer. */
  onHover?(task: Task | null): void
  /**
   * The drag brings its own rules for range and patch, so the receiver needs to know nothing of
   * points, estimates or ends.
   */
  onPull(press: PressOnDo, record: RuzaRecord, drag: DoDrag): void
  /**
   * Works as a toggle: the notes button calls it to open or close, and the open notes call it
   * again when they are dismissed.
   */
  onNotes(item: LaneDo): void
}

interface RuzaDoCardProps extends DoActions {
  item: LaneDo
  /** The minutes that the lane shows. */
  startMinute: number
  endMinute: number
  /**
   * Pixels per hour as they are on the screen. The card doesn't multiply it by the zoom.
   */
  hourHeight: number
  zoom: number
  writable: boolean
  isPending: boolean
  canDrag: boolean
  /**
   * Leaves out the edit button, the comparison rows and, on a short card, the time beside the
   * title.
   */
  compact?: boolean
  hasOpenNotes: boolean
}

// Without zoom.
const shortCard = 40
/**
 * A card has to be higher than this, not just equal, to show comparison rows or to move its
 * buttons to the bottom when narrow.
 */
const heightForComparison = 60
/**
 * Taken off the height before the lines for the comparison rows are counted.
 */
const heightOfFacts = 42
const heightOfTitleAndButtons = 42
/**
 * Has to match the `text-xs/4` of the paragraphs whose lines are counted with it, or a line would
 * be cut through.
 */
const lineHeight = 16
/**
 * Rounds down, so that no half line shows: a height of 90 less 42 leaves 48, which is 3 lines, and
 * one of 80 leaves 38, which is 2.
 */
const linesIn = (height: number) => Math.floor(height / lineHeight)
const withoutTask = 'bg-purple-500'
/**
 * 22:00 in minutes. A Do that ends then or later opens its notes upwards.
 */
const lateEvening = 1320

/** The place of a card in its lane. However short, it ends within it. */
function boxOf(item: LaneDo, { startMinute, endMinute, hourHeight, zoom }: RuzaDoCardProps) {
  // Pixels from the top of the lane. With 60 pixels an hour and a lane from 480, minute 540 lies
  // at 60.
  const topOf = (minute: number) => ((minute - startMinute) * hourHeight) / 60
  const top = topOf(Math.max(item.startMinute, startMinute))
  // Both ends are cut to the minutes shown, and 2 pixels are left free below: 540 to 600 at 60
  // pixels an hour gives 58. The minimum keeps a point, which has no length, visible and large
  // enough to press.
  const height = Math.max(lowestCard * zoom, topOf(Math.min(item.endMinute, endMinute)) - top - 2)
  // The minimum height could reach past the end of the lane. A point at the last minute is
  // therefore shifted up until its lower edge meets that end.
  return { top: Math.min(top, topOf(endMinute) - height), height }
}

/** When it was done, as it was recorded. */
function useTimeLabel(item: LaneDo): string {
  const { formatTime } = useAppContext()
  const language = useLanguage()
  const { date, startTime, endDate, endTime } = item.record
  // Has to come before the test for a point, since an estimate is a point too and would otherwise
  // show a single time.
  if (item.estimate) return `~${formatTime(minutesToTime(item.startMinute))}–${formatTime(item.time)}`
  if (item.point) return formatTime(item.time)
  // The end gets its date when it falls on another day, which includes an end at midnight, stored
  // as 00:00 of the next day.
  const day =
    endDate && endDate !== date
      ? `${formatDateForLocale(dayAtNoon(endDate), { month: 'short', day: 'numeric' }, language)} `
      : ''
  return `${formatTime(startTime)}–${day}${formatTime(endTime)}`
}

function useComparison({ point, comparison }: LaneDo) {
  const { t } = useTranslation()
  // A point has no duration to compare with the plan.
  const rows = point ? [] : describeTimingRows(comparison, t)
  const [only] = rows
  // Without rows, or when the first one carries a state, the rows are shown as they are. A first
  // row without a state is a remark instead, and moves up among the facts.
  if (!only || only.state) return { rows }
  // The line of facts has little room, so the longer wording goes into the hint.
  const text = only.key === 'incomplete' ? t('ruza.view.timeIncompleteShort') : only.text
  return { rows: [], reason: { text, hint: only.text } }
}

/** One Do, as long as it lasted. */
export const RuzaDoCard = memo(function RuzaDoCard(props: RuzaDoCardProps) {
  const { item, zoom, writable, isPending, canDrag, compact, hasOpenNotes } = props
  const { record, sourceTask, point, estimate, leftPct, widthPct } = item
  const { t } = useTranslation()
  const { darkMode } = useAppContext()
  const { progressOf } = useDoTexts()
  const card = useRef<HTMLDivElement>(null)
  // In pixels of the screen. The limits above are meant without zoom, so the height is divided by
  // it before each comparison: 80 pixels at zoom 2 count as 40, which is still short.
  const { top, height } = boxOf(item, props)
  const isShort = height / zoom <= shortCard

  const time = useTimeLabel(item)
  const progress = estimate ? t('ruza.view.estimatedShort') : progressOf(record.progress)
  const { rows, reason } = useComparison(item)
  // The order is that of the text. While a save is pending, that notice takes the place of the
  // progress, and "finished later" is held back as well.
  const facts: { text: string; hint?: string }[] = [
    { text: time },
    { text: isPending ? t('ruza.view.pendingSave') : progress },
    ...(!isPending && isFinishedLater(item)
      ? [{ text: t('ruza.view.finishedLater'), hint: t('ruza.view.finishedLaterHint') }]
      : []),
    ...(reason ? [reason] : []),
  ]
  // Part of the accessible name at any height. On a short card, which has no line of facts, it is
  // also the tooltip.
  const summary = facts.map(({ text }) => text).join(' · ')
  const isPullable = canDrag && writable && !isPending
  // Entries that don't apply are falsy and get filtered out before the rest is joined, one hint to
  // a line.
  const hints = [
    isShort && summary,
    estimate && t('ruza.view.inferredPlanDuration'),
    point && isPullable && t('ruza.view.dragCompletion'),
  ]

  const color = sourceTask?.color ?? withoutTask
  // The notes get the same ground, so that they look like a part of their card.
  const ground: CSSProperties = point ? { backgroundColor: quietGround(color, darkMode) } : doGround(color)
  // A dashed frame marks what was guessed. Stripes are left to Dos with a recorded interval.
  const look = estimate
    ? 'before:absolute before:inset-0.5 before:rounded-xs before:border-2 before:border-dashed before:border-white/80'
    : `shadow-card ${point ? '' : 'do-stripes'}`
  // Binds a drag to the press that starts it. The press must stop here: the end handle of an
  // estimate lies within a card that listens too, and the card would replace the pull of the end
  // by a move of the whole.
  const pull = (drag: DoDrag) => (press: PointerEvent) => {
    press.stopPropagation()
    props.onPull(press, record, drag)
  }
  // The content lets presses through to the button that fills the card, and links, buttons and
  // texts with a hint take them back one by one. `touch-none` is needed where a drag can begin,
  // since the browser would otherwise scroll and cancel the pointer. The handle at the end is
  // offered for estimates and for intervals within one day, because the lane has no place for an
  // end on a later day.
  return (
    <div
      ref={card}
      data-row
      data-do={record.id}
      data-do-task={sourceTask?.id}
      title={hints.filter(Boolean).join('\n')}
      className={`group/card pointer-events-auto absolute rounded-sm text-white ${look} ${isPending ? 'opacity-60' : ''} ${hasOpenNotes ? 'z-10' : ''} ${isPullable && point ? `touch-none ${estimate ? 'cursor-grab' : 'cursor-ns-resize'}` : ''}`}
      style={{ top, height, left: `calc(${leftPct}% + 2px)`, width: `calc(${widthPct}% - 4px)`, ...ground }}
      onPointerEnter={() => props.onHover?.(sourceTask)}
      onPointerLeave={() => props.onHover?.(null)}
      onPointerDown={isPullable && point ? pull(dragOfPoint(item)) : undefined}
    >
      {/* Beneath the text, whose links and buttons stay to be pressed. */}
      <button
        type="button"
        aria-haspopup="dialog"
        aria-label={`${displayTitle(record.title)}${t('common.colon')}${summary}`}
        onClick={() => card.current && props.onDetails(item, card.current)}
        className="absolute inset-0 cursor-[inherit] rounded-sm"
      />
      {point && <span className={`absolute inset-x-0 h-0.5 bg-white ${estimate ? 'bottom-0' : 'top-0'}`} />}
      <div className="@container pointer-events-none relative size-full overflow-hidden">
        <div
          className={`text-sm/5 [&_a]:pointer-events-auto [&_button]:pointer-events-auto ${estimate && !isShort ? 'px-3 py-1.5' : 'px-2 py-0.5'}`}
          style={{ zoom }}
        >
          <div className="flex items-center gap-1.5">
            {point && <CircleDot size={12} className="shrink-0" />}
            {/* Where both have no room, the time goes to a second line, which doesn't show. */}
            <div className="flex h-5 min-w-0 grow flex-wrap justify-between gap-x-2 overflow-hidden">
              <p className="max-w-full truncate font-semibold">
                <TitleText title={record.title} />
              </p>
              {isShort && !compact && (
                <span className="text-xs/5">
                  <Clock size={12} className="mr-1 inline-block align-[-0.125em]" />
                  {time}
                </span>
              )}
            </div>
            <Buttons {...props} hasRoomBelow={height / zoom > heightForComparison} />
          </div>
          {!isShort && (
            // A narrow card has more lines for it, and each time stays in one piece.
            <p
              className="truncate text-xs/4 @max-[12rem]:line-clamp-(--lines) @max-[12rem]:whitespace-normal"
              style={{ '--lines': Math.max(1, linesIn(height / zoom - heightOfTitleAndButtons)) } as CSSProperties}
            >
              <Clock size={12} className="mr-1 inline-block align-[-0.125em] @max-[12rem]:hidden" />
              {facts.map(({ text, hint }, index) => (
                <span key={text} title={hint} className={hint ? 'pointer-events-auto' : ''}>
                  {index > 0 && ' · '}
                  {text === time ? text.replaceAll(' ', '\u00a0') : text}
                </span>
              ))}
            </p>
          )}
          {!compact && height / zoom > heightForComparison && rows.length > 0 && (
            <p
              className="mt-0.5 flex flex-wrap gap-x-3 overflow-hidden text-xs/4 @max-[12rem]:hidden"
              style={{ maxHeight: linesIn(height / zoom - heightOfFacts) * lineHeight }}
            >
              {rows.map(({ key, text }) => (
                <span key={key} title={text} className="pointer-events-auto min-w-0 truncate">
                  {text}
                </span>
              ))}
            </p>
          )}
        </div>
      </div>
      {isPullable && (estimate || isOfOneDay(record)) && (
        <span
          data-do-end
          className="absolute -bottom-1 left-1/3 h-3 w-1/3 cursor-ns-resize touch-none"
          onPointerDown={pull(dragOfEnd(item))}
        />
      )}
      {hasOpenNotes && sourceTask && (
        <Notes
          task={sourceTask}
          ground={ground}
          isAbove={item.endMinute >= lateEvening}
          card={card}
          onClose={() => props.onNotes(item)}
        />
      )}
    </div>
  )
})

/** On a narrow card they leave the first line to the title. */
function Buttons(props: RuzaDoCardProps & { hasRoomBelow: boolean }) {
  const { hasRoomBelow, item, writable, isPending, compact, hasOpenNotes } = props
  const { record, sourceTask, estimate } = item
  const { t } = useTranslation()
  const title = displayTitle(record.title)
  // Holds for the three actions below. The notes button doesn't depend on it and stays while a
  // save is pending.
  const canWrite = writable && !isPending
  // Keeping and continuing exclude each other: an estimate has to be kept first, and a Do that is
  // completed or has no task can't be continued.
  const actions = [
    {
      isOffered: estimate,
      Icon: Check,
      label: t('ruza.view.keepEstimate'),
      hint: t('ruza.view.keepEstimate'),
      onClick: () => props.onKeep(item),
    },
    {
      isOffered: !estimate && record.taskId !== null && record.progress !== 'completed',
      Icon: StepForward,
      label: t('ruza.view.continueDo'),
      hint: t('ruza.view.continueDoHint'),
      onClick: () => props.onContinue(item),
    },
    {
      isOffered: !compact,
      Icon: Pencil,
      label: t('common.edit'),
      hint: t('common.edit'),
      onClick: () => props.onEdit(record),
    },
  ]
  // A press on a button must not reach the card, where it would begin the drag of a point.
  return (
    <span
      className={`flex shrink-0 gap-1 ${hasRoomBelow ? '@max-[12rem]:absolute @max-[12rem]:right-2 @max-[12rem]:bottom-1' : ''}`}
      onPointerDown={event => event.stopPropagation()}
    >
      {sourceTask && (
        <NotesButton task={sourceTask} title={title} isOpen={hasOpenNotes} onClick={() => props.onNotes(item)} />
      )}
      {actions.map(
        ({ isOffered, Icon, label, hint, onClick }) =>
          canWrite &&
          isOffered && (
            <CardButton key={label} label={`${label}${t('common.colon')}${title}`} title={hint} onClick={onClick}>
              <Icon size={14} />
            </CardButton>
          ),
      )}
    </span>
  )
}

interface NotesButtonProps {
  task: Task
  title: string
  isOpen: boolean
  onClick(): void
}

/**
 * A component of its own, because its hook needs a task and hooks can't be called conditionally.
 * It is mounted only for a Do that has one.
 */
function NotesButton({ task, title, isOpen, onClick }: NotesButtonProps) {
  const { t } = useTranslation()
  const { Icon, isPale } = useNotesAction(task)
  return (
    <CardButton
      label={`${t('task.notes')}${t('common.colon')}${title}`}
      title={t('sched.notesSubtasks')}
      aria-expanded={isOpen}
      onClick={onClick}
    >
      <Icon size={14} className={isPale ? 'opacity-60' : ''} />
    </CardButton>
  )
}

interface NotesProps {
  task: Task
  ground: CSSProperties
  isAbove: boolean
  card: RefObject<HTMLElement | null>
  onClose(): void
}

/** The notes of its task, under the card or, in the evening, above it. */
function Notes({ task, ground, isAbove, card, onClose }: NotesProps) {
  // Watches the whole card, which holds both these notes and the button that toggles them.
  useLightDismiss(card, true, onClose)
  // Though placed outside the card's box, the notes are its children. Without the stop, selecting
  // text in them would drag a point.
  return (
    <div
      className={`absolute left-0 z-10 w-full min-w-72 rounded-lg p-1 shadow-float ${isAbove ? 'bottom-full mb-1' : 'top-full mt-1'}`}
      style={ground}
      onPointerDown={event => event.stopPropagation()}
    >
      <div className="max-h-[50dvh] overflow-y-auto rounded-md bg-surface p-3 text-base text-ink select-text">
        <TaskNotesPanel task={task} />
      </div>
    </div>
  )
}
