import { stampAfter } from '../lib/mergeStamp'

// Routines, habits and frames belong to somebody, where several users share the planner.

interface Owned {
  ownerSyncId?: string
  lastModified?: string
}

/** What their hooks need to know of it, under the names of the contexts. */
export interface Household {
  /** To whom new ones belong; null for a planner of one. */
  hrOwner: string | null
  /** Whose ones the managers show. */
  hrViewUserSyncId: string | null
  hasOwner(item: Owned): boolean
  /** Whether the user of this device sees it. */
  ownedBy(item: Owned): boolean
  managedBy(item: Owned, owner: string | null): boolean
}

/** The same list when every item has an owner. */
export function claimUnowned<T extends Owned>(
  items: T[],
  ownerSyncId: string,
  hasOwner: Household['hasOwner'],
  now: Date,
): T[] {
  if (items.every(hasOwner)) return items
  return items.map(item =>
    hasOwner(item) ? item : { ...item, ownerSyncId, lastModified: stampAfter(now, item.lastModified) },
  )
}
