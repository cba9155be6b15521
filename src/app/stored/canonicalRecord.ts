// The form in which two copies of a record are compared: what no user writes is left out, and an absent field equals its
// default.

const bookkeepingFields = [
  'obsidianClearedTime',
  'originalPlan',
  'deferrals',
  'planTrail',
  'obsidianNoteLinkSeen',
  'obsidianNoteLinkSeenAt',
]
const volatileFields = new Set(['lastModified', ...bookkeepingFields])

const defaults = { notes: '', subtasks: [], archived: false, priority: 0, starredDate: null }

type Fields = Record<string, unknown>

const stripVolatileFields = (record: object): Fields =>
  Object.fromEntries(Object.entries(record).filter(([field]) => !volatileFields.has(field)))

function canonicalFields(record: object): Fields {
  const fields = stripVolatileFields(record)
  for (const [field, value] of Object.entries(defaults)) fields[field] ??= value
  return fields
}

export const canonicalRecordText = (record: object) =>
  JSON.stringify(Object.fromEntries(Object.entries(canonicalFields(record)).sort(([a], [b]) => (a < b ? -1 : 1))))

/** What the planner itself notes down in a record, without its stamp. */
export const bookkeepingText = (record: object) =>
  JSON.stringify(bookkeepingFields.map(field => (record as Fields)[field] ?? null))

/** The top-level fields by which two copies of a record differ. */
export function changedRecordKeys(a: object, b: object): string[] {
  const [one, other] = [canonicalFields(a), canonicalFields(b)]
  const fields = new Set([...Object.keys(one), ...Object.keys(other)])
  return [...fields].filter(field => JSON.stringify(one[field]) !== JSON.stringify(other[field]))
}
