/*
 * Puts new events into the outbox and keeps emptying it while the page runs. New events are stored
 * first, then a flush starts without being waited for. A started sender flushes at once, every two
 * minutes after that, and on each return to the foreground, all through the same flush function.
 */
import { onForeground } from '../../core'
import { runAfter } from '../../platform/pageTime'
import { messageOf } from '../../platform/shellAnswers'
import { inTurn } from '../inTurn'
import { logOutgoing } from '../log/activityLog'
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

/** From the outbox they go by themselves. */
export async function enqueueAndFlushIntents(outgoing: OutgoingIntent[]): Promise<void> {
  // The targets are fixed when an event is stored. A way that is turned on later doesn't get the
  // events already waiting.
  const targets = chooseIntentTargets()
  if (targets.length === 0) return
  for (const { intent, onOk } of outgoing) {
    try {
      // onOk comes only after the entry is stored. A failure is logged for its own event, and the
      // loop goes on with the next.
      await enqueueIntent(intent, targets)
      logOutgoing(intent)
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
    // Coming to the foreground drops the timer already set, so the two minutes count from this
    // flush.
    cancel()
    await flushOutboxNow()
    // The sender may have been ended while the flush ran. A timer set now would outlive the cancel
    // that has already happened.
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
