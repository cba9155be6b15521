import { isNativeShell } from './bridges'

// Browsers may clear what a page has stored when the device runs out of room, unless they were asked not to.

async function ask(question: 'persisted' | 'persist'): Promise<boolean | null> {
  try {
    return await navigator.storage[question]()
  } catch {
    return null
  }
}

/** Whether the browser keeps the stored data in any case; null where it can't say. */
export const isStoragePersistent = () => ask('persisted')

/** Asks the browser to keep the stored data in any case. Some browsers decide by themselves, others ask the user. */
export const requestPersistentStorage = () => ask('persist')

/** Safari, and with it every browser of an iPhone, clears what a page has stored after a week without a visit. */
export const isForgottenAfterWeek = () =>
  navigator.vendor.startsWith('Apple') && !isNativeShell() && !window.matchMedia('(display-mode: standalone)').matches
