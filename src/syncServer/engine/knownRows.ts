import { plannerApp, type VaultClient } from '../client/vaultClient'

// A server that was given an old copy of its data lacks what was written last. Each device tells by the rows that it knew
// there.

/** The latest first. */
export type KnownRows = [entityId: string, seq: number][]

/** Other devices may have written some of them anew by the time this one comes back. */
const mostKnown = 50

export const withKnownRows = (known: KnownRows, added: Iterable<[string, number]>): KnownRows =>
  [...new Map([...known, ...added])].sort(([, one], [, other]) => other - one).slice(0, mostKnown)

export async function hasLostRows(
  known: KnownRows,
  /** All that was listed after this number. */
  { since, listed }: { since: number; listed: ReadonlyMap<string, number> },
  { client, accountId }: { client: Pick<VaultClient, 'getRow'>; accountId: string },
  app = plannerApp,
): Promise<boolean> {
  for (const [entityId, seq] of known) {
    const isListed = seq > since || listed.has(entityId)
    const row = isListed ? null : await client.getRow(app, entityId, accountId)
    const present = listed.get(entityId) ?? row?.seq ?? 0
    if (present < seq) return true
    // What was sent after the last listing, or written anew since, tells nothing of the rows before it.
    if (present === seq && seq <= since) return false
  }
  return false
}
