/*
 * Draws one goal or monthly plan as a card with its category, state, text and progress. The whole
 * card is a single button that opens the detail dialog. It passes only the kind and id, so the
 * dialog looks the plan up itself and does not hold a copy that grows old.
 */
import { useFeatureContext } from '../../core'
import type { Goal, Project } from '../../goals'
import { ProgressBar } from '../../ui/ProgressBar'
import { type PlanKind, type PlanState, planProgress, planState } from '../dayLists'
import { useCalm } from '../useCalm'
import { categoryOf } from './planChanges'
import { planStateNames } from './planStateNames'

/**
 * A full `Record`, so a new `PlanState` does not compile until it has a colour here.
 */
const stateColors: Record<PlanState, string> = {
  pending: 'bg-well text-soft',
  active: 'bg-accent-well text-accent',
  completed: 'bg-green/10 text-green',
}

interface PlanCardProps {
  /**
   * Must fit the plan: the dialog searches the goals for `year` and the projects for `month`, so a
   * wrong kind would not find the id.
   */
  kind: PlanKind
  plan: Goal | Project
}

export function PlanCard({ kind, plan }: PlanCardProps) {
  const { projects, isVisibleForUser } = useFeatureContext()
  const { planMeta, tasksByProject, openDialog } = useCalm()
  const category = categoryOf(planMeta, plan.id)
  const state = planState(plan, planMeta)
  const progress = planProgress(plan, kind, projects.filter(isVisibleForUser), tasksByProject)
  // The parts inside are spans because a button may hold no block elements such as paragraphs.
  return (
    <li data-row className="flex">
      <button
        type="button"
        onClick={() => openDialog({ type: 'planDetail', kind, id: plan.id })}
        className="flex w-full min-w-0 flex-col gap-1 rounded-lg bg-surface p-5 text-left shadow-card transition-shadow hover:shadow-float lg:p-6"
      >
        <span className="flex w-full items-center gap-2.5 text-sm">
          <span aria-hidden className="grid size-9 place-items-center rounded-md bg-well text-lg">
            {category.symbol}
          </span>
          <span className="grow text-soft">{category.label}</span>
          <span className={`rounded-full px-2.5 py-0.5 ${stateColors[state]}`}>{planStateNames[state]}</span>
        </span>
        <span className="mt-3 line-clamp-3 text-lg font-semibold wrap-anywhere">{plan.title}</span>
        <span className="mb-4 line-clamp-2 text-soft wrap-anywhere">
          {plan.description || '把它拆成小行动，就更容易开始。'}
        </span>
        <ProgressBar value={progress} className="mt-auto w-full" />
        <span className="mt-1 flex w-full justify-between gap-3 text-sm text-soft tabular-nums">
          <span>{plan.targetDate || '不限日期'}</span>
          <span>{progress}%</span>
        </span>
      </button>
    </li>
  )
}
