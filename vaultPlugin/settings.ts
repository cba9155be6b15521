import { isMap } from '../src/lib/isMap'
import { completionWindowOf } from '../src/vaultText/rows/bridgeRows'

// What all copies of a vault have in common. The notes app carries it from one to the other.

export interface Pairing {
  vaultUrl: string
  accountId: string
  deviceToken: string
  pairingSalt: string
  /** Names the pairing. */
  generation: string
  pairedAt: string
  userSyncId: string | null
}

export interface Settings {
  pairing: Pairing | null
  /** By generation. Edits that were on their way during a new pairing are sealed with a former one. */
  keys: Record<string, string>
  /** The generations of pairings that are over. */
  ended: string[]
  /** Notes beside the daily ones whose tasks count: those in these folders or with these tags. */
  folders: string[]
  tags: string[]
  completionWindowDays: number
  goalsFolder: string
  projectsFolder: string
  /** Paths of notes. */
  dailyTemplate: string
  goalTemplate: string
  projectTemplate: string
}

const defaults: Settings = {
  pairing: null,
  keys: {},
  ended: [],
  folders: [],
  tags: [],
  completionWindowDays: completionWindowOf(null),
  goalsFolder: 'Goals',
  projectsFolder: 'Projects',
  dailyTemplate: '',
  goalTemplate: '',
  projectTemplate: '',
}

export const readSettings = (stored: unknown): Settings => ({ ...defaults, ...(isMap(stored) && stored) })

const namesIn = (text: string, clean: (name: string) => string) => [
  ...new Set(
    text
      .split(',')
      .map(name => clean(name.normalize('NFC').trim()))
      .filter(Boolean),
  ),
]
const withoutOuterSlashes = (text: string) => text.replace(/^\/+|\/+$/g, '')

export const foldersIn = (text: string) =>
  namesIn(text, name => withoutOuterSlashes(name.replaceAll('\\', '/').replace(/\/+/g, '/')))
export const tagsIn = (text: string) => namesIn(text, name => withoutOuterSlashes(name.replace(/^#/, '')).toLowerCase())

const keptKeys = 5

/** The newest stands last. */
export const withKeys = (keys: Settings['keys'], added: Settings['keys']): Settings['keys'] =>
  Object.fromEntries(
    Object.entries({
      ...Object.fromEntries(Object.entries(keys).filter(([generation]) => !(generation in added))),
      ...added,
    }).slice(-keptKeys),
  )

/**
 * What another copy has stored, with the keys of this one: each may have been paired anew without the other, and edits on
 * their way can be sealed with any of them.
 */
export function withOwnKeys(stored: Settings, own: Settings): Settings {
  const keys = withKeys(own.keys, stored.keys)
  return Object.keys(keys).length > Object.keys(stored.keys).length ? { ...stored, keys } : stored
}
