import { jsonText, type MergeRules, mergeMaps } from '../core'
import { isLaterStamp, recordStamp } from '../lib/mergeStamp'
import { commonLines, mergeText } from '../lib/mergeText'
import { oddRecordsKey } from '../platform/setAside'
import type { TextStore } from '../platform/textStore'
import { builtInNoteTemplate } from '../tasks'

// What somebody has written or chosen here, and no account carries, stays on the device when its owner leaves: under a
// name that no screen and no backup knows, until they return.

const placeOf = (userId: string, key: string) => `hush-kept:${userId}:${key}`

const noteTemplateKey = 'dar-adarave-daily-note-template'

const joinNotes = (one: string, other: string) => mergeText(commonLines(one, other), one, other)

const rules: MergeRules = {
  prefer: () => undefined,
  conflict: (mine, theirs, _, name) =>
    ['text', 'notes'].includes(name) ? joinNotes(String(mine), String(theirs)) : mine,
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}

/** What was written before signing in joins the account's own, which counts where there is room for one only. */
function joinTexts(key: string, own: string, other: string): string {
  if (key === oddRecordsKey) return [...new Set([...own.split('\n'), ...other.split('\n')])].join('\n')
  if (key === noteTemplateKey) return other === builtInNoteTemplate ? own : joinNotes(own, other)
  const [value, present] = [parsed(own), parsed(other)]
  if (!(value instanceof Object && present instanceof Object)) return own
  const isNewer = isLaterStamp(recordStamp(present), recordStamp(value))
  const [mine, theirs] = isNewer ? [present, value] : [value, present]
  return jsonText(mergeMaps({}, { value: mine }, { value: theirs }, rules).value)
}

type Read = TextStore['read']

/** What to write when the device goes from one owner to another; null is nobody. */
export function handOver(read: Read, keys: string[], from: string | null, to: string | null) {
  const entries = keys.flatMap((key): [string, string | null][] => {
    const [present, kept] = [read(key), to === null ? null : read(placeOf(to, key))]
    const arrived: [string, string | null][] = to === null ? [] : [[placeOf(to, key), null]]
    if (from !== null) return [[placeOf(from, key), present], [key, kept], ...arrived]
    return [[key, kept !== null && present !== null ? joinTexts(key, kept, present) : (kept ?? present)], ...arrived]
  })
  return Object.fromEntries(entries)
}
