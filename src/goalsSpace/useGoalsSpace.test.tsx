// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { addDeepLinkRoutes, followDeepLink } from '../core'
import { useGoalsSpace } from './useGoalsSpace'

it('leads a link to a goal to the layout that is open, while goals are on', () => {
  // Read through `now()` at each call, so changing it reaches the hook that is already rendered.
  let isOn = false
  const input = {
    isMobile: true,
    setGoalsProjectsEnabled: { now: () => isOn },
    setMobileActiveTab: vi.fn(),
    setMobileSettingsView: vi.fn(),
    setDesktopSpace: vi.fn(),
    setShowDayDial: vi.fn(),
  }
  renderHook(() => useGoalsSpace(input as never))
  const plan = vi.fn()
  // Takes the place of the calm layout's dialog: the hook passes each goal it opens on as a "plan"
  // link, whose query arrives here as `kind` and `id`.
  addDeepLinkRoutes({ plan })
  act(() => followDeepLink('tolvane://goal?id=garden'))
  expect(plan).not.toHaveBeenCalled()
  isOn = true
  act(() => followDeepLink('tolvane://goal?id=garden'))
  expect(plan).toHaveBeenCalledExactlyOnceWith({ kind: 'goal', id: 'garden' })
  expect(input.setMobileActiveTab).toHaveBeenCalledExactlyOnceWith('goals')
})
