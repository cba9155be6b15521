/*
 * Shows a picked goal in full: title with a close button, description, buttons to edit it or add a
 * project, and below them the cards of its projects. It filters the given projects down to the
 * goal's own and owns the drag state that the cards share. Changes are left to the callbacks.
 */
import { Pencil, Plus, X } from 'lucide-react'
import type { Goal, Project } from '../../goals'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useTranslation } from '../../ui/useTranslation'
import { projectsOfGoal } from '../spaceLists'
import { useMoveProjectDrag } from '../useMoveProjectDrag'
import { ProjectCards } from './ProjectCards'

interface GoalDetailProps {
  goal: Goal
  projects: Project[]
  onEditGoal(goal: Goal): void
  onEditProject(project: Project): void
  /**
   * Gets the id of the goal on show, so the new project can start out in it.
   */
  onNewProject(goalId: string): void
  onClose(): void
}

/** The goal that was picked in the roadmap, with its projects. */
export function GoalDetail({ goal, projects, onEditGoal, onEditProject, onNewProject, onClose }: GoalDetailProps) {
  const { t } = useTranslation()
  // Must be one object for the whole list: the cards start a drag through it and the drop zones
  // read from it which project is moving.
  const drag = useMoveProjectDrag()
  // When this is empty the card list is left out, and with it its drop zone.
  const ofGoal = projectsOfGoal(goal, projects)
  return (
    <section className="grid grid-cols-1 gap-4 border-t pt-4">
      <header className="flex items-start gap-2">
        <h2 title={goal.title} className="line-clamp-2 min-w-0 grow py-1.5 text-lg font-semibold wrap-anywhere">
          {goal.title}
        </h2>
        <IconButton label={t('common.close')} onClick={onClose}>
          <X size={18} />
        </IconButton>
      </header>
      {goal.description && <p className="whitespace-pre-wrap wrap-anywhere text-soft">{goal.description}</p>}
      <div className="flex flex-wrap gap-2">
        <Button onClick={() => onEditGoal(goal)}>
          <Pencil size={16} />
          {t('goals.editGoal')}
        </Button>
        <Button onClick={() => onNewProject(goal.id)}>
          <Plus size={16} />
          {t('common.addProject')}
        </Button>
      </div>
      {ofGoal.length > 0 && (
        <ProjectCards projects={ofGoal} goalId={goal.id} drag={drag} isCentred onEditProject={onEditProject} />
      )}
    </section>
  )
}
