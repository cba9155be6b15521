import { i18n } from '../../core'

// Why the vault's plugin can't be asked or told.

export type BridgeTrouble = 'rate-limited' | 'unconfigured' | 'key-pending' | 'unreachable'

export class BridgeError extends Error {
  constructor(readonly reason: BridgeTrouble) {
    super(`the bridge is ${reason}`)
  }
}

/** What the user is told of it, and from when on. */
export function bridgeTroubleText(reason: BridgeTrouble | null, inARow: number): string | null {
  if (reason === 'rate-limited') return i18n.t('settings.obsidianBridgeRateLimited')
  if (!reason || reason === 'key-pending' || inARow < 2) return null
  return i18n.t('settings.obsidianBridgeUnread')
}
