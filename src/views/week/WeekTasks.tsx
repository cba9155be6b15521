import type { DragEvent, KeyboardEvent, MouseEvent, SyntheticEvent } from 'react'
import { useAppContext } from '../../core'
import { isPastDo } from '../../editing'
import type { HyperZelvoSession } from '../../routines'
import { cardKey, isEditable, type Task, type TaskId } from '../../tasks'
import { useCardGestures } from '../cards/useMovableCard'
import { useSpokenTime } from '../cards/useSpokenTime'
import type { FittedColumn } from '../column/fittedColumn'
import { useTimedTasks } from '../column/useTimedTasks'
import { WeekTaskBlock } from './WeekTaskBlock'
import { WeekTaskPopover } from './WeekTaskPopover'
import { titleSize, weekBlockPlacer } from './weekBlockPlaces'

interface WeekTasksProps {
  column: FittedColumn
  sessions: HyperZelvoSession[]
  widest: number
  openTaskId: TaskId | null
  openTask(id: TaskId | null): void
}

/** What a day has at fixed times. A block that is pressed opens its whole card beside it. */
export function WeekTasks({ column, sessions, widest, openTaskId, openTask }: WeekTasksProps) {
  const { darkMode } = useAppContext()
  const timeOf = useSpokenTime()
  const items = useTimedTasks(column.date)
  const { isDraggable, startDrag, edit, openMenu } = useCardGestures(column.date)
  const placeOf = weekBlockPlacer(items, sessions, column, widest)

  /** A handler for the events of blocks, not for those of the popover. */
  const onBlock =
    <Event extends SyntheticEvent>(handle: (task: Task, event: Event) => void) =>
    (event: Event) => {
      const id = (event.target as Element).closest<HTMLElement>('.week-block')?.dataset.taskId
      const task = items.find(item => String(item.id) === id)
      if (task) handle(task, event)
    }
  const toggle = (task: Task) => openTask(task.id === openTaskId ? null : task.id)
  function pressKey(task: Task, event: KeyboardEvent) {
    // Enter edits, as on every card.
    if (event.key === 'Enter' && isEditable(task) && !isPastDo(task)) return edit(task, event)
    if (event.key !== 'Enter' && event.key !== ' ') return
    event.preventDefault()
    toggle(task)
  }

  function draw(task: Task) {
    const place = placeOf(task)
    if (!place) return []
    const isOpen = task.id === openTaskId
    const block = (
      <WeekTaskBlock
        key={cardKey(task)}
        task={task}
        time={timeOf(task)}
        {...place}
        draggable={isDraggable(task)}
        darkMode={darkMode}
        isOpen={isOpen}
      />
    )
    return isOpen
      ? [block, <WeekTaskPopover key={`${cardKey(task)} card`} task={task} close={() => openTask(null)} />]
      : block
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it hears the events of its blocks
    <div
      // Another day's blocks come and go in one piece.
      key={column.date}
      // Contained, they are not painted again with the line of a drop; but an open card has to get out.
      className={`absolute inset-0 ${items.some(task => task.id === openTaskId) ? '' : 'contain-layout contain-size'}`}
      style={{ fontSize: titleSize * column.zoom }}
      // The second press of a double one leaves the card open.
      onClick={onBlock((task, { detail }: MouseEvent) => detail < 2 && toggle(task))}
      onKeyDown={onBlock(pressKey)}
      onContextMenu={onBlock(openMenu)}
      onDragStart={onBlock((task, event: DragEvent) => {
        startDrag(task, event)
        // An open card would cover the next day, and take what is let go there.
        openTask(null)
      })}
    >
      {items.flatMap(draw)}
    </div>
  )
}
