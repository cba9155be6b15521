/*
 * Checks who sees, owns and manages a record against two fixed households, which differ only in
 * whether several users are enabled.
 */
import { expect, it } from 'vitest'
import { isVisibleForUser, managedBy, ownedBy, viewedOwner } from './visibility'

const alone = { multiUserEnabled: false, meUserSyncId: 'me' }
const household = { multiUserEnabled: true, meUserSyncId: 'me' }

it.each([
  [household, ['me', 'you'], true],
  [household, ['you'], false],
  [household, [], true],
  [alone, ['you'], true],
  [{ ...household, meUserSyncId: null }, ['you'], true],
])('%o sees what is assigned to %o: %s', (users, assignedUserSyncIds, isVisible) => {
  expect(isVisibleForUser({ assignedUserSyncIds }, users)).toBe(isVisible)
})

it('shows unowned things to everyone, and lets this device manage them', () => {
  const [mine, yours, nobodys] = [{ ownerSyncId: 'me' }, { ownerSyncId: 'you' }, {}]
  expect([mine, yours, nobodys].map(item => ownedBy(item, household))).toEqual([true, false, true])
  // While 'you' is viewed, the unowned thing falls to 'me', and so is not managed here, although
  // ownedBy counts it as everybody's.
  expect([mine, yours, nobodys].map(item => managedBy(item, household, 'you'))).toEqual([false, true, false])
  expect(managedBy(nobodys, household, 'me')).toBe(true)
})

it('goes back to this device’s user when the viewed one is gone', () => {
  expect(viewedOwner('you', [{ syncId: 'you' }], household)).toBe('you')
  // A deleted user may still stand in the roster, so being listed is not enough to stay the viewed
  // one.
  expect(viewedOwner('you', [{ syncId: 'you', deleted: true }], household)).toBe('me')
})
