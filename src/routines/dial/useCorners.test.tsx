// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useCorners } from './useCorners'

const task = (id: string, owner: string) => ({ id, title: id, projectId: 'house', assignedUserSyncIds: [owner] })
/**
 * vi.mock is lifted above the imports, so the object that its factory uses must be hoisted as
 * well. Each test fills it before it renders the hook.
 */
const planner = vi.hoisted(() => ({ now: {} as object }))
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => planner.now,
  useFeatureContext: () => planner.now,
}))

/**
 * What has no list of assigned users counts as visible, which is why House needs none.
 */
const annsEyes = {
  isVisibleForUser: ({ assignedUserSyncIds = ['ann'] }: { assignedUserSyncIds?: string[] }) =>
    assignedUserSyncIds.includes('ann'),
}

it('counts and lists of a project what the user may see', () => {
  planner.now = {
    ...annsEyes,
    tasks: [task('paint', 'ann'), task('gift for Ann', 'bo')],
    unscheduledTasks: [task('lamp', 'ann'), task('ring', 'bo')],
    dialCorners: ['project:house'],
    goalsProjectsEnabled: true,
    projects: [{ id: 'house', title: 'House' }],
  }
  const { result } = renderHook(() => useCorners('2025-03-03', [], true))
  // Neither task has a date, so the sort leaves them as they came: scheduled tasks first, then
  // unscheduled ones.
  expect(result.current).toMatchObject([{ total: 2, remaining: [{ id: 'paint' }, { id: 'lamp' }] }])
})

it('names no project that is for others alone', () => {
  const times = { startTime: '09:00', duration: 30 }
  planner.now = {
    ...annsEyes,
    tasks: [],
    unscheduledTasks: [],
    dialCorners: ['aligned', 'project:party'],
    goalsProjectsEnabled: true,
    projects: [
      { id: 'house', title: 'House' },
      { id: 'party', title: 'Party for Ann', assignedUserSyncIds: ['bo'] },
    ],
  }
  const ofDay = ['house', 'party'].map(projectId => ({ id: projectId, title: projectId, projectId, ...times }))
  const { result } = renderHook(() => useCorners('2025-03-03', ofDay, true))
  // The party task still counts as planned time, but its project was filtered out before the
  // minutes were matched, so it lands among the unaligned and its title is all that shows.
  expect(result.current).toMatchObject([{ byProject: [{ title: 'House' }], unaligned: [{ id: 'party' }] }, null])
})
