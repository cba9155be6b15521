import { useEffect } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import type { Task } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'

/** How far a chip reaches: with a mouse it shows all of the project's inbox tasks, in the phone's agenda none. */
export type ChipReach = 'wholeInbox' | 'inboxProjects' | 'timelines'

interface ProjectFilterChipProps {
  task: Task
  reach?: ChipReach
  /** In place of the look that it has on the cards of the timelines. */
  className?: string
}

const onTimeline = 'bg-black/20 px-2 text-xs/4 ring-white outline-current hover:bg-black/35'

/** The project of a task. Pressed, the timelines, and the inbox as far as it reaches, show that project alone. */
export function ProjectFilterChip({ task, reach = 'wholeInbox', className = onTimeline }: ProjectFilterChipProps) {
  const { t } = useTranslation()
  const { projectFilter, toggleProjectFilter, holdProjectFilter } = useAppContext()
  const { goalsProjectsEnabled, projects, isVisibleForUser } = useFeatureContext()
  const project = goalsProjectsEnabled
    ? projects.find(other => other.id === task.projectId && isVisibleForUser(other))
    : undefined
  const isOn = project !== undefined && projectFilter === project.id
  useEffect(() => (isOn ? holdProjectFilter() : undefined), [isOn, holdProjectFilter])
  if (!project) return null
  return (
    <button
      type="button"
      aria-pressed={isOn}
      title={isOn ? t('sched.clearProjectFilter') : t('sched.filterProject', { project: project.title })}
      onClick={event => {
        event.stopPropagation()
        toggleProjectFilter(project.id, reach)
      }}
      className={`max-w-full truncate rounded-full ${isOn ? 'ring-2' : ''} ${className}`}
    >
      {project.title}
    </button>
  )
}
