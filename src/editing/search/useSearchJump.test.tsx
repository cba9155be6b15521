// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useSearchJump } from './useSearchJump'

it('opens the bucket list for what stands there, as the inbox would not show it', () => {
  const planner = { setShowBucketList: vi.fn(), setMobileActiveTab: vi.fn() }
  const { result } = renderHook(() => useSearchJump(planner as never, vi.fn()))
  const task = { id: 'sail', title: 'Sail to Norway', bucketId: 'b1' as const }
  result.current.handleSpotlightSelect({ task, source: 'inbox', date: '' })
  expect(planner.setShowBucketList).toHaveBeenCalledExactlyOnceWith(true)
  expect(planner.setMobileActiveTab).not.toHaveBeenCalled()
})
