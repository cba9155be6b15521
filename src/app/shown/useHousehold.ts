/*
 * Holds the state of a shared planner and binds the visibility rules to it, so that callers ask
 * about a record without passing the household along. The first values come from local storage,
 * and the user being viewed is derived on each render from the choice, the roster and the
 * household.
 */
import { useCallback } from 'react'
import { useSharedState } from '../../core/members'
import { jsonSlice, parseLike } from '../../core/storedSlice'
import { readText } from '../../platform/localStore'
import { type Household, isVisibleForUser, managedBy, ownedBy, type RosterUser, viewedOwner } from './visibility'

/**
 * Text that can't be read or parsed ends in the fallback instead of an exception, so a damaged
 * entry does not stop the planner from starting.
 */
function stored<T>(key: string, otherwise: T): T {
  try {
    return parseLike(readText(key) ?? '', otherwise)
  } catch {
    return otherwise
  }
}

/** The users who share the planner, and who of them sees and owns what. */
export function useHousehold() {
  const [multiUserEnabled, setMultiUserEnabled] = useSharedState(() => stored('tolvane-multi-user-enabled', false))
  const [users, setUsers] = useSharedState(() => stored<RosterUser[]>('tolvane-users', []))
  // An empty id counts as none, hence the "||" where "??" would keep it.
  const [meUserSyncId, setMeUserSyncId] = useSharedState(
    () => stored<{ meUserSyncId?: string }>('tolvane-multi-user-config', {}).meUserSyncId || null,
  )
  const [chosenOwner, setHrViewUserSyncId] = useSharedState<string | null>(null)

  const household: Household = { multiUserEnabled, meUserSyncId }
  // The household object is new on each render, so the callbacks depend on its two values instead
  // and keep their identity until one of them changes. A field added to the household must be
  // added here too.
  const parts = [multiUserEnabled, meUserSyncId]
  const hrViewUserSyncId = viewedOwner(chosenOwner, users, household)
  return {
    slices: [{ ...jsonSlice('tolvane-multi-user-enabled', setMultiUserEnabled), deviceOnly: true }],
    multiUserEnabled,
    setMultiUserEnabled,
    users,
    setUsers,
    meUserSyncId,
    setMeUserSyncId,
    /** The user whose habits and routines the managers show. */
    hrViewUserSyncId,
    /** To whom new ones belong. */
    hrOwner: multiUserEnabled ? hrViewUserSyncId : null,
    setHrViewUserSyncId,
    isVisibleForUser: useCallback(
      (record: Parameters<typeof isVisibleForUser>[0]) => isVisibleForUser(record, household),
      parts,
    ),
    ownedBy: useCallback(
      (item: Parameters<typeof ownedBy>[0], owner?: string | null) => ownedBy(item, household, owner ?? undefined),
      parts,
    ),
    managedBy: useCallback(
      (item: Parameters<typeof managedBy>[0], owner: string | null) => managedBy(item, household, owner),
      parts,
    ),
  }
}
