// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useOnboarding } from './useOnboarding'

test('a first step is noted once', () => {
  const { result } = renderHook(() => useOnboarding())
  // The first mark copies the progress object with one flag turned on, so exactly one value is
  // true. The second finds the flag set and hands back the same object, which is why toBe can
  // compare identity.
  act(() => result.current.markOnboardingStep('hasUsedTags'))
  const noted = result.current.onboardingProgress
  expect(Object.values(noted).filter(Boolean)).toHaveLength(1)
  act(() => result.current.markOnboardingStep('hasUsedTags'))
  expect(result.current.onboardingProgress).toBe(noted)
})

test('the card’s dismissal is stored, its return is not', () => {
  const { result } = renderHook(() => useOnboarding())
  // Looks the slice up anew at each call. With no argument, its text() falls back to the
  // dismissal's current state.
  const text = () => result.current.slices.find(({ key }) => key === 'gettingStartedDismissed')?.text()
  act(() => result.current.setGettingStartedDismissed(true))
  expect(text()).toBe('true')
  act(() => result.current.setGettingStartedDismissed(false))
  expect(text()).toBeNull()
})
