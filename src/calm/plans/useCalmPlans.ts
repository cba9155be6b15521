/*
 * Carries out what the forms and buttons do with goals and plans: adding, starting, completing and
 * archiving. A plan lives in two places, its list and `planMeta`, so each action writes both where
 * needed and tells the user when that fails. `turnPlan` serves all changes of status and records
 * them for undo; `submitPlanForm` adds a plan, checks that it was stored, and takes it out again
 * if not.
 */
import { useAppContext, useCommands, useFeatureContext, useSyncContext } from '../../core'
import type { PlanStatus } from '../../goals'
import { undoStep } from '../../lib/undoStep'
import type { PlanKind } from '../dayLists'
import { useCalm } from '../useCalm'
import { useCalmDay } from '../useCalmDay'
import { useSavedToast } from '../useSavedToast'
import { notSavedText } from '../useStoredState'
import {
  monthsToPlan,
  openPlansOf,
  type PlanFormValues,
  planFields,
  withNewPlan,
  withPlansFreed,
  withStartedPlan,
} from './planChanges'

const listKeys = { year: 'dar-adarave-goals', month: 'dar-adarave-projects' }

/** What the calm layout's forms and buttons do with yearly goals and monthly plans. */
export function useCalmPlans() {
  const { addGoal, updateGoal, setGoals, goalPresence, setGoalsProjectsEnabled } = useFeatureContext()
  const { addProject, updateProject, setProjects, projectPresence } = useFeatureContext()
  const { saveData } = useSyncContext()
  const { pushUndoAction } = useAppContext()
  const { planMeta, setPlanMeta, setPlanFilter, selectedDay, closeDialog, showShellToast } = useCalm()
  const { shiftMonths } = useCalmDay()
  const tellSaved = useSavedToast()

  /** How far a plan is, as one step for undo; `started` only where it changes. */
  function turnPlan(kind: PlanKind, id: string, after: { status: PlanStatus; started?: boolean }) {
    // The ids are taken once, before anything is written, so that undo gives the goal back to just
    // these plans and not to others that stand alone.
    const freed = after.status === 'archived' ? openPlansOf(id, setProjects.now()) : []
    const findPlan = () => (kind === 'year' ? setGoals : setProjects).now().find(other => other.id === id)
    const write = ({ status, started }: typeof after) => {
      if (!findPlan()) return false
      // The meta goes first: if it cannot be stored, the status is still untouched and the whole
      // step counts as failed.
      if (started !== undefined && !setPlanMeta(meta => withStartedPlan(meta, id, new Date(), started))) return false
      if (kind === 'year') updateGoal(id, { status })
      else updateProject(id, { status })
      // Any status other than 'archived' means the way back, which ties the freed plans to the
      // goal again. Where nothing was freed, the list of ids is empty and no plan changes.
      setProjects(projects => withPlansFreed(projects, freed, id, status === 'archived', new Date()))
      return true
    }
    const status = findPlan()?.status ?? 'active'
    // `started` is in `before` only if `after` has it. Completing therefore compares the status
    // alone, and completing a plan twice adds no second undo step.
    const before = after.started === undefined ? { status } : { status, started: planMeta[id]?.started ?? false }
    if (before.status === after.status && before.started === after.started) return
    if (write(after)) pushUndoAction(undoStep(before, after, write))
    else showShellToast(notSavedText)
  }

  return useCommands({
    /** False when the form has to stay open. */
    submitPlanForm(kind: PlanKind, values: PlanFormValues): boolean {
      // A monthly plan takes over the assigned users of its goal; without a goal the field is
      // undefined.
      const goal = setGoals.now().find(({ id }) => id === values.goalId)
      const { id } =
        kind === 'year'
          ? addGoal(planFields(values))
          : addProject({ ...planFields(values), assignedUserSyncIds: goal?.assignedUserSyncIds })
      // Both the meta and the list must be stored: the plan does not count as kept if `saveData`
      // returns the key of its list. If the meta fails, `saveData` is not called.
      const isKept =
        setPlanMeta(meta => withNewPlan(meta, id, values, new Date())) && !saveData().includes(listKeys[kind])
      if (!isKept) {
        // The form stays open, and its next try must not leave two plans.
        setGoals(goals => goals.filter(goal => goal.id !== id))
        setProjects(projects => projects.filter(project => project.id !== id))
        showShellToast(notSavedText)
        return false
      }
      // The plan is already in its list, so the step is recorded as going from absent to present
      // without being run here.
      pushUndoAction(undoStep(false, true, (kind === 'year' ? goalPresence : projectPresence)(id)))
      setGoalsProjectsEnabled(true)
      // Nothing seems lost: a new plan is not in progress yet, and may be one of another year or month.
      setPlanFilter('all')
      // The view follows the plan: from 2026-11-30 to a target of 2027-02-01 it moves 3 months
      // ahead, and 0 leaves it where it is.
      const months = monthsToPlan(kind, selectedDay, values.targetDate)
      if (months) shiftMonths(months)
      closeDialog()
      showShellToast('方向已经记下了。')
      return true
    },
    startPlan: (kind: PlanKind, id: string) => turnPlan(kind, id, { status: 'active', started: true }),
    completePlan: (kind: PlanKind, id: string) => turnPlan(kind, id, { status: 'completed' }),
    archivePlan(kind: PlanKind, id: string) {
      turnPlan(kind, id, { status: 'archived' })
      closeDialog()
      tellSaved('已归档，待办和历史仍保留。', true)
    },
  })
}
