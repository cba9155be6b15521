import { askAssistantServer, assistantSecretsKey, readAssistantSecrets, unheardAnswersKey } from './assistantServer'
import { desktopBridge, type LocalBridge } from './bridges'
import { unobservedStore } from './localStore'

// By this, assistants on this computer ask the planner. The desktop shell has it, and so has `npm run start:mcp`.

/** Any server of the page tells here where it listens for the page, if it does. */
const askPlace = (): Promise<{ path?: string; platform?: string }> =>
  fetch('/local-bridge.json', { cache: 'no-store', signal: AbortSignal.timeout(3000) }).then(answer => answer.json())

let served: Partial<LocalBridge> | undefined
const listeners = new Set<() => void>()

export function localBridge(): Partial<LocalBridge> | undefined {
  const shell = desktopBridge()
  return shell?.onMcpRequest || shell?.localIntegrations ? shell : served
}

/** Tells when there is one. Returns the function that ends it. */
export function watchLocalBridge(listener: () => void): () => void {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Looks for it now, and whenever the user comes back to the page. Returns the function that ends that. */
export function seekLocalBridge(): () => void {
  async function seek() {
    if (document.hidden || localBridge()) return
    const { path, platform } = await askPlace()
    if (!path) return
    const { createServedBridge } = await import('./servedBridge')
    served ??= createServedBridge(path, platform)
    for (const listener of listeners) listener()
  }
  // A server that has gone, or that knows nothing of this.
  const look = () => void seek().catch(() => {})
  // On a web server nobody is asked.
  if (localBridge() || !/^(localhost|127(\.\d+){3}|\[::1\])$/.test(location.hostname)) return () => {}
  look()
  // Of two windows side by side, both are seen all the time.
  window.addEventListener('focus', look)
  document.addEventListener('visibilitychange', look)
  return () => {
    window.removeEventListener('focus', look)
    document.removeEventListener('visibilitychange', look)
  }
}

/** Whoever has the planner next is none of those that these assistants may ask about. */
export async function shutAssistantsOut(): Promise<void> {
  const shell = desktopBridge()?.localIntegrations
  if (shell && (await shell.get()).gates.bound) {
    await shell.transition({ type: 'rotate-token' })
    await shell.transition({ type: 'set-mcp-read-tier', tier: 'off' })
  }
  const secrets = readAssistantSecrets()
  // At once: the next plans may open before anybody has answered.
  unobservedStore.remove(assistantSecretsKey)
  unobservedStore.remove(unheardAnswersKey)
  if (!(await secrets)) return
  const { path } = await askPlace()
  if (path) await askAssistantServer(path, { type: 'forget' }, secrets)
}
