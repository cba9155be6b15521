import type { McpAnswer, McpErrorCode } from './protocol'

/** Ends a request; nothing has changed. */
class McpRefusal extends Error {
  constructor(
    readonly code: McpErrorCode,
    message: string,
  ) {
    super(message)
  }
}

export function refuse(code: McpErrorCode, message: string): never {
  throw new McpRefusal(code, message)
}

/** The answer to a request that was refused, or at which something has failed. */
export function failureOf(error: unknown): McpAnswer & { ok: false } {
  const code = error instanceof McpRefusal ? error.code : 'internal'
  return { ok: false, error: { code, message: error instanceof Error ? error.message : String(error) } }
}
