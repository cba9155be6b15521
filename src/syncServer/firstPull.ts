import { isVaultSyncEnabled } from './connection'

// What the sibling apps send acts on the lists as the other devices know them: it waits for the first pull of the page.

const settleMs = 2000
const longestWaitMs = 180_000

let pulledAt = Number.POSITIVE_INFINITY
let isWaitTold = false

/** Times count from the page's load. */
export function markFirstVaultPullDone(now = performance.now()): void {
  pulledAt = Math.min(pulledAt, now)
}

export function isIntentDrainAllowed(now = performance.now()): boolean {
  if (!isVaultSyncEnabled() || now - pulledAt >= settleMs || now >= longestWaitMs) return true
  if (!isWaitTold) console.info('[intent] holding the first drain until the first sync pull of this session completes')
  isWaitTold = true
  return false
}
