/*
 * Shows a goal or a monthly plan with its progress, the buttons that change its state, and its
 * parts: monthly plans under a goal, tasks under a monthly plan. It receives only a kind and an id
 * and reads the plan from the shared lists at each render, so changes made elsewhere appear while
 * it is open. From a goal, a click on a monthly plan opens this same dialog with the other kind.
 */
import { ChevronRight, Plus } from 'lucide-react'
import { useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { ProgressBar } from '../../ui/ProgressBar'
import { planProgress, planState } from '../dayLists'
import { CalmModal } from '../frame/CalmModal'
import type { DialogProps } from '../screen'
import { ShellTaskList } from '../tasks/ShellTaskList'
import { useCalm } from '../useCalm'
import { useCalmPlans } from './useCalmPlans'

/** A plan as it is now, and what it is made of. */
export function PlanDetailDialog({ kind, id }: DialogProps<'planDetail'>) {
  const { goals, projects, isVisibleForUser } = useFeatureContext()
  const { planMeta, tasksByProject } = useCalm()
  const { startPlan, completePlan, archivePlan } = useCalmPlans()
  const isGoal = kind === 'year'
  // The kind decides which list is searched, so the id has to come from that same list.
  const plan = (isGoal ? goals : projects).find(other => other.id === id)
  // The plan may be missing from the list, for instance when it is removed while the dialog is
  // asked for. All hooks stand above this return, so their order stays the same either way.
  if (!plan) return null
  const progress = planProgress(plan, kind, projects.filter(isVisibleForUser), tasksByProject)
  const state = planState(plan, planMeta)
  return (
    // One plan leads to the next: each is a dialog of its own, which takes the focus.
    <CalmModal key={id} title={plan.title}>
      <p className="whitespace-pre-line wrap-anywhere text-soft">{plan.description || '拆成小步，走得更稳。'}</p>
      <p className="mt-4 mb-1 flex justify-between gap-3 text-sm tabular-nums">
        <span>进度 {progress}%</span>
        <span className="text-soft">{plan.targetDate}</span>
      </p>
      <ProgressBar value={progress} />
      <div className="mt-5 grid grid-cols-2 gap-3">
        <Button aria-pressed={state === 'active'} className={pressedLook} onClick={() => startPlan(kind, id)}>
          标记进行中
        </Button>
        <Button aria-pressed={state === 'completed'} className={pressedLook} onClick={() => completePlan(kind, id)}>
          标记已完成
        </Button>
      </div>
      <h3 className="mt-7 mb-2 font-semibold">{isGoal ? '拆成月度计划' : '具体的小行动'}</h3>
      {isGoal ? <MonthlyPlans goalId={id} /> : <Actions projectId={id} />}
      <div className="mt-5 border-t pt-3">
        <Button look="danger" className="w-full" onClick={() => archivePlan(kind, id)}>
          归档这个{isGoal ? '目标' : '计划'}
        </Button>
      </div>
    </CalmModal>
  )
}

/**
 * The look hangs on `aria-pressed` alone, so the state that screen readers hear and the one that
 * is seen cannot differ.
 */
const pressedLook = 'px-2! aria-pressed:border-accent aria-pressed:bg-accent-well aria-pressed:text-accent'

/**
 * Archived plans and those the user may not see are left out, but completed ones stay in the list.
 * The button below passes `goalId` on, so that the form knows which goal the new plan is for.
 */
function MonthlyPlans({ goalId }: { goalId: string }) {
  const { projects, isVisibleForUser } = useFeatureContext()
  const { openDialog } = useCalm()
  return (
    <>
      <ul className="-mx-2 grid grid-cols-1">
        {projects
          .filter(project => project.goalId === goalId && project.status !== 'archived' && isVisibleForUser(project))
          .map(project => (
            <li key={project.id}>
              <button
                type="button"
                onClick={() => openDialog({ type: 'planDetail', kind: 'month', id: project.id })}
                className="flex min-h-touch w-full items-center gap-3 rounded-md px-2 py-2 text-left -outline-offset-2 transition-colors hover:bg-well/60"
              >
                <span className="min-w-0 grow wrap-anywhere">{project.title}</span>
                <ChevronRight size={18} className="shrink-0 text-soft" aria-hidden />
              </button>
            </li>
          ))}
      </ul>
      <AddButton label="添加一个月度计划" onPress={() => openDialog({ type: 'plan', kind: 'month', goalId })} />
    </>
  )
}

function Actions({ projectId }: { projectId: string }) {
  // Days are compared as "YYYY-MM-DD" strings, whose alphabetical order is also their order in
  // time.
  const { tasksByProject, selectedDay, today, openDialog } = useCalm()
  // After a look back, the selected day is the first of a month that is over.
  const isOver = selectedDay < today
  // With February 1 selected and today March 4, the form gets March 4; a selected April 1 is kept,
  // as it is still to come. A project without tasks has no entry in the map and gets an empty
  // list.
  return (
    <>
      <ShellTaskList tasks={tasksByProject.get(projectId) ?? []} ofPlan />
      <AddButton
        label="添加一个行动"
        onPress={() => openDialog({ type: 'task', task: { title: '', projectId }, day: isOver ? today : selectedDay })}
      />
    </>
  )
}

const AddButton = ({ label, onPress }: { label: string; onPress(): void }) => (
  <Button className="mt-2 w-full" onClick={onPress}>
    <Plus size={18} aria-hidden />
    {label}
  </Button>
)
