/*
 * Checks who sees, owns and manages things in a shared household, looking through the eyes of
 * `me`. Removed people count as nobody, while ids not known yet still count as somebody.
 */
import { expect, it } from 'vitest'
import { isVisibleForUser, managedBy, ownedBy, viewedOwner } from './visibility'

const household = { multiUserEnabled: true, viewerSyncId: 'me', goneUsers: new Set(['gone', 'left']) }
const alone = { ...household, multiUserEnabled: false }

it.each([
  [household, ['me', 'you'], true],
  [household, ['you'], false],
  [household, [], true],
  [household, ['gone', 'left'], true],
  [household, ['gone', 'you'], false],
  [household, ['not known yet'], false],
  [alone, ['you'], true],
  [{ ...household, viewerSyncId: null }, ['you'], true],
])('%o sees what is assigned to %o: %s', (users, assignedUserSyncIds, isVisible) => {
  expect(isVisibleForUser({ assignedUserSyncIds }, users)).toBe(isVisible)
})

it('shows unowned things to everyone, and lets this device manage them', () => {
  const items = ['me', 'you', undefined, 'gone'].map(ownerSyncId => ({ ownerSyncId }))
  // The last one's owner was removed, so it is as unowned as the third.
  expect(items.map(item => ownedBy(item, household))).toEqual([true, false, true, true])
  // Unowned things fall to the viewer `me`, not to whoever is asked about.
  expect(items.map(item => managedBy(item, household, 'you'))).toEqual([false, true, false, false])
  expect(items.map(item => managedBy(item, household, 'me'))).toEqual([true, false, true, true])
})

it('goes back to this device’s user when the viewed one is gone', () => {
  expect(viewedOwner('you', [{ syncId: 'you' }], household)).toBe('you')
  // The removal is read from the list here; `goneUsers` doesn't name `you`.
  expect(viewedOwner('you', [{ syncId: 'you', deleted: true }], household)).toBe('me')
})
