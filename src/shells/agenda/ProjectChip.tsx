import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import type { Task } from '../../tasks'
import type { ChipReach } from '../panel/useProjectFilter'
import { type ShellForm, useShell } from '../shellForm'

interface ProjectChipProps {
  task: Task
  /** On the colour of an inbox card. */
  isOnCard?: boolean
}

/** How far a chip reaches: less where the inbox and the day are not side by side. */
function reachOf(form: ShellForm, isOnCard: boolean): ChipReach {
  if (isOnCard) return form === 'desktop' ? 'wholeInbox' : 'inboxProjects'
  return form === 'phone' ? 'timelines' : 'wholeInbox'
}

/** The project of an item. Pressed, the timelines show that project alone. */
export function ProjectChip({ task, isOnCard = false }: ProjectChipProps) {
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
      onClick={() => toggleProjectFilter(project.id, reachOf(form, isOnCard))}
      className={`block max-w-full truncate rounded-full px-2.5 ${isOn ? 'ring-2' : ''} ${isOnCard ? 'bg-white/25 ring-white outline-current hover:bg-white/40' : 'bg-well text-ink ring-accent hover:bg-accent-well'}`}
    >
      {project.title}
    </button>
  )
}
