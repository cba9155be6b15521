import type { AccountEnding } from '../../accounts'
import { phoneBridge } from '../../platform/bridges'
import type { FocusSession } from '../calmRecords'
import { storedCell } from '../useStoredState'
import { withFocusRecord } from './focusLog'

export const minuteMs = 60_000

/** Less than one is nothing to record. */
const minutesSoFar = ({ minutes, startsAt }: FocusSession, now: Date) =>
  Math.max(0, Math.min(minutes, Math.floor((now.getTime() - startsAt) / minuteMs)))

/** Ends a block and records its minutes, which it answers. Null when the store refuses them: then the block stays. */
export function endBlock(block: FocusSession, now: Date): number | null {
  const minutes = minutesSoFar(block, now)
  const { set } = storedCell('hush-focus-records', {})
  if (minutes > 0 && !set(records => withFocusRecord(records, block.id, minutes, now))) return null
  storedCell('hush-focus-session', null).set(null)
  phoneBridge()?.cancelReminder?.(block.id)
  return minutes
}

export const focusEnding: AccountEnding = {
  underWay() {
    const block = storedCell('hush-focus-session', null).read()
    return block && minutesSoFar(block, new Date()) > 0 ? () => endBlock(block, new Date()) : null
  },
}
