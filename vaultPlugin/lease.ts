import { type ApplierLease, bridgeRowIds } from '../src/vaultText/rows/bridgeRows'
import type { BridgeRows } from './rows'

// One copy of the vault applies the planner's edits; the others get them with the notes.

export const leaseMs = 3 * 60_000
const renewalMs = 60_000
/** Somebody else may be taking over the same lease: the later of both has it. */
const settlingMs = 1500

interface Holder {
  rows: Pick<BridgeRows, 'get' | 'plain' | 'sendPlain' | 'fetch' | 'remove'>
  deviceId: string
  now(): number
  pause(ms: number): Promise<void>
}

export function createLease({ rows, deviceId, now, pause }: Holder) {
  const id = bridgeRowIds.applier
  let renewedAt = Number.NEGATIVE_INFINITY
  /** Clocks differ, so a lease is over when its row has stayed the same for that long by this one's. */
  let seen = { seq: 0, at: 0 }

  const isMine = () => rows.plain(id)?.deviceId === deviceId
  const record = (): ApplierLease => ({ until: new Date(now() + leaseMs).toISOString(), deviceId })

  async function write(isNew: boolean) {
    const at = now()
    if (!(await rows.sendPlain(id, record(), isNew))) return false
    renewedAt = at
    return true
  }

  return {
    /** Whether this copy is the one. The rows have just been read. */
    async hold(): Promise<boolean> {
      const row = rows.get(id)
      if (row && isMine()) return now() - renewedAt < renewalMs || write(false)
      if (row && row.seq !== seen.seq) seen = { seq: row.seq, at: now() }
      if (row && now() - seen.at < leaseMs) return false
      if (row) await rows.remove(id)
      if (!(await write(true))) return false
      await pause(settlingMs)
      await rows.fetch(id)
      return isMine()
    },
    async giveBack() {
      if (isMine()) await rows.remove(id)
    },
  }
}
