import { isIosShell, phoneBridge } from './bridges'

// The key store of the iOS shell: what lies there outlives the page's own storage. Elsewhere nothing is found or kept.

type SecureSlot = 'vault-config' | 'cloud-sync-config' | 'sync-key' | 'db-root-key'

export function secureGet(slot: SecureSlot): string | null {
  try {
    return (isIosShell() && phoneBridge()?.secureGet?.(slot)) || null
  } catch {
    return null
  }
}

/** Null clears the slot. Answers whether the shell has done it. */
export function secureSet(slot: SecureSlot, text: string | null): boolean {
  try {
    return isIosShell() && phoneBridge()?.secureSet?.(slot, text) === 'true'
  } catch {
    return false
  }
}
