/*
 * Keeps one event stream open with `fetch` and reports its course to a listener. `openPageStream`
 * runs `connect`, which hands each try to `readStream` and, when that ends or fails, sets a timer
 * for the next. A withdrawn access or the answered function ends this chain. Both functions work
 * on the same `AbortController`, so silence and closing stop a request in the same way.
 */
import { runAfter } from '../../platform/pageTime'
import { messageOf } from '../../platform/shellAnswers'
import { refusalOf, VaultError } from '../client/vaultError'
import type { VaultConnection } from '../connection'
import { jitteredBackoff } from '../guards'
import type { StreamState } from './streamReport'
import { createEventReader, type VaultEvent } from './vaultEvents'

export interface StreamListener {
  onEvent(event: VaultEvent): void
  onState(state: StreamState, error?: unknown): void
  /** The server has withdrawn this device's access. */
  onWithdrawn(message: string): void
}

/**
 * The first pause is 0.5 to 1 s; later ones double up to 15 to 30 s.
 */
const waits = { baseMs: 1000, maxMs: 30_000 }
/** A connection that has held for so long was a good one. */
const steadyMs = 5000
/** The server says something every 25 s. After a change of networks, a browser may wait on a dead line for ever. */
const longestSilenceMs = 90_000

const isWithdrawal = (error: unknown) => error instanceof VaultError && error.code === 'CREDENTIAL_INVALID'

async function readStream(connection: VaultConnection, line: AbortController, listener: StreamListener) {
  const { vaultUrl, vaultToken, accountId } = connection
  let callOff = () => {}
  // Starts the silence timer anew. It runs before the request too, so a connection that gets no
  // answer is also given up.
  const expectMore = () => {
    callOff()
    callOff = runAfter(() => line.abort(new Error('vault SSE fell silent')), longestSilenceMs)
  }
  expectMore()
  try {
    const address = `${vaultUrl.replace(/\/+$/, '')}/events?accountId=${encodeURIComponent(accountId)}`
    const response = await fetch(address, {
      headers: { Authorization: `Bearer ${vaultToken}`, Accept: 'text/event-stream' },
      cache: 'no-store',
      signal: line.signal,
    })
    if (!response.ok || !response.body) {
      const refusal = refusalOf('vault SSE connect', response.status, await response.json().catch(() => null))
      // A withdrawal keeps its code, by which `connect` knows to stop. Other refusals become plain
      // errors and are tried again.
      throw isWithdrawal(refusal) ? refusal : new Error(refusal.message)
    }
    listener.onState('open')
    const reader = response.body.getReader()
    const decoder = new TextDecoder()
    const read = createEventReader(listener.onEvent)
    // At the end of the stream `value` is undefined, which ends the loop, and `connect` then
    // reports 'closed'.
    for (let piece = await reader.read(); piece.value; piece = await reader.read()) {
      expectMore()
      // `stream: true` holds back the bytes of a character that is split between two pieces.
      read(decoder.decode(piece.value, { stream: true }))
    }
  } finally {
    callOff()
    // Lets go of a response that wasn't read to its end, such as a refused one.
    line.abort()
  }
}

/** Follows the server's events until the answered function is called. */
export function openPageStream(connection: VaultConnection, listener: StreamListener): () => void {
  let isOver = false
  let line = new AbortController()
  let callOff = () => {}

  async function connect(attempt: number): Promise<void> {
    // An aborted controller stays aborted, so each try needs its own.
    line = new AbortController()
    listener.onState('connecting')
    const startedAt = performance.now()
    try {
      await readStream(connection, line, listener)
      listener.onState('closed')
    } catch (error) {
      // Closing aborts the request, and that failure must not replace 'stopped'.
      if (!isOver) listener.onState('error', error)
      if (isWithdrawal(error)) return listener.onWithdrawn(messageOf(error))
    }
    if (isOver) return
    // Should the try with `attempt` 3 fail after 2 s, the pause is 4 to 8 s. Had it held for 5 s,
    // counting would begin again with 0.5 to 1 s.
    const failures = performance.now() - startedAt < steadyMs ? attempt : 0
    callOff = runAfter(
      () => connect(failures + 1),
      jitteredBackoff({ attempt: failures, ...waits, random: Math.random }),
    )
  }
  connect(0)

  return () => {
    // Must come before the abort, so that `connect` sees it when the request fails and plans no
    // further try.
    isOver = true
    callOff()
    line.abort()
    listener.onState('stopped')
  }
}
