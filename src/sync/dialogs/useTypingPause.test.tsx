// @vitest-environment happy-dom
import { act, cleanup, fireEvent, renderHook } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { useTypingPause } from './useTypingPause'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
  // Takes the focused input out of the page, so that the next test doesn't start as if somebody
  // were typing.
  document.body.replaceChildren()
})

it('comes at once when nobody is typing, and else waits for the end of the sentence', () => {
  vi.useFakeTimers()
  // The timer sets React state, so time has to move inside act for the result to be up to date.
  const wait = (ms: number) => act(() => vi.advanceTimersByTime(ms))
  expect(renderHook(useTypingPause).result.current).toBe(true)

  const field = document.body.appendChild(document.createElement('input'))
  field.focus()
  const { result } = renderHook(useTypingPause)
  // Ten seconds pass in all, but no gap is longer than 2000 ms, so the pause of 3000 ms starts
  // over with each input.
  for (let letters = 0; letters < 5; letters++) {
    wait(2000)
    fireEvent.input(field)
  }
  expect(result.current).toBe(false)
  wait(3000)
  expect(result.current).toBe(true)
})
