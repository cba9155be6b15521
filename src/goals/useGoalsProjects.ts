/*
 * Keeps the goals, projects and areas in shared state and offers the commands that change them. A
 * command reads the list as it stands through the setter's `now()`, has a helper work out the new
 * list, and hands that back to the setter. Deleting goes in two steps: the tombstone is written
 * first, and the record leaves the list only if that worked. The slices at the end tie the state
 * to its storage keys and name the same tombstone keys that the deletions write, so the two have
 * to stay in step.
 */
import { useEffect, useState } from 'react'
import {
  jsonSlice,
  readFeatureSwitch,
  recordPresence,
  type SharedSetter,
  stampedSetter,
  textSlice,
  useCommands,
  useHandedState,
  useSharedState,
} from '../core'
import { listOf } from '../lib/recordKinds'
import { recordTombstones } from '../platform/tombstones'
import { movedProject, newArea, newGoal, newProject, reorderedAreas, withoutArea, withPatch } from './goalChanges'
import { type Area, areaKind, type Goal, goalKind, type Project, projectKind } from './records'
import { stampSessions } from './sessionStamps'

export const deletedGoalIdsKey = 'dar-adarave-deleted-goal-ids'
export const deletedProjectIdsKey = 'dar-adarave-deleted-project-ids'

const keys = {
  goals: 'dar-adarave-goals',
  projects: 'dar-adarave-projects',
  areas: 'dar-adarave-areas',
  enabled: 'dar-adarave-goals-projects-enabled',
  areaFilter: 'dar-adarave-goals-area-filter',
  viewMode: 'dar-adarave-goals-view-mode',
  deletedAreas: 'dar-adarave-deleted-area-ids',
}

/** The space that the classic desktop layout shows. */
export type DesktopSpace = 'calendar' | 'goals'
type GoalsViewMode = 'list' | 'timeline'

/** What every kind of record here is capable of. */
function listOperations<T extends Goal | Project | Area>(setList: SharedSetter<T[]>, deletedIds: string) {
  // The setter and the tombstone key come in as a pair and must belong to the same kind of record,
  // or a deletion would be noted under the wrong one.
  return {
    // Appends at the end and hands the record back, so that a caller can go on with its fresh id,
    // as the forms do when they link a note.
    add(record: T): T {
      setList([...setList.now(), record])
      return record
    },
    update: (id: string, patch: Partial<T>) => setList(withPatch(setList.now(), id, patch, new Date())),
    /** False when the store has no room for the deletion; the record stays then. */
    remove(id: string): boolean {
      // Looked up before the tombstone is written, because its `updatedAt` goes in there. For an
      // unknown id the tombstone is still written, without a date; the filter then drops nothing
      // and the answer is true.
      const record = setList.now().find(other => other.id === id)
      if (!recordTombstones(deletedIds, [{ id, lastModified: record?.updatedAt }], new Date())) return false
      // Compares the record itself, not its id: of two entries with the same id, just the one
      // found above goes.
      setList(setList.now().filter(other => other !== record))
      return true
    },
  }
}

/** Goals, projects and areas, with their switch and the preferences of their space. */
export function useGoalsProjects() {
  const [goals, setGoals] = useSharedState<Goal[]>([])
  const [projects, setProjects] = useSharedState<Project[]>([])
  const [areas, setAreas] = useSharedState<Area[]>([])
  const [goalsProjectsEnabled, setGoalsProjectsEnabled] = useSharedState(() =>
    readFeatureSwitch(keys.enabled, [keys.goals, keys.projects]),
  )
  /** "all", "uncategorized" or an area's id. */
  const [goalsAreaFilter, setGoalsAreaFilter] = useSharedState('all')
  const [goalsViewMode, setGoalsViewMode] = useSharedState<GoalsViewMode>('list')
  const [desktopSpace, setSpace] = useHandedState<DesktopSpace>('desktopSpace', 'calendar')

  // `setDesktopSpace` guards the way in; this covers the switch going off while the goals are
  // open.
  useEffect(() => {
    if (!goalsProjectsEnabled) setSpace('calendar')
  }, [goalsProjectsEnabled, setSpace])

  const goalList = listOperations(setGoals, deletedGoalIdsKey)
  const projectList = listOperations(setProjects, deletedProjectIdsKey)
  const areaList = listOperations(setAreas, keys.deletedAreas)

  const commands = useCommands({
    addGoal: (fields: Partial<Goal> & { title: string }) =>
      goalList.add(newGoal(fields, crypto.randomUUID(), new Date())),
    updateGoal: goalList.update,
    deleteGoal: goalList.remove,
    addProject: (fields: Partial<Project> & { title: string }) =>
      projectList.add(newProject(fields, crypto.randomUUID(), new Date())),
    updateProject(id: string, patch: Partial<Project>) {
      // `stampSessions` needs the project before and after the change, so the patch is first laid
      // over the whole project. With a patch of just a new status, it still sees the other fields.
      // An id that isn't in the list changes nothing.
      const before = setProjects.now().find(project => project.id === id)
      if (before) projectList.update(id, stampSessions({ ...before, ...patch }, before, new Date()))
    },
    deleteProject: projectList.remove,
    /** For the steps of undo. */
    goalPresence: (id: string) => recordPresence(setGoals, deletedGoalIdsKey, id),
    projectPresence: (id: string) => recordPresence(setProjects, deletedProjectIdsKey, id),
    moveProject: (id: string, goalId: string | null, beforeId: string | null = null) =>
      setProjects(movedProject(setProjects.now(), { id, goalId, beforeId }, setGoals.now(), new Date())),
    addArea: (fields: Partial<Area>) => areaList.add(newArea(setAreas.now(), fields, crypto.randomUUID(), new Date())),
    updateArea: areaList.update,
    // The goals let go of the area only once its deletion has been recorded. On false both lists
    // stay as they were, so no goal loses an area that still exists.
    deleteArea(id: string): boolean {
      const removed = areaList.remove(id)
      if (removed) setGoals(withoutArea(setGoals.now(), id, new Date()))
      return removed
    },
    reorderAreas: (ids: string[]) => setAreas(reorderedAreas(setAreas.now(), ids, new Date())),
    setDesktopSpace(next: DesktopSpace | ((space: DesktopSpace) => DesktopSpace)) {
      const space = typeof next === 'function' ? next(setSpace.now()) : next
      // The calendar can be reached at any time, the goals only while their switch is on;
      // otherwise the request is dropped without a word. The switch is read through `now()`, so
      // the check doesn't depend on which render made this command.
      if (space === 'calendar' || setGoalsProjectsEnabled.now()) setSpace(space)
    },
  })

  return {
    goals,
    setGoals,
    projects,
    setProjects,
    areas,
    setAreas,
    goalsProjectsEnabled,
    setGoalsProjectsEnabled: useState(() => stampedSetter(setGoalsProjectsEnabled, `${keys.enabled}-updated-at`))[0],
    goalsAreaFilter,
    setGoalsAreaFilter,
    goalsViewMode,
    setGoalsViewMode,
    desktopSpace,
    ...commands,
    slices: [
      jsonSlice(keys.goals, setGoals, { deletedIds: deletedGoalIdsKey, kind: listOf(goalKind) }),
      jsonSlice(keys.projects, setProjects, { deletedIds: deletedProjectIdsKey, kind: listOf(projectKind) }),
      jsonSlice(keys.areas, setAreas, { deletedIds: keys.deletedAreas, kind: listOf(areaKind) }),
      jsonSlice(keys.enabled, setGoalsProjectsEnabled),
      { ...textSlice(keys.areaFilter, setGoalsAreaFilter), deviceOnly: true },
      { ...textSlice(keys.viewMode, setGoalsViewMode), deviceOnly: true },
    ],
  }
}
