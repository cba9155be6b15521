import { Repeat } from 'lucide-react'
import { type CSSProperties, memo, type RefObject, useEffect, useRef, useState } from 'react'
import { useAppContext } from '../../core'
import { splitTrailingTag } from '../../lib/titleText'
import type { Task, TaskId } from '../../tasks'
import { AnchoredPanel } from '../../ui/AnchoredPanel'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { cardGround } from '../cards/cardGround'
import { TimelineTaskCard } from '../cards/TimelineTaskCard'
import { useMovableCard } from '../cards/useMovableCard'

// A week can have a thousand of them: they are drawn anew only when they change, not with the height of the hours.

interface WeekTaskBlockProps extends Pick<CSSProperties, 'left' | 'right' | 'width'> {
  task: Task
  date: string
  /** Shares of the column's height. */
  top: number
  height: number
  darkMode: boolean
  isOpen: boolean
  openTask(id: TaskId | null): void
}

/** A title on its colour. Pressed, it opens the whole card beside it. */
export const WeekTaskBlock = memo(function WeekTaskBlock(props: WeekTaskBlockProps) {
  const { task, date, top, height, darkMode, isOpen, openTask, ...place } = props
  const frame = useRef<HTMLDivElement>(null)
  const { draggable, ...handle } = useMovableCard(task, date)
  const [title, tag] = splitTrailingTag(task.title)
  const toggle = () => openTask(isOpen ? null : task.id)
  return (
    <div ref={frame} className="contents">
      {/* biome-ignore lint/a11y/useSemanticElements: not every browser drags a button */}
      <div
        {...handle}
        role="button"
        aria-label={undefined}
        tabIndex={0}
        aria-expanded={isOpen}
        title={title}
        draggable={draggable}
        onClick={toggle}
        onKeyDown={event => {
          // Enter edits, as on every card.
          if (event.key === 'Enter' && handle.onKeyDown) return handle.onKeyDown(event)
          if (event.key !== 'Enter' && event.key !== ' ') return
          event.preventDefault()
          toggle()
        }}
        className={`pointer-events-auto absolute min-h-(--lowest-block) truncate rounded-sm px-1 py-px text-(length:--title-size)/tight text-white shadow-[0_0_0_1px_var(--color-surface)] hover:brightness-90 ${draggable ? 'cursor-grab' : ''} ${task.completed ? 'opacity-50' : ''} ${isOpen ? 'z-1 ring-2 ring-white/70' : ''}`}
        style={{
          ...place,
          // However short, it ends within the column.
          top: `min(${top * 100}%, 100% - var(--lowest-block))`,
          height: `${height * 100}%`,
          ...cardGround(task, darkMode),
        }}
      >
        {task.isRecurring === true && <Repeat size="1em" className="mr-1 inline align-[-0.125em]" />}
        {title}
        {tag && <i className="opacity-75"> {tag}</i>}
      </div>
      {isOpen && <WeekTaskPopover task={task} frame={frame} close={() => openTask(null)} />}
    </div>
  )
})

const popoverHeight = 220

interface WeekTaskPopoverProps {
  task: Task
  /** Holds the block, too: a press on it closes the popover by itself. */
  frame: RefObject<HTMLDivElement | null>
  close(): void
}

function WeekTaskPopover({ task, frame, close }: WeekTaskPopoverProps) {
  const { darkMode } = useAppContext()
  useLightDismiss(frame, true, close)
  const [block, setBlock] = useState(frame.current?.firstElementChild ?? null)
  // A task that has come to another day is drawn together with its popover.
  useEffect(() => setBlock(frame.current?.firstElementChild ?? null), [frame])
  const bottom = (block?.getBoundingClientRect().top ?? 0) + popoverHeight
  return (
    <AnchoredPanel
      anchor={block}
      side="beside"
      className="w-75 text-white"
      style={{ minHeight: popoverHeight, ...cardGround(task, darkMode) }}
    >
      <TimelineTaskCard
        task={task}
        height={popoverHeight}
        isNarrowWidth={false}
        flipNotesPanel={bottom > window.innerHeight / 2}
      />
    </AnchoredPanel>
  )
}
