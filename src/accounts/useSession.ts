import type { Session, SupabaseClient } from '@supabase/supabase-js'
import { useEffect, useEffectEvent, useState } from 'react'
import { isPageUsed, whenIdle } from '../core'

/** Without a network the client tries for half a minute to renew a session. Nobody should wait that long to plan. */
const patienceMs = 4_000

interface SessionInput {
  client: SupabaseClient | null
  /** Somebody may be at work: a session that comes or goes by itself waits for their hands, and for a running timer. */
  isPlannerOpen: boolean
  onError(error: unknown): void
}

/** The session as the account service tells it; undefined until the first answer. */
export function useSession({ client, isPlannerOpen, onError }: SessionInput) {
  const [session, setSession] = useState<Session | null | undefined>(client ? undefined : null)
  const [waiting] = useState({ cancel: () => {}, next: null as Session | null })

  const receive = useEffectEvent((next: Session | null) => {
    waiting.cancel()
    const isOther = next?.user.id !== session?.user.id
    waiting.next = next
    if (isPlannerOpen && isOther) waiting.cancel = whenIdle(() => setSession(next), isPageUsed)
    else setSession(next)
  })
  const fail = useEffectEvent(onError)

  useEffect(() => {
    if (!client) return
    const impatience = setTimeout(() => {
      fail(new Error('Failed to fetch'))
      setSession(null)
    }, patienceMs)
    client.auth.initialize().then(({ error }) => error && fail(error))
    const { data } = client.auth.onAuthStateChange((_, next) => {
      clearTimeout(impatience)
      receive(next)
    })
    return () => {
      clearTimeout(impatience)
      waiting.cancel()
      data.subscription.unsubscribe()
    }
  }, [client, waiting])

  /** What the user has asked for never waits. */
  function changeSession(next: Session | null) {
    waiting.cancel()
    setSession(next)
  }

  /** The account has gone in another window: whoever is signed in there now is so here. */
  const followOthers = () => changeSession(waiting.next?.user.id === session?.user.id ? null : waiting.next)

  return { session, changeSession, followOthers }
}
