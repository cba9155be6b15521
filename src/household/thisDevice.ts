import { record, text } from '../lib/recordKinds'
import { everybodysReader, type NotesReader } from '../tasks'
import { identityOf, presentUsers, type UserRosterEntry, wasTwin } from './roster'
import { everybody, type Household } from './visibility'

// Who uses this device, and by whose eyes it looks at what several people share.

export const multiUserKey = 'tolvane-multi-user-enabled'
export const configKey = 'tolvane-multi-user-config'

/** What this device has of the household for itself. */
export interface MultiUserConfig {
  /** The folder of the roster's file. */
  usersPath?: string
  meUserSyncId?: string | null
  /**
   * Whether to ask who uses this device, since others have come to it by a sync: "now", "shared" (as soon as the planner is
   * shared) or "settled". "restored": now, since a backup has brought them, which may have been a mistake. "everybody" is the
   * answer of a device that is nobody's own.
   */
  question?: string
}

export const configKind = record({ usersPath: text, meUserSyncId: text, question: text })

export const goneIn = (users: UserRosterEntry[]) => new Set(users.filter(user => user.deleted).map(identityOf))

/** Another device may have removed them. */
export const meIn = ({ meUserSyncId }: MultiUserConfig, goneUsers: ReadonlySet<string>) =>
  meUserSyncId && !goneUsers.has(meUserSyncId) ? meUserSyncId : null

export const asksWhoseDevice = (config: MultiUserConfig, users: UserRosterEntry[], multiUserEnabled: boolean) =>
  !meIn(config, goneIn(users)) &&
  presentUsers(users).length > 0 &&
  (config.question === 'now' || config.question === 'restored' || (config.question === 'shared' && multiUserEnabled))

interface DeviceState {
  config: MultiUserConfig
  users: UserRosterEntry[]
  multiUserEnabled: boolean
  /** Until the next start, nobody says who uses this device. */
  isPutOff: boolean
}

export function householdOf({ config, users, multiUserEnabled, isPutOff }: DeviceState): Household {
  const goneUsers = goneIn(users)
  const isMeUnknown = asksWhoseDevice(config, users, multiUserEnabled)
  const isOfNobody = config.question === 'everybody' || (isMeUnknown && isPutOff)
  // Whoever was removed goes on seeing what they saw, until somebody else is named.
  const viewer = meIn(config, goneUsers) ?? ((isMeUnknown && config.meUserSyncId) || (isOfNobody ? everybody : null))
  return { multiUserEnabled, viewerSyncId: multiUserEnabled ? viewer : null, goneUsers }
}

/** Whose notes of the days the device shows. Also while the planner isn't shared: else one press would bring out all of them. */
export function notesReaderOf(state: DeviceState): NotesReader {
  const { config, users, multiUserEnabled } = state
  const { viewerSyncId } = householdOf(state)
  const user = viewerSyncId ?? config.meUserSyncId
  if (user && user !== everybody) {
    // Who stood in the list twice goes on with what was written under the other entry.
    const former = users.filter(other => other.deleted && other.name && wasTwin(users, identityOf(other), user))
    return { users: [user, ...former.map(identityOf)], isShared: multiUserEnabled }
  }
  const isSaid = viewerSyncId === everybody || config.question === 'everybody'
  return isSaid || asksWhoseDevice(config, users, multiUserEnabled)
    ? everybodysReader
    : { ...everybodysReader, isAnybodys: true }
}
