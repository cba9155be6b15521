import { isIosShell, phoneBridge } from './bridges'

// The key store of the iOS shell: what lies there outlives the page's own storage. Elsewhere nothing is found or kept.

const slots = ['vault-config', 'cloud-sync-config', 'sync-key', 'db-root-key'] as const
export type SecureSlot = (typeof slots)[number]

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

/** Answers the slots that still hold something. */
export const clearSecureStore = (): SecureSlot[] =>
  slots.filter(slot => {
    secureSet(slot, null)
    return secureGet(slot) !== null
  })
