/*
 * Lays out a day in two columns under one scroller, the plan at the left and the Dos at the right,
 * with the notes sidebar, details popover, check dialog and editor mounted around them as the
 * state asks. One zoom and one range of hours go to both columns, so a minute stands at the same
 * height in each. The day's data flows from useRuzaDay into the hooks for editing, scrolling and
 * jumping, while clicks and hovers flow back through setDetails, notes.show and setHoveredTask.
 * PlanAndDeed mounts, and its hooks run, only once ruzaLoaded is true.
 */
import { ListChecks, type LucideIcon, Maximize2, Minimize2, NotebookText, Plus } from 'lucide-react'
import { type ComponentProps, type MouseEvent, type PointerEvent, type ReactNode, useRef, useState } from 'react'
import { fetchedScreen, useAppContext, useFeatureContext, useWatchableState, useWindowWidth } from '../core'
import type { Task, TaskId } from '../tasks'
import { Button } from '../ui/Button'
import { IconButton } from '../ui/IconButton'
import { useLanguage } from '../ui/useLanguage'
import { useTranslation } from '../ui/useTranslation'
import { DayViewColumn, RefocusTimelineButton, useTimelineZoom } from '../views'
import { DoEditor } from './editor/DoEditor'
import { LedgerLoading, LedgerStatus } from './LedgerStatus'
import { RuzaDoLane } from './lane/RuzaDoLane'
import { useJumpToNow } from './lane/useJumpToNow'
import { useRuzaDay } from './lane/useRuzaDay'
import { newDoMinute } from './openingTimes'
import { TaskRing, taskUnder } from './TaskRing'
import { useDoEditing } from './useDoEditing'
import { useOpeningScroll } from './useOpeningScroll'
import { useRuzaPreference } from './useRuzaPreference'
import { useShownHours } from './useShownHours'

/**
 * Dynamic imports let a bundler keep these three out of the main chunk. A static import of the
 * same modules here would undo that.
 */
const DoDetailsPopover = fetchedScreen(() => import('./editor/DoDetailsPopover'), 'DoDetailsPopover')
const RuzaCheckDialog = fetchedScreen(() => import('./check/RuzaCheckDialog'), 'RuzaCheckDialog')
const RuzaNotesSidebar = fetchedScreen(() => import('./notes/RuzaNotesSidebar'), 'RuzaNotesSidebar')

/**
 * The height of an hour at zoom 1. A zoom of 0.5 makes it 80, and half an hour then takes 40.
 */
const plainHourHeight = 160
/**
 * Compared with >=, so a window of 1600 has room for the sidebar and one of 1599 has none.
 */
const widthForSidebar = 1600

/** What was planned for a day, and beside it what was done. */
export const RuzaDesktopView = () => (useFeatureContext().ruzaLoaded ? <PlanAndDeed /> : <LedgerLoading />)

function PlanAndDeed() {
  const { t } = useTranslation()
  const scroller = useRef<HTMLDivElement>(null)
  const header = useRef<HTMLDivElement>(null)
  const body = useRef<HTMLDivElement>(null)
  // The zoom has to come before useRuzaDay, which takes both it and the hour height worked out
  // from it.
  const zoom = useTimelineZoom('ruza', { scrollRef: scroller, originRef: body })
  const hourHeight = plainHourHeight * zoom
  const day = useRuzaDay({ hourHeight, zoom })
  const { date, model, doItems, currentTime, nowMinute } = day
  const { startHour, endHour, ...hours } = useShownHours(date, doItems)
  // Handed to TaskRing unread and read there with useWatched. Reading it here would tie both lanes
  // to each move of the pointer.
  const [hoveredTask, setHoveredTask] = useWatchableState<TaskId | null>(null)
  const [isCheckOpen, setCheckOpen] = useState(false)
  // Holds the id and the pressed card, which anchors the popover, but not the item, which could
  // grow stale.
  const [details, setDetails] = useState<{ id: string; card: HTMLElement } | null>(null)
  // Looked up at each render, so the popover shows the current item and is gone once doItems no
  // longer has the id, even while details still holds it.
  const detailed = details && doItems.find(({ id }) => id === details.id)
  const editing = useDoEditing({ ...day, beforeOpen: () => setDetails(null) })
  const notes = useNotesBeside(day.lookup)

  // Turns minutes since midnight into a distance from the first shown hour. With startHour 6 and
  // zoom 1, 7:30 is minute 450, so (450 - 360) * 160 / 60 = 240. A minute before startHour comes
  // out negative.
  const topOf = (minute: number) => ((minute - startHour * 60) * hourHeight) / 60
  // The passed topOf is shifted by an hour: asked for 9:00 it answers with the top of 8:00, which
  // leaves the hour before in sight.
  useOpeningScroll({ ...day, startHour, endHour, scrollRef: scroller, topOf: minute => topOf(minute - 60) })
  // A null nowMinute switches this off, so the 0 that stands in for it in nowOffset never counts
  // as a real time. Both ends of the shown hours are included. homeTop goes by the clock instead
  // and has a value even then: at 14:20 it is the top of 13:00.
  const now = useJumpToNow({
    scrollRef: scroller,
    headerRef: header,
    enabled: nowMinute !== null && nowMinute >= startHour * 60 && nowMinute <= endHour * 60,
    nowOffset: topOf(nowMinute ?? 0),
    homeTop: topOf((currentTime.getHours() - 1) * 60),
  })

  // One set of handlers on the wrapper serves all blocks of the plan, as taskUnder finds the block
  // from the event's target.
  const plan = {
    // Capture runs before the blocks' own click handlers, so one that stops the event can't keep
    // it from here. A click between blocks gives null and leaves the sidebar's task as it was.
    onClickCapture: ({ target }: MouseEvent) => notes.isShown && taskUnder(target) && notes.show(taskUnder(target)),
    // This event bubbles, so each element entered is heard of. Over bare ground taskUnder gives
    // null, and the ring goes away.
    onPointerOver: ({ target }: PointerEvent) => setHoveredTask(taskUnder(target)),
    onPointerLeave: () => setHoveredTask(null),
  }
  return (
    <div data-ruza-view className="flex h-full bg-surface">
      <div className="flex min-w-0 grow flex-col">
        <LedgerStatus
          error={editing.error}
          hasConflict={editing.hasConflict}
          invalidRecordCount={model.invalidRecordCount}
        />
        <div ref={scroller} className="min-h-0 grow overflow-x-hidden overflow-y-auto overscroll-contain">
          <Sides ref={header} className="sticky top-0 z-20 border-b bg-surface">
            <div className="flex items-center">
              <div className="grid w-(--gutter) shrink-0 place-items-center">
                {hours.dayWindow && <WindowToggle isOn={hours.isWindow} onToggle={hours.toggleWindow} />}
              </div>
              <h2 className="px-3 font-semibold">{t('ruza.view.plan')}</h2>
            </div>
            <div className="@container flex min-h-touch items-center border-l pl-3 each:-outline-offset-2">
              <h2 className="grow font-semibold">{t('ruza.view.do')}</h2>
              <HeadButton
                Icon={ListChecks}
                label={t('ruza.check.button')}
                aria-haspopup="dialog"
                aria-expanded={isCheckOpen}
                onClick={() => setCheckOpen(true)}
              />
              <HeadButton
                Icon={Plus}
                label={t('ruza.view.addDo')}
                disabled={!editing.lane.writable}
                onClick={() => editing.openAdd(newDoMinute(date, currentTime))}
              />
              {notes.hasRoom && !notes.isShown && <NotesToggle {...notes} />}
            </div>
          </Sides>
          <Sides ref={body}>
            <div className="flex" {...plan}>
              <DayViewColumn
                date={date}
                startHour={startHour}
                endHour={endHour}
                hourHeight={hourHeight}
                zoom={zoom}
                nowMinute={nowMinute}
                isFirst
                planOnly
              />
            </div>
            <div className="border-l">
              <RuzaDoLane
                {...editing.lane}
                hourHeight={hourHeight}
                zoom={zoom}
                startHour={startHour}
                endHour={endHour}
                onSaveEdit={editing.saveEdit}
                onHover={task => setHoveredTask(task?.id ?? null)}
                onDetails={(item, card) => {
                  // A second press on the same Do closes its details; a press on another moves
                  // them there.
                  setDetails(details?.id === item.id ? null : { id: item.id, card })
                  // Runs when the press closes the details as well. While the sidebar is hidden
                  // the id is still kept, and its task is found once the sidebar is shown.
                  if (item.sourceTask) notes.show(item.sourceTask.id)
                }}
                onNotesElsewhere={notes.isShown ? task => notes.show(task.id) : undefined}
              />
            </div>
          </Sides>
        </div>
      </div>
      {notes.isShown && (
        <RuzaNotesSidebar
          date={date}
          task={notes.task}
          onClearTask={() => notes.show(null)}
          headerAction={<NotesToggle {...notes} />}
        />
      )}
      <TaskRing task={hoveredTask} />
      {details && detailed && (
        <DoDetailsPopover
          key={details.id}
          item={detailed}
          anchor={details.card}
          onClose={() => setDetails(null)}
          onEdit={editing.lane.onEdit}
          writable={editing.lane.writable}
          pendingIds={editing.lane.pendingIds}
        />
      )}
      {isCheckOpen && (
        <RuzaCheckDialog
          model={model}
          date={date}
          onOpenNotes={task => {
            // The dialog has to go, since the notes open outside it, in the sidebar or where the
            // task stands.
            setCheckOpen(false)
            notes.open(task)
          }}
          onClose={() => setCheckOpen(false)}
        />
      )}
      {editing.editorProps && <DoEditor {...editing.editorProps} />}
      {now.scrolledAway && <RefocusTimelineButton isMobile={false} onRefocus={now.refocus} />}
    </div>
  )
}

/** The notes of a task, in a sidebar of which only wide windows have one. */
function useNotesBeside(lookup: Task[]) {
  const { handleSpotlightSelect, setExpandedNotesTaskId, unscheduledTasks } = useAppContext()
  const hasRoom = useWindowWidth() >= widthForSidebar
  const [isWanted, toggle] = useRuzaPreference('notes-sidebar')
  // False until the first press, so a toggle that mounts with the view doesn't take the focus.
  const [wasToggled, setToggled] = useState(false)
  const [taskId, show] = useState<TaskId | null>(null)
  // The wish outlasts a narrow window: at 1500 the sidebar is hidden though isWanted stays true,
  // and it is back at 1600.
  const isShown = hasRoom && isWanted
  // Compares as text, because an id from taskUnder is read from an attribute: '7' has to find a
  // task whose id is the number 7. A task outside the lookup gives null.
  const find = (wanted: TaskId | null) =>
    wanted === null ? null : (lookup.find(({ id }) => String(id) === String(wanted)) ?? null)
  return {
    hasRoom,
    isShown,
    wasToggled,
    toggle() {
      setToggled(true)
      // Calls the toggle of the preference, not this method, whose name isn't in scope in its own
      // body.
      toggle()
    },
    show,
    task: isShown ? find(taskId) : null,
    /** Where the task stands, without the sidebar. */
    open(task: Task) {
      // A task outside the lookup goes on to the lines below even with the sidebar shown, which
      // would have nothing to show for it.
      if (isShown && find(task.id)) return show(task.id)
      // Archived is tested first. The inbox is matched by identity, so a copy of an unscheduled
      // task would count as scheduled.
      const source = task.archived ? 'archived' : unscheduledTasks.includes(task) ? 'inbox' : 'scheduled'
      handleSpotlightSelect({ task, source, date: task.date ?? '' })
      setExpandedNotesTaskId(task.id)
    },
  }
}

type NotesToggleProps = Pick<ReturnType<typeof useNotesBeside>, 'isShown' | 'wasToggled' | 'toggle'>

function NotesToggle({ isShown, wasToggled, toggle }: NotesToggleProps) {
  const { t } = useTranslation()
  return (
    <Button
      look="text"
      title={t(isShown ? 'ruza.view.hideNotesSidebar' : 'ruza.view.showNotesSidebar')}
      aria-pressed={isShown}
      // A press moves it to the other header, and the focus goes along.
      autoFocus={wasToggled}
      onClick={toggle}
    >
      <NotebookText size={18} />
      {t('task.notes')}
    </Button>
  )
}

/**
 * At a width of 1000 and a gutter of 60 the columns are 530 and 470 wide, and the first has 470
 * left beside its hours. Header and body share these widths, which keeps each heading over its
 * lane.
 */
interface SidesProps {
  ref: React.Ref<HTMLDivElement>
  className?: string
  children: ReactNode
}

/** Two columns. The first has the hours, too: what stands beside them is as wide as the second. */
const Sides = ({ ref, className = '', children }: SidesProps) => (
  <div ref={ref} className={`grid grid-cols-[calc(50%+var(--gutter)/2)_minmax(0,1fr)] ${className}`}>
    {children}
  </div>
)

/**
 * The label is both title and text. In a narrow head the text is hidden from sight only, so screen
 * readers still get it. A className among the other props would replace the one set here.
 */
interface HeadButtonProps extends ComponentProps<typeof Button> {
  Icon: LucideIcon
  label: string
}

/** Where the head is narrow, its icon says it alone, and gives room to a long title. */
const HeadButton = ({ Icon, label, ...button }: HeadButtonProps) => (
  <Button look="text" title={label} className="@max-[23rem]:w-touch @max-[23rem]:px-0" {...button}>
    <Icon size={18} />
    <span className="@max-[23rem]:sr-only">{label}</span>
  </Button>
)

function WindowToggle({ isOn, onToggle }: { isOn: boolean; onToggle(): void }) {
  const { t } = useTranslation()
  const language = useLanguage()
  // Upper case depends on the language: a Turkish i becomes a dotted capital, which plain
  // toUpperCase would miss.
  const [start, end] = [t('strip.markerStart'), t('strip.markerEnd')].map(text => text.toLocaleUpperCase(language))
  // The label names what a press will do, while aria-pressed tells the present state.
  const label = isOn ? t('ruza.view.showAllHours') : t('ruza.view.showWindowOnly', { start, end })
  const Icon = isOn ? Maximize2 : Minimize2
  return (
    <IconButton label={label} aria-pressed={isOn} onClick={onToggle}>
      <Icon size={16} />
    </IconButton>
  )
}
