import type { Session, SupabaseClient } from '@supabase/supabase-js'
import { useEffect, useEffectEvent, useState } from 'react'
import { whenIdle } from '../core'

/** Without a network the client tries for half a minute to renew a session. Nobody should wait that long to plan. */
const patienceMs = 4_000

interface SessionInput {
  client: SupabaseClient | null
  /** Somebody may be at work: a session that comes or goes by itself waits for their hands. */
  isPlannerOpen: boolean
  onRecovery(): void
  onError(error: unknown): void
}

/** The session as the account service tells it; undefined until the first answer. */
export function useSession({ client, isPlannerOpen, onRecovery, onError }: SessionInput) {
  const [session, setSession] = useState<Session | null | undefined>(client ? undefined : null)
  const [waiting] = useState({ cancel: () => {} })

  const receive = useEffectEvent((next: Session | null) => {
    waiting.cancel()
    const isOther = next?.user.id !== session?.user.id
    if (isPlannerOpen && isOther) waiting.cancel = whenIdle(() => setSession(next))
    else setSession(next)
  })
  const recover = useEffectEvent(onRecovery)
  const fail = useEffectEvent(onError)

  useEffect(() => {
    if (!client) return
    const impatience = setTimeout(() => {
      fail(new Error('Failed to fetch'))
      setSession(null)
    }, patienceMs)
    // Begun only now: what it finds in the page's address is told once.
    client.auth.initialize().then(({ error }) => error && fail(error))
    const { data } = client.auth.onAuthStateChange((event, next) => {
      clearTimeout(impatience)
      if (event === 'PASSWORD_RECOVERY') recover()
      receive(next)
    })
    return () => {
      clearTimeout(impatience)
      waiting.cancel()
      data.subscription.unsubscribe()
    }
  }, [client, waiting])

  /** What the user has asked for never waits. */
  function endSession() {
    waiting.cancel()
    setSession(null)
  }

  return { session, endSession }
}
