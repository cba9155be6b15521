import { useState } from 'react'
import { getSyncPassphrase } from '../../sync'

const idle = { isAsking: false, isRunning: false, error: null as string | null }

export type KeySetup = ReturnType<typeof useKeySetup>

interface KeyParts {
  /** Answers nothing when there is no key yet. */
  load(): Promise<unknown>
  /** Remembers the passphrase where it is the sync's, too. Fails, and keeps nothing, when no key could be made. */
  make(passphrase: string): Promise<unknown>
}

/**
 * Sees to the key of encrypted events: the present one, or one made from the sync passphrase. That is the one that the
 * page knows, or one that the user is asked for. One that doesn't fit can be typed again.
 */
export function useKeySetup({ load, make }: KeyParts) {
  const [state, setState] = useState(idle)

  /** Both answer whether the key is there. */
  async function confirm(passphrase: string): Promise<boolean> {
    setState(({ isAsking }) => ({ isAsking, isRunning: true, error: null }))
    try {
      await make(passphrase)
      setState(idle)
      return true
    } catch (error) {
      const { name, message } = error as Error
      setState(({ isAsking }) => ({ isAsking: isAsking || name === 'WrongKeyError', isRunning: false, error: message }))
      return false
    }
  }
  async function start(): Promise<boolean> {
    setState({ ...idle, isRunning: true })
    const hasKey = Boolean(await load().catch(() => null))
    const known = getSyncPassphrase()
    if (!hasKey && known !== null) return confirm(known)
    setState({ ...idle, isAsking: !hasKey })
    return hasKey
  }
  return {
    ...state,
    start,
    confirm,
    cancel: () => setState(idle),
    /** Something else than the key stands in the way. */
    fail: (error: string) => setState({ ...idle, error }),
  }
}
