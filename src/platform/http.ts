const timeoutMs = 20_000

/** The JSON answer of a service; null where it has nothing to answer (404). Fails when it can't be asked or refuses. */
export async function fetchJson(address: string | URL, init?: RequestInit): Promise<unknown> {
  const response = await fetch(address, { signal: AbortSignal.timeout(timeoutMs), ...init })
  if (response.status === 404) return null
  if (!response.ok) throw new Error(`${new URL(address).host} answered ${response.status}`)
  return response.json()
}
