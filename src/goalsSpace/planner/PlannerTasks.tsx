/*
 * Draws a project's planned tasks by day and its unscheduled tasks as rows, side by side where
 * there is room and one list at a time on a phone. The parent owns the tab, the selection and the
 * press handlers; the lists arrive already grouped and split. Only the unscheduled list changes
 * tasks from here, by reordering them or by giving one the next free slot.
 */
import type { ComponentProps, ReactNode } from 'react'
import { useAppContext } from '../../core'
import { SchedTaskRow } from '../../editing'
import type { Project } from '../../goals'
import { dayAtNoon, isValidCivilDate } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { appendCompletedTaskIds, reorderProjectTasks, type Task, type TaskId } from '../../tasks'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { ProjectRecurringTemplateRow } from '../cards/ProjectRecurringTemplateRow'
import { useProjectTemplates } from '../useProjectTemplates'
import { useTaskReorder } from '../useTaskReorder'
import type { DayGroup } from './plannerLists'

type Tab = 'scheduled' | 'unscheduled'

interface PlannerTasksProps {
  project: Project
  hex: string
  /**
   * In the order to be shown. A group whose date is null holds completed tasks and gets that word
   * as its heading.
   */
  groups: DayGroup[]
  scheduledCount: number
  /**
   * Kept apart because only open tasks can be dragged or scheduled; the done ones are listed after
   * them.
   */
  unscheduled: { open: Task[]; done: Task[] }
  /** Which list a phone shows. */
  tab: Tab
  /** Absent while the planned tasks are hidden. */
  onTabChange?(tab: Tab): void
  selectedId: TaskId | null
  onPress(task: Task): void
  /** At a double press. */
  onOpen?(task: Task): void
}

/** What is planned beside what waits for its day; on a phone, one of them. */
export function PlannerTasks(props: PlannerTasksProps) {
  // onTabChange does double duty: its absence also hides the planned list, on a desk as on a
  // phone. The phone view goes by tab alone, so a caller that leaves it out must pass
  // 'unscheduled' as the tab.
  const { scheduledCount, unscheduled, tab, onTabChange } = props
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  // A label with its number behind it; a count of 0 shows the label alone.
  const counted = (label: string, count: number) => (
    <>
      {label} {count > 0 && <span className="text-sm text-soft">{count}</span>}
    </>
  )
  // With both lists the grid may split into two columns once its container is wide enough; with
  // one list it keeps a single column.
  if (!isMobile) {
    return (
      <div className={`grid grid-cols-1 items-start gap-6 ${onTabChange ? '@xl:grid-cols-2' : ''}`}>
        {onTabChange && <ScheduledTasks {...props} />}
        <UnscheduledTasks {...props} />
      </div>
    )
  }
  return (
    <>
      {onTabChange && (
        <ChoiceBar
          look="segments"
          label={t('duzaruz.scheduled')}
          choices={[
            { value: 'scheduled', label: counted(t('duzaruz.scheduled'), scheduledCount) },
            { value: 'unscheduled', label: counted(t('task.unscheduled'), unscheduled.open.length) },
          ]}
          value={tab}
          onChange={onTabChange}
        />
      )}
      {tab === 'scheduled' ? <ScheduledTasks {...props} /> : <UnscheduledTasks {...props} />}
    </>
  )
}

/** On a phone, the chosen tab is the heading. */
function Column({ heading, children, ...section }: ComponentProps<'section'> & { heading: string }) {
  // The heading stays in the page for screen readers on a phone, where it is only hidden from
  // sight.
  const { isMobile } = useAppContext()
  return (
    <section className="grid grid-cols-1 gap-2" {...section}>
      <h3 tabIndex={-1} className={isMobile ? 'sr-only' : 'font-semibold'}>
        {heading}
      </h3>
      {children}
    </section>
  )
}

const Subheading = ({ className = '', children }: { className?: string; children: ReactNode }) => (
  <h4 className={`mt-1 text-sm font-medium text-soft ${className}`}>{children}</h4>
)

/**
 * Recurring templates come first, then one block per group. The hint that nothing is planned
 * appears only when both are empty, so a project with just a template does not show it.
 */
function ScheduledTasks({ project, hex, groups, selectedId, onPress, onOpen }: PlannerTasksProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { today } = useAppContext()
  const templates = useProjectTemplates(project)
  function headingOf(date: string | null) {
    if (date === null) return t('common.completed')
    // A date that cannot be read is shown as it stands, since there is no day to format.
    if (!isValidCivilDate(date)) return date
    const day = formatDateForLocale(dayAtNoon(date), { weekday: 'short', month: 'short', day: 'numeric' }, language)
    // Today's heading keeps its date, with the word for today put in front.
    return date === today ? `${t('common.today')} · ${day}` : day
  }
  return (
    <Column heading={t('duzaruz.scheduled')}>
      {templates.length > 0 && <Subheading>{t('sched.recurring')}</Subheading>}
      {templates.map(template => (
        <ProjectRecurringTemplateRow key={template.id} template={template} projectHex={hex} />
      ))}
      {groups.map(({ date, tasks }) => (
        <div key={date} className="grid grid-cols-1 gap-2">
          <Subheading className={date === today ? 'text-accent' : ''}>{headingOf(date)}</Subheading>
          {tasks.map(task => (
            <SchedTaskRow
              key={task.id}
              task={task}
              selected={task.id === selectedId}
              onEdit={onPress}
              onOpen={onOpen}
            />
          ))}
        </div>
      ))}
      {groups.length + templates.length === 0 && <p className="text-soft">{t('duzaruz.nothingScheduledYet')}</p>}
    </Column>
  )
}

function UnscheduledTasks({ unscheduled, selectedId, onPress, onOpen }: PlannerTasksProps) {
  const { t } = useTranslation()
  const { setUnscheduledTasks, pushUndo, scheduleTaskAtNextSlot } = useAppContext()
  const { open, done } = unscheduled
  // The reorder hook gets the open tasks alone. Its drag handlers for the space between rows go
  // onto the section through Column.
  const { draggingOf, betweenRows } = useTaskReorder(open, ids => {
    // The hook reports only open ids, so the completed ones are put behind them to make the order
    // cover the whole list: open [b, a] with done [c] is meant to give b, a, c.
    const order = appendCompletedTaskIds(ids, done)
    pushUndo(() => setUnscheduledTasks(tasks => reorderProjectTasks(tasks, order, new Date())))
  })
  // Open rows must come first: the index given to draggingOf runs over both lists and matches a
  // place in open only because of that. Completed rows get neither a drag nor a way to be
  // scheduled.
  return (
    <Column heading={t('task.unscheduled')} {...betweenRows}>
      {[...open, ...done].map((task, index) => (
        <SchedTaskRow
          key={task.id}
          task={task}
          isInbox
          selected={task.id === selectedId}
          onEdit={onPress}
          onOpen={onOpen}
          onSchedule={task.completed ? undefined : ({ id }) => scheduleTaskAtNextSlot(id)}
          dnd={task.completed ? null : draggingOf(task, index)}
        />
      ))}
      {open.length + done.length === 0 && <p className="text-soft">{t('duzaruz.noUnscheduledTasks')}</p>}
    </Column>
  )
}
