// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { StrictMode } from 'react'
import { expect, test } from 'vitest'
import { useSharedState } from '../../core'
import type { Task } from '../../tasks'
import { useTaskFilters } from './useTaskFilters'

function openFilters(tasks: Task[]) {
  return renderHook(
    (props: { tasks: Task[] }) => {
      const [selectedTags, setSelectedTags] = useSharedState<string[]>([])
      const filters = useTaskFilters({
        ...props,
        unscheduledTasks: [],
        recurringTasks: [],
        selectedDate: new Date(2026, 2, 11, 12),
        today: '2026-03-11',
        selectedTags,
        setSelectedTags,
        inboxPriorityFilter: 0,
        hideCompletedInbox: false,
        hideProjectTasksInbox: false,
        hideStandaloneTasksInbox: false,
        inboxTagFilter: [],
        inboxProjectFilter: [],
        goalsProjectsEnabled: true,
        isVisibleForUser: () => true,
      })
      return { ...filters, selectedTags, setSelectedTags }
    },
    { initialProps: { tasks }, wrapper: StrictMode },
  )
}

test('a tag that was hidden stays hidden after the next start, and a new one is shown', () => {
  const { result, rerender } = openFilters([])
  const [known] = result.current.slices
  // What a start loads, before the first tags are there.
  act(() => {
    known?.load('["home","work"]')
    result.current.setSelectedTags(['home'])
  })
  rerender({
    tasks: ['Call #work', 'Sweep #home', 'Dig #garden', 'Rest'].map((title, id) => ({ id, title, date: '2026-03-11' })),
  })
  expect(result.current.selectedTags).toEqual(['home', 'garden'])
  expect(known?.text()).toBe('["garden","home","work"]')
  expect(result.current.filteredTodayTasks.map(task => task.title)).toEqual(['Sweep #home', 'Dig #garden', 'Rest'])
})
