/*
 * Shows the details of one complication in a dialog and passes its buttons on to the given
 * actions. The dialog picks the title by kind and wraps the opening of a task so that it closes
 * first; Content then chooses the body by the same kind. Except for a habit, each body ends in
 * Rows, which draws the heading, the message for an empty list and a limited number of tasks, and
 * leaves the look of a row to its caller. Nothing is stored here: counts and lists come from the
 * item, so a press shows only once the parent passes a new one.
 */
import { Check, Circle, CircleCheck, Minus, Plus } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext } from '../../core'
import { formatPercent } from '../../lib/localeText'
import { displayTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { Dialog } from '../../ui/Dialog'
import { IconButton } from '../../ui/IconButton'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useKeptFocus } from '../../ui/useKeptFocus'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { type Complication, type ComplicationActions, gaugeFigures } from './complications'

/**
 * Further tasks are only counted in a last line, not listed.
 */
const mostRows = 12

interface ComplicationDialogProps {
  item: Complication
  actions: ComplicationActions
  onClose(): void
}

/** What lies behind a corner of the dial, with its quick actions. */
export function ComplicationDialog({ item, actions, onClose }: ComplicationDialogProps) {
  const { t } = useTranslation()
  useHistoryBackClose({ key: 'dialCorner', onClose, coveredBy: '' })
  // All titles are built whatever the kind is, so the project and the habit may only be read after
  // the kind is checked.
  const titles = {
    inbox: t('dial.inbox'),
    deadlines: t('dial.deadlines'),
    done: t('dial.done'),
    aligned: t('dial.aligned'),
    project: item.kind === 'project' ? item.project.title : '',
    habit: item.kind === 'habit' ? item.habit.name : '',
  }
  return (
    <Dialog title={titles[item.kind]} closeLabel={t('common.close')} onClose={onClose}>
      <Content
        item={item}
        actions={{
          ...actions,
          // Stands after the spread to replace the given openTask. The dialog is closed before the
          // task is opened; the other actions leave it open, so several tasks can be ticked in a
          // row.
          openTask(task) {
            onClose()
            actions.openTask(task)
          },
        }}
      />
    </Dialog>
  )
}

function Content({ item, actions }: Omit<ComplicationDialogProps, 'onClose'>) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime } = useAppContext()
  // Narrows the item, so each case can read the fields of its own kind.
  switch (item.kind) {
    case 'habit': {
      const { habit, count } = item
      // Sends the new count, not the difference. From 3, the buttons send 2 or 4; from 0, the
      // minus sends 0 again and not -1. The target is only shown and does not limit the count.
      const set = (next: number) => actions.setHabitCount(habit.id, next)
      return (
        <div className="flex items-center justify-center gap-6">
          <IconButton label={t('dial.habitRemove')} onClick={() => set(Math.max(0, count - 1))}>
            <Minus size={22} />
          </IconButton>
          <p className="grid justify-items-center">
            <span className="text-4xl tabular-nums">{count}</span>
            <span className="text-sm text-soft">{t('dial.habitTarget', { target: habit.target })}</span>
          </p>
          <IconButton label={t('dial.habitAdd')} autoFocus onClick={() => set(count + 1)}>
            <Plus size={22} />
          </IconButton>
        </div>
      )
    }
    // The heading counts all items, including those beyond the rows that are shown.
    case 'inbox':
    case 'deadlines':
      return (
        <Rows
          head={t('zelvo.taskCount', { count: item.items.length })}
          tasks={item.items}
          empty={t('dial.nothingHere')}
        >
          {task => <TickRow task={task} actions={actions} />}
        </Rows>
      )
    // The whole row is one button that toggles the task, and there is no way to open it from here.
    // An empty list has two meanings, told apart by totalMinutes: above 0 everything is done, at 0
    // there was nothing to do.
    case 'done':
      return (
        <Rows
          head={formatPercent(gaugeFigures(item).percent, language)}
          tasks={item.remaining}
          empty={t(item.totalMinutes > 0 ? 'dial.allDone' : 'dial.nothingHere')}
        >
          {task => (
            <button
              type="button"
              onClick={() => actions.toggleTask(task)}
              className="flex min-h-touch w-full items-center gap-3 rounded-md px-2 text-left hover:bg-well"
            >
              <Check size={18} className="shrink-0 text-soft" />
              <span className="grow wrap-anywhere">{displayTitle(task.title)}</span>
              <span className="text-sm text-soft">{formatTime(task.startTime)}</span>
            </button>
          )}
        </Rows>
      )
    // With 3 of 5 done the heading reads 3/5. A row shows the deadline, or the task's date if it
    // has none. As above, the total tells a finished project from one without tasks.
    case 'project':
      return (
        <Rows
          head={`${item.done}/${item.total}`}
          tasks={item.remaining}
          empty={t(item.total > 0 ? 'dial.projectClear' : 'dial.nothingHere')}
        >
          {task => <TickRow task={task} actions={actions} date={task.deadline || task.date} />}
        </Rows>
      )
    // First the minutes of each project, then the tasks that count towards none of them. Those can
    // be opened but not ticked here. The message that nothing is here appears only when there are
    // no minutes at all.
    case 'aligned':
      return (
        <>
          <ul className="mb-2">
            {item.byProject.map(project => (
              <li key={project.id} className="flex justify-between gap-3 py-1">
                <span className="wrap-anywhere">{project.title}</span>
                <span className="text-soft">{t('common.durationMinutes', { minutes: project.minutes })}</span>
              </li>
            ))}
          </ul>
          <Rows
            head={t('dial.alignedOf', { aligned: item.alignedMinutes, total: item.totalMinutes })}
            tasks={item.unaligned}
            empty={item.totalMinutes > 0 ? '' : t('dial.nothingHere')}
          >
            {task => <TaskButton task={task} actions={actions} />}
          </Rows>
        </>
      )
  }
}

/**
 * The child is a function, called once for each task shown; Rows supplies the list item and its
 * key.
 */
interface RowsProps {
  head?: string
  tasks: Task[]
  empty: string
  children(task: Task): ReactNode
}

/**
 * Ticking a task can take away the very row that has the focus. The message for an empty list has
 * a tabIndex of -1, so it can take the focus and matches the selector when no row button is left.
 */
function Rows({ head, tasks, empty, children }: RowsProps) {
  const { t } = useTranslation()
  // With 15 tasks this is 3; with 12 or fewer it is 0 or negative, and the line with the count is
  // left out.
  const hidden = tasks.length - mostRows
  return (
    <div {...useKeptFocus('[tabindex="-1"], button')}>
      {head && <p className="pb-2 text-soft">{head}</p>}
      {tasks.length === 0 && (
        <p tabIndex={-1} className="py-3 text-soft empty:hidden">
          {empty}
        </p>
      )}
      <ul className="-mx-1 max-h-[46dvh] overflow-y-auto p-1">
        {tasks.slice(0, mostRows).map(task => (
          <li key={task.id} data-task-id={task.id}>
            {children(task)}
          </li>
        ))}
        {hidden > 0 && <li className="px-2 py-1 text-sm text-soft">{t('dial.allDayMore', { count: hidden })}</li>}
      </ul>
    </div>
  )
}

interface TaskRowProps {
  task: Task
  actions: ComplicationActions
  /**
   * Shown as it is given; a row without one has no date.
   */
  date?: string | null
}

/**
 * Grows to fill the row beside a tick button, and may shrink below the width of its text, so that
 * long titles wrap.
 */
const TaskButton = ({ task, actions, date }: TaskRowProps) => (
  <button
    type="button"
    onClick={() => actions.openTask(task)}
    className="flex min-h-touch min-w-0 grow items-center gap-3 rounded-md px-2 text-left hover:bg-well"
  >
    <span className={`grow wrap-anywhere ${task.completed ? 'text-soft line-through' : ''}`}>
      {displayTitle(task.title)}
    </span>
    {date && <span className="text-sm text-soft">{date}</span>}
  </button>
)

/**
 * Two buttons side by side, as a button may not contain another: one toggles the task, the other
 * opens it. A task whose completed is not set counts as not pressed.
 */
function TickRow({ task, actions, date }: TaskRowProps) {
  const { t } = useTranslation()
  return (
    <div className="flex items-center">
      <IconButton
        label={t(task.completed ? 'dial.markNotComplete' : 'dial.markComplete')}
        aria-pressed={task.completed ?? false}
        onClick={() => actions.toggleTask(task)}
      >
        {task.completed ? <CircleCheck size={20} /> : <Circle size={20} />}
      </IconButton>
      <TaskButton task={task} actions={actions} date={date} />
    </div>
  )
}
