// What becomes of an event on its way out.

export interface Delivery {
  status: 'delivered' | 'transient' | 'permanent'
  /** Why a transient failure says nothing of the event itself, so that it counts for no attempt. */
  reason?: 'intents_key_not_ready' | 'not_in_reach' | 'login_refused'
  /** For the log. */
  error?: string
}

export const delivered: Delivery = { status: 'delivered' }
export const notInReach: Delivery = { status: 'transient', reason: 'not_in_reach' }
export const keyNotReady: Delivery = { status: 'transient', reason: 'intents_key_not_ready' }

/** Busy, or locked by another write: the same request may succeed later. */
const passing = [408, 423, 429]

/** By a server's answer. */
export function deliveryOf(status: number): Delivery {
  if (status >= 200 && status < 300) return delivered
  const error = `HTTP ${status}`
  if (status === 401) return { status: 'transient', reason: 'login_refused', error }
  const isRefusal = status >= 400 && status < 500 && !passing.includes(status)
  return { status: isRefusal ? 'permanent' : 'transient', error }
}
