// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { startTranslation } from '../core/translation'
import { usePlanner } from './App'

vi.mock('../core/pageParameters', async importActual => {
  const actual = await importActual<typeof import('../core/pageParameters')>()
  return { ...actual, pageParameters: { ...actual.pageParameters, layout: 'classic' } }
})

const task = { id: 'a', title: 'Lunch', date: '2026-03-11', startTime: '12:00', duration: 30 }
const series = { ...task, completedDates: [], recurrence: { type: 'weekly', startDate: '2026-03-04' } }
const example = { isExample: true }

function open(stored: Record<string, object[]>) {
  for (const [list, records] of Object.entries(stored)) {
    localStorage.setItem(`dar-adarave-${list}`, JSON.stringify(records))
  }
  return renderHook(() => usePlanner())
}

beforeAll(() => startTranslation())
beforeEach(() => localStorage.clear())

it.each([
  ['nothing', {}, true],
  ['examples', { tasks: [{ ...task, ...example }], 'recurring-tasks': [{ ...series, ...example }] }, true],
  ['an event of a calendar', { tasks: [{ ...task, imported: true }] }, true],
  ['a deleted task', { 'recycle-bin': [task] }, true],
  ['a done task', { tasks: [{ ...task, completed: true }] }, false],
  ['a series', { 'recurring-tasks': [series] }, false],
])('whoever has %s is welcomed: %o', (_, stored, isWelcomed) => {
  const { result, unmount } = open(stored)
  expect(result.current.app.showWelcome).toBe(isWelcomed)
  expect(localStorage.getItem('welcomeDismissed')).toBe(isWelcomed ? null : 'true')
  unmount()
})

it('"I’m good to go" takes the examples away, and nothing else', () => {
  const own = { ...task, id: 'own' }
  const { result, unmount } = open({
    tasks: [own, { ...task, ...example }],
    'recycle-bin': [{ ...task, id: 'b', ...example }],
    'recurring-tasks': [{ ...series, id: 'c', ...example }],
  })
  expect(result.current.app.showGettingStarted).toBe(true)
  act(() => result.current.app.finishGettingStarted())
  const { tasks, recycleBin, recurringTasks, showGettingStarted } = result.current.app
  expect([tasks.map(({ id }) => id), recycleBin, recurringTasks, showGettingStarted]).toEqual([['own'], [], [], false])
  expect(localStorage.getItem('gettingStartedDismissed')).toBe('true')
  unmount()
})
