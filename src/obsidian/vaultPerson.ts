import { identityOf, presentUsers, type UserRosterEntry } from '../household'
import type { TextStore } from '../platform/textStore'
import type { NotesReader, VisibilityTest } from '../tasks'
import { type HeartbeatState, routesThroughBridge } from '../vaultText/rows/heartbeat'
import { knownPairing } from './bridge/pairingMeta'

// A notes vault is one person's, whoever else uses the planner beside it.

/** Whose the vault is, beside the agreement: also when somebody else takes over the device. */
export const vaultPersonKey = 'tolvane-vault-person'

export interface VaultHousehold {
  multiUserEnabled: boolean
  meUserSyncId: string | null
  isMeUnknown: boolean
  isEverybodys: boolean
  users: UserRosterEntry[]
  notesReader: NotesReader
  bridgeHeartbeat: HeartbeatState | null
}

/** Null for everybody's; undefined while nobody has said whose the device is. */
export function vaultPersonOf(
  store: Pick<TextStore, 'read'>,
  household: Omit<VaultHousehold, 'users' | 'notesReader'>,
) {
  const { multiUserEnabled, meUserSyncId, isMeUnknown, isEverybodys, bridgeHeartbeat } = household
  const isPaired = bridgeHeartbeat && routesThroughBridge(bridgeHeartbeat)
  const person = (isPaired && knownPairing(store).meta?.userSyncId) || store.read(vaultPersonKey)
  if (person) return person
  if (isEverybodys || !(multiUserEnabled || isMeUnknown)) return null
  return meUserSyncId ?? undefined
}

/** What is somebody else's alone is not for the vault's notes, also while they use the device. */
export const isForVault = (store: Pick<TextStore, 'read'>, plan: Parameters<VisibilityTest>[0]): boolean => {
  const [person, people] = [store.read(vaultPersonKey), plan.assignedUserSyncIds]
  return !person || !people?.length || people.includes(person)
}

export const vaultReaderFor = (person: string | null): NotesReader => ({
  users: person ? [person] : [],
  isShared: Boolean(person),
  isVault: true,
})

/** Whose notes stand in the vault; null while it has to wait. */
export function vaultReaderOf(store: Pick<TextStore, 'read'>, household: VaultHousehold): NotesReader | null {
  const person = vaultPersonOf(store, household)
  const { multiUserEnabled, users, notesReader } = household
  const user = person ?? notesReader.users[0]
  // Whoever is alone with the planner has all of its notes.
  if (!multiUserEnabled && presentUsers(users).every(other => identityOf(other) === user)) return notesReader
  if (person === undefined) return null
  // The same person may have another entry by now.
  const isSame = person !== null && notesReader.users.includes(person)
  return { ...vaultReaderFor(person), ...(isSame && { users: notesReader.users }) }
}
