import { useCallback, useMemo, useState } from 'react'
import { fromSync, jsonSlice, memberSetter, stampedSetter, useCommands, useSharedState } from '../core'
import { listOf, record, text } from '../lib/recordKinds'
import { writeText } from '../platform/localStore'
import { identityOf, newUser, rosterEditKey, type UserRosterEntry, userKind, withUserChanges } from './roster'
import { mergeRoster, type RosterFile, readRosterFile, rosterFileName, rosterFolder } from './rosterFile/rosterFile'
import { type Household, isVisibleForUser, managedBy, ownedBy, ownerOf, viewedOwner } from './visibility'

/** What this device has of the household for itself. */
interface MultiUserConfig {
  /** The folder of the roster's file. */
  usersPath?: string
  meUserSyncId?: string | null
}

const configKind = record({ usersPath: text, meUserSyncId: text })

/** The users who share the planner, and who of them sees and owns what. */
export function useHousehold() {
  const [multiUserEnabled, setMultiUserEnabled] = useSharedState(false)
  const [users, setUsers] = useSharedState<UserRosterEntry[]>([])
  const [config, setConfig] = useSharedState<MultiUserConfig>({})
  const [setters] = useState(() => ({
    setMultiUserEnabled: stampedSetter(setMultiUserEnabled, 'tolvane-multi-user-enabled-updated-at'),
    setMeUserSyncId: memberSetter(setConfig, 'meUserSyncId'),
    setUsersPath: memberSetter(setConfig, 'usersPath'),
  }))
  const [chosenOwner, setHrViewUserSyncId] = useSharedState<string | null>(null)

  const goneUsers = useMemo(() => new Set(users.filter(user => user.deleted).map(identityOf)), [users])
  // Another device may have removed them.
  const meUserSyncId = config.meUserSyncId && !goneUsers.has(config.meUserSyncId) ? config.meUserSyncId : null
  const household: Household = { multiUserEnabled, meUserSyncId, goneUsers }
  const parts = [multiUserEnabled, meUserSyncId, goneUsers]
  const hrViewUserSyncId = viewedOwner(chosenOwner, users, household)

  /** Other devices learn of it at once. */
  function changeUsers(next: UserRosterEntry[], now: Date) {
    setUsers(next)
    try {
      writeText(rosterEditKey, now.toISOString())
    } catch (error) {
      console.error('Error saving data:', rosterEditKey, error)
    }
  }
  const commands = useCommands({
    addUser(name: string) {
      const now = new Date()
      changeUsers([...setUsers.now(), newUser(name, now)], now)
    },
    updateUser(id: string, changes: Pick<UserRosterEntry, 'name' | 'deleted'>) {
      const now = new Date()
      changeUsers(withUserChanges(setUsers.now(), id, changes, now), now)
    },
  })

  const { takeInRoster, ...sharedRoster } = useCommands({
    folder: () => rosterFolder(setConfig.now().usersPath),
    /** Answers everybody. */
    takeInRoster({ users: theirs }: RosterFile): UserRosterEntry[] {
      const known = setUsers.now()
      const merged = mergeRoster(known, theirs)
      if (merged !== known) setUsers(fromSync(merged))
      return merged
    },
    takeIn(text: string): boolean {
      const known = setUsers.now()
      return takeInRoster(readRosterFile(text)) !== known
    },
  })

  return {
    slices: [
      jsonSlice('tolvane-multi-user-enabled', setMultiUserEnabled),
      jsonSlice('tolvane-users', setUsers, { kind: listOf(userKind) }),
      jsonSlice('tolvane-multi-user-config', setConfig, { kind: configKind, deviceOnly: true }),
    ],
    multiUserEnabled,
    users,
    setUsers,
    meUserSyncId,
    usersPath: config.usersPath,
    ...setters,
    takeInRoster,
    sharedRoster: useState(() => ({ ...sharedRoster, fileName: rosterFileName }))[0],
    ...commands,
    /** The user whose habits and routines the managers show. */
    hrViewUserSyncId,
    /** To whom new ones belong. */
    hrOwner: multiUserEnabled ? hrViewUserSyncId : null,
    setHrViewUserSyncId,
    isVisibleForUser: useCallback(
      (record: Parameters<typeof isVisibleForUser>[0]) => isVisibleForUser(record, household),
      parts,
    ),
    hasOwner: useCallback((item: Parameters<typeof ownerOf>[0]) => ownerOf(item, household) !== null, parts),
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
