// @vitest-environment happy-dom
import { expect, it, test } from 'vitest'
import type { Task } from '../tasks'
import {
  buildCalendarProjection,
  isProjectableEvent,
  loadProjectionCache,
  projectionFingerprint,
  readProjectionCache,
  saveProjectionCache,
  updateProjectionCache,
  writeProjectionDays,
} from './projection'

const now = new Date('2026-03-11T09:00:00Z')
const today = '2026-03-11'
const event = (id: string, more: Partial<Task> = {}): Task => ({ id, title: id, date: today, imported: true, ...more })
const empty = { v: 1 as const, days: {} }

test.each([
  ['of the device', { _native: true }, [true, true]],
  ['of a feed', { importSource: 'sync' }, [true, true]],
  ['from a file', { importSource: 'file' }, [false, false]],
  ['on a to-do list', { importSource: 'sync', isTaskCalendar: true }, [false, true]],
  ['without a date', { _native: true, date: null }, [false, false]],
])('an item %s stays with its device, alone or in a household', (_, more, expected) => {
  expect([false, true].map(multiUserEnabled => isProjectableEvent(event('a', more), { multiUserEnabled }))).toEqual(
    expected,
  )
})

it('keeps what a failed feed had, and replaces the others', () => {
  const items = [event('work', { feedId: 'work' }), event('main')]
  const range = { from: today, to: '2026-03-12', now }
  const cache = updateProjectionCache(empty, items, range)
  const next = updateProjectionCache(cache, [event('news')], { ...range, keepFeedIds: ['work'] })
  saveProjectionCache(
    writeProjectionDays(next, ['2026-04-20'], [event('far', { date: '2026-04-20', _native: true })], { now }),
  )
  const { tasks, days } = readProjectionCache(loadProjectionCache(), { from: today, to: '2026-12-31' })
  expect(tasks.map(({ id }) => id)).toEqual(['work', 'news', 'far'])
  expect(Object.keys(days)).toEqual([today, '2026-03-12', '2026-04-20'])
  localStorage.setItem('tolvane-calendar-projection-cache', '{"v":2,"days":{}}')
  expect(loadProjectionCache()).toEqual(empty)
})

it('tells of five weeks around today, in a lasting order', () => {
  const items = [
    event('far', { date: '2026-04-16' }),
    event('b', { isAllDay: true, startTime: '00:00', nativeCalendarColor: '#123456', _native: true }),
    event('a', { startTime: '10:00', duration: 30, location: 'Hall' }),
    event('last', { date: '2026-04-15' }),
  ]
  const options = { today, deviceId: 'desk', days: { [today]: 'now', '2026-04-16': 'now' } }
  const projection = buildCalendarProjection(items, { ...options, now })
  expect(projection.events.map(({ id, startTime, color }) => [id, startTime, color])).toEqual([
    ['a', '10:00', null],
    ['b', null, '#123456'],
    ['last', null, null],
  ])
  expect(projection.days).toEqual({ [today]: 'now' })
  const later = buildCalendarProjection(items.toReversed(), { ...options, now: new Date() })
  expect(projectionFingerprint(later)).toBe(projectionFingerprint(projection))
})
