import { useCallback, useMemo, useState } from 'react'
import {
  changeUnsentUser,
  fromSync,
  jsonSlice,
  memberSetter,
  stampedSetter,
  useCommands,
  useSharedState,
} from '../core'
import { listOf } from '../lib/recordKinds'
import { readText, writeText } from '../platform/localStore'
import { directAccessPlace, icloudPlace, readStoredConfig } from '../sync'
import { isVaultSyncEnabled } from '../syncServer'
import {
  hasArrived,
  newUser,
  presentUsers,
  rosterEditKey,
  type UserRosterEntry,
  userKind,
  usersKey,
  wasTwin,
  withUserChanges,
} from './roster'
import { mergeRoster, type RosterFile, readRosterFile, rosterFileName, rosterFolder } from './rosterFile/rosterFile'
import {
  asksWhoseDevice,
  configKey,
  configKind,
  goneIn,
  householdOf,
  type MultiUserConfig,
  meIn,
  multiUserKey,
  notesReaderOf,
} from './thisDevice'
import { everybody, type Household, isVisibleForUser, managedBy, ownedBy, ownerOf, viewedOwner } from './visibility'

/** A file carries the mode to all devices that share it: there, an answer must not be what switches it on. */
const isModeOwn = () =>
  isVaultSyncEnabled() &&
  readStoredConfig()?.enabled !== true &&
  [icloudPlace, directAccessPlace].every(place => readText(place) === null)

/** The users who share the planner, and who of them sees and owns what. */
export function useHousehold() {
  const [multiUserEnabled, setMultiUserEnabled] = useSharedState(false)
  const [users, setUsers] = useSharedState<UserRosterEntry[]>([])
  const [config, setConfig] = useSharedState<MultiUserConfig>({})
  const [setters] = useState(() => ({
    setMultiUserEnabled: stampedSetter(setMultiUserEnabled, 'tolvane-multi-user-enabled-updated-at'),
    setUsersPath: memberSetter(setConfig, 'usersPath'),
  }))
  const [chosenOwner, setHrViewUserSyncId] = useSharedState<string | null>(null)
  const [isPutOff, setPutOff] = useSharedState(false)

  const goneUsers = useMemo(() => goneIn(users), [users])
  const meUserSyncId = meIn(config, goneUsers)
  const isMeUnknown = asksWhoseDevice(config, users, multiUserEnabled)
  const device = { config, users, multiUserEnabled, isPutOff }
  const { viewerSyncId } = householdOf(device)
  const notesReader = useMemo(() => notesReaderOf(device), [config, users, multiUserEnabled, isPutOff])
  const household: Household = { multiUserEnabled, viewerSyncId, goneUsers }
  const parts = [multiUserEnabled, viewerSyncId, goneUsers]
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
  /**
   * When people first arrive by a sync, nobody knows yet who of them this device belongs to. Nor when its user was removed on
   * another one.
   */
  function takeUsers(take: () => void) {
    const before = setUsers.now()
    take()
    const [config, after] = [setConfig.now(), setUsers.now()]
    const hasLeft = meIn(config, goneIn(before)) && !meIn(config, goneIn(after))
    if (hasLeft || (!config.meUserSyncId && !config.question && hasArrived(before, after)))
      setConfig(config => ({ ...config, question: !hasLeft && isModeOwn() ? 'now' : 'shared' }))
  }
  function settle(changes: MultiUserConfig & { meUserSyncId: string | null }) {
    const { meUserSyncId: former } = setConfig.now()
    const { meUserSyncId: next } = changes
    const isSame = former === undefined || (former && next && wasTwin(setUsers.now(), former, next))
    if (!isSame) changeUnsentUser(former, next)
    setConfig(({ question, ...config }) => ({ ...config, ...(question && { question: 'settled' }), ...changes }))
  }
  const share = () => setMultiUserEnabled.now() || setters.setMultiUserEnabled(true)

  const commands = useCommands({
    /** Also while others have just arrived, and nothing is drawn yet. */
    isMeUnknownNow: () => asksWhoseDevice(setConfig.now(), setUsers.now(), setMultiUserEnabled.now()),
    setMeUserSyncId: (meUserSyncId: string | null) => settle({ meUserSyncId }),
    /** Who uses this device; null for everybody. */
    answerWhoseDevice(id: string | null) {
      settle({ meUserSyncId: id, ...(!id && { question: 'everybody' }) })
      share()
    },
    /** Until the next start. */
    putOffWhoseDevice() {
      setPutOff(true)
      // Once the planner is shared, the diaries that a mistaken restore has brought would be other people's, and stay.
      if (setConfig.now().question === 'restored') return
      setConfig(config => ({ ...config, question: 'shared' }))
      share()
    },
    /**
     * On the server that this device joins, others may have the people whom a restore has brought: these are no mistake then,
     * even if the restore was taken back. Answers the function for a device that has not got in.
     */
    noteJoining(): () => void {
      const { question } = setConfig.now()
      const isUnshared = question === 'shared' && !setMultiUserEnabled.now()
      if (question !== 'restored' && !(isUnshared && presentUsers(setUsers.now()).length > 1)) return () => {}
      const wasPutOff = setPutOff.now()
      setConfig(config => ({ ...config, question: 'now' }))
      setPutOff(false)
      return () => {
        if (setConfig.now().question !== 'now') return
        setConfig(config => ({ ...config, question }))
        setPutOff(wasPutOff)
      }
    },
    addUser(name: string) {
      const now = new Date()
      changeUsers([...setUsers.now(), newUser(name, now)], now)
    },
    updateUser(id: string, changes: Pick<UserRosterEntry, 'name' | 'deleted'>) {
      const now = new Date()
      if (changes.deleted && id === meIn(setConfig.now(), goneIn(setUsers.now())))
        setConfig(config => ({ ...config, question: 'shared' }))
      changeUsers(withUserChanges(setUsers.now(), id, changes, now), now)
    },
  })

  const { takeInRoster, ...sharedRoster } = useCommands({
    folder: () => rosterFolder(setConfig.now().usersPath),
    /** Answers everybody. */
    takeInRoster({ users: theirs }: RosterFile): UserRosterEntry[] {
      const known = setUsers.now()
      const merged = mergeRoster(known, theirs)
      if (merged !== known) takeUsers(() => setUsers(fromSync(merged)))
      return merged
    },
    takeIn(text: string): boolean {
      const known = setUsers.now()
      return takeInRoster(readRosterFile(text)) !== known
    },
  })

  const usersSlice = jsonSlice(usersKey, setUsers, { kind: listOf(userKind) })
  return {
    slices: [
      jsonSlice(multiUserKey, setMultiUserEnabled),
      { ...usersSlice, take: (users: unknown) => takeUsers(() => usersSlice.take(users)) },
      jsonSlice(configKey, setConfig, { kind: configKind, deviceOnly: true }),
    ],
    multiUserEnabled,
    users,
    setUsers,
    meUserSyncId,
    isMeUnknown,
    /** Whether that is asked. */
    asksWhoseDevice: isMeUnknown && !isPutOff,
    /** By whose eyes this device looks at what is shared: null sees everything, `everybody` only what is for all. */
    viewerSyncId,
    isEverybodys: viewerSyncId === everybody,
    notesReader,
    wasTwin: useCallback((removed: string, other: string) => wasTwin(users, removed, other), [users]),
    usersPath: config.usersPath,
    ...setters,
    takeInRoster,
    sharedRoster: useState(() => ({ ...sharedRoster, fileName: rosterFileName }))[0],
    ...commands,
    /** The user whose habits and routines the managers show. */
    hrViewUserSyncId,
    /** To whom new ones belong. */
    hrOwner: multiUserEnabled && hrViewUserSyncId !== everybody ? hrViewUserSyncId : null,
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
