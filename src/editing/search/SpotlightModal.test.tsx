// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { flushSync } from 'react-dom'
import { afterEach, expect, it, vi } from 'vitest'
import { peekTaskEvent } from '../../lib/taskLinks'
import { SpotlightModal } from './SpotlightModal'

/**
 * Hoisted, since `vi.mock` is moved above the imports and its factories hand this out. The tests
 * share the one object, and `clearAllMocks` clears only the calls, so a changed field stays
 * changed for the tests after it.
 */
const planner = vi.hoisted(() => {
  const dailyNotes = { '2099-01-01': { text: 'Swam a mile', lastModified: '2099-01-01T12:00:00.000Z' } }
  return {
    showAddTask: false,
    tasks: [{ id: 'a', title: 'Swim' }],
    unscheduledTasks: [{ id: 'b', title: 'Swim again' }],
    recurringTasks: [{ id: 'c', title: 'Swimming', recurrence: { type: 'daily', startDate: '2099-01-01' } }],
    recycleBin: [],
    dailyNotes,
    storedNotes: dailyNotes,
    spotlightQuery: 'swim',
    setShowSpotlight: vi.fn(),
    handleSpotlightSelect: vi.fn(),
  }
})
const sync = vi.hoisted(() => ({ obsidianConfig: { enabled: false } }))
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => planner,
  useSyncContext: () => sync,
  useWatched: (value: unknown) => value,
  useFeatureContext: () => ({ isVisibleForUser: () => true, setShowDayDial: vi.fn() }),
}))
vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key }) }))
afterEach(() => {
  cleanup()
  vi.clearAllMocks()
})

function chooseAfter(steps: number, ...more: object[]) {
  render(<SpotlightModal />)
  const field = screen.getByRole('combobox')
  for (let step = 0; step < steps; step++) fireEvent.keyDown(field, { key: 'ArrowDown' })
  for (const init of more) fireEvent.keyDown(field, { key: 'Enter', ...init })
}

it('goes to the selected result, and never past the last', () => {
  // Three results are found, so nine steps stop at index 2, the series. The first Enter belongs to
  // a composition and is ignored; only the second chooses.
  chooseAfter(9, { isComposing: true }, {})
  expect(planner.handleSpotlightSelect.mock.calls).toMatchObject([[{ source: 'recurring', task: { id: 'c' } }]])
  expect(planner.setShowSpotlight).toHaveBeenCalledExactlyOnceWith(false)
})

it('takes Enter for what was typed, although the list is still that of the letters before', () => {
  planner.spotlightQuery = 'swim again'
  const { rerender } = render(<SpotlightModal />)
  planner.spotlightQuery = 'swim'
  act(() => {
    // Flushed at once, the new query is rendered while its deferred copy still holds the old one.
    // `act` would let the list catch up at its end, so the checks stand inside it.
    flushSync(() => rerender(<SpotlightModal />))
    expect(screen.getByRole('option').textContent).toContain('Swim again')
    // Enter searches anew for swim and takes the first result, not the one shown.
    fireEvent.keyDown(screen.getByRole('combobox'), { key: 'Enter' })
  })
  expect(planner.handleSpotlightSelect.mock.calls).toMatchObject([[{ task: { id: 'a' } }]])
})

it('finds daily notes, but for those of a vault', () => {
  planner.spotlightQuery = 'mile'
  const { rerender } = render(<SpotlightModal />)
  expect(screen.getByRole('option').textContent).toContain('Swam a mile')
  sync.obsidianConfig = { enabled: true }
  // Another key mounts the modal anew, with nothing kept from the search before.
  rerender(<SpotlightModal key="later" />)
  expect(screen.queryByRole('option')).toBeNull()
  // The next test counts on this query.
  planner.spotlightQuery = 'swim'
})

it('shows a task in a peek while the form covers the views', () => {
  planner.showAddTask = true
  const peeked = vi.fn()
  window.addEventListener(peekTaskEvent, event => peeked((event as CustomEvent).detail.id))
  chooseAfter(2, {})
  // The recurring result is the series; the peek needs one occurrence, here the first, as the
  // series starts in 2099.
  expect(peeked).toHaveBeenCalledExactlyOnceWith('recurring-c-2099-01-01')
  expect(planner.handleSpotlightSelect).not.toHaveBeenCalled()
})
