import type { ChosenFile, DirectAccessBridge, LocationStatus } from '../../../platform/bridges'
import { askShell, messageOf } from '../../../platform/shellAnswers'
import type { TextStore } from '../../../platform/textStore'
import { directAccessSwitch, encryptSwitch } from '../switches'

export interface DirectAccessStatus {
  supported: boolean
  /** "unknown" until the shell has first been asked; "unreachable" while what was chosen is not there. */
  status: 'unknown' | 'disconnected' | 'connected' | 'unreachable'
  /** The name of the chosen folder or file. */
  name: string | null
  path: string | null
  connected: boolean
  /** The switch of this device. */
  enabled: boolean
  encrypt: boolean
  pickError: string | null
  /** Files beside the shared one, where each has to be chosen. */
  roster: LocationStatus | null
  events: LocationStatus | null
}

export type Connection = ReturnType<typeof createConnection>

/** Which place was chosen, whether it can be reached, and who wants to know. */
export function createConnection(getBridge: () => DirectAccessBridge | null, store: TextStore) {
  const drawers = new Set<() => void>()
  const readers = new Set<() => void>()
  let known: DirectAccessStatus | undefined
  let restoring: Promise<void> | undefined
  let probing: Promise<void> | undefined

  const isEnabled = () => store.read(directAccessSwitch) !== 'false'
  const encryptsWrites = () => store.read(encryptSwitch) === 'true'

  /** The same record until something changes. */
  function getSnapshot(): DirectAccessStatus {
    known ??= {
      supported: getBridge() !== null,
      status: 'unknown',
      name: null,
      path: null,
      connected: false,
      enabled: isEnabled(),
      encrypt: encryptsWrites(),
      pickError: null,
      roster: null,
      events: null,
    }
    return known
  }

  function update(change: Partial<DirectAccessStatus>): void {
    const next = { ...getSnapshot(), ...change, enabled: isEnabled(), encrypt: encryptsWrites() }
    known = { ...next, connected: next.status === 'connected' || next.status === 'unreachable' }
    for (const draw of drawers) draw()
  }

  function apply(answer: LocationStatus | null): void {
    const { configured, name = null, path = null, reachable } = answer ?? {}
    if (configured) update({ status: reachable ? 'connected' : 'unreachable', name, path })
    else update({ status: 'disconnected', name: null, path: null })
  }

  /** Whoever reads the place should do so now. */
  function tellChange(): void {
    for (const read of readers) read()
  }

  const statusOf = (file?: ChosenFile) => (file ? askShell(() => file.status()).catch(() => null) : null)

  async function restore(): Promise<void> {
    const bridge = getBridge()
    if (!bridge) return update({ status: 'disconnected' })
    try {
      apply(await askShell(() => bridge.restore()))
    } catch (error) {
      console.error('[direct-access] restore failed:', messageOf(error))
      apply(null)
    }
    if (bridge.users || bridge.events) {
      update({ roster: await statusOf(bridge.users), events: await statusOf(bridge.events) })
    }
  }

  async function probe(): Promise<void> {
    const answer = await askShell(() => getBridge()?.status() ?? null).catch(() => null)
    // No answer is no reason to forget the place.
    if (!answer || getSnapshot().status !== 'unreachable') return
    apply(answer)
    if (getSnapshot().status === 'connected') tellChange()
  }

  function setSwitch(key: string, text: string | null): void {
    try {
      if (text === null) store.remove(key)
      else store.write(key, text)
    } catch (error) {
      console.error('Error saving data:', key, error)
    }
    update({})
  }

  return {
    getSnapshot,
    update,
    apply,
    tellChange,
    isEnabled,
    encryptsWrites,
    setEnabled(on: boolean): void {
      setSwitch(directAccessSwitch, String(on))
      if (on) tellChange()
    },
    setEncryptsWrites(on: boolean): void {
      setSwitch(encryptSwitch, on ? 'true' : null)
      if (on) tellChange()
    },
    subscribe(draw: () => void): () => void {
      drawers.add(draw)
      restoring ??= restore()
      return () => drawers.delete(draw)
    },
    /** A place that is out of reach is looked for again. */
    async isAvailable(): Promise<boolean> {
      restoring ??= restore()
      await restoring
      if (getSnapshot().status === 'unreachable') {
        probing ??= probe().finally(() => {
          probing = undefined
        })
        await probing
      }
      return getSnapshot().status === 'connected'
    },
    onChanged(read: () => void): () => void {
      readers.add(read)
      // The shell's own notices come in as long as anybody listens.
      const end = getBridge()?.onChanged?.(read)
      return () => {
        readers.delete(read)
        end?.()
      }
    },
  }
}
