// Why the vault's plugin can't be asked or told.

export type BridgeTrouble = 'rate-limited' | 'unconfigured' | 'key-pending' | 'unreachable'

export class BridgeError extends Error {
  constructor(readonly reason: BridgeTrouble) {
    super(`the bridge is ${reason}`)
  }
}

/** What the user is told of it, and from when on. */
export function bridgeTroubleText(reason: BridgeTrouble | null, inARow: number): string | null {
  if (reason === 'rate-limited')
    return 'Vault changes are paused: the Obsidian bridge is rate limited. They will catch up when the pause lifts.'
  if (!reason || reason === 'key-pending' || inARow < 2) return null
  return 'Vault changes are not arriving: the Obsidian bridge stream could not be read. The next sync cycle retries.'
}
