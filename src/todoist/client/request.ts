import { outsideServices } from '../../platform/outsideServices'
import type { TodoistCloseCommand } from '../completions'
import { TodoistError } from './todoistError'

const timeoutMs = 30_000
const leastPauseSeconds = 60

const refusals: Record<number, 'unauthorized'> = { 401: 'unauthorized', 403: 'unauthorized' }

function refusalOf({ status, headers }: Response): TodoistError {
  if (status !== 429) return new TodoistError(refusals[status] ?? 'requestFailed')
  // The browser may hide it from the page.
  const seconds = Number(headers.get('Retry-After')) || 0
  // A missing header or one that is no number counts as 0, which gives the least pause: 60,000 ms.
  return new TodoistError('rateLimited', Math.max(leastPauseSeconds, seconds) * 1000)
}

/** Asks Todoist for what has changed since the cursor ("*": for everything), and hands in commands with that. */
export async function todoistSyncRequest(
  token: string,
  cursor: string,
  commands: TodoistCloseCommand[],
  signal: AbortSignal,
): Promise<unknown> {
  if (!token.trim() || /[\r\n]/.test(token)) throw new TodoistError('tokenRequired')
  const form = new URLSearchParams({
    sync_token: cursor,
    resource_types: JSON.stringify(['items', 'projects', 'labels', 'user']),
  })
  if (commands.length > 0) {
    form.set('commands', JSON.stringify(commands.map(({ uuid, type, args }) => ({ uuid, type, args }))))
  }
  const request = new AbortController()
  const abort = () => request.abort()
  const timer = setTimeout(abort, timeoutMs)
  signal.addEventListener('abort', abort)
  let text: string
  try {
    // A signal aborted earlier fires no event for the new listener, so it has to be asked once.
    if (signal.aborted) abort()
    const response = await fetch(`${outsideServices.todoist}/api/v1/sync`, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token.trim()}`, 'Content-Type': 'application/x-www-form-urlencoded' },
      body: form.toString(),
      credentials: 'omit',
      redirect: 'error',
      cache: 'no-store',
      signal: request.signal,
    })
    if (!response.ok) throw refusalOf(response)
    // Read inside the try, so that the time limit covers the body as well as the headers.
    text = await response.text()
  } catch (error) {
    if (error instanceof TodoistError) throw error
    // The inner signal is aborted in both cases; the caller's own tells a cancelled run from a
    // slow or broken line.
    throw new TodoistError(signal.aborted ? 'cancelled' : 'networkError')
  } finally {
    clearTimeout(timer)
    signal.removeEventListener('abort', abort)
  }
  try {
    return JSON.parse(text)
  } catch {
    throw new TodoistError('invalidResponse')
  }
}
