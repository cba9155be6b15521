import { mapOf, text } from '../lib/recordKinds'
import { mergeStamps, mergeTimestampedMap } from '../sync'
import type { SyncedPayload } from './syncedKeys'

const [ticksKey, stampsKey] = ['dar-adarave-routine-completions', 'dar-adarave-routine-completion-timestamps'] as const

function read(payload: SyncedPayload, key: typeof ticksKey | typeof stampsKey): Record<string, string> {
  try {
    return mapOf(text)(JSON.parse(payload[key] ?? '{}')) ?? {}
  } catch {
    return {}
  }
}

/**
 * The ticks of a day's routines, where two devices are on that day: of each, what was done or taken back later holds. What
 * one side lacks, it may only not know, as an older version does: no tick goes by that.
 */
export function joinTicks(own: SyncedPayload, row: SyncedPayload, date: string | undefined): SyncedPayload {
  if (own[ticksKey] === row[ticksKey] && own[stampsKey] === row[stampsKey]) return {}
  const [stamps, rowStamps] = [read(own, stampsKey), read(row, stampsKey)]
  const { merged } = mergeTimestampedMap(read(own, ticksKey), read(row, ticksKey), stamps, rowStamps)
  const ofDay = Object.entries(merged).filter(([, day]) => day === date)
  return {
    [ticksKey]: JSON.stringify(Object.fromEntries(ofDay)),
    [stampsKey]: JSON.stringify(mergeStamps(stamps, rowStamps).merged),
  }
}
