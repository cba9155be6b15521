import { type DragEvent, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { startLongPressTouchDrag, usesLongPressDrag } from '../../editing'
import { appendCompletedTaskIds, reorderProjectTasks, type Task } from '../../tasks'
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
  const [drag, setDrag] = useState<{ from: number; over: number | null } | null>(null)
  if (rows.length === 0) return null

  const openInbox = rows.filter(row => !row.completed && inbox.includes(row))
  const placeOf = (row: Task) => openInbox.indexOf(row)

  function move(from: number, to: number | null) {
    setDrag(null)
    const moved = openInbox[from]
    if (!moved || to === null || to === from || !openInbox[to]) return
    const ids = openInbox.toSpliced(from, 1).toSpliced(to, 0, moved)
    const order = appendCompletedTaskIds(
      ids.map(task => task.id),
      inbox,
    )
    setUnscheduledTasks(tasks => reorderProjectTasks(tasks, order, new Date()))
  }
  const draggingOf = (place: number) => ({
    place,
    isSource: drag?.from === place,
    isTarget: drag?.over === place && drag.from !== place,
    start: () => setDrag({ from: place, over: null }),
    over(event: DragEvent) {
      if (!drag) return
      event.preventDefault()
      event.stopPropagation()
      setDrag({ ...drag, over: place })
    },
    drop(event: DragEvent) {
      if (!drag) return
      event.preventDefault()
      event.stopPropagation()
      move(drag.from, place)
    },
    end: () => setDrag(null),
    startTouch(event: TouchEvent) {
      startLongPressTouchDrag(event, {
        idx: place,
        onActivate: from => setDrag({ from, over: null }),
        onOver: over => setDrag(now => now && { ...now, over }),
        onEnd: ({ activated, fromIdx, overIdx }) => (activated ? move(fromIdx, overIdx) : setDrag(null)),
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
          dragging={placeOf(task) < 0 ? undefined : draggingOf(placeOf(task))}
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
