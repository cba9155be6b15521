// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useCorners } from './useCorners'

const task = (id: string, owner: string) => ({ id, title: id, projectId: 'house', assignedUserSyncIds: [owner] })
const planner = vi.hoisted(() => ({ now: {} as object }))
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => planner.now,
  useFeatureContext: () => planner.now,
}))

it('counts and lists of a project what the user may see', () => {
  planner.now = {
    tasks: [task('paint', 'ann'), task('gift for Ann', 'bo')],
    unscheduledTasks: [task('lamp', 'ann'), task('ring', 'bo')],
    dialCorners: ['project:house'],
    goalsProjectsEnabled: true,
    projects: [{ id: 'house', title: 'House' }],
    isVisibleForUser: (item: { assignedUserSyncIds: string[] }) => item.assignedUserSyncIds.includes('ann'),
  }
  const { result } = renderHook(() => useCorners('2025-03-03', [], true))
  expect(result.current).toMatchObject([{ total: 2, remaining: [{ id: 'paint' }, { id: 'lamp' }] }])
})
