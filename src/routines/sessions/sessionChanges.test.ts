/*
 * Checks the pure functions that change a session's config. Completing a date twice must hand back
 * the same object, a completion may count for some users and not for others, and cancelling works
 * differently for a session that happens once.
 */
import { expect, it } from 'vitest'
import { withCompletion, withoutSession } from './sessionChanges'

const date = '2026-03-11'
const figures = { tasksCompleted: 1, tasksTotal: 2, elapsedSeconds: 60, cycleCount: 0 }

it('completes a date once', () => {
  const done = withCompletion({ enabled: true }, date, figures, new Date('2026-03-11T10:00:00Z'))
  expect(done.completions).toEqual([{ date, completedAt: '2026-03-11T10:00:00.000Z', ...figures }])
  // `toBe` asks for identity, because useProjectSession saves nothing when the config comes back
  // unchanged.
  expect(withCompletion(done, date, figures, new Date())).toBe(done)
})

it('is over for one user while others go on, who end it for themselves', () => {
  const isAnns = ({ assignedUserSyncIds: people = [] }: { assignedUserSyncIds?: string[] }) =>
    !people.length || people.includes('ann')
  const isBos = ({ assignedUserSyncIds: people = [] }: { assignedUserSyncIds?: string[] }) =>
    !people.length || people.includes('bo')
  const anns = withCompletion({ enabled: true }, date, figures, new Date(), { isVisibleForUser: isAnns, own: ['ann'] })
  expect(withCompletion(anns, date, figures, new Date(), { isVisibleForUser: isAnns })).toBe(anns)
  // Ann's record is hidden from Bo, so a second one joins it for the same date. Without `own` it
  // names nobody, hence the `undefined`.
  const all = withCompletion(anns, date, figures, new Date(), { isVisibleForUser: isBos })
  expect(all.completions?.map(({ assignedUserSyncIds }) => assignedUserSyncIds)).toEqual([['ann'], undefined])
})

// An absent `isRecurring` counts as recurring; `false` alone switches the whole config off.
// Cancelling a date again doesn't list it twice.
it.each([
  ['a weekly one', { isRecurring: true }, { enabled: true, skippedDates: [date] }],
  ['one that does not say how often', {}, { enabled: true, skippedDates: [date] }],
  ['one that is cancelled already', { skippedDates: [date] }, { enabled: true, skippedDates: [date] }],
  ['one that happens once', { isRecurring: false }, { enabled: false }],
])('cancels %s', (_, config, expected) => {
  expect(withoutSession({ enabled: true, ...config }, date)).toMatchObject(expected)
})
