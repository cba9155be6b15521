import { isMap } from '../../lib/isMap'
import { isAndroidShell, phoneBridge } from '../../platform/bridges'
import { mayWrite, readText, removeText, writeText } from '../../platform/localStore'
import { underLock } from '../../platform/locks'
import type { QueuedIntent } from '../deliver/outbox'
import { eventIdTime } from '../event/eventIds'
import { intentRetentionMs, readStoredIntentConfig } from '../intentConfig'
import { logOutgoing } from '../log/activityLog'
import { taskEntityType } from '../protocol'
import { areAutomationIntentsOn } from '../requests/automation'
import { isSharing } from '../sharing'

// From the moment in which something is to be told until the outbox has it. The outbox takes a while to open, and a page
// that is being closed has no such while: so it is stored first, in one turn.

const untoldKey = 'tolvane-intents-untold'

function readUntold(): QueuedIntent[] {
  try {
    const stored: unknown = JSON.parse(readText(untoldKey) ?? '[]')
    return Array.isArray(stored) ? stored.filter(intent => isMap(intent) && typeof intent.event_id === 'string') : []
  } catch {
    return []
  }
}

function writeUntold(intents: QueuedIntent[]): void {
  if (intents.length > 0) writeText(untoldKey, JSON.stringify(intents))
  else removeText(untoldKey)
}

/** What nobody would heed any more: while no way is in reach, it would fill the store. */
function giveUpExpired(): void {
  const oldest = Date.now() - intentRetentionMs()
  const isExpired = ({ event_id }: QueuedIntent) => eventIdTime(event_id) < oldest
  const untold = readUntold()
  if (!untold.some(isExpired)) return
  writeUntold(untold.filter(intent => !isExpired(intent)))
  for (const intent of untold.filter(isExpired)) logOutgoing(intent, 'expired')
}

/** Automation apps on an Android phone hear it, too, if the user wants that, and wants nothing encrypted. */
function broadcast({ payload }: QueuedIntent): void {
  const isTask = isMap(payload) && payload.entity_type === taskEntityType
  if (!isTask || !isAndroidShell() || !areAutomationIntentsOn() || readStoredIntentConfig()?.encryptionEnabled) return
  try {
    phoneBridge()?.sendNotifyBroadcast?.(JSON.stringify(payload))
  } catch (error) {
    console.warn('[notify] broadcast failed:', error)
  }
}

async function enqueue(intents: QueuedIntent[], onQueued: (intent: QueuedIntent) => void): Promise<void> {
  const { enqueueAndFlushIntents } = await import('../deliver/sendIntents')
  await enqueueAndFlushIntents(
    intents.map(intent => ({
      intent,
      onOk() {
        onQueued(intent)
        broadcast(intent)
      },
    })),
  )
}

/** Hands the outbox what an earlier page, or an earlier try, has left. One window at a time. */
export function tellRest(): Promise<void> {
  if (readText(untoldKey) === null || !mayWrite()) return Promise.resolve()
  return underLock('tolvane-intents-untold', async () => {
    // What changed while nobody was to hear of it is never told.
    if (!isSharing()) return removeText(untoldKey)
    giveUpExpired()
    await enqueue(readUntold(), ({ event_id }) =>
      writeUntold(readUntold().filter(intent => intent.event_id !== event_id)),
    )
  }).catch(error => console.warn('[notify] enqueue failed:', error))
}

export function tell(intents: QueuedIntent[]): Promise<void> {
  if (intents.length === 0) return Promise.resolve()
  try {
    writeUntold([...readUntold(), ...intents])
  } catch {
    // The store is full. The outbox has room of its own.
    return enqueue(intents, () => {}).catch(error => console.warn('[notify] enqueue failed:', error))
  }
  return tellRest()
}
