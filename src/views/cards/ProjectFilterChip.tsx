import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import type { Task } from '../../tasks'

/** The project of a task. Pressed, the timelines and the inbox show that project alone. */
export function ProjectFilterChip({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { projectFilter, toggleProjectFilter } = useAppContext()
  const { goalsProjectsEnabled, projects } = useFeatureContext()
  const project = goalsProjectsEnabled && projects.find(({ id }) => id === task.projectId)
  if (!project) return null
  const isOn = projectFilter === project.id
  return (
    <button
      type="button"
      aria-pressed={isOn}
      title={`${t(isOn ? 'sched.clearProjectFilter' : 'sched.filter')}: ${project.title}`}
      onClick={event => {
        event.stopPropagation()
        toggleProjectFilter(project.id, 'wholeInbox')
      }}
      className={`max-w-full truncate rounded-full bg-white/25 px-2 text-xs/4 outline-current hover:bg-white/40 ${isOn ? 'ring-2 ring-white' : ''}`}
    >
      {project.title}
    </button>
  )
}
