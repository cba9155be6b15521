import { useEffect, useState } from 'react'
import type { LocalIntegrationsAction } from '../../platform/bridges'
import { observeText } from '../../platform/localStore'
import { relayKeyKey } from '../../platform/ownRelay'
import { useMcpStatus } from '../status/useMcpStatus'

/** Sends an action. Answers whether it was carried out. */
export type SendAction = (action: LocalIntegrationsAction) => Promise<boolean>

/** What the user allows, and what has become of the last change to it. */
export function useIntegrations() {
  const { api, snapshot, setSnapshot } = useMcpStatus()
  const [error, setError] = useState<string | null>(null)
  // Whatever was refused for want of it may be asked anew.
  useEffect(() => observeText(relayKeyKey, () => setError(null)), [])

  const send: SendAction = async action => {
    setError(null)
    const answer = await api?.localIntegrations
      ?.transition(action)
      .catch(reason => ({ ok: false as const, error: String(reason) }))
    if (answer?.ok) setSnapshot(answer.snapshot)
    else setError(answer?.error ?? '')
    return answer?.ok === true
  }
  return { snapshot, send, error, forgetError: () => setError(null) }
}
