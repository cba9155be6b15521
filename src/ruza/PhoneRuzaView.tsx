/*
 * Shows the plan of a day and what was done side by side on a phone, one wide and the other as a
 * strip of bars, or both at equal rank when the balanced preference is on. The date decides which
 * side is wide at first; pressing the strip or the button on the seam swaps them for that date.
 * The tasks and records of the day come from `useRuzaDay`, changes go through `useDoEditing`, and
 * a selected task is shared by both sides through its id. Nothing of this is mounted until the
 * ledger is loaded.
 */
import { ArrowLeftRight } from 'lucide-react'
import { type MouseEvent, useEffect, useState } from 'react'
import { fetchedScreen, useAppContext, useFeatureContext, useWatchableState } from '../core'
import { timeToMinutes } from '../lib/civilDate'
import type { TaskId } from '../tasks'
import { useElementSize } from '../ui/useElementSize'
import { useTranslation } from '../ui/useTranslation'
import { PhoneDayTimeline } from '../views'
import { type Bar, BarsLane } from './BarsLane'
import { DoEditor } from './editor/DoEditor'
import { useHeaderActions } from './headerActions'
import { LedgerLoading, LedgerStatus } from './LedgerStatus'
import { HourStripes } from './lane/HourStripes'
import { RuzaDoLane } from './lane/RuzaDoLane'
import { type LaneDo, useRuzaDay } from './lane/useRuzaDay'
import { newDoMinute } from './openingTimes'
import { layoutOverlapColumns } from './overlapColumns'
import { seamWidth, sideWidths } from './sideWidths'
import { TaskRing, taskUnder } from './TaskRing'
import { useDoEditing } from './useDoEditing'
import { useOpeningScroll } from './useOpeningScroll'
import { useRuzaPreference } from './useRuzaPreference'

interface PhoneRuzaViewProps {
  /** The width of the hours, in pixels. */
  gutterW?: number
}

/** What was planned for a day and what was done, for screens on which one of them at a time is wide. */
export function PhoneRuzaView({ gutterW = 48 }: PhoneRuzaViewProps) {
  const { ruzaLoaded } = useFeatureContext()
  const [areStatisticsOpen, setStatisticsOpen] = useState(false)
  // Registered out here, so the statistics can be opened while the ledger is still loading; the
  // actions that need a day are added by `PlanOrDeed`.
  useHeaderActions({ statistics: () => setStatisticsOpen(true) })
  return (
    <>
      {ruzaLoaded ? <PlanOrDeed gutter={gutterW} /> : <LedgerLoading />}
      {areStatisticsOpen && <RuzaStatisticsDialog onClose={() => setStatisticsOpen(false)} />}
    </>
  )
}

/**
 * Both dialogs are imported on demand, so their code isn't part of what this view loads at first.
 */
const RuzaStatisticsDialog = fetchedScreen(() => import('./statistics/RuzaStatisticsDialog'), 'RuzaStatisticsDialog')
const RuzaCheckDialog = fetchedScreen(() => import('./check/RuzaCheckDialog'), 'RuzaCheckDialog')

const withoutTask = 'bg-gray-500'

/**
 * The record's own task gives the colour before the source task does, but a press selects the
 * source task. Estimates are pale, the rest striped.
 */
const barOfDo = (item: LaneDo): Bar => ({
  ...item,
  color: (item.task ?? item.sourceTask)?.color ?? withoutTask,
  taskId: item.sourceTask?.id,
  look: item.estimate ? 'pale' : 'striped',
})

/**
 * The sides clip what sticks out while their width is in transition.
 */
const sideStyle = 'relative shrink-0 overflow-x-clip motion-safe:transition-[width] duration-250 ease-out'

function PlanOrDeed({ gutter }: { gutter: number }) {
  const { t } = useTranslation()
  const { today, calendarRef, minutesToPosition } = useAppContext()
  const [view, { width }] = useElementSize<HTMLDivElement>()
  const [isBalanced] = useRuzaPreference('mobile-balanced')
  // That of the plan's hours, as they are measured.
  const hourHeight = minutesToPosition(1440) / 24
  // The deed side is laid out with the hour height measured from the plan, so that equal times
  // stand at equal heights on both sides.
  const day = useRuzaDay({ hourHeight })
  const { date, dayTasks, doItems, currentTime, nowMinute } = day
  const [selectedTask, selectTask] = useWatchableState<TaskId | null>(null)
  // A task is selected for its date alone.
  useEffect(() => selectTask(null), [date, selectTask])

  const editing = useDoEditing({ ...day, announce: true })
  const [isCheckOpen, setCheckOpen] = useState(false)
  useHeaderActions({
    check: () => setCheckOpen(true),
    // The minute is chosen when the action is used, from the date and the time of that render.
    add: () => editing.openAdd(newDoMinute(date, currentTime)),
  })
  useOpeningScroll({
    ...day,
    scrollRef: calendarRef,
    // Opens one full hour above the hour in question: minute 570, half past nine, gives 8 hours
    // from the top.
    topOf: minute => (Math.floor(minute / 60) - 1) * hourHeight,
  })

  // The swap is tied to its date. Setting state while rendering makes React render again before
  // the children, so another day never appears with the old swap.
  const [swappedDate, setSwappedDate] = useState<string | null>(null)
  if (swappedDate !== null && swappedDate !== date) setSwappedDate(null)
  // The comparison of dates binds tighter than `!==`. With today 2026-03-11, the 10th gives false,
  // so the deed is wide; swapped, false differs from true and the plan is. For today and later
  // days it is the reverse.
  const isSwapped = swappedDate === date
  // Of days that are over, what was done matters more.
  const isPlanWide = date >= today !== isSwapped
  /** The side whose content comes once it has its width. */
  const [late, setLate] = useState<'plan' | 'deed' | null>(null)
  // Holds the preference of the last render to notice a change of it. On turning balanced, the
  // side that was a strip is the one whose content arrives late; on turning back, neither is.
  const [wasBalanced, setWasBalanced] = useState(isBalanced)
  if (wasBalanced !== isBalanced) {
    setWasBalanced(isBalanced)
    setLate(isBalanced ? (isPlanWide ? 'deed' : 'plan') : null)
  }
  // `isPlanWide` is still the value before the swap here, so the late side is the one about to
  // grow. A press that hit no task leaves the selection as it is.
  function swapSides(taskId: string | null = null) {
    setSwappedDate(isSwapped ? null : date)
    setLate(isPlanWide ? 'deed' : 'plan')
    if (taskId !== null) selectTask(taskId)
  }

  // These decide whether a side shows its full content or its strip; when balanced, both are full.
  const hasPlan = isBalanced || isPlanWide
  const hasDeed = isBalanced || !isPlanWide
  const sides = sideWidths({ width, gutter, isBalanced, isPlanWide })
  // A task without a duration ends where it starts, and `BarsLane` still gives it its least
  // height.
  const planBars = layoutOverlapColumns(
    dayTasks.map(({ id, startTime, duration, color, completed }) => ({
      id: String(id),
      taskId: id,
      startMinute: timeToMinutes(startTime),
      endMinute: timeToMinutes(startTime) + (duration ?? 0),
      color: color ?? withoutTask,
      look: completed ? ('pale' as const) : undefined,
    })),
    hourHeight,
  )
  // Listens in the capture phase, so a press on a task selects it even if the task handles the
  // click itself and stops it. Pressing the selected task again clears the selection. Ids from the
  // page are strings, hence the conversion.
  const selecting = {
    onClickCapture({ target }: MouseEvent) {
      const pressed = taskUnder(target)
      if (pressed !== null) selectTask(selected => (String(selected) === pressed ? null : pressed))
    },
  }
  // The headings and the lanes take the same three widths, so they stay aligned. Inside each side
  // an inner box has the final width at once while the outer one grows around it; the content is
  // uncovered and doesn't wrap anew at each step.
  return (
    <div ref={view} data-ruza-view className="relative bg-surface">
      <LedgerStatus error={editing.error} hasConflict={editing.hasConflict} />
      <div className="sticky top-(--header-height) z-10 flex h-7 border-b bg-surface text-xs/7 font-semibold text-soft uppercase short:top-0">
        <div className={`${sideStyle} text-center`} style={{ width: sides.plan, paddingLeft: gutter }}>
          {hasPlan && <h2>{t('ruza.view.plan')}</h2>}
        </div>
        <div className="relative shrink-0 bg-accent" style={{ width: seamWidth }}>
          {!isBalanced && (
            <button
              type="button"
              aria-label={t(isPlanWide ? 'ruza.mobile.showDo' : 'ruza.mobile.showPlan')}
              onClick={() => swapSides()}
              className="absolute top-1/2 left-1/2 grid size-6 -translate-1/2 place-items-center rounded-full bg-accent text-on-accent after:absolute after:-inset-2.5"
            >
              <ArrowLeftRight size={14} />
            </button>
          )}
        </div>
        <div className={`${sideStyle} text-center`} style={{ width: sides.deed }}>
          {hasDeed && <h2>{t('ruza.view.do')}</h2>}
        </div>
      </div>
      <div className="relative flex">
        <div className={sideStyle} style={{ width: sides.plan }} {...(hasPlan && selecting)}>
          <div
            className={late === 'plan' ? 'motion-safe:[&_[data-date-column]]:animate-late' : ''}
            style={{ width: hasPlan ? sides.plan : undefined }}
          >
            <PhoneDayTimeline
              planOnly
              lane={
                hasPlan ? undefined : (
                  <BarsLane
                    label={t('ruza.mobile.showPlan')}
                    hourHeight={hourHeight}
                    bars={planBars}
                    nowMinute={nowMinute}
                    onTap={swapSides}
                  />
                )
              }
            />
          </div>
        </div>
        <div className="relative shrink-0 bg-accent" style={{ width: seamWidth }}>
          {nowMinute !== null && (
            <span
              className="absolute left-1/2 z-5 size-2 -translate-1/2 rounded-full bg-red-500"
              style={{ top: (nowMinute * hourHeight) / 60 }}
            />
          )}
        </div>
        <div className={sideStyle} style={{ width: sides.deed }}>
          <div
            className={late === 'deed' ? 'motion-safe:animate-late' : ''}
            style={{ width: hasDeed ? sides.deed : undefined }}
          >
            {hasDeed ? (
              <RuzaDoLane
                {...editing.lane}
                hourHeight={hourHeight}
                compact={isBalanced}
                onDetails={({ record, sourceTask }) => {
                  // The task is selected even when the ledger can't be written; the editor needs a
                  // writable lane. A record without a source task clears the selection.
                  selectTask(sourceTask?.id ?? null)
                  if (editing.lane.writable) editing.lane.onEdit(record)
                }}
              />
            ) : (
              <>
                <HourStripes hourHeight={hourHeight} />
                <div className="absolute inset-0">
                  <BarsLane
                    label={t('ruza.mobile.showDo')}
                    hourHeight={hourHeight}
                    bars={doItems.map(barOfDo)}
                    nowMinute={nowMinute}
                    onTap={swapSides}
                  />
                </div>
              </>
            )}
          </div>
        </div>
      </div>
      <TaskRing task={selectedTask} />
      {isCheckOpen && <RuzaCheckDialog model={day.model} date={date} onClose={() => setCheckOpen(false)} />}
      {editing.editorProps && <DoEditor {...editing.editorProps} />}
    </div>
  )
}
