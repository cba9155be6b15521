import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import type { Task } from '../../tasks'
import { useShell } from '../shellForm'

/** The project of an item. Pressed, the timelines show that project alone. */
export function ProjectChip({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { projectFilter, toggleProjectFilter } = useAppContext()
  const { goalsProjectsEnabled, projects } = useFeatureContext()
  const { form } = useShell()
  const project = goalsProjectsEnabled && projects.find(({ id }) => id === task.projectId)
  if (!project) return null
  const isOn = projectFilter === project.id
  return (
    <button
      type="button"
      aria-pressed={isOn}
      title={isOn ? t('sched.clearProjectFilter') : t('sched.filterProject', { project: project.title })}
      onClick={() => toggleProjectFilter(project.id, form === 'phone' ? 'timelines' : 'wholeInbox')}
      className={`block max-w-full truncate rounded-full bg-well px-2.5 text-ink hover:bg-accent-well ${isOn ? 'ring-2 ring-accent' : ''}`}
    >
      {project.title}
    </button>
  )
}
