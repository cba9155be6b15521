// What has gone from the notes between two looks at them. A folder that is being filled, or can't be read, lacks much.

export function dateOfVaultKey(key: string): string | null {
  const match = /^(\d{4}-\d\d-\d\d)$|^obsidian-(\d{4}-\d\d-\d\d)-./.exec(key)
  return match?.[1] ?? match?.[2] ?? null
}

interface DropLimits {
  maxDropAbs?: number
  maxDropRatio?: number
  /** Of keys that tell no date of their own. */
  keyDates?: Record<string, string>
}

export interface VaultDeletions {
  deletions: string[]
  skipped: boolean
  reason: 'empty-scan' | 'drop-too-large' | null
}

export function detectVaultDeletions(
  previousKeys: readonly string[],
  currentKeys: readonly string[],
  cutoffDate: string | null = null,
  { maxDropAbs = 5, maxDropRatio = 0.25, keyDates = {} }: DropLimits = {},
): VaultDeletions {
  const nothing = { deletions: [], skipped: false, reason: null }
  if (previousKeys.length === 0) return nothing
  if (currentKeys.length === 0) return { deletions: [], skipped: true, reason: 'empty-scan' }
  const present = new Set(currentKeys)
  const deletions = previousKeys.filter(key => {
    if (present.has(key)) return false
    const date = dateOfVaultKey(key) ?? keyDates[key]
    return cutoffDate === null || (date !== undefined && date >= cutoffDate)
  })
  const limit = Math.max(maxDropAbs, Math.ceil(previousKeys.length * maxDropRatio))
  if (deletions.length > limit) return { deletions: [], skipped: true, reason: 'drop-too-large' }
  return deletions.length > 0 ? { deletions, skipped: false, reason: null } : nothing
}
