// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { StrictMode } from 'react'
import { expect, test } from 'vitest'
import { useSharedState } from '../../core'
import type { Goal, Project } from '../../goals'
import type { Task, VisibilityTest } from '../../tasks'
import { useTaskFilters } from './useTaskFilters'

/**
 * Made once, outside the hook: a filter that is a new array at every render would count as changed
 * and take back what showAdded has let through.
 */
const none: never[] = []
/**
 * Visibility is one of those filters too, so the default is also a single function.
 */
const isVisibleForUser = () => true

interface Shown {
  tasks: Task[]
  unscheduledTasks?: Task[]
  projectFilter?: string | null
  inboxPriorityFilter?: number
  hideProjectTasksInbox?: boolean
  projects?: Project[]
  goals?: Goal[]
  isVisibleForUser?: VisibilityTest
}

/**
 * Renders the hook with a real shared selection. Each rerender replaces all props, and what it
 * leaves out falls back to the defaults below.
 */
function openFilters(tasks: Task[]) {
  return renderHook(
    (props: Shown) => {
      const [selectedTags, setSelectedTags] = useSharedState<string[]>([])
      const filters = useTaskFilters({
        unscheduledTasks: none,
        projects: none,
        goals: none,
        recurringTasks: [],
        selectedDate: new Date(2026, 2, 11, 12),
        today: '2026-03-11',
        selectedTags,
        setSelectedTags,
        inboxPriorityFilter: 0,
        hideCompletedInbox: false,
        hideProjectTasksInbox: false,
        hideStandaloneTasksInbox: false,
        inboxTagFilter: none,
        inboxProjectFilter: none,
        goalsProjectsEnabled: true,
        isVisibleForUser,
        projectFilter: null,
        ...props,
      })
      return { ...filters, selectedTags, setSelectedTags }
    },
    { initialProps: { tasks } as Shown, wrapper: StrictMode },
  )
}

test('a tag that was hidden stays hidden after the next start, and a new one is shown', () => {
  const { result, rerender } = openFilters([])
  // The slice of the known tags, through which a test can load and read what is stored.
  const [known] = result.current.slices
  // What a start loads, before the first tags are there.
  act(() => {
    // No task has a tag yet, so the effect has left the known tags alone and this loaded value
    // stands.
    known?.load('["home","work"]')
    result.current.setSelectedTags(['home'])
  })
  rerender({
    tasks: ['Call #work', 'Sweep #home', 'Dig #garden', 'Rest'].map((title, id) => ({ id, title, date: '2026-03-11' })),
  })
  // 'work' is known but not selected, which means hidden. 'garden' is not known, so it joins.
  expect(result.current.selectedTags).toEqual(['home', 'garden'])
  expect(known?.text()).toBe('["garden","home","work"]')
  // A task without tags isn't affected by the selection.
  expect(result.current.filteredTodayTasks.map(task => task.title)).toEqual(['Sweep #home', 'Dig #garden', 'Rest'])
})

test('a new task that the filters hide is shown until they change', () => {
  const { result, rerender } = openFilters([])
  // Hidden in three ways below: it has no priority, its project isn't the chosen one and its tag
  // gets deselected.
  const added = { id: 'new', title: 'Call #work', date: '2026-03-11', projectId: 'house' }
  const shown = () => {
    const { filteredUnscheduledTasks, filterByTags, isOfShownProject } = result.current
    return [filteredUnscheduledTasks.length, filterByTags([added]).length, isOfShownProject(added)]
  }
  const lists = { tasks: [{ id: 'old', title: 'Write #work' }], unscheduledTasks: [added] }
  rerender({ ...lists, inboxPriorityFilter: 2, projectFilter: 'garden' })
  // Has to follow the rerender, which brings #work into use and thereby into the selection.
  act(() => result.current.setSelectedTags([]))
  expect(shown()).toEqual([0, 0, false])
  act(() => result.current.showAdded(added))
  // One call lets the task through all three filters.
  expect(shown()).toEqual([1, 1, true])
  // Just the lowest priority changes, from 2 to 3, and that already ends the exception.
  rerender({ ...lists, inboxPriorityFilter: 3, projectFilter: 'garden' })
  expect(shown()).toEqual([0, 0, false])
})

test('a task of a project that the user can see nowhere is in the inbox', () => {
  const { result, rerender } = openFilters([])
  rerender({
    tasks: [],
    unscheduledTasks: ['mine', 'theirs', 'ofOldGoal'].map(id => ({ id, title: id, projectId: id })),
    projects: ['mine', 'theirs', 'ofOldGoal'].map(id => ({
      id,
      title: id,
      status: 'active',
      goalId: id,
      assignedUserSyncIds: [id],
    })),
    goals: [{ id: 'ofOldGoal', title: '', status: 'archived' }],
    hideProjectTasksInbox: true,
    // The tasks themselves are assigned to nobody and so visible; this hides the project 'theirs'.
    isVisibleForUser: ({ assignedUserSyncIds }) => !assignedUserSyncIds?.includes('theirs'),
  })
  // 'mine' is in a project on view, so hiding project tasks removes it. The project of 'ofOldGoal'
  // is out of sight with its archived goal, so its task counts as standalone, like that of
  // 'theirs'.
  expect(result.current.filteredUnscheduledTasks.map(({ id }) => id)).toEqual(['theirs', 'ofOldGoal'])
})
