import { useEffect, useMemo, useState } from 'react'
import { useAppContext, useFeatureContext } from '../core'
import { goalIdOf } from '../goals'
import type { RoadmapRange } from './roadmap/roadmapModel'
import type { SpaceTab } from './sidebar/GoalsTabs'
import { type ProjectsFilter, selectedGoalOf, spaceLists } from './spaceLists'

/** Brings a card or tile into sight once it is drawn, which on another tab takes a second frame. */
function scrollTo(mark: 'project-id' | 'goal-tile', id: string) {
  const scroll = () =>
    document
      .querySelector(`[data-${mark}="${CSS.escape(id)}"]`)
      ?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  requestAnimationFrame(() => requestAnimationFrame(scroll))
}

/** What the space shows and what is chosen in it, at the desk and on the phone. */
export function useSpaceScreen() {
  const { today } = useAppContext()
  const feature = useFeatureContext()
  const { goals, projects, areas, goalsAreaFilter, setGoalsAreaFilter, goalsViewMode, isVisibleForUser } = feature
  const [tab, setTab] = useState<SpaceTab>('goals')
  const [selectedGoalId, setSelectedGoalId] = useState<string | null>(null)
  const [roadmapGoalId, setRoadmapGoalId] = useState<string | null>(null)
  const [range, setRange] = useState<RoadmapRange>('6m')
  const [focusedProjectId, setFocusedProjectId] = useState<string | null>(null)
  const [projectsFilter, setProjectsFilter] = useState<ProjectsFilter>('open')
  const [query, setQuery] = useState('')

  const lists = useMemo(
    () =>
      spaceLists({
        goals: goals.filter(isVisibleForUser),
        projects: projects.filter(isVisibleForUser),
        allGoals: goals,
        areas,
        areaFilter: goalsAreaFilter,
        projectsFilter,
        query,
        today,
      }),
    [goals, projects, areas, goalsAreaFilter, projectsFilter, query, today, isVisibleForUser],
  )
  const selected = selectedGoalOf(lists.orderedGoals, selectedGoalId, today)
  // Once shown, a goal stays: somebody may be typing beneath it when another one comes first.
  if (selected && selected.id !== selectedGoalId) setSelectedGoalId(selected.id)

  // The area that the space was narrowed to may be deleted here or elsewhere.
  const isLostFilter =
    !['all', 'uncategorized', ''].includes(goalsAreaFilter) && !areas.some(({ id }) => id === goalsAreaFilter)
  useEffect(() => {
    if (isLostFilter) setGoalsAreaFilter('all')
  }, [isLostFilter, setGoalsAreaFilter])

  // Picked is only what the roadmap shows: back in it, the goal of last time would lie open beneath.
  const isPicked = goalsViewMode === 'timeline' && lists.filteredGoals.some(({ id }) => id === roadmapGoalId)
  useEffect(() => {
    if (!isPicked) setRoadmapGoalId(null)
  }, [isPicked])

  function selectGoal(id: string) {
    setSelectedGoalId(id)
    setFocusedProjectId(null)
    if (goalsViewMode === 'timeline') setRoadmapGoalId(id)
    scrollTo('goal-tile', id)
  }
  function focusProject(id: string) {
    setFocusedProjectId(id)
    scrollTo('project-id', id)
  }
  const toggleRoadmapGoal = (id: string) => setRoadmapGoalId(present => (present === id ? null : id))

  /** Shows a goal whatever the filters were. Answers whether there is such a goal. */
  function revealGoal(id: string): boolean {
    if (!lists.shownGoals.some(goal => goal.id === id)) return false
    setTab('goals')
    selectGoal(id)
    if (!lists.filteredGoals.some(goal => goal.id === id)) setGoalsAreaFilter('all')
    return true
  }
  function revealProject(id: string): void {
    const project = lists.shownProjects.find(other => other.id === id)
    if (!project) return
    const goalId = goalIdOf(project, goals)
    if (goalId) {
      if (!revealGoal(goalId)) return
    } else {
      setTab('projects')
      if (!lists.listedProjects.includes(project)) {
        setProjectsFilter(project.status === 'completed' ? 'completed' : 'open')
        setQuery('')
      }
    }
    focusProject(id)
  }
  return {
    lists,
    tab,
    setTab,
    selected,
    selectGoal,
    roadmapGoalId,
    toggleRoadmapGoal,
    range,
    setRange,
    focusedProjectId,
    setFocusedProjectId,
    focusProject,
    projectsFilter,
    setProjectsFilter,
    query,
    setQuery,
    revealGoal,
    revealProject,
  }
}

export type SpaceScreen = ReturnType<typeof useSpaceScreen>
