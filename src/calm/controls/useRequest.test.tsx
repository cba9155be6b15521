// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useRequest } from './useRequest'

/**
 * Has no answer of its own and settles only by rejecting once its signal aborts, so whatever ends
 * such a request must be the hook's timer or a newer request.
 */
const never = (signal: AbortSignal) =>
  new Promise<string>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason)))

beforeEach(() => vi.useFakeTimers())
// Unmounts the hook while the fake clock still stands, then gives the real one back to the next
// test.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

it('gives the answer of the latest request only', async () => {
  const { result } = renderHook(() => useRequest(1000, 'too slow'))
  let answerFirst = (_text: string) => {}
  const first = new Promise<string>(resolve => {
    answerFirst = resolve
  })
  await act(async () => {
    const firstAnswer = result.current.request(() => first)
    const secondAnswer = result.current.request(async () => 'second')
    // This `ask` ignores its signal, so the promise still resolves after being called off. The
    // hook's check after the await turns that late answer into null.
    answerFirst('first')
    expect(await firstAnswer).toBeNull()
    expect(await secondAnswer).toBe('second')
  })
  expect(result.current).toMatchObject({ busy: false, message: '' })
})

it('gives up in time and says so', async () => {
  const { result } = renderHook(() => useRequest(1000, 'too slow'))
  act(() => void result.current.request(never))
  expect(result.current.busy).toBe(true)
  // The async variant also lets promises settle between timers, so the rejection has reached the
  // hook's state before the next line reads it.
  await act(() => vi.advanceTimersByTimeAsync(1000))
  expect(result.current).toMatchObject({ busy: false, message: 'too slow' })
})
