import { Check, Pencil, Sprout } from 'lucide-react'
import { memo, useState } from 'react'
import { displayTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { whenSeen } from '../../ui/whenSeen'
import { EmptyState } from '../controls/EmptyState'
import { priorityChoices } from '../controls/priorityChoices'
import { startTimeOf } from '../dayLists'
import { useCalmTasks } from './useCalmTasks'

/** How many rows are drawn: more as one scrolls towards them. */
const rowsAtOnce = 100

interface CalmTaskListProps {
  tasks: Task[]
  /** All are of one day: each tells its hour in place of the date. */
  ofDay?: boolean
  /** Each row offers to move its task to today. */
  canMove?: boolean
  /** These are the steps of a plan: one without a day stays without. */
  ofPlan?: boolean
}

/** Tasks to be ticked and opened: the same rows on every page. */
export function ShellTaskList({ tasks, ofDay = false, canMove = false, ofPlan = false }: CalmTaskListProps) {
  const [reach, setReach] = useState(rowsAtOnce)
  if (tasks.length === 0) return <EmptyState icon={Sprout}>还没有待办。先从一件小事开始。</EmptyState>
  return (
    // Isolated, so that a key in the field above does not paint the rows again.
    <ul className="isolate -mx-2 grid grid-cols-1">
      {tasks.slice(0, reach).map(task => (
        <TaskRow key={task.id} task={task} ofDay={ofDay} canMove={canMove} ofPlan={ofPlan} />
      ))}
      {tasks.length > reach && <li ref={whenSeen(() => setReach(reach + rowsAtOnce))} className="h-px" />}
    </ul>
  )
}

type TaskRowProps = Required<Omit<CalmTaskListProps, 'tasks'>> & { task: Task }

const TaskRow = memo(function TaskRow({ task, ofDay, canMove, ofPlan }: TaskRowProps) {
  const { toggleShellTask, openShellTaskEditor, moveTaskToToday } = useCalmTasks()
  const title = displayTitle(task.title)
  const isDone = Boolean(task.completed)
  const edit = () => openShellTaskEditor(task, ofPlan ? '' : undefined)
  return (
    <li data-row className="flex items-center rounded-md transition-colors hover:bg-well/60">
      <button
        type="button"
        aria-label={`${isDone ? '取消完成' : '完成'}：${title}`}
        aria-pressed={isDone}
        onClick={() => toggleShellTask(task)}
        className="group grid size-touch shrink-0 place-items-center rounded-md -outline-offset-2"
      >
        <span className="grid size-5.5 place-items-center rounded-full border-2 border-edge transition-colors group-hover:border-green group-aria-pressed:border-green group-aria-pressed:bg-green">
          {isDone && <Check size={14} strokeWidth={3} className="text-surface" aria-hidden />}
        </span>
      </button>
      {/* As wide in every row: the facts of a list stand all beside its titles, or all below them. */}
      <div className="@container min-w-0 grow">
        <button
          type="button"
          onClick={edit}
          className="min-h-touch w-full items-baseline justify-between gap-x-4 rounded-md px-1 py-1.5 text-left leading-tight -outline-offset-2 @xs:flex @xs:py-2.5 @xs:leading-snug"
        >
          <span className={`line-clamp-4 wrap-anywhere ${isDone ? 'text-soft line-through' : ''}`}>{title}</span>
          <TaskFacts task={task} ofDay={ofDay} />
        </button>
      </div>
      {canMove && (
        <Button look="text" className="shrink-0 px-2! text-sm" onClick={() => moveTaskToToday(task)}>
          移到今天
        </Button>
      )}
      <IconButton label={`编辑：${title}`} onClick={edit}>
        <Pencil size={16} />
      </IconButton>
    </li>
  )
})

function TaskFacts({ task, ofDay }: Pick<TaskRowProps, 'task' | 'ofDay'>) {
  const { date, deadline, priority } = task
  const urgency = priorityChoices.find(({ value }) => value === priority)
  if (!date && !deadline && !urgency) return null
  return (
    <span className="block shrink-0 text-sm/tight text-soft tabular-nums">
      {(ofDay && startTimeOf(task)) || date || deadline || '收件箱'}
      {urgency && (
        <>
          {' · '}
          <span className={`whitespace-nowrap ${urgency.color}`}>{urgency.label}优先级</span>
        </>
      )}
    </span>
  )
}
