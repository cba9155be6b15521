// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useSharedState } from '../../core'
import { useProjectFilter } from './useProjectFilter'

/**
 * Runs the hook over filters stored in shared state. `now` is a function since each render
 * replaces the result: `stored` and `shown` taken before an `act` would be out of date after it.
 */
function open() {
  const hook = renderHook(
    ({ selectedDate }) => {
      // The stored level 2 and the hidden completed tasks differ from the 0 and false that a chip
      // of the whole inbox shows, so the tests can tell the two apart.
      const [inboxPriorityFilter, setInboxPriorityFilter] = useSharedState(2)
      const [hideCompletedInbox, setHideCompletedInbox] = useSharedState(true)
      const [hideProjectTasksInbox, setHideProjectTasksInbox] = useSharedState(true)
      const [hideStandaloneTasksInbox, setHideStandaloneTasksInbox] = useSharedState(false)
      const [inboxProjectFilter, setInboxProjectFilter] = useSharedState<string[]>([])
      const stored = {
        inboxPriorityFilter,
        hideCompletedInbox,
        hideProjectTasksInbox,
        hideStandaloneTasksInbox,
        inboxProjectFilter,
      }
      const shown = useProjectFilter({
        selectedDate,
        storedInboxFilters: {
          ...stored,
          setInboxPriorityFilter,
          setHideCompletedInbox,
          setHideProjectTasksInbox,
          setHideStandaloneTasksInbox,
          setInboxProjectFilter,
        },
      })
      return { stored, shown }
    },
    { initialProps: { selectedDate: new Date(2026, 2, 11, 12) } },
  )
  return {
    now: () => hook.result.current,
    // Months count from 0, so these are days of March.
    choose: (day: number, hour = 12) => hook.rerender({ selectedDate: new Date(2026, 2, day, hour) }),
  }
}

/**
 * Must match the start values in `open`.
 */
const own = { inboxPriorityFilter: 2, hideCompletedInbox: true, inboxProjectFilter: [] }

test('a project’s chip leaves the user’s own inbox filters as they are stored', () => {
  const { now, choose } = open()
  act(() => now().shown.toggleProjectFilter('p', 'wholeInbox'))
  const ofProject = { inboxPriorityFilter: 0, hideCompletedInbox: false, inboxProjectFilter: ['p'] }
  expect(now()).toMatchObject({ stored: own, shown: { projectFilter: 'p', ...ofProject } })
  // A new `Date` object for another hour of the same day keeps the filter; the next day ends it.
  choose(11, 9)
  expect(now().shown.projectFilter).toBe('p')
  choose(12)
  expect(now()).toMatchObject({ stored: own, shown: { projectFilter: null, ...own } })

  // This mode narrows the inbox by project and leaves priority and completed tasks to the user's
  // own filters. The same press again switches it off.
  act(() => now().shown.toggleProjectFilter('p', 'inboxProjects'))
  expect(now().shown).toMatchObject({ ...own, inboxProjectFilter: ['p'] })
  act(() => now().shown.toggleProjectFilter('p', 'inboxProjects'))
  expect(now().shown).toMatchObject({ projectFilter: null, ...own })
})

test('a filter that the user changes meanwhile is stored, and stays', () => {
  const { now, choose } = open()
  act(() => now().shown.toggleProjectFilter('p', 'wholeInbox'))
  // The updater is given the level on show, 0, and not the stored 2. That makes 1; a 3 here would
  // mean that it had started from the stored one.
  act(() => now().shown.setInboxPriorityFilter(level => level + 1))
  expect(now()).toMatchObject({ stored: { ...own, inboxPriorityFilter: 1 }, shown: { inboxPriorityFilter: 1 } })
  // The new day ends the project's filter. Completed tasks are hidden again as stored, but the
  // level stays at 1.
  choose(12)
  expect(now().shown).toMatchObject({ ...own, inboxPriorityFilter: 1 })
})

test('it ends with the last chip that could switch it off', async () => {
  const { now } = open()
  act(() => now().shown.toggleProjectFilter('p', 'wholeInbox'))
  // Each hold returns its own release. With two held, the first release must change nothing.
  const [first, second] = [now().shown.holdProjectFilter(), now().shown.holdProjectFilter()]
  let third = () => {}
  await act(async () => first())
  expect(now().shown.projectFilter).toBe('p')
  // Between these two calls nobody holds the filter, and it must survive that. The async `act`
  // lets pending work finish first, so an end that was merely delayed would show in the check
  // below.
  await act(async () => {
    second()
    // The card stands in another list now.
    third = now().shown.holdProjectFilter()
  })
  expect(now().shown.projectFilter).toBe('p')
  await act(async () => third())
  expect(now()).toMatchObject({ shown: { projectFilter: null, ...own } })
})
