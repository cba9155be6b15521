// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useRoutineChoices } from './useRoutineChoices'

const stretch = { id: 'a', name: 'Stretch' }
/**
 * Both mocked contexts return this one object, so changing it and rendering again acts like a
 * change in the planner.
 */
const planner = {
  routineDefinitions: { everyday: [stretch] },
  allTodayRoutines: [],
  applyRoutineChoices: vi.fn(() => true),
  ownedBy: () => true,
  markOnboardingStep() {},
}
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => planner,
  useFeatureContext: () => planner,
}))

it('forgets a picked routine that is deleted before the day is settled', () => {
  const { result, rerender } = renderHook(useRoutineChoices)
  act(() => result.current.toggle(stretch, 'everyday'))
  expect(result.current.picked).toMatchObject([stretch])
  // The draft still holds the choice; it is filtered out because its id is no longer known.
  planner.routineDefinitions.everyday = []
  rerender()
  expect(result.current.picked).toEqual([])
  act(() => result.current.apply())
  // The date is undefined because the planner here has no routinesDate.
  expect(planner.applyRoutineChoices).toHaveBeenCalledWith(new Map(), undefined)
})
