/*
 * Lays out a goal card above the cards of its projects and draws a dashed curve from the goal to
 * each project card it finds. The curves are not computed from the data: Connections measures the
 * rendered cards in the DOM, finding them by their data-goal-id and data-project-id attributes,
 * and sets the paths as state. Renaming those attributes in the cards would make the lines vanish
 * without an error.
 */
import { useLayoutEffect, useRef, useState } from 'react'
import type { Goal, Project } from '../../goals'
import { taskColorHex } from '../../lib/taskColors'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import type { ProjectDrag } from '../useMoveProjectDrag'
import { useSpaceCardScale } from './CardGrid'
import { GoalCard } from './GoalCard'
import { ProjectCards } from './ProjectCards'

interface GoalProjectsTreeProps {
  goal: Goal
  goalProjects: Project[]
  /**
   * Held by the caller and passed on to the cards untouched.
   */
  drag: ProjectDrag
  onEditGoal(goal: Goal): void
  onEditProject(project: Project): void
  onNewProject(goalId: string): void
  onMoveToClick(project: Project): void
  focusedProjectId: string | null
}

/**
 * In pixels before scaling. The outer box is given the scaled width and the inner one is zoomed by
 * the same factor, so at a scale of 0.5 the box is 210 wide and the card in it still lays itself
 * out as if it had 420.
 */
const goalCardWidth = 420

/** A goal above its projects, with a line to each of them. */
export function GoalProjectsTree({ goal, goalProjects, drag, focusedProjectId, ...actions }: GoalProjectsTreeProps) {
  const { t } = useTranslation()
  const scale = useSpaceCardScale()
  return (
    <div className="relative isolate grid min-h-50 grid-cols-1 gap-12">
      <Connections goal={goal} shown={goalProjects} />
      <div className="mx-auto max-w-full" style={{ width: Math.round(goalCardWidth * scale) }}>
        <div style={{ zoom: scale }}>
          <GoalCard
            goal={goal}
            projects={goalProjects}
            compactEmpty
            onEdit={() => actions.onEditGoal(goal)}
            onNewProject={() => actions.onNewProject(goal.id)}
          />
        </div>
      </div>
      {goalProjects.length > 0 ? (
        <ProjectCards
          projects={goalProjects}
          goalId={goal.id}
          drag={drag}
          isCentred
          focusedProjectId={focusedProjectId}
          onEditProject={actions.onEditProject}
          onMoveToClick={actions.onMoveToClick}
        />
      ) : (
        <div
          className="mx-auto grid max-w-full justify-items-center gap-3 rounded-lg border border-dashed border-edge p-6 text-soft"
          style={{ width: goalCardWidth }}
        >
          {t('goals.noProjectsLinked')}
          <Button onClick={() => actions.onNewProject(goal.id)}>{t('common.addProject')}</Button>
        </div>
      )}
    </div>
  )
}

interface ConnectionsProps {
  goal: Goal
  shown: Project[]
}

/** The lines behind the cards beside it. Measured after each layout: a card that grows moves those below it. */
function Connections({ goal, shown }: ConnectionsProps) {
  // Serves only to reach the parent element, which holds the goal card and the project cards.
  const lines = useRef<SVGSVGElement>(null)
  const [paths, setPaths] = useState<string[]>([])
  // Ids and statuses as one string, which the effect can compare by value, where a new array would
  // count as a change each time. The status belongs in it because completing a project moves its
  // card to the other grid.
  const cards = shown.map(({ id, status }) => id + status).join()

  // A layout effect, so that the first measured lines are there before the browser paints. Setting
  // the paths does not run it again, as they are not among its dependencies.
  useLayoutEffect(() => {
    const frame = lines.current?.parentElement
    if (!frame) return
    const measure = () => setPaths(pathsIn(frame))
    measure()
    const observer = new ResizeObserver(measure)
    // A ResizeObserver reports changes of size, not of position, so the cards are watched along
    // with the frame: one that grows can push others down.
    for (const part of [frame, ...frame.querySelectorAll('[data-project-id]')]) observer.observe(part)
    return () => observer.disconnect()
  }, [cards, goal.id])

  return (
    <svg ref={lines} aria-hidden className="pointer-events-none absolute inset-0 -z-10 size-full">
      {paths.map(path => (
        <path
          key={path}
          d={path}
          fill="none"
          stroke={taskColorHex(goal.color)}
          strokeWidth={2}
          strokeDasharray="6 4"
          opacity={0.55}
        />
      ))}
    </svg>
  )
}

/** From the goal's lower edge to the upper edge of each project. */
function pathsIn(frame: HTMLElement): string[] {
  // Client rectangles are relative to the viewport. Subtracting the frame's corner gives
  // coordinates within the svg, which covers the frame from its top left.
  const origin = frame.getBoundingClientRect()
  const goal = frame.querySelector('[data-goal-id]')?.getBoundingClientRect()
  if (!goal) return []
  const [x0, y0] = [goal.left + goal.width / 2 - origin.left, goal.bottom - origin.top]
  return Array.from(frame.querySelectorAll('[data-project-id]'), card => {
    const { left, width, top } = card.getBoundingClientRect()
    const [x1, y1] = [left + width / 2 - origin.left, top - origin.top]
    // Both control points lie at half height, so the curve leaves and arrives vertically. From
    // 300, 200 to a card at 100, 248 the middle is 224, which gives M300 200C300 224 100 224 100
    // 248.
    const middle = (y0 + y1) / 2
    return `M${x0} ${y0}C${x0} ${middle} ${x1} ${middle} ${x1} ${y1}`
  })
}
