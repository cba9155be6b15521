import { Plus } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useFeatureContext } from '../../core'
import type { Project } from '../../goals'
import { BottomSheet } from '../../ui/BottomSheet'
import { ArchivedSection } from '../ArchivedSection'
import { GoalDetail } from '../cards/GoalDetail'
import { MoveProjectMenu } from '../cards/MoveProjectMenu'
import { GoalsRoadmap } from '../roadmap/GoalsRoadmap'
import { type OpenEditor, SpaceEditors } from '../SpaceEditors'
import { AreaFilterSelect, GoalsViewToggle } from '../sidebar/controls'
import { GoalsTabs } from '../sidebar/GoalsTabs'
import { useMoveProjectDrag } from '../useMoveProjectDrag'
import { useSpaceScreen } from '../useSpaceScreen'
import { useStoredSwitch } from '../useStoredSwitch'
import { GoalPages } from './GoalPages'
import { StandaloneProjects } from './StandaloneProjects'
import { useFocusRequests } from './useFocusRequests'

/** Goals and projects on a phone. */
export function PhoneGoalsSpace() {
  const { t } = useTranslation()
  const { moveProject, goalsViewMode, goalsAreaFilter } = useFeatureContext()
  const screen = useSpaceScreen()
  const { tab, setTab, lists } = screen
  const [areCollapsed, toggleControls] = useStoredSwitch('tolvane-goals-phone-controls-collapsed')
  const [editor, setEditor] = useState<OpenEditor | null>(null)
  const [moving, setMoving] = useState<Project | null>(null)
  const drag = useMoveProjectDrag({ needsNeighbour: true })
  useFocusRequests(screen)

  const newItem = () => setEditor(tab === 'goals' ? { kind: 'goal' } : { kind: 'project', defaultGoalId: null })
  const editing = {
    onEditGoal: (goal: { id: string }) => setEditor({ kind: 'goal', id: goal.id }),
    onEditProject: (project: Project) => setEditor({ kind: 'project', id: project.id, defaultGoalId: null }),
    onNewProject: (goalId: string) => setEditor({ kind: 'project', defaultGoalId: goalId }),
  }
  const picked = lists.filteredGoals.find(goal => goal.id === screen.roadmapGoalId)
  const areActive =
    tab === 'goals'
      ? !['', 'all'].includes(goalsAreaFilter)
      : screen.projectsFilter === 'completed' || screen.query.trim() !== ''
  const addLabel = t(tab === 'goals' ? 'common.addGoal' : 'common.addProject')
  return (
    <div className="flex min-h-0 grow flex-col bg-ground">
      <GoalsTabs
        tab={tab}
        onTabChange={setTab}
        goalCount={lists.shownGoals.length}
        openCount={lists.openCount}
        controls={{ areCollapsed, areActive, toggle: toggleControls }}
      />
      <h2 className="sr-only">{t(tab === 'goals' ? 'goals.goals' : 'goals.projects')}</h2>
      {tab === 'goals' && !areCollapsed && (
        <div className="flex shrink-0 items-center gap-2 border-b bg-surface px-3 py-2">
          <AreaFilterSelect onManageAreas={() => setEditor({ kind: 'areas' })} />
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
        <div className="grid min-h-0 grow grid-cols-1 content-start gap-6 overflow-y-auto overscroll-contain p-3 pb-24">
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
          selectedGoalId={screen.selectedGoalId}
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
      <div className="relative shrink-0">
        <button
          type="button"
          aria-label={addLabel}
          title={addLabel}
          onClick={newItem}
          className="absolute right-4 bottom-full mb-4 grid size-14 place-items-center rounded-full bg-accent text-on-accent shadow-float hover:bg-accent-strong"
        >
          <Plus size={26} />
        </button>
        <ArchivedSection archivedGoals={lists.archivedGoals} archivedProjects={lists.archivedProjects} />
      </div>
      <SpaceEditors editor={editor} setEditor={setEditor} onNewGoal={screen.selectGoal} />
      {moving && (
        <BottomSheet
          historyKey="moveProject"
          title={t('goals.moveProjectTo', { project: moving.title })}
          closeLabel={t('common.close')}
          isCard
          onClose={() => setMoving(null)}
        >
          <MoveProjectMenu
            project={moving}
            goals={lists.orderedGoals}
            onMove={goalId => {
              moveProject(moving.id, goalId)
              setMoving(null)
            }}
          />
        </BottomSheet>
      )}
    </div>
  )
}
