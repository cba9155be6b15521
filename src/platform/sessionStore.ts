import { isResetInProgress } from './resetFlag'

// What a window keeps over reloads, until it closes. Where it can't, it forgets.

export function readSession(key: string): string | null {
  try {
    return sessionStorage.getItem(key)
  } catch {
    return null
  }
}

/** Null removes the key. */
export function writeSession(key: string, text: string | null): void {
  if (isResetInProgress()) return
  try {
    if (text === null) sessionStorage.removeItem(key)
    else sessionStorage.setItem(key, text)
  } catch {
    // Nothing depends on it that is not kept elsewhere.
  }
}

export function sessionKeys(): string[] {
  try {
    return Object.keys(sessionStorage)
  } catch {
    return []
  }
}

export const clearSession = () => sessionStorage.clear()
