/*
 * Lays out the goals space with the sidebar on the left and one panel beside it. The tab and the
 * view mode decide what the panel shows: project cards, the roadmap with the picked goal under it,
 * the selected goal with its projects, or an empty space with a button. Selection, filters and
 * lists come from `useSpaceScreen`, and the sidebar and the panel draw on the same result, so they
 * agree. While mounted, the dashboard also lends its commands to the feature context, so that they
 * can be called from outside.
 */
import { useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useCommands, useFeatureContext } from '../core'
import { Button } from '../ui/Button'
import { usePanelFocus } from '../ui/tabKeys'
import { useKeptFocus } from '../ui/useKeptFocus'
import { useTranslation } from '../ui/useTranslation'
import { ArchivedSection } from './ArchivedSection'
import { GoalDetail } from './cards/GoalDetail'
import { GoalProjectsTree } from './cards/GoalProjectsTree'
import { MoveProjectDialog } from './cards/MoveProjectDialog'
import { ProjectCards } from './cards/ProjectCards'
import { ProjectTaskNotes } from './cards/ProjectTaskNotes'
import { EmptySpace, NoProjects } from './NoProjects'
import { GoalsRoadmap } from './roadmap/GoalsRoadmap'
import { RoadmapRangePicker } from './roadmap/RoadmapRangePicker'
import { SpaceButtons } from './SpaceButtons'
import { SpaceEditors } from './SpaceEditors'
import { CardSizeSelect, GoalsViewToggle, ProjectsStatusToggle } from './sidebar/controls'
import { GoalsSidebar } from './sidebar/GoalsSidebar'
import { projectsOfGoal } from './spaceLists'
import { useFocusRequests } from './useFocusRequests'
import { useMoveProjectDrag } from './useMoveProjectDrag'
import { useSpaceEditor } from './useSpaceEditor'
import { useSpaceScreen } from './useSpaceScreen'

/** The goals space at a desk: on the left what there is, beside it the chosen goal with its projects. */
export function GoalsDashboard() {
  const { t } = useTranslation()
  const { goalsViewMode, setGoalsSpaceKeys, setDuzaruzProjectId } = useFeatureContext()
  const screen = useSpaceScreen()
  const { tab, setTab, lists, selected, focusedProjectId, focusProject } = screen
  const { editor, setEditor, newItem, editing } = useSpaceEditor(tab)
  const [movingId, setMovingId] = useState<string | null>(null)
  const filterInput = useRef<HTMLInputElement>(null)
  // One drag object goes to the sidebar, the cards and the tree alike, so they share the state of
  // a single drag.
  const drag = useMoveProjectDrag()
  // Spread on the panel below, which is keyed by the tab: another tab mounts a new panel, so the
  // scroll position isn't carried over.
  const panelFocus = usePanelFocus<HTMLDivElement>()
  // Looked up among the filtered goals. When the filter hides the picked goal, its detail closes
  // and no row in the sidebar is marked, though the id is still kept in `screen`.
  const picked = lists.filteredGoals.find(goal => goal.id === screen.roadmapGoalId)
  // The state holds the id and not the project, so the dialog gets the project as it is now, and
  // goes away by itself when the project leaves the shown ones.
  const moving = lists.shownProjects.find(project => project.id === movingId)
  // The view mode is remembered apart from the tab, so "timeline" can be set while the projects
  // are showing; it counts only on the goals tab.
  const isRoadmap = tab === 'goals' && goalsViewMode === 'timeline'
  useFocusRequests(screen)

  // Gives the id one step away, and stops at the ends instead of going round. Of three records, a
  // step of 1 from place 2 makes 3, which is held to 2, so the last stays chosen. If the current
  // id isn't in the list, a step down starts at the first record and a step up at the last. An
  // empty list ends at place -1 and gives undefined.
  const stepIn = (records: { id: string }[], id: string | null | undefined, step: number) => {
    const place = records.findIndex(record => record.id === id)
    const next = place < 0 ? (step > 0 ? 0 : records.length - 1) : place + step
    return records[Math.min(records.length - 1, Math.max(0, next))]?.id
  }
  const keys = useCommands({
    setTab,
    newItem,
    focusFilter() {
      // The tab is rendered at once, because the ref is filled by the sidebar and the input may
      // not be there under the other tab. Focusing before that could miss it.
      flushSync(() => setTab('projects'))
      filterInput.current?.focus()
    },
    moveSelection(step: -1 | 1) {
      // Steps through the same lists, in the same order, as the sidebar is given, so the selection
      // moves as the user sees the rows.
      const id =
        tab === 'goals'
          ? stepIn(lists.orderedGoals, selected?.id, step)
          : stepIn(lists.listedProjects, focusedProjectId, step)
      // Nothing to move to: the list is empty.
      if (!id) return
      if (tab === 'goals') screen.selectGoal(id)
      else focusProject(id)
    },
    // The answer tells the caller whether a project was opened. It is false on the goals tab, and
    // also when the focused project isn't among the listed ones, for example because the filter
    // hides it.
    openSelected() {
      const canOpen = tab === 'projects' && lists.listedProjects.some(({ id }) => id === focusedProjectId)
      if (canOpen) setDuzaruzProjectId(focusedProjectId)
      return canOpen
    },
  })
  // The keys are withdrawn when the dashboard goes, so that nobody calls the commands of a space
  // that is no longer on screen.
  useEffect(() => {
    setGoalsSpaceKeys(keys)
    return () => setGoalsSpaceKeys(null)
  }, [keys, setGoalsSpaceKeys])

  return (
    <div className="flex min-h-0 grow" {...useKeptFocus<HTMLDivElement>('[role=tab][aria-selected=true]')}>
      <GoalsSidebar
        tab={tab}
        onTabChange={setTab}
        goals={lists.orderedGoals}
        goalCount={lists.shownGoals.length}
        selectedGoalId={(isRoadmap ? picked : selected)?.id ?? null}
        onSelectGoal={screen.selectGoal}
        standaloneProjects={lists.listedProjects}
        standaloneCount={lists.openCount}
        focusedProjectId={focusedProjectId}
        onProjectRowClick={focusProject}
        projectQuery={screen.query}
        onProjectQueryChange={screen.setQuery}
        filterInputRef={filterInput}
        drag={drag}
        onManageAreas={() => setEditor({ kind: 'areas' })}
      />
      <main className="relative flex min-w-0 grow flex-col bg-ground">
        <h2 className="sr-only">{t(tab === 'goals' ? 'goals.goals' : 'goals.projects')}</h2>
        <header className="flex min-h-13 shrink-0 flex-wrap items-center justify-between gap-3 border-b bg-surface px-4 py-1">
          {tab === 'goals' ? (
            <GoalsViewToggle />
          ) : (
            <ProjectsStatusToggle
              value={screen.projectsFilter}
              onChange={screen.setProjectsFilter}
              openCount={lists.openCount}
              completedCount={lists.completedCount}
            />
          )}
          {isRoadmap ? <RoadmapRangePicker value={screen.range} onChange={screen.setRange} /> : <CardSizeSelect />}
        </header>
        <div
          key={tab}
          {...panelFocus}
          className="min-h-0 grow overflow-y-auto overscroll-contain p-6 pb-28 -outline-offset-2"
        >
          {tab === 'projects' ? (
            lists.listedProjects.length > 0 ? (
              <ProjectCards
                projects={lists.listedProjects}
                goalId={null}
                drag={drag}
                focusedProjectId={focusedProjectId}
                onEditProject={editing.onEditProject}
                onMoveToClick={project => setMovingId(project.id)}
              />
            ) : (
              <NoProjects {...screen} onAdd={newItem} />
            )
          ) : isRoadmap ? (
            <div className="grid grid-cols-1 gap-6">
              <GoalsRoadmap
                goals={lists.filteredGoals}
                projects={lists.shownProjects}
                selectedGoalId={picked?.id ?? null}
                onSelectGoal={screen.toggleRoadmapGoal}
                range={screen.range}
                onRangeChange={screen.setRange}
                showRange={false}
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
          ) : selected ? (
            <GoalProjectsTree
              goal={selected}
              goalProjects={projectsOfGoal(selected, lists.shownProjects)}
              drag={drag}
              focusedProjectId={focusedProjectId}
              {...editing}
              onMoveToClick={project => setMovingId(project.id)}
            />
          ) : (
            <EmptySpace title={t('goals.noGoalsYet')} hint={t('goals.emptyHint')}>
              <Button look="primary" onClick={newItem}>
                {t('common.addGoal')}
              </Button>
            </EmptySpace>
          )}
        </div>
        <SpaceButtons tab={tab} onAdd={newItem} />
        <ArchivedSection archivedGoals={lists.archivedGoals} archivedProjects={lists.archivedProjects} />
      </main>
      <ProjectTaskNotes />
      <SpaceEditors editor={editor} setEditor={setEditor} />
      {moving && <MoveProjectDialog project={moving} goals={lists.allOrderedGoals} onClose={() => setMovingId(null)} />}
    </div>
  )
}
