/*
 * Draws one task with buttons to complete it, edit it, open its notes and set a deadline, and a
 * grip if it can be moved. `isInbox` says which of the two task lists holds the task, and so which
 * setter a toggle must use and whether a deadline can be set. The drag handlers come ready from
 * the list above and are merely attached here. Changes go to the app context, so the row keeps no
 * state.
 */
import { CalendarClock, Circle, CircleCheck, GripVertical } from 'lucide-react'
import { useAppContext } from '../../core'
import { DeadlineButton } from '../../editing'
import { type Task, withToggledProjectTask, withToggledTask } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'
import { useNotesAction } from '../../views'
import type { RowDragging } from '../useTaskReorder'

interface ProjectTaskRowProps {
  task: Task
  /**
   * Must match the list that really holds the task: the toggle looks for the id in that list
   * alone.
   */
  isInbox: boolean
  /**
   * The project's colour, drawn as the left border.
   */
  hex: string
  /** For what can be put in another order. */
  dragging: RowDragging | null
}

/** One step of a project, on its card. */
export function ProjectTaskRow({ task, isInbox, hex, dragging }: ProjectTaskRowProps) {
  const { t } = useTranslation()
  const { setTasks, setUnscheduledTasks, pushUndo, openMobileEditTask } = useAppContext()
  // Gives the notes button its icon, hint and handlers. If it supplies `holding`, those props take
  // the place of the plain `onClick`, so the two never compete for the same press.
  const notes = useNotesAction(task)

  /** `toggleComplete` would leave a step at its place in the inbox, and offer a notice for each. */
  function toggle() {
    // Taken once, outside the updater, so that an updater run again writes the same time.
    const now = new Date()
    // The change runs inside `pushUndo`, which makes the toggle something that can be undone.
    pushUndo(() => {
      if (isInbox) setUnscheduledTasks(tasks => withToggledProjectTask(tasks, task.id, now))
      else setTasks(tasks => withToggledTask(tasks, task.id, now))
    })
  }
  // With `dragging` null all the drag props are undefined and React leaves the attributes out, so
  // the list's selector for `data-drag-idx` passes over the row. An index of 0 is still written.
  // An open inbox task gets a working deadline button; an open task with a day gets a faint icon
  // of the same width, hidden from screen readers, which keeps the columns in line. A completed
  // task has neither.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: by keys, the buttons in it
    <div
      data-task-id={task.id}
      data-drag-idx={dragging?.idx}
      draggable={dragging?.rowDraggable}
      onDragStart={dragging?.onDragStart}
      onDragOver={dragging?.onDragOver}
      onDrop={dragging?.onDrop}
      onDragEnd={dragging?.onDragEnd}
      onTouchStart={dragging?.onRowTouchStart}
      className={`flex items-center rounded-md border-l-3 bg-well text-sm ${dragging?.isSource ? 'opacity-40' : ''} ${dragging?.isTarget ? 'shadow-[0_-2px_0_var(--color-accent)]' : ''}`}
      style={{ borderLeftColor: hex }}
    >
      <IconButton
        label={t(task.completed ? 'sched.markIncomplete' : 'sched.markComplete')}
        className="h-9 w-9 pointer-coarse:size-touch"
        onClick={toggle}
      >
        {task.completed ? <CircleCheck size={17} className="text-green" /> : <Circle size={17} />}
      </IconButton>
      <button
        type="button"
        title={t('common.edit')}
        onClick={() => openMobileEditTask(task, isInbox)}
        className={`min-h-9 pointer-coarse:min-h-touch min-w-0 grow py-1.5 text-left wrap-anywhere ${task.completed ? 'text-soft line-through' : ''}`}
      >
        <TitleText title={task.title} />
      </button>
      <IconButton
        label={notes.hint}
        className={`h-9 w-8 pointer-coarse:h-touch pointer-coarse:w-10 ${notes.isPale ? 'opacity-60' : ''}`}
        {...(notes.holding ?? { onClick: notes.onSelect })}
      >
        <notes.Icon size={15} />
      </IconButton>
      {!task.completed && isInbox && (
        <DeadlineButton task={task} pickerKey={`project:${task.id}`}>
          {({ date, hint, toggle: open }) => (
            <IconButton
              label={hint}
              className={`h-9 w-8 pointer-coarse:h-touch pointer-coarse:w-10 ${date ? 'text-gold' : 'opacity-60'}`}
              onClick={open}
            >
              <CalendarClock size={15} />
            </IconButton>
          )}
        </DeadlineButton>
      )}
      {!task.completed && !isInbox && (
        <span aria-hidden className="grid h-9 w-8 shrink-0 place-items-center opacity-30 pointer-coarse:w-10">
          <CalendarClock size={15} />
        </span>
      )}
      {dragging && (
        <span
          role="img"
          aria-label={t('sched.dragToReorder')}
          onTouchStart={dragging.onGripTouchStart}
          className="grid h-9 w-6 shrink-0 cursor-grab place-items-center text-soft"
        >
          <GripVertical size={14} />
        </span>
      )}
    </div>
  )
}
