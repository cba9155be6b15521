import { observedStore as store } from '../../platform/localStore'
import { runAfter } from '../../platform/pageTime'
import { messageOf } from '../../platform/shellAnswers'
import type { OpenPlannerSide } from '../openPlannerSide'
import { underSharedFileLock } from '../sharedFileLock'
import { type SharedRoster, type SweepRecord, sweepConflictCopies } from './conflictCopies'
import { directAccessTransport as transport } from './directAccess/transport'

// When the folder is looked through for copies that its app has made.

const firstMs = 30_000
const everyMs = 10 * 60_000

let isRunning = false

/** Null when nothing can be seen, and while another sweep is under way. */
export async function sweepNow(side: OpenPlannerSide, roster: SharedRoster): Promise<SweepRecord | null> {
  if (isRunning) return null
  isRunning = true
  try {
    if (!(await transport.isAvailable())) return null
    return await underSharedFileLock(() =>
      sweepConflictCopies({ ...side, roster, transport, store, now: () => new Date() }),
    )
  } catch (error) {
    console.error('[direct-access] conflict sweep failed:', messageOf(error))
    return null
  } finally {
    isRunning = false
  }
}

/** Sweeps while a folder is connected and switched on. Returns the function that ends it. */
export function startSweeps(side: OpenPlannerSide, roster: SharedRoster): () => void {
  let cancel: (() => void) | null = null
  function wait(ms: number) {
    cancel = runAfter(() => {
      wait(everyMs)
      sweepNow(side, roster)
    }, ms)
  }
  function follow() {
    const { connected, enabled } = transport.getSnapshot()
    const isOn = connected && enabled
    if (isOn === (cancel !== null)) return
    cancel?.()
    cancel = null
    if (isOn) wait(firstMs)
  }
  const end = transport.subscribe(follow)
  follow()
  return () => {
    end()
    cancel?.()
  }
}
