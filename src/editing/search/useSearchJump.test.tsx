// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useSearchJump } from './useSearchJump'

// Its timer would outlive the test, and look for a document that is gone.
vi.mock('../revealTask', () => ({ revealTask: vi.fn(), useMissedTask: vi.fn() }))

// The planner has only the functions this path may use; a call to any other would throw.
it('opens the bucket list for what stands there, as the inbox would not show it', () => {
  const planner = { setDuzaruzProjectId: vi.fn(), setShowBucketList: vi.fn(), setMobileActiveTab: vi.fn() }
  const { result } = renderHook(() => useSearchJump(planner as never, vi.fn()))
  const task = { id: 'sail', title: 'Sail to Norway', bucketId: 'b1' as const }
  result.current.handleSpotlightSelect({ task, source: 'inbox', date: '' })
  // Exactly once matters: the usual way to reveal a task also closes the bucket list, which would
  // show up here as a second call with false.
  expect(planner.setShowBucketList).toHaveBeenCalledExactlyOnceWith(true)
  expect(planner.setMobileActiveTab).not.toHaveBeenCalled()
})

// The task has neither a bucket nor a project, so the jump takes the inbox path. That path sets
// the space and the tabs, empties the project filter, and closes what may cover the inbox.
it('leaves the goals space and a project for what waits in the inbox', () => {
  const planner = {
    setDesktopSpace: vi.fn(),
    setDuzaruzProjectId: vi.fn(),
    setShowBucketList: vi.fn(),
    setMobileActiveTab: vi.fn(),
    setTabletActiveTab: vi.fn(),
    setInboxProjectFilter: vi.fn(),
  }
  const { result } = renderHook(() => useSearchJump(planner as never, vi.fn()))
  result.current.handleSpotlightSelect({ task: { id: 'milk', title: 'Buy milk' }, source: 'inbox', date: '' })
  expect(planner.setDesktopSpace).toHaveBeenCalledExactlyOnceWith('calendar')
  expect(planner.setDuzaruzProjectId).toHaveBeenCalledExactlyOnceWith(null)
})
