/*
 * Lays the frames of a date as coloured bands into a column, each with its name, two edges to pull
 * and dashed outlines around the slots that computeAvailableSlots returns. The frames and the
 * boxes of the day's timed tasks are gathered once for the column, and each band then places
 * itself by its start and end. A band covers the slots beneath it, so it takes over their pointer
 * handlers and adds a context menu of its own.
 */
import type { DOMAttributes } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import type { FrameInstance } from '../../lib/busyTime'
import { timeToMinutes } from '../../lib/civilDate'
import { frameTones } from '../grid/frameTones'
import { type BlockBox, spanBox, type TimelineColumn } from './timelineColumn'
import { useTimedTasks } from './useTimedTasks'

interface FrameBandsProps {
  column: TimelineColumn
  /** What a band does with the pointer, where it covers the slots. */
  asSlot: Pick<DOMAttributes<HTMLElement>, 'onClick' | 'onMouseMove' | 'onMouseLeave'>
  planOnly?: boolean
}

/** The day's time frames, behind everything that is planned. */
export function FrameBands({ column, asSlot, planOnly }: FrameBandsProps) {
  const { getFrameInstancesForDate } = useAppContext()
  // A task that the column doesn't show has no box, and the empty array drops it.
  const cards = useTimedTasks(column.date, planOnly).flatMap(task => column.boxOf(task) ?? [])
  return shortestOnTop(getFrameInstancesForDate(column.date)).map(frame => (
    <FrameBand key={frame.frameId} frame={frame} column={column} asSlot={asSlot} cards={cards} />
  ))
}

/** Moved on one date, a frame can cover another, whose menu has to stay within reach. */
export const shortestOnTop = (frames: FrameInstance[]) => frames.toSorted((a, b) => lengthOf(b) - lengthOf(a))

/**
 * In minutes. A frame from 09:00 to 12:00 gives 180 and is drawn before one of 60, which so comes
 * to lie on top of it.
 */
const lengthOf = ({ start, end }: FrameInstance) => timeToMinutes(end) - timeToMinutes(start)

/**
 * In pixels: a free slot that is less high gets no outline.
 */
const lowestSlot = 4
/**
 * In pixels, the strip at the top of a band that its name takes. In a band at 100, a card from 110
 * to 150 hides the name; one that begins at 120 or ends at 100 does not.
 */
const nameHeight = 20

interface FrameBandProps extends Omit<FrameBandsProps, 'planOnly'> {
  frame: FrameInstance
  cards: BlockBox[]
}

function FrameBand({ frame, column, asSlot, cards }: FrameBandProps) {
  const { darkMode, computeAvailableSlots, handleFrameResizeStart } = useAppContext()
  const { openFrameMenu } = useFeatureContext()
  const box = spanBox(column, timeToMinutes(frame.start), timeToMinutes(frame.end))
  // Null also for a frame without length or one that rounds to no pixel at all.
  if (!box) return null
  // It would shine through a card that is done.
  const isNameCovered = cards.some(
    ({ top, height }) => top < box.top + nameHeight && Math.round(top + height) > box.top,
  )
  const { fill, edge } = frameTones(frame.color, darkMode)
  // Cut to the column like the frame itself; a slot outside it becomes null and is skipped below.
  const freeSlots = computeAvailableSlots(frame).map(slot =>
    spanBox(column, timeToMinutes(slot.start), timeToMinutes(slot.end)),
  )
  // The band's own onContextMenu has to stay behind the spread of asSlot: the object that a day
  // column passes holds one too, which would open the slot's menu instead.
  return (
    <>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: keys have the list of frames */}
      <div
        data-frame={frame.frameId}
        className="pointer-events-auto absolute inset-x-0 rounded-sm border-l-3 px-2 text-xs/5 font-medium"
        style={{
          ...box,
          backgroundColor: fill,
          borderColor: edge,
          color: `color-mix(in srgb, rgb(from ${edge} r g b / 1) 55%, var(--color-ink))`,
        }}
        {...asSlot}
        onContextMenu={event => openFrameMenu(event, frame)}
      >
        {!isNameCovered && <p className="max-h-full truncate">{frame.label}</p>}
        {(['top', 'bottom'] as const).map(side => (
          <span
            key={side}
            data-frame-edge={side}
            onPointerDown={event => handleFrameResizeStart(frame.frameId, column.date, side, event, column.hourHeight)}
            className={`absolute inset-x-0 h-2 cursor-ns-resize ${side === 'top' ? 'top-0' : 'bottom-0'}`}
          />
        ))}
      </div>
      {freeSlots.map(
        slot =>
          slot &&
          slot.height >= lowestSlot && (
            <div
              key={slot.top}
              className="absolute inset-x-1 rounded-sm border-[1.5px] border-dashed opacity-50"
              style={{ ...slot, borderColor: edge }}
            />
          ),
      )}
    </>
  )
}
