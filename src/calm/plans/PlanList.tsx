/*
 * Lists the goals of the selected year or the plans of the selected month as cards, below a bar
 * with the state filter, the switch that hides completed ones and the button that opens the form.
 * The items are narrowed in two steps: `plans` holds what is visible for the user in the period,
 * `shown` what the filter and the switch leave of it.
 */
import { Compass, Plus } from 'lucide-react'
import { useFeatureContext } from '../../core'
import type { Goal, Project } from '../../goals'
import { Button } from '../../ui/Button'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { EmptyState } from '../controls/EmptyState'
import { type PlanKind, planState, plansOfPeriod } from '../dayLists'
import type { PlanFilter } from '../screen'
import { useCalm } from '../useCalm'
import { PlanCard } from './PlanCard'
import { periodOf } from './planChanges'
import { planStateNames } from './planStateNames'

/**
 * `satisfies` checks the values against `PlanFilter` but keeps their literal types, so that after
 * the test for 'all' the rest can index `planStateNames`.
 */
const filters = (['all', 'pending', 'active', 'completed'] satisfies PlanFilter[]).map(value => ({
  value,
  label: value === 'all' ? '全部' : planStateNames[value],
}))

/** The yearly goals of the selected year, or the plans of the selected month. */
export function PlanList({ kind }: { kind: PlanKind }) {
  const { goals, projects, isVisibleForUser } = useFeatureContext()
  const { selectedDay, planMeta, planFilter, setPlanFilter, hidesDone, setHidesDone, openDialog } = useCalm()
  // `periodOf` cuts the date to the period: 2024-02-10 becomes 2024 for goals and 2024-02 for
  // plans.
  const plans = plansOfPeriod<Goal | Project>(
    (kind === 'year' ? goals : projects).filter(isVisibleForUser),
    periodOf(kind, selectedDay),
  )
  const shown = plans.filter(plan => {
    const state = planState(plan, planMeta)
    // Hiding wins over the filter: with `hidesDone` set, a completed plan is left out even under
    // 'all' or 'completed'.
    return (planFilter === 'all' || planFilter === state) && !(hidesDone && state === 'completed')
  })
  // The invitation to make a first plan goes by `plans`, not `shown`, so a filter that matches
  // nothing does not claim that the period is empty.
  return (
    <section aria-label={kind === 'year' ? '年度目标' : '月度计划'} className="grid grid-cols-1 gap-4">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <ChoiceBar label="状态" choices={filters} value={planFilter} onChange={setPlanFilter} />
        <div className="flex grow items-center justify-between gap-5 lg:justify-end">
          <label className="flex min-h-touch items-center gap-2.5 text-soft">
            <input
              type="checkbox"
              checked={hidesDone}
              onChange={event => setHidesDone(event.target.checked)}
              className="size-4.5 accent-accent"
            />
            隐藏已完成
          </label>
          <Button look="primary" onClick={() => openDialog({ type: 'plan', kind })}>
            <Plus size={18} aria-hidden />
            添加{kind === 'year' ? '目标' : '计划'}
          </Button>
        </div>
      </div>
      {plans.length === 0 && (
        <div className="rounded-lg bg-surface py-6 shadow-card">
          <EmptyState icon={Compass}>
            <p className="text-ink">还没有{kind === 'year' ? '年度目标' : '月度计划'}。先给自己一个方向。</p>
            <p>健康、学习、工作……由你自己决定。</p>
          </EmptyState>
        </div>
      )}
      {shown.length > 0 && (
        <ul className="grid grid-cols-1 gap-4 sm:grid-cols-2 lg:gap-5">
          {shown.map(plan => (
            <PlanCard key={plan.id} kind={kind} plan={plan} />
          ))}
        </ul>
      )}
    </section>
  )
}
