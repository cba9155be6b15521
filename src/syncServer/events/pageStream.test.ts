/*
 * Checks with fake timers how `openPageStream` gives up a silent connection, tries again and stops
 * for good.
 */
import { expect, it, vi } from 'vitest'
import { openPageStream } from './pageStream'

it('connects anew when nothing is heard for long, and no more once it is closed', async () => {
  vi.useFakeTimers()
  // Never answers, and fails only when its signal is aborted, like a dead line.
  const ask = vi.fn(
    (_address: string, { signal }: RequestInit) =>
      new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
  )
  vi.stubGlobal('fetch', ask)
  const onState = vi.fn()
  const connection = { enabled: true, vaultUrl: 'https://plans.example/', vaultToken: 'secret', accountId: 'a&b' }
  const close = openPageStream(connection, { onEvent() {}, onState, onWithdrawn() {} })
  // The closing slash isn't doubled, and the `&` in the account is escaped.
  expect(ask.mock.lastCall?.[0]).toBe('https://plans.example/events?accountId=a%26b')
  await vi.advanceTimersByTimeAsync(89_999)
  expect(ask).toHaveBeenCalledTimes(1)
  // One ms completes the 90 s of silence; the other 1000 cover the longest first pause.
  await vi.advanceTimersByTimeAsync(1001)
  expect(ask).toHaveBeenCalledTimes(2)
  close()
  await vi.advanceTimersByTimeAsync(600_000)
  expect(ask).toHaveBeenCalledTimes(2)
  // Closing aborts the second request too, yet adds no second 'error'.
  expect(onState.mock.calls.map(([state]) => state)).toEqual(['connecting', 'error', 'connecting', 'stopped'])
})
