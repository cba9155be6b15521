import type { TFunction } from 'i18next'
import type english from '../../../public/locales/en/translation.json'
import { formatDatePattern, hasOwnNames } from '../grammar/datePatterns'

// Names that every device can hold to which a vault travels. Checked only before a file is made: existing ones are used
// as they are.

/** Why a name won't do, and what a text says of it. */
export interface NameFault {
  fault: keyof typeof english.settings.obsidianNameFaults
  values?: Record<string, string>
}

export const faultText = (t: TFunction, { fault, values }: NameFault) =>
  t(`settings.obsidianNameFaults.${fault}`, { replace: values })

const forbidden = /[[\]#^|*"\\/:?<>]/
const reserved = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])$/i
const dotOrSpace = (text: string) => (text.endsWith('.') ? 'dot' : text.endsWith(' ') ? 'space' : null)

/** Why a file of this name would not reach every device; null when it would. */
export function unportableNameReason(name: unknown): NameFault | null {
  if (typeof name !== 'string' || !name) return { fault: 'empty' }
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for
  const control = name.match(/[\0-\x1F]/)?.[0]
  if (control !== undefined) {
    const code = control.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')
    return { fault: 'control', values: { code: `0x${code}` } }
  }
  const character = name.match(forbidden)?.[0]
  if (character) return { fault: 'character', values: { character } }
  if (name.startsWith('.')) return { fault: 'hidden' }
  const end = dotOrSpace(name)
  if (end) return { fault: end === 'dot' ? 'endsWithDot' : 'endsWithSpace' }
  const device = name.split('.')[0] ?? ''
  return reserved.test(device) ? { fault: 'reserved', values: { name: device } } : null
}

/** The same for something that is in the vault already. Hidden entries don't count. */
export function entryPortabilityReason(name: string, kind: 'file' | 'directory'): NameFault | null {
  if (!name || name.startsWith('.')) return null
  const reason = unportableNameReason(name)
  const dot = name.lastIndexOf('.')
  if (reason || kind === 'directory' || dot < 1) return reason
  const end = dotOrSpace(name.slice(0, dot))
  return end && { fault: `${end}BeforeExtension` }
}

export interface UnportablePath {
  path: string
  reason: NameFault
}

const segmentsOf = (path: string) => path.split('/').filter(Boolean)
export const byPath = (one: UnportablePath, other: UnportablePath) =>
  one.path < other.path ? -1 : Number(one.path > other.path)

export function listUnportablePaths(paths: string[]): UnportablePath[] {
  return paths
    .flatMap(path => {
      const segments = segmentsOf(path)
      if (segments.some(segment => segment.startsWith('.'))) return []
      const reasons = segments.map((segment, index) =>
        entryPortabilityReason(segment, index < segments.length - 1 ? 'directory' : 'file'),
      )
      const reason = reasons.find(Boolean)
      return reason ? [{ path, reason }] : []
    })
    .sort(byPath)
}

const firstReason = (segments: string[]) => segments.map(unportableNameReason).find(Boolean) ?? null

export function noteNameProblem(name: unknown): NameFault | null {
  const segments = typeof name === 'string' ? segmentsOf(name) : []
  return segments.length === 0 ? { fault: 'noteEmpty' } : firstReason(segments)
}

export const folderPathProblem = (path: string) => firstReason(segmentsOf(path))

/** What keeps a pattern from giving each day a note of its own. */
export const sharedNameReason = (pattern?: string): NameFault | null =>
  hasOwnNames(pattern) ? null : { fault: 'sharedByDays' }

export const datePatternProblem = (pattern: string) =>
  pattern
    ? (unportableNameReason(formatDatePattern(new Date(2026, 11, 31), pattern)) ?? sharedNameReason(pattern))
    : null

/** A portable name out of any title. */
export function sanitizeNoteName(name: string): string {
  const clean =
    name
      .normalize('NFC')
      .replace(new RegExp(forbidden, 'g'), '-')
      // biome-ignore lint/suspicious/noControlCharactersInRegex: no file's name may have them
      .replace(/[\0-\x1F]/g, '')
      .replace(/\s+/g, ' ')
      .replace(/-+/g, '-')
      .trim()
      .replace(/^\.+/, '')
      .replace(/[. ]+$/, '') || 'Untitled'
  // What stands before the first dot is reserved.
  return unportableNameReason(clean) ? clean.replace(/^[^.]*/, '$& note') : clean
}
