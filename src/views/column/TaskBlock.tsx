/*
 * Draws one task or event as an absolutely placed block that can be moved, resized and unfolded.
 * Its box and zoom come in as props, while the carried, unfolded and running states are read from
 * shared state. The card's content is built once and then set straight into the block or, for a
 * movable task under a finger, into a SwipeFrame within it. The outer element keeps the ref, the
 * place and the drag handle in both cases.
 */
import type { CSSProperties } from 'react'
import { useAppContext, useAppPart } from '../../core'
import { timeToMinutes } from '../../lib/civilDate'
import { isImportedEvent, isMovable, type Task } from '../../tasks'
import { remInPixels } from '../../ui/remInPixels'
import { cardGround } from '../cards/cardGround'
import { ExampleBadge } from '../cards/ExampleBadge'
import { SwipeFrame } from '../cards/SwipeFrame'
import { ZoomedTimelineTaskCard } from '../cards/TimelineTaskCard'
import { useFingers } from '../cards/useFingers'
import { useMovableCard } from '../cards/useMovableCard'
import { useDragState } from '../drag/dragStore'
import { useIsNarrowerThan } from '../grid/useTaskWidths'
import { ResizeGrip } from './ResizeGrip'
import type { BlockBox, TimelineColumn } from './timelineColumn'

export interface TaskBlockProps extends BlockBox, Pick<TimelineColumn, 'date' | 'zoom' | 'hourHeight'> {
  task: Task
  /** The block's share of the column's width. */
  left: CSSProperties['left']
  right: CSSProperties['right']
  width?: CSSProperties['width']
  /**
   * The day column sets it when fewer than 200 pixels remain below the block.
   */
  flipNotesPanel?: boolean
  /**
   * True for a block that is cut at its top, in a column that is not the first of the view.
   */
  isContinuation?: boolean
}

/**
 * Read once, as the module loads: a root font size that changes later doesn't move the limits
 * below.
 */
const rem = remInPixels()
/**
 * A narrower card has a menu instead of its buttons. A narrow window has fewer, but larger text has no room beside them.
 * Only with a mouse do they leave theirs to the title.
 */
const widthForButtons = (isMobile: boolean, isPhone: boolean) =>
  (isMobile && rem <= 16 ? (isPhone ? 15.625 : 11.25) : 18.75) * rem

/** An item of the day, to be moved, pulled and opened. */
export function TaskBlock(props: TaskBlockProps) {
  const { task, date, zoom, flipNotesPanel, isContinuation, clippedTop, clippedBottom } = props
  const { top, height, left, right, width, hourHeight } = props
  const isTouched = useFingers()
  const { darkMode, setTaskRef } = useAppContext()
  const { isMobile, isPhone, handleResizeStart } = useAppContext()
  const isCarried = useDragState(state => state.mobileDragTaskIdState === task.id)
  // With a rem of 16 and a zoom of 1 the limit is 250 pixels on a phone, 180 where only isMobile
  // holds, and 300 elsewhere. While the result is undefined, the block is laid out but invisible,
  // and its card takes the narrow form.
  const isNarrow = useIsNarrowerThan(widthForButtons(isMobile, isPhone) * zoom, task.id)
  const handle = useMovableCard(task, date)

  const isEvent = isImportedEvent(task)
  // Unfolded, the content is no longer clipped and the block rises to z-10, so that it can reach
  // past its box and over its neighbours.
  const isUnfolded = useAppPart(app => app.expandedNotesTaskId === task.id || app.editingTaskId === task.id)
  const start = timeToMinutes(task.startTime)
  // In minutes of the day: 09:30 with a duration of 45 gives 570 to 615, which is running at 614
  // and over at 615. Without a duration the end equals the start, and the block is never running.
  // On a date other than today it counts as ahead.
  const end = start + (task.duration ?? 0)
  // One of many blocks, of which a new minute concerns one or none.
  const stage = useAppPart(({ today, currentTimeMinutes: minute }) =>
    date !== today || minute < start ? 'ahead' : minute < end ? 'running' : 'over',
  )
  // The clock ends an event, but only completion ends a task: one whose time has passed keeps its
  // full colour.
  const isOver = isEvent ? stage === 'over' : task.completed
  const isRunning = !isEvent && !task.completed && stage === 'running'
  /** A finger takes it by a grip beside the card. */
  const hasGrip = isTouched && isMovable(task)

  // A side on which the block goes on in another column stays square.
  const corners = `${clippedTop ? '' : 'rounded-t-sm'} ${clippedBottom ? '' : 'rounded-b-sm'}`
  const ground = cardGround(task, darkMode)
  const card = (
    <>
      {task.isExample && <ExampleBadge />}
      {isRunning && (
        <span className={`absolute inset-0 ring-2 ring-white/45 ring-inset motion-safe:animate-pulse ${corners}`} />
      )}
      <div className={`relative size-full text-white ${isUnfolded ? '' : 'overflow-clip'}`}>
        <ZoomedTimelineTaskCard
          task={task}
          height={height}
          isNarrowWidth={isNarrow ?? true}
          flipNotesPanel={flipNotesPanel}
          isContinuation={isContinuation}
          zoom={zoom}
        />
      </div>
    </>
  )
  // Events lie on each other, and mostly have one colour.
  const edge = task.isExample ? 'border-2 border-dashed border-white' : isEvent ? 'border border-white/25' : ''
  // Look and ground go together: on the block itself, or on the inner element when there is a
  // grip, as the block then also holds what lies beside the card.
  const look = `${isCarried ? 'shadow-float' : 'shadow-card'} ${corners} ${edge}`
  // The resize grip stands outside the card's content, which would clip it. With clippedBottom it
  // is left out, since the lower edge is then the column's and not the task's end.
  return (
    <div
      ref={setTaskRef(task.id)}
      className={`group/block pointer-events-auto absolute scroll-mt-(--header-height) transition-[scale] ${isCarried ? 'z-4 scale-105' : ''} has-[[role=menu]]:opacity-100 ${hasGrip ? '' : look} ${handle.draggable ? 'cursor-move' : 'cursor-default'} ${isUnfolded ? 'z-10' : isOver ? 'opacity-50' : ''} ${isNarrow === undefined ? 'invisible' : ''}`}
      style={{ top, height, left, right, width, ...(hasGrip ? undefined : ground) }}
      {...handle}
    >
      {hasGrip ? (
        <SwipeFrame task={task} source="calendar" className="h-full">
          <div className={`relative size-full ${look}`} style={ground}>
            {card}
          </div>
        </SwipeFrame>
      ) : (
        card
      )}
      {(!task.imported || task.nativeEventId) && !clippedBottom && !task.endsLater && (
        <ResizeGrip onPointerDown={event => handleResizeStart(task, event, hourHeight)} />
      )}
    </div>
  )
}
