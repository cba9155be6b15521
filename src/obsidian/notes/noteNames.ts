import { formatDatePattern, sharedNameReason } from '../grammar/datePatterns'

// Names that every device can hold to which a vault travels. Checked only before a file is made: existing ones are used
// as they are.

const forbidden = /[[\]#^|*"\\/:?<>]/
const reserved = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])$/i
const dotOrSpace = (text: string) => (text.endsWith('.') ? 'dot' : text.endsWith(' ') ? 'space' : null)

/** Why a file of this name would not reach every device; null when it would. */
export function unportableNameReason(name: unknown): string | null {
  if (typeof name !== 'string' || !name) return 'name is empty'
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for
  const control = name.match(/[\0-\x1F]/)?.[0]
  if (control !== undefined) {
    const code = control.charCodeAt(0).toString(16).toUpperCase().padStart(2, '0')
    return `name contains a control character (0x${code})`
  }
  const character = name.match(forbidden)?.[0]
  if (character) {
    return `name contains "${character}" — not portable across the platforms an Obsidian vault can sync to`
  }
  if (name.startsWith('.')) return 'name starts with "." (hidden file)'
  const end = dotOrSpace(name)
  if (end) return `name ends with a ${end} — Windows silently strips it, creating a differently-named file`
  const device = name.split('.')[0] ?? ''
  return reserved.test(device)
    ? `"${device}" is a reserved device name on Windows (reserved even with an extension)`
    : null
}

/** The same for something that is in the vault already. Hidden entries don't count. */
export function entryPortabilityReason(name: string, kind: 'file' | 'directory'): string | null {
  if (!name || name.startsWith('.')) return null
  const reason = unportableNameReason(name)
  const dot = name.lastIndexOf('.')
  if (reason || kind === 'directory' || dot < 1) return reason
  const end = dotOrSpace(name.slice(0, dot))
  return end && `name has a ${end} just before its extension, which Windows and sync tools can silently mishandle`
}

export interface UnportablePath {
  path: string
  reason: string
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

export function noteNameProblem(name: unknown): string | null {
  const segments = typeof name === 'string' ? segmentsOf(name) : []
  return segments.length === 0 ? 'note name is empty' : firstReason(segments)
}

export const folderPathProblem = (path: string) => firstReason(segmentsOf(path))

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
  return unportableNameReason(clean) ? `${clean} note` : clean
}
