/*
 * Frames the notes panel of a task with its title and colour, for showing it beside a view. The
 * panel is keyed by the task's id, so another task gets a fresh panel with no state of the former
 * one, and the focus settings pass through to it.
 */
import { taskColorHex } from '../../lib/taskColors'
import type { Task } from '../../tasks'
import { TitleText } from '../../ui/TitleText'
import { TaskNotesPanel } from './TaskNotesPanel'

interface TaskNotesPaneProps {
  task: Task
  /**
   * True when left out; the panel takes the opposite, `noAutoFocus`.
   */
  autoFocus?: boolean
  focusNoteRequest?: number
  onNoteSaved?(): void
}

/** A task's notes beside a view, in a box of the task's colour. */
export function TaskNotesPane({ task, autoFocus = true, ...notes }: TaskNotesPaneProps) {
  // One colour serves the border, the dot and, mixed at 8 percent into the surface colour, the
  // background.
  const color = taskColorHex(task.color, task.nativeCalendarColor)
  return (
    <section
      className="grid grid-cols-1 gap-3 rounded-lg border p-4"
      style={{ borderColor: color, backgroundColor: `color-mix(in srgb, ${color} 8%, var(--color-surface))` }}
    >
      <h2 className="flex items-baseline gap-2 font-semibold wrap-anywhere">
        <span className="size-2.5 shrink-0 rounded-full" style={{ backgroundColor: color }} />
        <span>
          <TitleText title={task.title} />
        </span>
      </h2>
      <TaskNotesPanel key={task.id} task={task} compact={false} noAutoFocus={!autoFocus} {...notes} />
    </section>
  )
}
