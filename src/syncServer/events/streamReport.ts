import { isMap } from '../../lib/isMap'

// What the stream of the server's events is doing, for whoever looks for a fault: `__diduvIvivaSse` in the console.

export type StreamState = 'idle' | 'connecting' | 'open' | 'closed' | 'error' | 'stopped'

export type StreamReport = ReturnType<typeof newReport>

declare global {
  var __diduvIvivaSse: StreamReport | undefined
}

const newReport = (transport: string) => ({
  transport,
  state: 'idle' as StreamState,
  connects: 0,
  events: 0,
  drains: 0,
  ownEchoesSuppressed: 0,
  lastEventSeq: null as number | null,
  lastConnectedAt: null as string | null,
  lastError: null as string | null,
  /** Why the shell has given up. */
  terminal: null as string | null,
})

export function openReport(transport: string) {
  const report = newReport(transport)
  globalThis.__diduvIvivaSse = report

  function noteError(error: unknown): void {
    const message = isMap(error) && 'message' in error ? String(error.message) : String(error ?? 'error')
    const code = isMap(error) && typeof error.code === 'string' ? error.code : null
    // Offline, each try fails in the same way.
    if (message !== report.lastError) {
      console.warn(
        code ? `[vault-sse] terminal error (${code}) — native stopped, not reconnecting:` : '[vault-sse] error:',
        message,
      )
    }
    report.lastError = message
    report.terminal = code
  }

  return {
    report,
    onState(state: StreamState, error?: unknown): void {
      report.state = state
      if (state === 'connecting') report.connects++
      if (state === 'open') report.lastConnectedAt = new Date().toISOString()
      if (state === 'error') noteError(error)
    },
  }
}
