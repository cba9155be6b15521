// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useDailyContent } from './useDailyContent'

beforeEach(() => {
  // Content cached by an earlier test would count for today and keep the services from being
  // asked.
  localStorage.clear()
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('the services are asked once a day, whatever they answer', async () => {
  const ask = vi.fn(async () => {
    throw new TypeError('no network')
  })
  vi.stubGlobal('fetch', ask)
  const first = renderHook(() => useDailyContent(true)).result
  await vi.waitFor(() => expect(first.current.dailyContent.quote).not.toBeNull())
  // Joke, fact and history make three requests. Their failures still give a content object with a
  // quote, and that is cached, so the second hook finds it and asks nothing.
  expect(ask).toHaveBeenCalledTimes(3)

  const second = renderHook(() => useDailyContent(true)).result
  await act(async () => {})
  expect(second.current.dailyContent).toEqual(first.current.dailyContent)
  expect(ask).toHaveBeenCalledTimes(3)
})

test('nothing is asked while it is off', async () => {
  const ask = vi.fn()
  vi.stubGlobal('fetch', ask)
  renderHook(() => useDailyContent(false))
  // Gives effects and promises time to run, or a late request would go unnoticed.
  await act(async () => {})
  expect(ask).not.toHaveBeenCalled()
})
