import { Link2, TriangleAlert } from 'lucide-react'
import type { DragEventHandler } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext, useFeatureContext } from '../../core'
import { type Goal, goalProgress } from '../../goals'
import { taskColorHex } from '../../lib/taskColors'
import { goalHasStalledProject } from '../goalOrder'
import { shownProjectsOf, useProjectTasks } from '../useProjectTasks'
import { AreaName } from './AreaName'
import { isLinkedWithLifeZelvo } from './GoalCard'
import { ProgressLine } from './ProgressLine'
import { useDue } from './useDue'

interface GoalTileProps {
  goal: Goal
  selected: boolean
  onSelect(): void
  /** A project that is dragged would go to this goal. */
  dropActive?: boolean
  onDragOver?: DragEventHandler
  onDragLeave?: DragEventHandler
  onDrop?: DragEventHandler
}

/** A goal in the side bar. */
export function GoalTile({ goal, selected, onSelect, dropActive, ...drop }: GoalTileProps) {
  const { t } = useTranslation()
  const { recurringTasks, thisMinute } = useAppContext()
  const { projects } = useFeatureContext()
  const { tasksOf } = useProjectTasks()
  const due = useDue(goal)
  const ofGoal = shownProjectsOf(goal, projects)
  const tasks = ofGoal.flatMap(tasksOf)
  const progress = goalProgress(goal.id, ofGoal, tasks)
  const isCompleted = goal.status === 'completed'
  const isWarned =
    !isCompleted && (due.isOverdue || goalHasStalledProject(goal, ofGoal, { tasks, recurringTasks }, thisMinute))
  const color = taskColorHex(goal.color)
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
        {isLinkedWithLifeZelvo(goal) && <Link2 size={15} aria-label={t('goals.linkedWithLifeZelvo')} />}
        {isWarned && <TriangleAlert size={15} className="shrink-0 text-gold" aria-label={t('goals.stalled')} />}
      </span>
      <span className="flex items-center gap-1.5 empty:hidden">
        <AreaName goal={goal} />
        {isCompleted && <span className="text-green">{t('common.completed')}</span>}
        {!isCompleted && due.text && <span className={due.isNear ? 'text-gold' : 'text-soft'}>{due.text}</span>}
      </span>
      <span className="flex items-center gap-2">
        <span className="grow">
          <ProgressLine progress={progress} color={color} />
        </span>
        <span className={`text-xs ${progress >= 1 ? 'text-green' : 'text-soft'}`}>{Math.round(progress * 100)}%</span>
      </span>
    </button>
  )
}
