import { readText, storedKeys, unsavedTexts } from '../platform/localStore'
import { isInBackup, type StoredTexts } from './backupMembers'
import { automaticDocument } from './exportBackup'
import { payloadHasData } from './readBackup'

/** What a backup is made of: also what the planner on screen holds and a full store has refused. */
export function readStoredTexts(): StoredTexts {
  const texts = storedKeys()
    .filter(isInBackup)
    .flatMap(key => {
      const text = readText(key)
      return text === null ? [] : [[key, text]]
    })
  return { ...Object.fromEntries(texts), ...unsavedTexts() }
}

/** Whether somebody has planned or written anything here: a restore would take its place. */
export const holdsPlans = (texts = readStoredTexts()) =>
  payloadHasData(automaticDocument({ texts, place: 'local', now: new Date() }))
