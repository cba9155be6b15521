import { Check, TriangleAlert } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import { type Project, projectProgress } from '../../goals'
import { taskColorHex } from '../../lib/taskColors'
import { ProgressRing } from '../../ui/ProgressRing'
import { isProjectStalledInGoal } from '../goalOrder'
import { projectColor } from '../projectColor'
import { useProjectTasks } from '../useProjectTasks'
import { SessionMark } from './SessionMark'

interface ProjectListRowProps {
  project: Project
  focused: boolean
  onSelect(): void
}

/** A project in the side bar. */
export function ProjectListRow({ project, focused, onSelect }: ProjectListRowProps) {
  const { t } = useTranslation()
  const { recurringTasks, thisMinute } = useAppContext()
  const { goals } = useFeatureContext()
  const tasks = useProjectTasks().tasksOf(project)
  const goal = goals.find(({ id }) => id === project.goalId)
  const isCompleted = project.status === 'completed'
  const isStalled = isProjectStalledInGoal(project, goal, { tasks, recurringTasks }, thisMinute)
  const fill = isCompleted ? 1 : (projectProgress(project.id, tasks) ?? 0)
  return (
    <button
      type="button"
      aria-pressed={focused}
      onClick={onSelect}
      className={`flex min-h-touch w-full items-center gap-3 rounded-md px-3 py-1.5 text-left hover:bg-well aria-pressed:bg-accent-well ${isCompleted ? 'opacity-55' : ''}`}
    >
      <span className="relative grid size-6 shrink-0 place-items-center">
        <ProgressRing
          size={18}
          radius={7}
          strokeWidth={2.5}
          progress={fill}
          color={taskColorHex(projectColor(project, goal))}
          className="absolute inset-0"
        />
        {isCompleted && <Check size={10} strokeWidth={3} />}
      </span>
      <span className="min-w-0 grow">
        <span title={project.title} className="block truncate">
          {project.title}
        </span>
        <span className="flex flex-wrap items-center gap-x-2 text-xs text-soft">
          {tasks.filter(task => task.completed).length}/{tasks.length}
          {isStalled && (
            <span className="flex items-center gap-1 text-gold">
              <TriangleAlert size={12} />
              {t('goals.stalled')}
            </span>
          )}
          <SessionMark project={project} />
        </span>
      </span>
    </button>
  )
}
