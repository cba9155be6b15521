import { expect, it } from 'vitest'
import { categoryOf, lastDayOfPeriod, withStartedPlan } from './planChanges'

it.each([
  ['month', '2024-02-10', '2024-02-29'],
  ['month', '2025-12-01', '2025-12-31'],
  ['year', '2024-02-10', '2024-12-31'],
] as const)('proposes the last day of the %s of %s', (kind, selectedDay, lastDay) => {
  expect(lastDayOfPeriod(kind, selectedDay)).toBe(lastDay)
})

it('starts a plan that was made elsewhere, which has no category', () => {
  const meta = withStartedPlan({}, 'a', new Date('2025-03-03T12:00:00Z'))
  expect(meta).toEqual({ a: { started: true, updatedAt: '2025-03-03T12:00:00.000Z' } })
  expect(categoryOf(meta, 'a').label).toBe('其他')
})
