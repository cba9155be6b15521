// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { usePhoneSearch } from './usePhoneSearch'

// Yesterday's, completed and imported tasks stay out. The emoji takes two code units and begins at
// the 500th, so the cut would leave half of it; that half is dropped.
it('has the phone find what is still to be done, until the planner goes', () => {
  vi.useFakeTimers()
  const indexSpotlight = vi.fn()
  vi.stubGlobal('TolvaneNative', { indexSpotlight })
  const { unmount } = renderHook(() =>
    usePhoneSearch({
      dataLoaded: true,
      today: '2025-06-10',
      tasks: [
        { id: 1, title: 'Swim #sport', date: '2025-06-10', notes: `${'x'.repeat(499)}🌿` },
        { id: 2, title: 'Yesterday', date: '2025-06-09' },
        { id: 3, title: 'Done', date: '2025-06-11', completed: true },
        { id: 4, title: 'Meeting', date: '2025-06-11', imported: true, _native: true },
      ],
      unscheduledTasks: [
        { id: 'a', title: 'Ideas' },
        { id: 'b', title: 'Archived', archived: true },
        { id: 'c', title: 'Of somebody else' },
      ],
      // Hides one inbox task by its id, so visibility is checked apart from date and completion.
      isVisibleForUser: item => !('id' in item && item.id === 'c'),
    }),
  )
  // The index is sent from a timer. It has to run before the unmount, which sends an empty list
  // just when something was told.
  vi.runAllTimers()
  unmount()
  expect(indexSpotlight.mock.calls.map(([text]) => JSON.parse(text))).toEqual([
    [
      { id: '1', title: 'Swim', date: '2025-06-10', notes: 'x'.repeat(499) },
      { id: 'a', title: 'Ideas' },
    ],
    [],
  ])
})
