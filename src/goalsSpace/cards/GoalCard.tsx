/*
 * Draws one goal as a card: a coloured header with title, note badge and edit button, a body with
 * due date, warning or completion button, and a footer with project count and percentage. The
 * caller hands in the projects; their tasks are looked up here, and progress, readiness and the
 * stalled state are worked out anew from both at each render. The card keeps no state of its own.
 * Marking the goal complete goes through updateGoal, while editing and adding a project are left
 * to the callbacks.
 */
import { CalendarClock, Check, Link2, Pencil, Plus, TriangleAlert } from 'lucide-react'
import type { Ref } from 'react'
import { useAppPart, useFeatureContext } from '../../core'
import { type Goal, goalProgress, type Project } from '../../goals'
import { groundOfWhiteText } from '../../lib/contrast'
import { formatPercent } from '../../lib/localeText'
import { taskColorHex } from '../../lib/taskColors'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { ProgressBar } from '../../ui/ProgressBar'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { goalHasStalledProject } from '../goalOrder'
import { isLinkedWithLifeZelvo } from '../lifeZelvo'
import { useHiddenWork, useProjectTasks } from '../useProjectTasks'
import { AreaName } from './AreaName'
import { NoteBadge } from './NoteBadge'
import { useDue } from './useDue'

interface GoalCardProps {
  goal: Goal
  projects: Project[]
  onEdit(): void
  /**
   * Without it the footer has no button for adding a project.
   */
  onNewProject?(): void
  /** Something else says that there is no project yet. */
  compactEmpty?: boolean
  /**
   * Set on the article element, so a caller can reach the card's DOM node.
   */
  ref?: Ref<HTMLElement>
}

/** A goal at the head of its projects. */
export function GoalCard({ goal, projects, onEdit, onNewProject, compactEmpty, ref }: GoalCardProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { updateGoal } = useFeatureContext()
  const { tasks } = useProjectTasks(...projects)
  const due = useDue(goal)
  // A fraction, where 1 means done. The bar and the footer both multiply it by 100, so 0.5 is
  // shown as 50 percent.
  const progress = goalProgress(goal.id, projects, tasks)
  const isCompleted = goal.status === 'completed'
  const hasHiddenWork = useHiddenWork(goal)
  // Decides whether the button to complete the goal is offered. Full progress alone is not enough:
  // hidden work holds it back, and so does a goal with no projects or only archived ones, since
  // some() then finds nothing.
  const isReady = progress >= 1 && !hasHiddenWork && projects.some(project => project.status !== 'archived')
  // The stalled state depends on the current minute as well as on tasks, so it is worked out
  // inside the selector, which hands the card a plain yes or no.
  const isStalled = useAppPart(({ recurringTasks, thisMinute }) =>
    goalHasStalledProject(goal, projects, { tasks, recurringTasks }, thisMinute),
  )
  // Readiness beats the warning. An overdue goal whose work is all done shows the completion
  // button and no triangle; both would otherwise claim the right end of the same row.
  const isWarned = (due.isOverdue || isStalled) && !isReady
  const color = taskColorHex(goal.color)
  // With compactEmpty, a goal without projects gets the ordinary count, with 0, and the short
  // label on the add button, because the caller already says that nothing is there.
  const isEmpty = projects.length === 0 && !compactEmpty
  return (
    <article
      ref={ref}
      data-goal-id={goal.id}
      className={`overflow-hidden rounded-lg bg-surface shadow-card ${isCompleted ? 'opacity-45' : ''}`}
    >
      <header
        className="flex items-center gap-2 pl-4 text-white"
        style={{ backgroundColor: groundOfWhiteText(color, 4.5) }}
      >
        <h2 title={goal.title} className="grow truncate font-semibold">
          {goal.title}
        </h2>
        <NoteBadge kind="goal" plan={goal} className="-mr-2 text-white hover:bg-black/15 hover:text-white" />
        {isLinkedWithLifeZelvo(goal) && (
          <span title={t('goals.linkedWithLifeZelvo')}>
            <Link2 size={16} aria-label={t('goals.linkedWithLifeZelvo')} />
          </span>
        )}
        <IconButton
          label={t('goals.editGoal')}
          className="text-white hover:bg-black/15 hover:text-white"
          onClick={onEdit}
        >
          <Pencil size={16} />
        </IconButton>
      </header>
      <div className="grid gap-2 px-4 py-3 text-sm">
        <AreaName goal={goal} />
        {isCompleted && <p className="text-green">{t('common.completed')}</p>}
        {!isCompleted && (due.text || isWarned || isReady) && (
          <div className="flex min-h-7 items-center gap-1.5">
            {due.text && (
              <span className={`flex items-center gap-1.5 ${due.isNear ? 'text-gold' : 'text-soft'}`}>
                <CalendarClock size={15} />
                {due.text}
              </span>
            )}
            {isWarned && (
              <TriangleAlert
                size={16}
                className="ml-auto text-gold"
                aria-label={isStalled ? t('goals.stalled') : due.text}
              />
            )}
            {isReady && (
              <Button
                look="text"
                className="-my-2 ml-auto text-green"
                onClick={() => updateGoal(goal.id, { status: 'completed' })}
              >
                <Check size={16} />
                {t('goals.markGoalComplete')}
              </Button>
            )}
          </div>
        )}
        {goal.description && <p className="line-clamp-2 wrap-anywhere text-soft">{goal.description}</p>}
        <ProgressBar value={progress * 100} color={color} />
      </div>
      <footer className="flex min-h-touch items-center gap-2 border-t px-4 text-sm text-soft">
        <span className="grow">
          {isEmpty ? t('goals.noProjectsYet') : t('goals.projectCount', { count: projects.length })}
        </span>
        {onNewProject && (
          <Button look="text" className="-my-1 -mr-2" onClick={onNewProject}>
            <Plus size={16} />
            {isEmpty ? t('common.addProject') : t('common.add')}
          </Button>
        )}
        <span className={progress >= 1 ? 'font-semibold text-green' : ''}>
          {formatPercent(progress * 100, language)}
        </span>
      </footer>
    </article>
  )
}
