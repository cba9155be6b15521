import { isSyncedKey, mendPayload, type SyncedKey, validateSyncedPayload } from '../accounts'
import { withRestoredPeople } from '../household'
import { isEventName } from '../intents'
import { toDateKey } from '../lib/civilDate'
import { isMap } from '../lib/isMap'
import { toInstant } from '../lib/mergeStamp'
import { oddRecordsKey, setAsideKey } from '../platform/setAside'
import { hasLostToSync } from '../sync'
import { autoBackupConfigKey, autoBackupDefaults } from './backupConfig'
import { backupMembers, type StoredTexts } from './backupMembers'
import { addressKeys, withOwnSecrets, withoutSecrets } from './backupSecrets'
import { isDevicePreferenceKey, isSetAsideKey } from './devicePreferences'
import { liveWriteKey } from './folderBackup'
import { leaveToOthers } from './leaveToOthers'
import { deletionKeys, isMadeByUser, routineDayKeys } from './madeByUser'
import { parseMap } from './parseStored'
import type { Backup } from './readBackup'
import { aiConfigKey, restoredAiConfig } from './restoredAiConfig'
import { switchedOff, withKnownPlaces, withMovedBackups } from './restoredSenders'
import { joinedDeletions, type Moment, withRestoredStamps } from './restoredStamps'
import { holdsPlans } from './storedTexts'
import { switchedOffKey } from './useSwitchedOff'

// What a restore writes into the store. Keys that the backup doesn't have stay as they are.

const deletedTaskIdsKey = 'dar-adarave-deleted-task-ids'

export type BackupSource = 'file' | 'folder' | 'local' | 'remote'

interface RestoreParts extends Moment {
  source: BackupSource
  /** What the device holds. */
  stored: StoredTexts
}

/** From the history, what the user has made comes back, and the device keeps its settings. */
export const isFromHistory = (source: BackupSource) => source === 'local' || source === 'remote'

/** Where several users share the planner: whose device it is. */
const userKey = 'dar-adarave-calendar-per-user-migrated'
/** What each of them has alone: calendars with the notes on their events, and what the calm layout keeps. */
const ofOneUser =
  /^(hush-|dar-adarave-(sync-url|task-calendar-url|ics-calendars|event-notes|native-time-overrides|focus-log)$)/

/** Their devices may all lay backups on the same server. */
function isAnothers({ data }: Backup, source: BackupSource, { [userKey]: user }: StoredTexts): boolean {
  const { [userKey]: owner } = (data.deviceSettings ?? {}) as StoredTexts
  return isFromHistory(source) && Boolean(user && owner) && user !== owner
}

function textsOf({ data }: Backup, source: BackupSource): StoredTexts {
  const settings = Object.entries(data.deviceSettings ?? {}).filter(
    ([key, text]) =>
      typeof text === 'string' &&
      isDevicePreferenceKey(key) &&
      (!isFromHistory(source) || isMadeByUser(key) || isSetAsideKey(key)),
  )
  const members = Object.entries(backupMembers).flatMap(([name, { key, form, ofDevice }]) => {
    const value = data[name]
    if (!key || value == null || (ofDevice && isFromHistory(source))) return []
    return [[key, form === 'text' ? value : JSON.stringify(value)]]
  })
  return Object.fromEntries([...settings, ...members])
}

/** What is in use is switched on. A backup that knows nothing of a feature leaves its switch alone. */
function switches({ data }: Backup, texts: StoredTexts, source: BackupSource): StoredTexts {
  const habits = data.habits as { archived?: boolean }[] | undefined
  const buckets = isMap(data.routineDefinitions) ? Object.values(data.routineDefinitions) : undefined
  const inUse = {
    'dar-adarave-habits-enabled': habits?.some(habit => habit && !habit.archived),
    'dar-adarave-routines-enabled': buckets?.some(bucket => Array.isArray(bucket) && bucket.length > 0),
  }
  const entries = Object.entries(inUse).flatMap(([key, isUsed]) => {
    if (isUsed) return [[key, 'true']]
    return isUsed === undefined || isFromHistory(source) || key in texts ? [] : [[key, 'false']]
  })
  return Object.fromEntries(entries)
}

/** No odd record, and no text that can't be read, takes the place of a sound one: both are set aside. */
function mended(texts: StoredTexts, stored: StoredTexts): StoredTexts {
  const sound: StoredTexts = {}
  const aside: StoredTexts = {}
  const oddRecords = texts[oddRecordsKey]?.split('\n') ?? []
  const setAside = (key: string, text: string) => {
    const own = aside[key] ?? stored[key]
    aside[key] = own === undefined ? text : own.includes(text) ? own : `${own}\n\n${text}`
  }
  for (const [key, text] of Object.entries(texts)) {
    if (key === oddRecordsKey) continue
    if (isSetAsideKey(key)) setAside(key, text)
    else if (!isSyncedKey(key)) sound[key] = text
    else {
      try {
        const { payload, leftOut } = mendPayload({ [key]: text })
        sound[key] = validateSyncedPayload(payload)[key as SyncedKey] as string
        oddRecords.push(...leftOut.map(record => JSON.stringify({ [key]: record })))
      } catch {
        setAside(setAsideKey(key), text)
      }
    }
  }
  const ownOdd = stored[oddRecordsKey]?.split('\n') ?? []
  const odd = oddRecords.length > 0 && { [oddRecordsKey]: [...new Set([...ownOdd, ...oddRecords])].join('\n') }
  return { ...sound, ...aside, ...odd }
}

/** The device's own passwords stay, but never go to another server or user than before. */
function withSecrets(texts: StoredTexts, stored: StoredTexts): StoredTexts {
  const kept = Object.entries(texts).map(([key, text]) => [
    key,
    isMadeByUser(key) ? text : withOwnSecrets(text, stored[key]),
  ])
  const secrets = Object.fromEntries(kept)
  for (const [key, addressKey] of Object.entries(addressKeys)) {
    if ((texts[addressKey] ?? stored[addressKey] ?? '') === (stored[addressKey] ?? '')) continue
    const text = texts[key] ?? (stored[key] && withoutSecrets(stored[key]))
    if (text) secrets[key] = text
  }
  return secrets
}

/** Also a planner that was emptied, here or by a sync: what was deleted in it is known elsewhere. */
export const isInUse = (stored: StoredTexts) =>
  holdsPlans(stored) || hasLostToSync() || deletionKeys.some(key => (stored[key] ?? '{}') !== '{}')

/** What sibling apps have sent since then acts once more: the marks that it has left would keep it from doing so. */
function withoutLaterEvents(stored: StoredTexts, madeAt: number): StoredTexts {
  const marks = Object.entries(parseMap(stored[deletedTaskIdsKey]))
  const kept = marks.filter(([id, at]) => !isEventName(id) || toInstant(at as string) < madeAt)
  return { ...stored, [deletedTaskIdsKey]: JSON.stringify(Object.fromEntries(kept)) }
}

/** Null removes a key. */
export function restoredTexts(
  backup: Backup,
  { source, stored, now, sharing }: RestoreParts,
): Record<string, string | null> {
  let texts = textsOf(backup, source)
  if (isAnothers(backup, source, stored))
    texts = Object.fromEntries(Object.entries(texts).filter(([key]) => !ofOneUser.test(key)))
  texts = withRestoredPeople(mended({ ...texts, ...switches(backup, texts, source) }, stored), stored)
  if (isInUse(stored)) texts = leaveToOthers(texts, stored)
  // Another day's routines are over.
  if (texts['dar-adarave-routines-date'] !== toDateKey(now)) for (const key of routineDayKeys) delete texts[key]
  const file = withMovedBackups(texts, stored)
  texts = withSecrets(withKnownPlaces(file, stored), stored)
  if (file[aiConfigKey]) texts[aiConfigKey] = restoredAiConfig(file[aiConfigKey], stored[aiConfigKey])
  const waiting = switchedOff(file, texts)
  if (waiting.length > 0) texts[switchedOffKey] = JSON.stringify(waiting)
  const deletions = joinedDeletions({ texts, stored: withoutLaterEvents(stored, backup.madeAt) })
  // On an empty device that shares its plans, old stamps are right: elsewhere there may be newer data.
  if (sharing === 'alone' || isInUse(stored)) texts = withRestoredStamps({ texts, stored, now, sharing })
  if (source === 'folder') {
    const config = parseMap(texts[autoBackupConfigKey] ?? stored[autoBackupConfigKey])
    const folder = { ...autoBackupDefaults.folder, ...(config.folder as object), enabled: true }
    texts[autoBackupConfigKey] = JSON.stringify({ ...config, folder })
    // This device holds what the folder holds, and may write there.
    texts[liveWriteKey] = now.toISOString()
  }
  const isShown = texts.gettingStartedDismissed === 'false'
  return { ...texts, ...deletions, ...(isShown && { gettingStartedDismissed: null }) }
}
