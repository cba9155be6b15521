/*
 * Shows a task or an imported event as a card in the day list. Both share the title, the time span
 * and the duration; a task also gets its star, its plan history and a block of buttons, while an
 * event gets its calendar and place. The buttons act through the app context, so the card holds no
 * state and changes when its task does.
 */
import { ArrowRightToLine, Inbox, MapPin, Pencil, Repeat } from 'lucide-react'
import { type ComponentProps, memo } from 'react'
import { useAppContext } from '../../core'
import { KeyTaskStar, PlanHistoryButton } from '../../editing'
import { minutesToTime } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { isImportedEvent, isMovable, type Task } from '../../tasks'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'
import { useCardPress, useNotesAction } from '../../views'
import { canMoveToInbox } from '../agenda/agendaSections'
import { ProjectChip } from '../agenda/ProjectChip'
import { ItemCard } from './ItemCard'

/**
 * The card is memoised, so an equal set of these props skips a render from the parent. For the
 * task that means the same object: a changed task has to arrive as a new one.
 */
interface TaskCardProps {
  task: Task
  startMin: number
  endMin: number
  accent: string
  isRunning: boolean
  isPast: boolean
}

/** A task with what can be done with it, or an event to be read. */
export const TaskCard = memo(function TaskCard({ task, startMin, endMin, isPast, ...card }: TaskCardProps) {
  const { t } = useTranslation()
  const { formatTime, projectFilter } = useAppContext()
  const isEvent = isImportedEvent(task)
  // An event can't be completed, so it is struck once it is over. A task is struck only when it is
  // ticked, however late it is.
  const isStruck = isEvent ? isPast : task.completed
  const press = useCardPress(task)
  // The rest props are accent and isRunning; isPast is taken out above because ItemCard knows it
  // as isPale. An end beyond midnight wraps, so 1470 is shown as 00:30. The no-break space keeps
  // the dot beside the end time when the line wraps.
  return (
    <ItemCard isPale={isPast} actions={!isEvent && <TaskActions task={task} />} {...press} {...card}>
      <div className={`flex gap-1.5 leading-snug font-semibold ${isStruck ? 'text-soft line-through' : ''}`}>
        {!isEvent && (
          <span className="shrink-0 empty:hidden">
            <KeyTaskStar task={task} accent />
          </span>
        )}
        <p className="line-clamp-2 min-w-0 grow wrap-anywhere">
          <TitleText title={task.title} />
        </p>
      </div>
      <p className="flex flex-wrap items-center gap-x-1 text-sm text-soft">
        <span>
          {formatTime(minutesToTime(startMin))}–{formatTime(minutesToTime(endMin % 1440))}
          {task.duration ? '\u00a0·' : ''}
        </span>
        {task.duration ? <span>{formatDuration(task.duration, t)}</span> : null}
        {task.isRecurring === true && <Repeat size={12} role="img" aria-label={t('sched.recurring')} />}
        {!isEvent && <PlanHistoryButton task={task} />}
        {/* What narrows the list can be switched off in it. */}
        {projectFilter && <ProjectChip task={task} />}
      </p>
      {isEvent && (
        <p className="flex items-center gap-1 text-sm/5 text-soft">
          {task.calendarName && <span className="mr-2 max-w-max grow basis-0 truncate">{task.calendarName}</span>}
          {task.location && <MapPin size={12} className="shrink-0" />}
          <span className="max-w-max grow basis-0 truncate">{task.location}</span>
        </p>
      )}
    </ItemCard>
  )
})

/**
 * Up to four buttons in two columns: notes and postpone above, inbox and edit below. Each is left
 * out when the task doesn't allow it.
 */
function TaskActions({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { postponeTask, moveToInbox, openMobileEditTask } = useAppContext()
  // When holding is given, its handlers take the place of the plain click on the notes button.
  const { Icon, isPale, onSelect, holding } = useNotesAction(task)
  const canChange = isMovable(task)
  // Edit is pinned to the second column, so that it stays below postpone even when the inbox
  // button is missing and the first cell of that row is empty.
  return (
    <div className="ml-auto grid w-18 shrink-0 grid-cols-2 self-stretch">
      <Action
        label={t('task.notesLinks')}
        className={isPale ? 'opacity-40' : ''}
        // Held, it opens the notes of a link: it lifts no row.
        onTouchStart={event => event.stopPropagation()}
        {...(holding ?? { onClick: onSelect })}
      >
        <Icon size={16} />
      </Action>
      {canChange && (
        <Action label={t('common.postpone')} onClick={() => postponeTask(task.id)}>
          <ArrowRightToLine size={16} />
        </Action>
      )}
      {canMoveToInbox(task) && (
        <Action label={t('task.moveToInbox')} onClick={() => moveToInbox(task.id)}>
          <Inbox size={16} />
        </Action>
      )}
      {canChange && (
        <Action label={t('common.edit')} className="col-start-2" onClick={() => openMobileEditTask(task)}>
          <Pencil size={16} />
        </Action>
      )}
    </div>
  )
}

/**
 * The buttons hold just an icon, so the label serves both as the accessible name and as the
 * tooltip. The remaining props are spread last and win over the defaults.
 */
const Action = ({ label, className = '', ...button }: ComponentProps<'button'> & { label: string }) => (
  <button
    type="button"
    aria-label={label}
    title={label}
    className={`grid min-h-9 place-items-center text-ink -outline-offset-2 active:bg-ink/10 ${className}`}
    {...button}
  />
)
