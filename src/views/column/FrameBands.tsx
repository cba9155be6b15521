import type { DOMAttributes } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import type { FrameInstance } from '../../lib/busyTime'
import { timeToMinutes } from '../../lib/civilDate'
import { frameTones } from '../grid/frameTones'
import { spanBox, type TimelineColumn } from './timelineColumn'

interface FrameBandsProps {
  column: TimelineColumn
  /** What a band does with the pointer, where it covers the slots. */
  asSlot: Pick<DOMAttributes<HTMLElement>, 'onClick' | 'onMouseMove' | 'onMouseLeave'>
}

/** The day's time frames, behind everything that is planned. */
export function FrameBands({ column, asSlot }: FrameBandsProps) {
  const { getFrameInstancesForDate } = useAppContext()
  return shortestOnTop(getFrameInstancesForDate(column.date)).map(frame => (
    <FrameBand key={frame.frameId} frame={frame} column={column} asSlot={asSlot} />
  ))
}

/** Moved on one date, a frame can cover another, whose menu has to stay within reach. */
export const shortestOnTop = (frames: FrameInstance[]) => frames.toSorted((a, b) => lengthOf(b) - lengthOf(a))

const lengthOf = ({ start, end }: FrameInstance) => timeToMinutes(end) - timeToMinutes(start)

const lowestSlot = 4

function FrameBand({ frame, column, asSlot }: FrameBandsProps & { frame: FrameInstance }) {
  const { darkMode, computeAvailableSlots, handleFrameResizeStart } = useAppContext()
  const { openFrameMenu } = useFeatureContext()
  const box = spanBox(column, timeToMinutes(frame.start), timeToMinutes(frame.end))
  if (!box) return null
  const { fill, edge } = frameTones(frame.color, darkMode)
  const freeSlots = computeAvailableSlots(frame).map(slot =>
    spanBox(column, timeToMinutes(slot.start), timeToMinutes(slot.end)),
  )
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
        <p className="max-h-full truncate">{frame.label}</p>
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
