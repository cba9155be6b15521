import { ArrowRightToLine, CalendarCheck, Circle, CircleCheck, GripVertical } from 'lucide-react'
import { type DragEvent, type MouseEvent, memo, type TouchEvent } from 'react'
import { useAppContext, useClockOn } from '../../core'
import { taskColorHex } from '../../lib/taskColors'
import { plainTitle } from '../../lib/titleText'
import { isMovable, type Task } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { isPlainPress } from '../../ui/plainPress'
import { TitleText } from '../../ui/TitleText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { DoSessionsBadge } from './DoSessionsBadge'
import { postponeText } from './dayTexts'
import { RowFactsLine } from './RowFactsLine'
import { rowFacts } from './rowFacts'
import { useDoSessions } from './useDoSessions'

/** For a list whose rows can be put in another order. */
interface RowDragging {
  idx: number
  /** With the mouse. */
  rowDraggable: boolean
  onDragStart(event: DragEvent): void
  onDragEnd(event: DragEvent): void
  onDragOver(event: DragEvent): void
  onDrop(event: DragEvent): void
  isSource: boolean
  isTarget: boolean
  onGripTouchStart?(event: TouchEvent): void
  onRowTouchStart?(event: TouchEvent): void
}

interface SchedTaskRowProps {
  task: Task
  isInbox?: boolean
  showProject?: boolean
  /** For a task that was left behind. */
  showOverdueDate?: boolean
  /** Puts it into today's next free slot. */
  onSchedule?(task: Task): void
  /** In place of opening the form. */
  onEdit?(task: Task): void
  /** At a double press. */
  onOpen?(task: Task): void
  selected?: boolean
  dnd?: RowDragging | null
}

/** Not transparent: a ground that turns so makes the browser go through the whole page. */
const underPointer = 'hover:bg-[color-mix(in_srgb,var(--color-well)_60%,var(--color-ground))]'

/** One task of a list. A press on it opens the form. */
export const SchedTaskRow = memo(function SchedTaskRow(props: SchedTaskRowProps) {
  const { task, isInbox = false, showProject, showOverdueDate, onSchedule, onEdit, onOpen, selected, dnd } = props
  const { t } = useTranslation()
  const language = useLanguage()
  const { isMobile, toggleComplete, postponeTask, openMobileEditTask } = useAppContext()
  const now = useClockOn(task.date)
  const facts = rowFacts(task, now)
  const sessions = useDoSessions(task)
  const doBadge = sessions.length > 0 && !isInbox && (
    <DoSessionsBadge task={task} sessions={sessions} withPlanHistory={task.completed} />
  )
  const color = taskColorHex(task.color, task.nativeCalendarColor)
  const canChange = !facts.isEvent && isMovable(task)
  const isOpen = canChange && !task.completed
  const edit = () => (onEdit ? onEdit(task) : openMobileEditTask(task, isInbox))
  /** Runs the action when the press was meant for the row itself, not for something in it or opened from it. */
  const ofRow = (action: () => void) => (event: MouseEvent) => {
    const { target, currentTarget } = event
    const isOwn = target instanceof Element && currentTarget.contains(target) && !target.closest('a, button')
    if (isOwn && canChange && isPlainPress(event)) action()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: by keys, the button in it
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div
      data-sched-task={task.id}
      data-task-id={task.id}
      data-selected={selected}
      onClick={ofRow(edit)}
      onDoubleClick={ofRow(() => onOpen?.(task))}
      className={`relative isolate flex items-center rounded-md bg-surface shadow-card [&_svg]:overflow-visible ${canChange ? `cursor-pointer ${underPointer}` : ''} ${facts.isOver ? 'opacity-55' : ''} ${selected ? 'ring-2 ring-accent' : ''} ${dnd ? 'select-none' : ''} ${dnd?.isSource ? 'opacity-40' : ''} ${dnd?.isTarget ? 'before:absolute before:inset-x-0 before:-top-px before:h-0.5 before:bg-accent' : ''}`}
      {...(dnd && draggingProps(dnd))}
    >
      {canChange && (
        <button
          type="button"
          data-opens-task
          aria-label={`${t('common.edit')}${t('common.colon')}${plainTitle(task.title)}`}
          onClick={edit}
          className="pointer-events-none -mr-[100%] w-full shrink-0 self-stretch rounded-md"
        />
      )}
      <span className="w-1 shrink-0 self-stretch rounded-l-md" style={{ backgroundColor: color }} />
      {dnd && (
        <span
          role="img"
          aria-label={t('sched.dragToReorder')}
          onTouchStart={dnd.onGripTouchStart}
          className="grid h-touch w-6 shrink-0 cursor-grab place-items-center text-soft"
        >
          <GripVertical size={16} />
        </span>
      )}
      {facts.isEvent ? (
        <span className="w-3" />
      ) : (
        <IconButton
          label={t(task.completed ? 'sched.markIncomplete' : 'sched.markComplete')}
          onClick={() => toggleComplete(task.id)}
        >
          {task.completed ? <CircleCheck size={20} className="text-green" /> : <Circle size={20} />}
        </IconButton>
      )}
      <div className="min-w-0 grow py-1.5 pr-3">
        {/* Of all that a finger covers, browsers press what has a look for it: without one, the small buttons beneath. */}
        <p className={`wrap-anywhere ${task.completed ? 'line-through' : ''} ${canChange ? 'active:text-accent' : ''}`}>
          <TitleText title={task.title} tags="hidden" />
          {isMobile && doBadge}
        </p>
        <RowFactsLine
          task={task}
          facts={facts}
          doBadge={!isMobile && doBadge}
          showsHistory={!(doBadge && task.completed)}
          isInbox={isInbox}
          color={color}
          overdueDate={showOverdueDate ? task.date : null}
          showProject={showProject}
        />
      </div>
      {isOpen && onSchedule && (
        <IconButton
          label={t('sched.scheduleForToday')}
          title={t('sched.scheduleForTodaySlot')}
          onClick={() => onSchedule(task)}
        >
          <CalendarCheck size={18} />
        </IconButton>
      )}
      {/* A daily task is there tomorrow anyway. */}
      {isOpen && !onSchedule && !isInbox && task.date && task.recurrenceType !== 'daily' && (
        <IconButton label={postponeText(task.date, now, t, language)} onClick={() => postponeTask(task.id)}>
          <ArrowRightToLine size={18} />
        </IconButton>
      )}
    </div>
  )
})

const draggingProps = (dnd: RowDragging) => ({
  'data-drag-idx': dnd.idx,
  draggable: dnd.rowDraggable,
  onDragStart: dnd.onDragStart,
  onDragEnd: dnd.onDragEnd,
  onDragOver: dnd.onDragOver,
  onDrop: dnd.onDrop,
  onTouchStart: dnd.onRowTouchStart,
})
