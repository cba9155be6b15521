/*
 * Draws a goal as a compact button for a list: title, warning sign, area, state and progress. It
 * takes the projects from the feature context, narrows them to those shown for the goal, and
 * derives tasks, percentage and the stalled state from that one list, so the figures agree with
 * each other. The same button is a target for dragged projects: the caller passes the drag
 * handlers, and data-move-goal carries the goal's id.
 */
import { Link2, TriangleAlert } from 'lucide-react'
import type { DragEventHandler } from 'react'
import { useAppPart, useFeatureContext } from '../../core'
import { type Goal, goalProgress } from '../../goals'
import { formatPercent } from '../../lib/localeText'
import { taskColorHex } from '../../lib/taskColors'
import { ProgressBar } from '../../ui/ProgressBar'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { goalHasStalledProject } from '../goalOrder'
import { isLinkedWithLifeZelvo } from '../lifeZelvo'
import { shownProjectsOf, useProjectTasks } from '../useProjectTasks'
import { AreaName } from './AreaName'
import { useDue } from './useDue'

interface GoalTileProps {
  goal: Goal
  selected: boolean
  onSelect(): void
  /** A project that is dragged would go to this goal. */
  dropActive?: boolean
  /**
   * The three drag handlers are not named in the component. They stay in the rest of its props and
   * are spread onto the button, so any further prop that is not taken out would land there too.
   */
  onDragOver?: DragEventHandler
  onDragLeave?: DragEventHandler
  onDrop?: DragEventHandler
}

/** A goal in the side bar. */
export function GoalTile({ goal, selected, onSelect, dropActive, ...drop }: GoalTileProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { projects } = useFeatureContext()
  const due = useDue(goal)
  const ofGoal = shownProjectsOf(goal, projects)
  const { tasks } = useProjectTasks(...ofGoal)
  // Rounded once here, so that the bar, the text and the green colour rest on the same whole
  // number: 0.426 becomes 43.
  const percent = Math.round(goalProgress(goal.id, ofGoal, tasks) * 100)
  // One of many tiles, of which a minute concerns none or one.
  const isStalled = useAppPart(({ recurringTasks, thisMinute }) =>
    goalHasStalledProject(goal, ofGoal, { tasks, recurringTasks }, thisMinute),
  )
  const isCompleted = goal.status === 'completed'
  // A completed goal is not warned about, even when its date has passed. If a goal is both stalled
  // and overdue, the sign is labelled as stalled.
  const isWarned = !isCompleted && (due.isOverdue || isStalled)
  const color = taskColorHex(goal.color)
  // Completion takes the place of the due date. An open goal without a due text leaves this falsy,
  // and no state is drawn.
  const state = isCompleted
    ? { text: t('common.completed'), look: 'text-green' }
    : due.text && { text: due.text, look: due.isNear ? 'text-gold' : 'text-soft' }
  return (
    <button
      type="button"
      aria-pressed={selected}
      data-goal-tile={goal.id}
      data-move-goal={goal.id}
      onClick={onSelect}
      {...drop}
      className={`grid w-full grid-cols-1 gap-1.5 rounded-md border-l-4 bg-surface py-2 pr-3 pl-3 text-left text-sm shadow-card hover:bg-well aria-pressed:bg-accent-well ${isCompleted ? 'opacity-55' : ''} ${dropActive ? 'ring-2 ring-accent' : ''}`}
      style={{ borderLeftColor: color }}
    >
      <span className="flex items-center gap-1.5">
        <span title={goal.title} className="grow truncate text-base font-medium">
          {goal.title}
        </span>
        {isLinkedWithLifeZelvo(goal) && (
          <span title={t('goals.linkedWithLifeZelvo')}>
            <Link2 size={15} aria-label={t('goals.linkedWithLifeZelvo')} />
          </span>
        )}
        {isWarned && (
          <TriangleAlert
            size={15}
            className="shrink-0 text-gold"
            aria-label={isStalled ? t('goals.stalled') : t('common.overdue')}
          />
        )}
      </span>
      <span className="flex items-center gap-1.5 empty:hidden">
        <AreaName goal={goal} />
        {state && (
          <span
            className={`shrink-0 not-first:before:mr-1.5 not-first:before:text-soft not-first:before:content-['·'] ${state.look}`}
          >
            {state.text}
          </span>
        )}
      </span>
      <span className="flex items-center gap-2">
        <span className="grow">
          <ProgressBar value={percent} color={color} />
        </span>
        <span className={`text-xs ${percent >= 100 ? 'text-green' : 'text-soft'}`}>
          {formatPercent(percent, language)}
        </span>
      </span>
    </button>
  )
}
