import { useEffect, useRef, useState } from 'react'

/**
 * Asks a service for something that the user waits for. A new request calls off the last one; `message` is what the user
 * reads of it.
 */
export function useRequest(timeoutMs: number, timeoutText: string) {
  const [busy, setBusy] = useState(false)
  const [message, setMessage] = useState('')
  const running = useRef<AbortController>(null)
  useEffect(() => () => running.current?.abort(), [])

  /** The answer; null when the request has failed or was called off. A silent one shows no failure. */
  async function request<T>(ask: (signal: AbortSignal) => Promise<T>, silent = false): Promise<T | null> {
    const own = new AbortController()
    running.current?.abort()
    running.current = own
    const timer = setTimeout(() => own.abort(), timeoutMs)
    setBusy(true)
    if (!silent) setMessage('')
    try {
      const answer = await ask(own.signal)
      own.signal.throwIfAborted()
      return answer
    } catch (error) {
      if (running.current === own && !silent) setMessage(own.signal.aborted ? timeoutText : (error as Error).message)
      return null
    } finally {
      clearTimeout(timer)
      if (running.current === own) setBusy(false)
    }
  }

  return { busy, message, setMessage, request }
}
