import { type DragEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext, useBusyWhile } from '../../core'
import { startLongPressTouchDrag, usesLongPressDrag } from '../../editing'
import { appendCompletedTaskIds, reorderProjectTasks, type Task, type TaskId } from '../../tasks'
import { Button } from '../../ui/Button'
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
  const { setUnscheduledTasks } = useAppContext()
  const [isExpanded, setExpanded] = useState(false)
  const [drag, setDrag] = useState<{ id: TaskId; overId?: TaskId } | null>(null)
  // News from elsewhere would put other tasks under the finger.
  useBusyWhile(drag !== null)
  if (rows.length === 0) return null

  const openInbox = rows.filter(row => !row.completed && inbox.includes(row))
  const placeOf = (id: TaskId | undefined) => openInbox.findIndex(row => row.id === id)

  function move(id: TaskId | undefined, overId: TaskId | undefined) {
    setDrag(null)
    const moved = openInbox[placeOf(id)]
    const to = placeOf(overId)
    if (!moved || to < 0 || overId === id) return
    const ids = openInbox.filter(row => row !== moved).toSpliced(to, 0, moved)
    const order = appendCompletedTaskIds(
      ids.map(task => task.id),
      inbox,
    )
    setUnscheduledTasks(tasks => reorderProjectTasks(tasks, order, new Date()))
  }
  const idAt = (place: number | null) => (place === null ? undefined : openInbox[place]?.id)
  const draggingOf = ({ id, projectId }: Task) => ({
    place: placeOf(id),
    isSource: drag?.id === id,
    isTarget: drag?.overId === id && drag.id !== id,
    start: () => setDrag({ id }),
    over(event: DragEvent) {
      if (!drag) return
      event.preventDefault()
      event.stopPropagation()
      setDrag({ ...drag, overId: id })
    },
    drop(event: DragEvent) {
      if (!drag) return
      event.preventDefault()
      event.stopPropagation()
      move(drag.id, id)
    },
    end: () => setDrag(null),
    startTouch(event: TouchEvent) {
      startLongPressTouchDrag(event, {
        idx: placeOf(id),
        // Not over the rows of other cards.
        hitSelector: `[data-project-id="${CSS.escape(String(projectId))}"] [data-drag-idx]`,
        onActivate: () => setDrag({ id }),
        onOver: over => setDrag({ id, overId: idAt(over) }),
        onEnd: ({ activated, overIdx }) => (activated ? move(id, idAt(overIdx)) : setDrag(null)),
      })
    },
    holdsRow: usesLongPressDrag(),
  })
  const shown = isExpanded ? rows : rows.slice(0, visibleCount)
  return (
    <div className="grid grid-cols-1 gap-1">
      {shown.map(task => (
        <ProjectTaskRow
          key={task.id}
          task={task}
          isInbox={inbox.includes(task)}
          hex={hex}
          dragging={placeOf(task.id) < 0 ? undefined : draggingOf(task)}
        />
      ))}
      {rows.length > visibleCount && (
        <Button look="text" className="min-h-9 py-0 text-sm" onClick={() => setExpanded(!isExpanded)}>
          {isExpanded ? t('sched.hide') : `${rows.length - visibleCount} ${t('settings.more')}`}
        </Button>
      )}
    </div>
  )
}
