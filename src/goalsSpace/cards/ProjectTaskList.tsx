/*
 * Lists a project's tasks on its card, cut to a number of rows until expanded, and lets the open
 * ones without a day be dragged into another order. The drag hook knows only those open tasks; a
 * drop gives back their ids, from which a full order is made and stored as one undoable change.
 * Rows that are completed or have a day are drawn among them but take no part in the drag.
 */
import { useState } from 'react'
import { useAppContext } from '../../core'
import { appendCompletedTaskIds, reorderProjectTasks, type Task } from '../../tasks'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { useTaskReorder } from '../useTaskReorder'
import { ProjectTaskRow } from './ProjectTaskRow'

interface ProjectTaskListProps {
  rows: Task[]
  /** The project's tasks without a day: the open ones can be put in order. */
  inbox: Task[]
  hex: string
  visibleCount: number
}

export function ProjectTaskList({ rows, inbox, hex, visibleCount }: ProjectTaskListProps) {
  const { t } = useTranslation()
  const { setUnscheduledTasks, pushUndo } = useAppContext()
  const [isExpanded, setExpanded] = useState(false)
  // Compared by identity, so `rows` and `inbox` must hold the very same task objects. A copy of an
  // inbox task would count as one with a day and could not be dragged.
  const openInbox = rows.filter(row => !row.completed && inbox.includes(row))
  // Not over the rows of other cards.
  const ownRows = `[data-project-id="${CSS.escape(String(rows[0]?.projectId))}"] [data-drag-idx]`
  // Drag indexes count within `openInbox`, not within the rows on screen: for an open task, one
  // with a day and another open task they are 0, none and 1.
  const { draggingOf, betweenRows } = useTaskReorder(
    openInbox,
    ids => {
      // The ids cover just the rows that can be dragged, so the completed tasks of the inbox are
      // added to complete the order.
      const order = appendCompletedTaskIds(ids, inbox)
      pushUndo(() => setUnscheduledTasks(tasks => reorderProjectTasks(tasks, order, new Date())))
    },
    ownRows,
  )
  // Stands after the hooks, which React needs to run in the same order on each render. That is why
  // the selector above must cope with an empty list.
  if (rows.length === 0) return null

  // With 7 rows and a `visibleCount` of 4, the first 4 are shown and the button offers 3 more.
  const shown = isExpanded ? rows : rows.slice(0, visibleCount)
  return (
    <div className="grid grid-cols-1 gap-1" {...betweenRows}>
      {shown.map(task => (
        <ProjectTaskRow
          key={task.id}
          task={task}
          isInbox={inbox.includes(task)}
          hex={hex}
          dragging={openInbox.includes(task) ? draggingOf(task, openInbox.indexOf(task)) : null}
        />
      ))}
      {rows.length > visibleCount && (
        <Button
          look="text"
          className="min-h-9 py-0 text-sm pointer-coarse:min-h-touch"
          onClick={() => setExpanded(!isExpanded)}
        >
          {isExpanded ? t('sched.hide') : t('sched.moreItems', { count: rows.length - visibleCount })}
        </Button>
      )}
    </div>
  )
}
