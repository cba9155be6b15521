import { askPhone, desktopBridge, phoneBridge, type ShellAnswer } from '../../platform/bridges'
import { breathe } from '../../platform/pageTime'

interface VaultRequest {
  method: string
  headers: Record<string, string>
  body?: string
}

export type VaultFetch = (
  address: string,
  request: VaultRequest,
) => Promise<{ ok: boolean; status: number; json(): Promise<unknown> }>

/** Without an end, a dead line would hold up every later sync. */
const timeoutMs = 120_000

function fromShell(answer: ShellAnswer | null) {
  // The words of the browser's own `fetch`.
  if (!answer?.status) throw new TypeError('Failed to fetch')
  return { ok: answer.ok === true, status: answer.status, json: async () => JSON.parse(answer.body ?? '') }
}

/** Asks the sync server: the shells by their own network, since the server may lie in the home network. */
export const vaultFetch: VaultFetch = async (address, { method, headers, body }) => {
  if (phoneBridge()?.httpRequest) {
    // The page stands still until the answer is there.
    await breathe()
    return fromShell(askPhone('httpRequest', method, address, JSON.stringify(headers), body ?? '') as ShellAnswer)
  }
  const desktop = desktopBridge()
  if (!desktop?.proxyFetch) {
    return fetch(address, { method, headers, body, cache: 'no-store', signal: AbortSignal.timeout(timeoutMs) })
  }
  return fromShell(await desktop.proxyFetch(method, address, headers, body ?? null).catch(() => null))
}
