import { oddRecordsKey, setAsideKey } from '../platform/setAside'
import { backupMembers, hasForm, type StoredTexts } from './backupMembers'
import { withoutSecrets } from './backupSecrets'
import { isDevicePreferenceKey, isSetAsideKey } from './devicePreferences'
import { isMadeByUser } from './madeByUser'

// The two documents that hold a whole planner. They are made of stored texts alone, so a worker can do it.

interface DocumentParts {
  texts: StoredTexts
  /** Absent while the ledger is being read. */
  ruza?: readonly object[]
  now: Date
}

type Kind = 'file' | 'automatic'

function readValue(text: string | undefined, { form, byDefault }: (typeof backupMembers)[string]) {
  if (text === undefined) return { value: byDefault }
  if (form === 'text') return { value: text }
  try {
    const value: unknown = JSON.parse(text)
    if (value === null) return { value: byDefault }
    if (hasForm(value, form)) return { value }
  } catch {
    // Told by the answer.
  }
  return { value: byDefault, unreadable: text }
}

function dataOf(kind: Kind, { texts, ruza }: DocumentParts): Record<string, unknown> {
  const data: Record<string, unknown> = {}
  const deviceSettings = Object.fromEntries(Object.entries(texts).filter(([key]) => isDevicePreferenceKey(key)))
  for (const [name, member] of Object.entries(backupMembers)) {
    const { key, only = kind } = member
    if (only !== kind) continue
    if (!key) {
      if (ruza) data[name] = ruza
      continue
    }
    const { value, unreadable } = readValue(texts[key], member)
    data[name] = value
    if (unreadable === undefined || !isMadeByUser(key)) continue
    // Nothing of it is lost: the next start would set it aside in the same way.
    const place = setAsideKey(key)
    deviceSettings[place] = [...new Set([texts[place] ?? unreadable, unreadable])].join('\n\n')
    delete deviceSettings[key]
  }
  return { ...data, deviceSettings }
}

function sharedText(key: string, text: string): string | undefined {
  // A record a line, of any list.
  if (key === oddRecordsKey)
    return text
      .split('\n')
      .flatMap(line => withoutSecrets(line) ?? [])
      .join('\n')
  return isMadeByUser(key) || isSetAsideKey(key) ? text : withoutSecrets(text)
}

/** The texts without what must not leave the device. */
const sharedTexts = (texts: StoredTexts): StoredTexts =>
  Object.fromEntries(
    Object.entries(texts).flatMap(([key, text]) => {
      const shared = sharedText(key, text)
      return shared === undefined ? [] : [[key, shared]]
    }),
  )

/** What the user exports. */
export const exportDocument = ({ texts, ruza, now }: DocumentParts) => ({
  version: 1,
  exportedAt: now.toISOString(),
  data: dataOf('file', { texts: sharedTexts(texts), ruza, now }),
})

interface AutomaticParts extends DocumentParts {
  /** Only what stays on the device keeps its passwords. */
  place: 'local' | 'remote' | 'folder'
}

export const automaticDocument = ({ texts, place, ruza, now }: AutomaticParts) => ({
  type: 'auto-backup',
  version: 1,
  timestamp: now.toISOString(),
  data: dataOf('automatic', { texts: place === 'local' ? texts : sharedTexts(texts), ruza, now }),
})
