import { stampAfter } from '../lib/mergeStamp'
import { type UndoStep, undoStep } from '../lib/undoStep'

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
  /** Others share the planner, and it is still to be said who uses this device. */
  isMeUnknown: boolean
  /** Whether the user of this device sees it. */
  ownedBy(item: Owned): boolean
  managedBy(item: Owned, owner: string | null): boolean
}

/** Whose some items are, by their ids. */
export type Owners = ReadonlyMap<string, string | undefined>

/** Some may still name a removed person, who can come back. */
export const unownedOf = (items: (Owned & { id: string })[], hasOwner: Household['hasOwner']): Owners =>
  new Map(items.filter(item => !hasOwner(item)).map(({ id, ownerSyncId }) => [id, ownerSyncId]))

export const withOwners = <T extends Owned & { id: string }>(items: T[], owners: Owners, now: Date): T[] =>
  items.map(item =>
    owners.has(item.id) && owners.get(item.id) !== item.ownerSyncId
      ? { ...item, ownerSyncId: owners.get(item.id), lastModified: stampAfter(now, item.lastModified) }
      : item,
  )

/** Gives what nobody owns in some lists to a user. The step takes that back. */
export function claimStep(unowned: Owners[], owner: string, write: (...owners: Owners[]) => void): UndoStep {
  const claimed = unowned.map((owners): Owners => new Map([...owners.keys()].map(id => [id, owner])))
  write(...claimed)
  return undoStep(unowned, claimed, owners => {
    write(...owners)
    return true
  })
}
