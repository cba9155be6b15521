// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { checkReleaseFeed, type HushAppInfo, readAppInfo } from './releaseFeed'
import { useReleaseCheck } from './useReleaseCheck'

vi.mock('./releaseFeed', async original => ({
  ...(await original<typeof import('./releaseFeed')>()),
  checkReleaseFeed: vi.fn(),
  readAppInfo: vi.fn(),
}))

const check = vi.mocked(checkReleaseFeed)
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))
const returnToWindow = () => act(async () => void window.dispatchEvent(new Event('focus')))

function openOn(platform: HushAppInfo['platform']) {
  vi.mocked(readAppInfo).mockReturnValue({ platform } as HushAppInfo)
  return renderHook(() => useReleaseCheck()).result
}

beforeEach(() => {
  vi.useFakeTimers()
  check.mockReset().mockRejectedValue(new Error('暂时连接不上'))
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

it('checks an installed build soon after the start and again after six hours, and fails in silence', async () => {
  const result = openOn('windows')
  await pass(8000)
  expect(check).toHaveBeenCalledTimes(1)
  await returnToWindow()
  expect(check).toHaveBeenCalledTimes(1)
  await pass(6 * 60 * 60_000 + 1)
  await returnToWindow()
  expect(check).toHaveBeenCalledTimes(2)
  expect(result.current).toMatchObject({ message: '', busy: false })
})

it('asks for the web page only when the user does, and answers them', async () => {
  const result = openOn('web')
  await pass(8000)
  await returnToWindow()
  expect(check).not.toHaveBeenCalled()
  await act(() => result.current.check())
  expect(result.current.message).toBe('暂时连接不上')
})
