// Who sees what, and whose it is, in a household of several users. With one user everything is theirs.

export interface Household {
  multiUserEnabled: boolean
  /** The user of this device. */
  meUserSyncId: string | null
}

interface Owned {
  ownerSyncId?: string
}

export const isVisibleForUser = (
  record: { assignedUserSyncIds?: string[] },
  { multiUserEnabled, meUserSyncId }: Household,
) =>
  !multiUserEnabled ||
  !meUserSyncId ||
  !record.assignedUserSyncIds?.length ||
  record.assignedUserSyncIds.includes(meUserSyncId)

/** What nobody owns is everybody's. */
export function ownedBy(item: Owned, { multiUserEnabled, meUserSyncId }: Household, owner = meUserSyncId): boolean {
  return !multiUserEnabled || !owner || !item.ownerSyncId || item.ownerSyncId === owner
}

/** What nobody owns is managed by the user of this device. */
export const managedBy = (item: Owned, { multiUserEnabled, meUserSyncId }: Household, owner: string | null) =>
  !multiUserEnabled || (item.ownerSyncId || meUserSyncId) === owner

export interface RosterUser {
  id?: string
  syncId?: string
  name?: string
  deleted?: boolean
}

/** The user whose habits and routines are shown; this device's own when the chosen one is gone. */
export function viewedOwner(chosen: string | null, users: RosterUser[], { multiUserEnabled, meUserSyncId }: Household) {
  const isThere = users.some(user => !user.deleted && (user.syncId || user.id) === chosen)
  return multiUserEnabled && isThere ? chosen : meUserSyncId
}
