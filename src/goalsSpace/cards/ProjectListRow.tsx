/*
 * Draws one project as a pressable row: a progress ring, the title with its note mark, the count
 * of done tasks, a stalled warning and the next session. The project's tasks are fetched once, and
 * the ring, the count and the stalled check all work from that same list. The row keeps no state
 * of its own: the parent decides through `focused` whether it looks pressed, and hears of a press
 * through `onSelect`.
 */
import { Check, TriangleAlert } from 'lucide-react'
import { useAppPart, useFeatureContext } from '../../core'
import { type Project, projectColor, projectProgress } from '../../goals'
import { taskColorHex } from '../../lib/taskColors'
import { ProgressRing } from '../../ui/ProgressRing'
import { useTranslation } from '../../ui/useTranslation'
import { isProjectStalledInGoal } from '../goalOrder'
import { useProjectTasks } from '../useProjectTasks'
import { NoteMark } from './NoteBadge'
import { SessionMark } from './SessionMark'

interface ProjectListRowProps {
  project: Project
  focused: boolean
  onSelect(): void
}

/** A project in the side bar. */
export function ProjectListRow({ project, focused, onSelect }: ProjectListRowProps) {
  const { t } = useTranslation()
  const { goals } = useFeatureContext()
  // Undefined for a project without a goal, or when the goal is not in the list. The stalled check
  // and the ring's colour are both given it as it is.
  const goal = goals.find(({ id }) => id === project.goalId)
  // Completion outranks the tasks in the ring: a completed project with 2 of 5 tasks done has a
  // full ring and a check, while the line below the title still reads 2/5.
  const isCompleted = project.status === 'completed'
  const { tasks } = useProjectTasks(project)
  // May come back without a value, which the ring draws as 0.
  const progress = projectProgress(project.id, tasks)
  // One of many rows, of which a minute concerns none or one.
  const isStalled = useAppPart(({ recurringTasks, thisMinute }) =>
    isProjectStalledInGoal(project, goal, { tasks, recurringTasks }, thisMinute),
  )
  return (
    <button
      type="button"
      aria-pressed={focused}
      onClick={onSelect}
      className={`flex min-h-touch w-full items-center gap-3 px-3 py-1.5 first:rounded-t-md last:rounded-b-md text-left hover:bg-well aria-pressed:bg-accent-well ${isCompleted ? 'opacity-55' : ''}`}
    >
      <span className="relative grid size-6 shrink-0 place-items-center">
        <ProgressRing
          size={18}
          radius={7}
          strokeWidth={2.5}
          progress={isCompleted ? 1 : (progress ?? 0)}
          color={taskColorHex(projectColor(project, goal))}
          className="absolute inset-0"
        />
        {isCompleted && <Check size={10} strokeWidth={3} />}
      </span>
      <span className="min-w-0 grow">
        <span className="flex items-center gap-1.5">
          <span title={project.title} className="truncate">
            {project.title}
          </span>
          <NoteMark plan={project} />
        </span>
        <span className="flex flex-wrap items-center gap-x-2 text-xs text-soft">
          {`${tasks.filter(task => task.completed).length}/${tasks.length}`}
          {isStalled && (
            <span className="flex items-center gap-1 text-gold">
              <TriangleAlert size={12} />
              {t('goals.stalled')}
            </span>
          )}
          <SessionMark project={project} isShort />
        </span>
      </span>
    </button>
  )
}
