// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Project } from './records'
import { withLaterSessions } from './sessionStamps'
import { useGoalsProjects } from './useGoalsProjects'

// The hook reads what is stored when it starts, so nothing may remain from the test before.
beforeEach(() => localStorage.clear())

/**
 * Each call mounts a hook with state of its own, so two of them can stand for two devices.
 */
const start = () => renderHook(() => useGoalsProjects()).result

// Stored goals or projects switch the feature on by themselves, but a stored "false" outweighs
// them. A list that can't be parsed counts as none and must not throw.
test.each([
  ['nothing stored', {}, false],
  ['a stored project', { 'dar-adarave-projects': '[{"id":"a"}]' }, true],
  [
    'switched off, with goals',
    { 'dar-adarave-goals': '[{"id":"a"}]', 'dar-adarave-goals-projects-enabled': 'false' },
    false,
  ],
  ['an unreadable list', { 'dar-adarave-goals': '[{' }, false],
])('the switch at start: %s', (_, stored, enabled) => {
  for (const [key, text] of Object.entries(stored)) localStorage.setItem(key, text)
  expect(start().current.goalsProjectsEnabled).toBe(enabled)
})

test('the goals space is there only while goals are on', () => {
  const result = start()
  act(() => result.current.setDesktopSpace('goals'))
  expect(result.current.desktopSpace).toBe('calendar')
  // Both changes are made in one step, so the space must be accepted although the switch has not
  // been rendered yet.
  act(() => {
    result.current.setGoalsProjectsEnabled(true)
    result.current.setDesktopSpace('goals')
  })
  expect(result.current.desktopSpace).toBe('goals')
  act(() => result.current.setGoalsProjectsEnabled(false))
  expect(result.current.desktopSpace).toBe('calendar')
})

test('a goal is deleted only when other devices will learn of it', () => {
  const result = start()
  act(() => {
    result.current.addGoal({ title: 'Swim' })
    result.current.addGoal({ title: 'Read' })
  })
  const [swim, read] = result.current.goals
  act(() => void result.current.deleteGoal(swim?.id ?? ''))
  expect(result.current.goals).toEqual([read])
  // The id is recorded under a key of its own, as a goal that is merely absent doesn't tell
  // another device that it was deleted.
  expect(Object.keys(JSON.parse(localStorage.getItem('dar-adarave-deleted-goal-ids') ?? ''))).toEqual([swim?.id])

  // A full storage: the deletion can't be recorded, so deleteGoal has to return false and keep the
  // goal.
  const setItem = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem })
  act(() => expect(result.current.deleteGoal(read?.id ?? '')).toBe(false))
  vi.unstubAllGlobals()
  expect(result.current.goals).toEqual([read])
})

test('a session that was moved or skipped on one device stays so, whatever another changes later in the project', () => {
  const [planner, other] = [start(), start()]
  const date = '2026-03-09'
  act(() => void planner.current.addProject({ title: 'Book', hyperzelvo: { enabled: true } }))
  const [project] = planner.current.projects as [Project]
  // Both devices start from the same copy, so what differs afterwards comes from their own edits.
  act(() => other.current.setProjects([project]))
  act(() =>
    planner.current.updateProject(project.id, {
      hyperzelvo: { enabled: true, scheduledTimeOverrides: { [date]: '12:00' }, skippedDates: ['2026-03-16'] },
    }),
  )
  act(() => other.current.updateProject(project.id, { title: 'Novel' }))
  const [moved, renamed] = [planner, other].map(({ current }) => current.projects[0]) as [Project, Project]
  // The renamed copy comes first and supplies the title, while the moved and skipped dates come
  // from the other through their stamps.
  expect(withLaterSessions(renamed, moved)).toMatchObject({
    title: 'Novel',
    hyperzelvo: { scheduledTimeOverrides: { [date]: '12:00' }, skippedDates: ['2026-03-16'] },
  })

  // And back, which the other device must not take for a date that was never changed.
  act(() => planner.current.updateProject(project.id, { hyperzelvo: { enabled: true } }))
  // The new config leaves both fields out, but joining rebuilds them from the remaining days, so
  // they come back empty and not absent.
  expect(withLaterSessions(moved, planner.current.projects[0] as Project).hyperzelvo).toMatchObject({
    scheduledTimeOverrides: {},
    skippedDates: [],
  })
})

test('sessions that one device has switched on or off stay so, whatever another changes later in the project', () => {
  const [planner, other] = [start(), start()]
  act(() => void planner.current.addProject({ title: 'Book' }))
  const [project] = planner.current.projects as [Project]
  const hyperzelvo = { enabled: true, templateTasks: [{ id: '1', name: 'Read' }] }
  act(() => other.current.setProjects([project]))
  act(() => planner.current.updateProject(project.id, { hyperzelvo }))
  act(() => other.current.updateProject(project.id, { title: 'Novel' }))
  const [on, renamed] = [planner, other].map(({ current }) => current.projects[0]) as [Project, Project]
  // Only one copy has sessions here, so they are taken over or left as a whole, by the later
  // ruleChangedAt.
  const joined = withLaterSessions(renamed, on)
  expect(joined).toMatchObject({ title: 'Novel', hyperzelvo })
  // The rename must not have stamped the sessions: with a later stamp, its lack of them would
  // switch them off here.
  expect(withLaterSessions(on, renamed)).toBe(on)

  // Switching off is a change of the rule too, and its stamp is what lets null win over a config
  // that is still there.
  act(() => planner.current.updateProject(project.id, { hyperzelvo: null }))
  const off = planner.current.projects[0] as Project
  expect(withLaterSessions(joined, off)).toMatchObject({ title: 'Novel', hyperzelvo: null })
  // The other way round, the copy that is already off has the later stamp and is returned as the
  // same object.
  expect(withLaterSessions(off, joined)).toBe(off)
})
