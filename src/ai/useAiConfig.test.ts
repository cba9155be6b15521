// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type AiConfig, defaultAiConfig } from './aiConfig'
import { AiError } from './providers/request'
import { withAiRetry } from './providers/retry'
import { useAiConfig } from './useAiConfig'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const { features } = defaultAiConfig

it.each<[string, Partial<AiConfig> | null, number]>([
  ['nothing', {}, 4],
  ['AI', { enabled: false }, 1],
  ['a feature', { features: { ...features, frameNudge: false } }, 1],
  ['the provider, for another', { provider: 'ollama' }, 1],
  ['the planner, by signing out', null, 1],
])('asks a busy provider no more than the user wants, who has switched off %s', async (_, change, requests) => {
  const { result, unmount } = renderHook(() => useAiConfig())
  act(() => result.current.setAiConfig({ ...defaultAiConfig, enabled: true }))
  const request = vi.fn(() => Promise.reject(new AiError('Busy', 503)))
  const asked = expect(withAiRetry(request)).rejects.toThrow('Busy')
  await vi.advanceTimersByTimeAsync(500)
  if (change) act(() => result.current.setAiConfig(config => ({ ...config, ...change })))
  else unmount()
  await vi.runAllTimersAsync()
  await asked
  expect(request).toHaveBeenCalledTimes(requests)
})
