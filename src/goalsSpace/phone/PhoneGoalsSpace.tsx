/*
 * Lays out goals and projects for a narrow screen: one screen state from useSpaceScreen feeds the
 * tab strip, one main view and the parts below it. The tab picks goals or standalone projects;
 * within goals, goalsViewMode picks the roadmap or the pages, and the empty message stands only in
 * place of the pages. Edits asked for in these views go through one editor state into
 * SpaceEditors, while a move asked for by a click goes through a state of its own into
 * MoveProjectDialog.
 */
import { useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import type { Project } from '../../goals'
import { useTranslation } from '../../ui/useTranslation'
import { ArchivedSection } from '../ArchivedSection'
import { GoalDetail } from '../cards/GoalDetail'
import { MoveProjectDialog } from '../cards/MoveProjectDialog'
import { ProjectTaskNotes } from '../cards/ProjectTaskNotes'
import { GoalsRoadmap } from '../roadmap/GoalsRoadmap'
import { SpaceButtons } from '../SpaceButtons'
import { SpaceEditors } from '../SpaceEditors'
import { AreaFilterSelect, GoalsViewToggle } from '../sidebar/controls'
import { GoalsTabs } from '../sidebar/GoalsTabs'
import { useFocusRequests } from '../useFocusRequests'
import { useMoveProjectDrag } from '../useMoveProjectDrag'
import { useSpaceEditor } from '../useSpaceEditor'
import { useSpaceScreen } from '../useSpaceScreen'
import { useStoredSwitch } from '../useStoredSwitch'
import { GoalPages } from './GoalPages'
import { StandaloneProjects } from './StandaloneProjects'
import { usePassingMark } from './usePassingMark'

/** Goals and projects on a phone. */
export function PhoneGoalsSpace() {
  const { t } = useTranslation()
  const { mobileActiveTab } = useAppContext()
  const { goalsViewMode, goalsAreaFilter } = useFeatureContext()
  const screen = useSpaceScreen()
  const { tab, setTab, lists } = screen
  // One switch serves both tabs: folding the controls away under goals folds them away under
  // projects too.
  const [areCollapsed, toggleControls] = useStoredSwitch('tolvane-goals-phone-controls-collapsed')
  const { editor, setEditor, newItem, editing } = useSpaceEditor(tab)
  // The project whose move dialog is open, null for none. The dialog gets this very object, so it
  // shows the project as it was when the move was asked for.
  const [moving, setMoving] = useState<Project | null>(null)
  const drag = useMoveProjectDrag({ needsNeighbour: true })
  useFocusRequests(screen)
  usePassingMark(screen)

  // Looked up among the filtered goals. When the filter drops the chosen goal, roadmapGoalId may
  // still hold its id, but picked is undefined, so the roadmap marks no goal and the detail below
  // it goes away.
  const picked = lists.filteredGoals.find(goal => goal.id === screen.roadmapGoalId)
  // Lets the tab strip know that a filter is at work even while its controls are folded away. On
  // goals, a filter that is neither empty nor 'all' counts. On projects, the completed list
  // counts, and so does a query of more than blanks: two spaces trim to nothing and give false, '
  // tax ' gives true.
  const areActive =
    tab === 'goals'
      ? !['', 'all'].includes(goalsAreaFilter)
      : screen.projectsFilter === 'completed' || screen.query.trim() !== ''
  // The tab is tested before the view mode, so 'timeline' has no effect on the projects tab.
  return (
    <div className="flex min-h-0 grow flex-col bg-ground overflow-y-auto">
      <GoalsTabs
        tab={tab}
        onTabChange={setTab}
        goalCount={lists.shownGoals.length}
        openCount={lists.openCount}
        controls={{ areCollapsed, areActive, toggle: toggleControls }}
      />
      <h2 className="sr-only">{t(tab === 'goals' ? 'goals.goals' : 'goals.projects')}</h2>
      {tab === 'goals' && !areCollapsed && (
        <div className="flex shrink-0 flex-wrap items-center gap-2 border-b bg-surface px-3 py-2">
          <div className="flex min-w-0 grow basis-48">
            <AreaFilterSelect onManageAreas={() => setEditor({ kind: 'areas' })} />
          </div>
          <GoalsViewToggle />
        </div>
      )}
      {tab === 'projects' ? (
        <StandaloneProjects
          screen={screen}
          drag={drag}
          areControlsCollapsed={areCollapsed}
          onEditProject={editing.onEditProject}
          onMoveToClick={setMoving}
          onNew={newItem}
        />
      ) : goalsViewMode === 'timeline' ? (
        <div className="grid min-h-[100px] grow grid-cols-1 content-start gap-6 short:min-h-60 overflow-y-auto overscroll-contain p-3 pb-24">
          <GoalsRoadmap
            goals={lists.filteredGoals}
            projects={lists.shownProjects}
            selectedGoalId={picked?.id ?? null}
            onSelectGoal={screen.toggleRoadmapGoal}
            range={screen.range}
            onRangeChange={screen.setRange}
            showRange
          />
          {picked && (
            <GoalDetail
              goal={picked}
              projects={lists.shownProjects}
              {...editing}
              onClose={() => screen.toggleRoadmapGoal(picked.id)}
            />
          )}
        </div>
      ) : lists.orderedGoals.length > 0 ? (
        <GoalPages
          goals={lists.orderedGoals}
          projects={lists.shownProjects}
          selected={screen.selected}
          onSelectGoal={screen.selectGoal}
          drag={drag}
          focusedProjectId={screen.focusedProjectId}
          areControlsCollapsed={areCollapsed}
          {...editing}
          onMoveToClick={setMoving}
        />
      ) : (
        <div className="min-h-0 grow px-6 py-16 text-center">
          <p className="text-lg font-semibold">{t('goals.noGoalsYet')}</p>
          <p className="mt-2 text-soft">{t('goals.emptyHint')}</p>
        </div>
      )}
      <SpaceButtons tab={tab} onAdd={newItem} />
      <ArchivedSection archivedGoals={lists.archivedGoals} archivedProjects={lists.archivedProjects} />
      {/* Hidden, the space must not open what the other tabs open for themselves. */}
      {mobileActiveTab === 'goals' && <ProjectTaskNotes />}
      <SpaceEditors editor={editor} setEditor={setEditor} />
      {moving && <MoveProjectDialog project={moving} goals={lists.orderedGoals} onClose={() => setMoving(null)} />}
    </div>
  )
}
