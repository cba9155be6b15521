import { identityOf, presentUsers, type UserRosterEntry } from './roster'

// Who sees what, and whose it is, in a household of several users. With one user everything is theirs. What belongs to
// removed people alone is nobody's; ids that the roster lacks may still arrive.

export interface Household {
  multiUserEnabled: boolean
  /** By whose eyes this device looks; null sees everything. */
  viewerSyncId: string | null
  /** Who was removed. */
  goneUsers: ReadonlySet<string>
}

/** The viewer of a device that is nobody's own, such as one in the kitchen. */
export const everybody = 'everybody'

interface Owned {
  ownerSyncId?: string
}

export const ownerOf = ({ ownerSyncId }: Owned, { goneUsers }: Household) =>
  ownerSyncId && !goneUsers.has(ownerSyncId) ? ownerSyncId : null

export function isVisibleForUser(
  { assignedUserSyncIds }: { assignedUserSyncIds?: string[] },
  { multiUserEnabled, viewerSyncId, goneUsers }: Household,
): boolean {
  if (!multiUserEnabled || !viewerSyncId || !assignedUserSyncIds?.length) return true
  return assignedUserSyncIds.includes(viewerSyncId) || assignedUserSyncIds.every(id => goneUsers.has(id))
}

/** What nobody owns is everybody's. */
export function ownedBy(item: Owned, household: Household, user = household.viewerSyncId): boolean {
  const owner = ownerOf(item, household)
  return !household.multiUserEnabled || !user || !owner || owner === user
}

/** What nobody owns is managed by the user of this device. */
export const managedBy = (item: Owned, household: Household, user: string | null) =>
  !household.multiUserEnabled || (ownerOf(item, household) ?? household.viewerSyncId) === user

/** The user whose habits and routines are shown; this device's own when the chosen one is gone. */
export function viewedOwner(
  chosen: string | null,
  users: UserRosterEntry[],
  { multiUserEnabled, viewerSyncId }: Household,
) {
  const isThere = presentUsers(users).some(user => identityOf(user) === chosen)
  return multiUserEnabled && isThere ? chosen : viewerSyncId
}
