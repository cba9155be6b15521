import { listOf } from '../lib/recordKinds'
import { readText } from '../platform/localStore'
import { partsOfKey } from '../tasks'
import { userKind, usersKey } from './roster'
import { configKey, householdOf, type MultiUserConfig, multiUserKey, notesReaderOf } from './thisDevice'
import { isVisibleForUser, ownedBy } from './visibility'

type Texts = Record<string, string | undefined>

const keys = [usersKey, configKey, multiUserKey]

/** What the device has stored of its household. */
export const householdTexts = (): Record<string, string> =>
  Object.fromEntries(
    keys.flatMap(key => {
      const text = readText(key)
      return text === null ? [] : [[key, text]]
    }),
  )

/** What can't be read keeps nobody from a restore. */
function parsed<T>(text: string | undefined, otherwise: T): T {
  try {
    return JSON.parse(text ?? 'null') ?? otherwise
  } catch {
    return otherwise
  }
}

export const householdIn = (texts: Texts) => ({
  users: listOf(userKind)(parsed<unknown>(texts[usersKey], [])) ?? [],
  config: parsed<MultiUserConfig>(texts[configKey], {}),
  multiUserEnabled: texts[multiUserKey] === 'true',
})

/**
 * By the stored texts of a device, whether a record is somebody else's alone; null where nothing is. `name`: the key of an entry
 * that names its user there.
 */
export function othersIn(texts: Texts): ((record: unknown, name?: string) => boolean) | null {
  const device = { ...householdIn(texts), isPutOff: true }
  // A device that has joined others shares with them already, though its own switch waits for the answer.
  device.multiUserEnabled ||= device.config.question === 'now'
  if (device.users.length === 0) return null
  const household = householdOf(device)
  const reader = household.viewerSyncId ?? device.config.meUserSyncId
  const ownIds = notesReaderOf(device).users
  return (record, name = '') => {
    const { user } = partsOfKey(name)
    if (user !== null) return Boolean(reader) && !ownIds.includes(user)
    return !isVisibleForUser(record as object, household) || !ownedBy(record as object, household)
  }
}
