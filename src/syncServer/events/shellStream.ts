import { isMap } from '../../lib/isMap'
import { phoneBridge } from '../../platform/bridges'
import type { VaultConnection } from '../connection'
import type { StreamListener } from './pageStream'
import { createEventReader } from './vaultEvents'

/** Whether a phone's shell can follow the server's events. */
export function canShellFollow(): boolean {
  try {
    const phone = phoneBridge()
    return Boolean(phone?.startVaultSse) && String(phone?.isVaultSseSupported?.()) === 'true'
  } catch {
    return false
  }
}

function parse(message: unknown): unknown {
  try {
    return typeof message === 'string' ? JSON.parse(message) : message
  } catch {
    return null
  }
}

/** The same as `openPageStream`, by a phone's shell. It connects again by itself. */
export function openShellStream(
  connection: VaultConnection,
  { onEvent, onState }: Omit<StreamListener, 'onWithdrawn'>,
): () => void {
  const { vaultUrl, vaultToken, accountId } = connection
  const read = createEventReader(onEvent)

  function receive(text: unknown): void {
    const message = parse(text)
    if (!isMap(message)) return
    if (message.type === 'open' || message.type === 'closed') onState(message.type)
    if (message.type === 'error') onState('error', message)
    // The blank line that ends an event isn't always part of it.
    if (message.type === 'frame' && typeof message.block === 'string') read(`${message.block}\n\n`)
  }

  globalThis.__diduvIvivaSseReceive = receive
  onState('connecting')
  try {
    phoneBridge()?.startVaultSse?.(vaultUrl, vaultToken, accountId)
  } catch (error) {
    onState('error', error)
  }
  return () => {
    if (globalThis.__diduvIvivaSseReceive === receive) globalThis.__diduvIvivaSseReceive = undefined
    try {
      phoneBridge()?.stopVaultSse?.()
    } catch {
      // The stream has stopped by itself.
    }
    onState('stopped')
  }
}
