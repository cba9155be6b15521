import { memo } from 'react'
import { doGround, isPastDo } from '../../editing'
import { displayTitle, splitTrailingTag } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { cardGround } from '../cards/cardGround'
import './weekBlock.css'

// A week can have a thousand of them: each is one element without hooks or handlers, and its column hears its events.

interface WeekTaskBlockProps {
  task: Task
  /** When it begins and ends. */
  time: string | undefined
  /** Percent of the column, so that it is not drawn anew with the height of the hours. */
  top: number
  height: number
  left: number
  right: number
  /** Too narrow for a letter. Its tooltip names it, for screen readers too. */
  isSliver: boolean
  draggable: boolean
  darkMode: boolean
  isOpen: boolean
}

/** A title on its colour. */
export const WeekTaskBlock = memo(function WeekTaskBlock(props: WeekTaskBlockProps) {
  const { task, time, top, height, left, right, isSliver, draggable, darkMode, isOpen } = props
  const pastDo = isPastDo(task) ? task : null
  const [title, tag] = isSliver ? [displayTitle(task.title)] : splitTrailingTag(task.title)
  return (
    // biome-ignore lint/a11y/useSemanticElements: not every browser drags a button
    <div
      data-task-id={task.id}
      data-ruza-past-do={pastDo?.ruzaRecordId}
      data-ruza-task={pastDo?.ruzaTaskId}
      data-repeats={task.isRecurring === true || undefined}
      role="button"
      tabIndex={0}
      aria-expanded={isOpen}
      title={title}
      aria-description={time}
      draggable={draggable}
      className={`week-block ${pastDo ? 'do-stripes' : task.completed ? 'opacity-50' : ''}`}
      style={{
        top: `${top}%`,
        height: `${height}%`,
        left: `${left}%`,
        right: `${right}%`,
        ...(pastDo ? doGround(task.color) : cardGround(task, darkMode)),
      }}
    >
      {isSliver ? null : tag ? (
        <>
          {title}
          <i>{` ${tag}`}</i>
        </>
      ) : (
        title
      )}
    </div>
  )
})
