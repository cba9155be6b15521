import { runAfter } from '../../platform/pageTime'
import { plannerApp } from '../client/vaultClient'
import { isOwnSeq } from '../ownWrites'
import type { StreamReport } from './streamReport'
import type { VaultEvent } from './vaultEvents'

/** What fetches the changes, by what has changed. */
export interface Drains {
  sync(): unknown
  intents(): unknown
  /** Notes, as their vault's plugin tells of them. */
  obsidian(): unknown
}

type Kind = keyof Drains
const appOf: Record<Kind, string> = { sync: plannerApp, intents: 'intents', obsidian: 'tolvane-bridge' }
const kinds = Object.keys(appOf) as Kind[]

/** Several devices, or one in several pieces, may be writing. */
const settleMs = 400

/** Fetches what has changed once the events have settled. */
export function createNudges(drains: Drains, report: StreamReport) {
  let lastSeq = Number.NEGATIVE_INFINITY
  let due = new Set<Kind>()
  let callOff = () => {}

  async function drain(kind: Kind): Promise<void> {
    report.drains++
    try {
      await drains[kind]()
    } catch (error) {
      console.warn(`[vault-sse] drain (${kind}) failed`, error)
    }
  }

  function drainDue(): void {
    const drained = kinds.filter(kind => due.has(kind))
    due = new Set()
    for (const kind of drained) drain(kind)
  }

  return {
    take({ seq, app }: VaultEvent): void {
      report.events++
      report.lastEventSeq = seq
      if (!(seq > lastSeq)) return
      lastSeq = seq
      if (isOwnSeq(seq)) {
        report.ownEchoesSuppressed++
        return
      }
      const changed = kinds.filter(kind => app === undefined || app === appOf[kind])
      if (changed.length === 0) return
      for (const kind of changed) due.add(kind)
      callOff()
      callOff = runAfter(drainDue, settleMs)
    },
    end: () => callOff(),
  }
}
