import { stampAfter } from '../../lib/mergeStamp'
import type { BucketId } from '../../tasks'

// The settings of the bucket list, the two lists of ideas beside the inbox.

export interface BucketConfig {
  headings: Record<BucketId, string>
  secondListHidden: boolean
  /** The note of the whole space. */
  notes: string
  updatedAt?: string
}

const defaultHeadings = { b1: 'Anytime', b2: 'Someday' }
const headingOf = (value: unknown, id: BucketId) =>
  typeof value === 'string' && value.trim() ? value : defaultHeadings[id]

/** Any stored value as a complete configuration. */
export function normalizeBucketConfig(value: unknown): BucketConfig {
  const stored = (value ?? {}) as Partial<BucketConfig>
  return {
    headings: { b1: headingOf(stored.headings?.b1, 'b1'), b2: headingOf(stored.headings?.b2, 'b2') },
    secondListHidden: Boolean(stored.secondListHidden),
    notes: typeof stored.notes === 'string' ? stored.notes : '',
    ...(stored.updatedAt && { updatedAt: stored.updatedAt }),
  }
}

export const withBucketChanges = (config: BucketConfig, changes: Partial<BucketConfig>, now: Date): BucketConfig =>
  normalizeBucketConfig({ ...config, ...changes, updatedAt: stampAfter(now, config.updatedAt) })
