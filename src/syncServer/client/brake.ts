// Once the server has answered that it gets too many requests, no client of the page asks it for a while.

const firstPauseMs = 30_000
const longestPauseMs = 600_000

let until = 0
/** How long the last pause was, less what good answers have taken off it since. */
let memoryMs = 0

const seconds = (ms: number) => `${Math.round(ms / 1000)}s`

/** How long requests still have to wait; 0 when they may go out. */
export const vaultPauseMs = (now = Date.now()) => Math.max(0, until - now)
const isVaultBrakeEngaged = () => vaultPauseMs() > 0

export function engageVaultBrake(label: string): void {
  // Answers to requests that were under way already don't make it longer.
  if (isVaultBrakeEngaged()) return
  memoryMs = Math.min(memoryMs * 2 || firstPauseMs, longestPauseMs)
  until = Date.now() + memoryMs
  console.warn(`[vault] BRAKE: rate-limited (429) on ${label} — vault requests paused for ~${seconds(memoryMs)}`)
}

export function relaxVaultBrake(): void {
  const wasPaused = isVaultBrakeEngaged()
  until = 0
  if (!memoryMs) return
  const before = memoryMs
  const half = Math.floor(memoryMs / 2)
  memoryMs = half < firstPauseMs ? 0 : half
  const step = wasPaused ? 'released' : 'decay'
  console.info(`[vault] brake ${step}: escalation memory ${seconds(before)} -> ${seconds(memoryMs)}`)
}
