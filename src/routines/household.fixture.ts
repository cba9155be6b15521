import type { Household } from './household'

/** A planner of one. */
export const alone: Household = { hrOwner: null, hrViewUserSyncId: null, ownedBy: () => true, managedBy: () => true }
