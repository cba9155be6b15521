/*
 * Lays out the side column: tabs on top, one control beneath them, then a scrolling panel. The tab
 * decides both the control and the panel: the area filter with goal tiles, or the text filter with
 * the projects that have no goal. Selection, query and drag state come in as props, and clicks and
 * drops go back through callbacks. During a drag, the tiles report to the shared drag object where
 * the project hovers and where it lands.
 */
import type { RefObject } from 'react'
import type { Goal, Project } from '../../goals'
import { usePanelFocus } from '../../ui/tabKeys'
import { useTranslation } from '../../ui/useTranslation'
import { GoalTile } from '../cards/GoalTile'
import { ProjectListRow } from '../cards/ProjectListRow'
import type { ProjectDrag } from '../useMoveProjectDrag'
import { AreaFilterSelect, ProjectFilterInput } from './controls'
import { GoalsTabs, type SpaceTab } from './GoalsTabs'

interface GoalsSidebarProps {
  tab: SpaceTab
  onTabChange(tab: SpaceTab): void
  goals: Goal[]
  /**
   * The two counts go to the tabs and are passed apart from the lists, so a badge does not depend
   * on how many rows are shown.
   */
  goalCount: number
  selectedGoalId: string | null
  onSelectGoal(id: string): void
  standaloneProjects: Project[]
  standaloneCount: number
  focusedProjectId: string | null
  onProjectRowClick(id: string): void
  projectQuery: string
  onProjectQueryChange(query: string): void
  filterInputRef: RefObject<HTMLInputElement | null>
  drag: ProjectDrag
  onManageAreas(): void
}

/** The goals, or the projects without one, to choose from. A project can be dropped on a goal. */
export function GoalsSidebar(props: GoalsSidebarProps) {
  const { tab, standaloneProjects, focusedProjectId, projectQuery, onProjectQueryChange } = props
  const { t } = useTranslation()
  // Spread on the scrolling panel, whose key is the tab. Switching tabs therefore mounts a new
  // element, and the scroll position of one list does not carry over to the other.
  const panelFocus = usePanelFocus<HTMLDivElement>()
  return (
    <aside className="flex w-85 max-w-[47.5vw] shrink-0 flex-col border-r bg-ground">
      <GoalsTabs
        tab={tab}
        onTabChange={props.onTabChange}
        goalCount={props.goalCount}
        openCount={props.standaloneCount}
      />
      <div className="flex p-3 pb-0">
        {tab === 'goals' ? (
          <AreaFilterSelect onManageAreas={props.onManageAreas} />
        ) : (
          <ProjectFilterInput
            value={projectQuery}
            onChange={onProjectQueryChange}
            inputRef={props.filterInputRef}
            keyHint
          />
        )}
      </div>
      <div key={tab} {...panelFocus} className="min-h-0 grow overflow-y-auto overscroll-contain p-3 -outline-offset-2">
        {tab === 'goals' ? (
          <GoalTiles {...props} />
        ) : standaloneProjects.length === 0 ? (
          <p className="p-3 text-center text-soft">
            {t(projectQuery.trim() ? 'goals.noProjectsMatch' : 'goals.noStandaloneProjects')}
          </p>
        ) : (
          <>
            <h2 className="px-3 pb-1 text-sm font-semibold text-soft">{t('goals.standalone')}</h2>
            <div className="ruled rounded-md bg-surface shadow-card">
              {standaloneProjects.map(project => (
                <ProjectListRow
                  key={project.id}
                  project={project}
                  focused={project.id === focusedProjectId}
                  onSelect={() => props.onProjectRowClick(project.id)}
                />
              ))}
            </div>
          </>
        )}
      </div>
    </aside>
  )
}

function GoalTiles({ goals, selectedGoalId, onSelectGoal, drag }: GoalsSidebarProps) {
  const { t } = useTranslation()
  // Without goals there are no drop targets at all, not even the one for projects without a goal.
  if (goals.length === 0) return <p className="p-3 text-center text-soft">{t('goals.noGoalsYet')}</p>
  // Makes the drag handlers for one target. A goalId of null means the box for projects without a
  // goal.
  const zone = (goalId: string | null) => ({
    onDragOver: (event: React.DragEvent) => {
      // Something other than a project may be dragged across. Leaving before preventDefault keeps
      // the target closed to it, since a browser allows a drop only where dragover was cancelled.
      if (!drag.projectId) return
      event.preventDefault()
      drag.over(goalId)
    },
    // Here undefined says "over no target", which has to stay distinct from null, the target
    // without a goal.
    onDragLeave: () => drag.over(undefined),
    onDrop: (event: React.DragEvent) => {
      // Keeps the browser from handling the dropped data in its own way, such as by opening it.
      event.preventDefault()
      drag.land(goalId)
    },
  })
  // The comparison is strict for that reason: with drag.goal undefined, isOver(null) is false and
  // the box is not lit. A tile is not lit either while beforeId is set, even if drag.goal is its
  // own goal.
  const isOver = (goalId: string | null) => drag.projectId !== null && drag.beforeId === null && drag.goal === goalId
  return (
    <div className="grid grid-cols-1 gap-2">
      {goals.map(goal => (
        <GoalTile
          key={goal.id}
          goal={goal}
          selected={goal.id === selectedGoalId}
          onSelect={() => onSelectGoal(goal.id)}
          dropActive={isOver(goal.id)}
          {...zone(goal.id)}
        />
      ))}
      {drag.projectId && (
        <div
          data-move-goal=""
          className={`rounded-md border border-dashed border-edge p-4 text-center text-soft ${isOver(null) ? 'bg-accent-well ring-2 ring-accent' : ''}`}
          {...zone(null)}
        >
          {t('goals.dropToStandalone')}
        </div>
      )}
    </div>
  )
}
