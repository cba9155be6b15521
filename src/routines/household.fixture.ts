/*
 * Gives tests a household without owners, where every item is seen and managed.
 */
import type { Household } from './household'

/** A planner of one. */
export const alone: Household = {
  hrOwner: null,
  hrViewUserSyncId: null,
  isMeUnknown: false,
  hasOwner: item => Boolean(item.ownerSyncId),
  ownedBy: () => true,
  managedBy: () => true,
}
