import { Repeat } from 'lucide-react'
import { type CSSProperties, memo, useRef } from 'react'
import { useAppContext } from '../../core'
import { splitTrailingTag } from '../../lib/titleText'
import type { Task, TaskId } from '../../tasks'
import { AnchoredPanel } from '../../ui/AnchoredPanel'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { cardGround } from '../cards/cardGround'
import { TimelineTaskCard } from '../cards/TimelineTaskCard'
import { useMovableCard } from '../cards/useMovableCard'

interface WeekTaskBlockProps {
  task: Task
  date: string
  zoom: number
  top: number
  height: number
  left: CSSProperties['left']
  right: CSSProperties['right']
  width?: CSSProperties['width']
  isOpen: boolean
  setOpenTaskId(id: TaskId | null): void
}

/** A title on its colour. Pressed, it opens the whole card beside it. */
export const WeekTaskBlock = memo(function WeekTaskBlock(props: WeekTaskBlockProps) {
  const { task, date, zoom, isOpen, setOpenTaskId, ...box } = props
  const { darkMode, setExpandedNotesTaskId } = useAppContext()
  const frame = useRef<HTMLDivElement>(null)
  const open = (id: TaskId | null) => {
    setExpandedNotesTaskId(null)
    setOpenTaskId(id)
  }
  useLightDismiss(frame, isOpen, () => open(null))
  const { draggable, ...handle } = useMovableCard(task, date)
  const [title, tag] = splitTrailingTag(task.title)
  return (
    <div ref={frame} className="contents">
      {/* biome-ignore lint/a11y/useSemanticElements: not every browser drags a button */}
      <div
        {...handle}
        role="button"
        tabIndex={0}
        aria-expanded={isOpen}
        title={title}
        draggable={draggable}
        onClick={() => open(isOpen ? null : task.id)}
        onKeyDown={event => {
          if (event.key !== 'Enter' && event.key !== ' ') return
          event.preventDefault()
          open(isOpen ? null : task.id)
        }}
        className={`pointer-events-auto absolute flex items-start gap-1 overflow-hidden rounded-sm px-1 py-0.5 text-white hover:brightness-90 ${draggable ? 'cursor-grab' : ''} ${task.completed ? 'opacity-50' : ''} ${isOpen ? 'z-1 ring-2 ring-white/70' : ''}`}
        style={{ ...box, ...cardGround(task, darkMode), fontSize: `${zoom * 11}px` }}
      >
        {task.isRecurring === true && <Repeat size="1em" className="mt-[0.2em] shrink-0" />}
        <span className="truncate">
          {title}
          {tag && <i className="opacity-75"> {tag}</i>}
        </span>
      </div>
      {isOpen && <WeekTaskPopover task={task} block={frame.current?.firstElementChild ?? null} />}
    </div>
  )
})

const popoverHeight = 220

function WeekTaskPopover({ task, block }: { task: Task; block: Element | null }) {
  const { darkMode } = useAppContext()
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
