import { onForeground } from '../../core'
import { runAfter } from '../../platform/pageTime'
import { messageOf } from '../../platform/shellAnswers'
import { inTurn } from '../inTurn'
import { logIntentActivity } from '../log/activityLog'
import { textIn } from '../receive/receiveEvent'
import { deliverIntentToDirectAccess } from './directAccess'
import { deliverIntentToIcloud, deliverIntentToWebdav } from './eventFile'
import { chooseIntentTargets } from './intentTargets'
import { type Deliverers, enqueueIntent, flushOutbox, type QueuedIntent } from './outbox'
import { deliverIntentToVault } from './syncServer'

const everyMs = 2 * 60_000

const deliverers: Deliverers = {
  webdav: deliverIntentToWebdav,
  icloud: deliverIntentToIcloud,
  vault: deliverIntentToVault,
  directAccess: deliverIntentToDirectAccess,
}

/** Never fails: what can't go now waits. */
const flushOutboxNow = inTurn(async () => {
  try {
    await flushOutbox({ deliverers })
  } catch (error) {
    console.error('[outbox] flush error:', messageOf(error))
  }
})

interface OutgoingIntent {
  intent: QueuedIntent
  /** The outbox has it. */
  onOk(): void
}

function logOutgoing({ event_id, action, payload }: QueuedIntent, error: string | null): void {
  logIntentActivity({
    direction: 'out',
    action,
    event: textIn(payload, 'event'),
    source_app: textIn(payload, 'source_app'),
    title: textIn(payload, 'title'),
    timestamp: new Date().toISOString(),
    event_id,
    ...(error === null ? { status: 'ok', error, delivery: 'queued' } : { status: 'error', error }),
  })
}

/** From the outbox they go by themselves. */
export async function enqueueAndFlushIntents(outgoing: OutgoingIntent[]): Promise<void> {
  const targets = chooseIntentTargets()
  if (targets.length === 0) return
  for (const { intent, onOk } of outgoing) {
    try {
      await enqueueIntent(intent, targets)
      logOutgoing(intent, null)
      onOk()
    } catch (error) {
      logOutgoing(intent, messageOf(error))
    }
  }
  flushOutboxNow()
}

/** Sends what waits, now and whenever it may have become possible. Returns the function that ends it. */
export function startSending(): () => void {
  let cancel = () => {}
  let isOver = false
  async function send() {
    cancel()
    await flushOutboxNow()
    if (!isOver) cancel = runAfter(send, everyMs)
  }
  send()
  const end = onForeground(send)
  return () => {
    isOver = true
    cancel()
    end()
  }
}
