/*
 * Shows the full card of a pressed task in a panel beside its block, or the details of a past do
 * in its place. The block is not passed in but found as the element just before the frame, so the
 * two must stay neighbours in the page. The panel gets its anchor after the first layout, and a
 * press outside closes it through the callback.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import { useAppContext } from '../../core'
import { doGround, isPastDo, PastDoDetails } from '../../editing'
import type { Task } from '../../tasks'
import { AnchoredPanel } from '../../ui/AnchoredPanel'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { cardGround } from '../cards/cardGround'
import { TimelineTaskCard } from '../cards/TimelineTaskCard'
import { useCardPress } from '../cards/useMovableCard'

/**
 * In pixels. Serves as the panel's least height, as the card's height and in the estimate of where
 * the panel ends.
 */
const popoverHeight = 220

/** A task's whole card, beside the block that it follows in the page. */
export function WeekTaskPopover({ task, close }: { task: Task; close(): void }) {
  const { darkMode } = useAppContext()
  const frame = useRef<HTMLDivElement>(null)
  const [block, setBlock] = useState<HTMLElement | null>(null)
  // Runs once, since the popover is keyed by its task and another task mounts a new one. The first
  // render has no anchor; a layout effect supplies it before the browser paints.
  useLayoutEffect(() => setBlock(frame.current?.previousElementSibling as HTMLElement), [])
  // A press on the block closes it by itself.
  useLightDismiss(frame, true, close, { current: block })
  const isDo = isPastDo(task)
  const press = useCardPress(task)
  // An estimate from the block's top: at 300 it gives 520, which is past the middle of a window
  // 900 high, so the notes flip.
  const bottom = (block?.getBoundingClientRect().top ?? 0) + popoverHeight
  return (
    <div ref={frame} className="contents text-base">
      <AnchoredPanel
        anchor={block}
        side="beside"
        {...(isDo ? undefined : press)}
        className={`w-75 text-white ${isDo ? 'do-stripes p-3' : ''}`}
        style={{ minHeight: popoverHeight, ...(isDo ? doGround(task.color) : cardGround(task, darkMode)) }}
      >
        {isDo ? (
          <PastDoDetails item={task} onClose={close} />
        ) : (
          <TimelineTaskCard
            task={task}
            height={popoverHeight}
            isNarrowWidth={false}
            flipNotesPanel={bottom > window.innerHeight / 2}
          />
        )}
      </AnchoredPanel>
    </div>
  )
}
