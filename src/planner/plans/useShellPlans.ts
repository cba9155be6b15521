/*
 * Creates, starts, completes and archives plans for both kinds, year and month. A plan is spread
 * over two places: the goal or project itself, and the shell's record about it under the same id.
 * Creating and starting therefore check that the shell's record was stored before they go on.
 */
import { useCommands, useFeatureContext, useSyncContext } from '../../core'
import type { PlanStatus } from '../../goals'
import type { PlanKind } from '../dayLists'
import { useSavedToast } from '../useSavedToast'
import { useShell } from '../useShell'
import { notSavedText } from '../useStoredState'
import { type PlanFormValues, planFields, withNewPlan, withStartedPlan } from './planChanges'

/**
 * The names by which `saveData` reports the two lists; a key among its results counts as not
 * saved.
 */
const listKeys = { year: 'dar-adarave-goals', month: 'dar-adarave-projects' }

/** What the shell's forms and buttons do with yearly goals and monthly plans. */
export function useShellPlans() {
  const { addGoal, updateGoal, setGoals, addProject, updateProject, setProjects, setGoalsProjectsEnabled } =
    useFeatureContext()
  const { saveData } = useSyncContext()
  const { setPlanMeta, setPlanFilter, closeDialog, showShellToast } = useShell()
  const tellSaved = useSavedToast()

  const setStatus = (kind: PlanKind, id: string, status: PlanStatus) =>
    kind === 'year' ? updateGoal(id, { status }) : updateProject(id, { status })

  return useCommands({
    submitPlanForm(kind: PlanKind, values: PlanFormValues) {
      const { id } = kind === 'year' ? addGoal(planFields(values)) : addProject(planFields(values))
      // The list entry comes first because it provides the id for the shell's record. `saveData`
      // runs only if that record was stored, and both must succeed before the form closes.
      const isKept =
        setPlanMeta(meta => withNewPlan(meta, id, values, new Date())) && !saveData().includes(listKeys[kind])
      if (!isKept) {
        // The form stays open, and its next try must not leave two plans.
        setGoals(goals => goals.filter(goal => goal.id !== id))
        setProjects(projects => projects.filter(project => project.id !== id))
        return showShellToast(notSavedText)
      }
      setGoalsProjectsEnabled(true)
      // Nothing seems lost: a new plan is not in progress yet.
      setPlanFilter('all')
      closeDialog()
      showShellToast('方向已经记下了。')
    },
    startPlan(kind: PlanKind, id: string) {
      // The record is written before the status, so when it can't be stored the plan keeps its old
      // status and the user is told.
      if (setPlanMeta(meta => withStartedPlan(meta, id, new Date()))) setStatus(kind, id, 'active')
      else showShellToast(notSavedText)
    },
    completePlan: (kind: PlanKind, id: string) => setStatus(kind, id, 'completed'),
    archivePlan(kind: PlanKind, id: string) {
      setStatus(kind, id, 'archived')
      closeDialog()
      tellSaved('已归档，待办和历史仍保留。')
    },
  })
}
