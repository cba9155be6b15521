/*
 * Checks the pure helpers behind goals and plans: period ends, distances between periods, starting
 * a plan, and freeing the plans of an archived goal. Dates are passed in, so no clock has to be
 * faked.
 */
import { expect, it } from 'vitest'
import type { Project } from '../../goals'
import { categoryOf, lastDayOfPeriod, monthsToPlan, openPlansOf, withPlansFreed, withStartedPlan } from './planChanges'

it.each([
  ['month', '2024-02-10', '2024-02-29'],
  ['month', '2025-12-01', '2025-12-31'],
  ['year', '2024-02-10', '2024-12-31'],
] as const)('proposes the last day of the %s of %s', (kind, selectedDay, lastDay) => {
  expect(lastDayOfPeriod(kind, selectedDay)).toBe(lastDay)
})

// The first case is 12 months for the year plus 2 - 11, which makes 3. For a year the months are
// ignored: (2024 - 2026) * 12 is -24.
it.each([
  ['month', '2026-11-30', '2027-02-01', 3],
  ['month', '2026-03-01', '2026-03-31', 0],
  ['year', '2026-03-11', '2024-12-31', -24],
] as const)('leads from the %s of %s to that of a plan for %s', (kind, selectedDay, targetDate, months) => {
  expect(monthsToPlan(kind, selectedDay, targetDate)).toBe(months)
})

it('starts a plan that was made elsewhere, which has no category', () => {
  const meta = withStartedPlan({}, 'a', new Date('2025-03-03T12:00:00Z'))
  expect(meta).toEqual({ a: { started: true, updatedAt: '2025-03-03T12:00:00.000Z' } })
  // Without a stored category the lookup finds nothing and falls back to `shellCategories[5]`.
  expect(categoryOf(meta, 'a').label).toBe('其他')
})

it('lets the plans of an archived goal go on alone, and brings them back with it', () => {
  const plan = (id: string, fields: Partial<Project> = {}): Project => ({ id, title: id, status: 'active', ...fields })
  const plans = [plan('open', { goalId: 'g' }), plan('old', { goalId: 'g', status: 'archived' }), plan('alone')]
  const ids = openPlansOf('g', plans)
  const goalsOf = (list: Project[]) => list.map(({ goalId }) => goalId)
  const freed = withPlansFreed(plans, ids, 'g', true, new Date())
  // Only 'open' is freed. 'old' was archived already, so `openPlansOf` leaves it out and it keeps
  // its goal.
  expect(goalsOf(freed)).toEqual([undefined, 'g', undefined])
  // Going back uses the same ids, so 'alone', which never had a goal, is not drawn in.
  expect(goalsOf(withPlansFreed(freed, ids, 'g', false, new Date()))).toEqual(goalsOf(plans))
})
