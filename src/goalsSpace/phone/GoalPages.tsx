/*
 * Shows the goals of the phone view as pages lying side by side, with chips above that turn to
 * them. The selected goal decides the current page; turning a page reports the goal found there,
 * and the owner's new selection comes back as a prop. Pages and chips share the order of the goal
 * list, so a page number is also an index into it. The content of a page is built only once it is
 * the current one or next to it.
 */
import { useEffect, useRef, useState } from 'react'
import type { Goal, Project } from '../../goals'
import { taskColorHex } from '../../lib/taskColors'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { GoalCard } from '../cards/GoalCard'
import { ProjectCards } from '../cards/ProjectCards'
import { projectsOfGoal } from '../spaceLists'
import type { ProjectDrag } from '../useMoveProjectDrag'
import { usePages } from './usePages'

interface GoalPagesProps {
  /** In their order, under the filter. */
  goals: Goal[]
  projects: Project[]
  /**
   * May be missing, or hidden by the filter; the first page is current then.
   */
  selected: Goal | undefined
  onSelectGoal(id: string): void
  drag: ProjectDrag
  focusedProjectId: string | null
  /**
   * Hides the row of chips; the pages can still be turned by swiping.
   */
  areControlsCollapsed: boolean
  onEditGoal(goal: Goal): void
  onEditProject(project: Project): void
  onNewProject(goalId: string): void
  onMoveToClick(project: Project): void
}

/** One page for each goal, to leaf through, and a row of chips that leads to each of them. */
export function GoalPages(props: GoalPagesProps) {
  const { goals, selected, onSelectGoal, drag, areControlsCollapsed } = props
  // A goal that isn't in the list gives -1, which becomes page 0. The lookup compares objects, so
  // the selected goal has to be the same object as in the list.
  const current = Math.max(0, selected ? goals.indexOf(selected) : 0)
  const { stripProps, turnTo } = usePages({
    count: goals.length,
    current,
    // The page may have no goal when the list has become shorter, and during a drag the selection
    // must stay where it is.
    onTurn(page) {
      const goal = goals[page]
      // A finger on a grip carries a project.
      if (goal && drag.projectId === null) onSelectGoal(goal.id)
    },
  })

  // A page is filled when it comes near, and stays so: what was typed or unfolded on it is there again.
  const [filled, setFilled] = useState<ReadonlySet<string>>(new Set())
  // The current page and its neighbours: on page 3 these are pages 2 to 4, on page 0 just 0 and 1.
  // Without the lower bound, a start of -1 would count from the end of the list.
  const near = goals.slice(Math.max(0, current - 1), current + 2)
  // State is set while rendering, so React renders again before it shows anything. The check is
  // what ends this: once the near goals are in the set, nothing more is set. Goals are only ever
  // added.
  if (near.some(goal => !filled.has(goal.id))) setFilled(new Set([...filled, ...near.map(goal => goal.id)]))

  // Each goal has its section even while that is empty, so the strip has its full width and page
  // numbers fit. Pages other than the current one are inert, which keeps focus and taps out of
  // them.
  return (
    <>
      {!areControlsCollapsed && <GoalChips goals={goals} current={current} onChoose={turnTo} />}
      <div
        {...stripProps}
        className="flex min-h-[100px] grow short:min-h-60 snap-x snap-mandatory overflow-x-auto overflow-y-hidden overscroll-x-contain motion-safe:scroll-smooth [scrollbar-width:none]"
      >
        {goals.map((goal, page) => (
          <section
            key={goal.id}
            aria-label={goal.title}
            inert={page !== current}
            className="w-full shrink-0 touch-pan-y snap-start overflow-y-auto overscroll-contain p-3 pb-24"
          >
            {filled.has(goal.id) && <GoalPage {...props} goal={goal} />}
          </section>
        ))}
      </div>
    </>
  )
}

/**
 * The content of one page: the goal's card, then its projects, or an invitation to add the first
 * one.
 */
function GoalPage({ goal, projects, drag, focusedProjectId, ...actions }: GoalPagesProps & { goal: Goal }) {
  const { t } = useTranslation()
  const ofGoal = projectsOfGoal(goal, projects)
  // Used by the card and by the button of an empty goal, so both begin the project under this
  // goal.
  const addProject = () => actions.onNewProject(goal.id)
  return (
    <div className="grid grid-cols-1 gap-4">
      <GoalCard
        goal={goal}
        projects={ofGoal}
        compactEmpty
        onEdit={() => actions.onEditGoal(goal)}
        onNewProject={addProject}
      />
      {ofGoal.length > 0 ? (
        <ProjectCards
          projects={ofGoal}
          goalId={goal.id}
          drag={drag}
          focusedProjectId={focusedProjectId}
          onEditProject={actions.onEditProject}
          onMoveToClick={actions.onMoveToClick}
        />
      ) : (
        <div className="grid justify-items-center gap-3 py-8 text-soft">
          {t('goals.noProjectsYet')}
          <Button onClick={addProject}>{t('common.addProject')}</Button>
        </div>
      )}
    </div>
  )
}

interface GoalChipsProps {
  goals: Goal[]
  current: number
  onChoose(page: number): void
}

function GoalChips({ goals, current, onChoose }: GoalChipsProps) {
  // The chips must stay the direct children of this row, in page order, because the effect finds
  // the current one by its index.
  const row = useRef<HTMLDivElement>(null)
  useEffect(() => {
    // With 'nearest' a chip that is already in full view doesn't move the row. An empty list has
    // no child here, and nothing happens.
    row.current?.children[current]?.scrollIntoView({ inline: 'nearest', block: 'nearest' })
  }, [current])
  return (
    <div
      ref={row}
      className="flex shrink-0 gap-2 overflow-x-auto border-b bg-surface px-3 py-2 motion-safe:scroll-smooth [scrollbar-width:none]"
    >
      {goals.map((goal, page) => (
        <button
          key={goal.id}
          type="button"
          aria-pressed={page === current}
          onClick={() => onChoose(page)}
          className={`flex min-h-touch max-w-44 shrink-0 scroll-mx-3 items-center gap-2 rounded-md border px-3 text-sm text-soft aria-pressed:border-accent aria-pressed:bg-accent-well aria-pressed:font-medium aria-pressed:text-accent ${goal.status === 'completed' && page !== current ? 'opacity-55' : ''}`}
        >
          <span className="h-4 w-1 shrink-0 rounded-full" style={{ backgroundColor: taskColorHex(goal.color) }} />
          <span className="truncate">{goal.title}</span>
        </button>
      ))}
    </div>
  )
}
