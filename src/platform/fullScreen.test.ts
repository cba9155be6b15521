// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { enterFullScreen } from './fullScreen'

test('the full screen stays for whoever asks before the last one leaves', async () => {
  let full: Element | null = null
  // Clearing `full` keeps the counts exact: enterFullScreen checks again once its request settles,
  // and would call exit once more if an element were still there.
  const exit = vi.fn(async () => {
    full = null
  })
  Object.defineProperty(document, 'fullscreenElement', { get: () => full })
  document.exitFullscreen = exit
  document.documentElement.requestFullscreen = async () => {
    full = document.documentElement
  }
  const leaveFirst = enterFullScreen()
  const leaveSecond = enterFullScreen()
  leaveFirst()
  // Lets both requests settle, so that their own checks also run while the second wish still
  // stands.
  await Promise.resolve()
  expect(exit).not.toHaveBeenCalled()
  leaveSecond()
  expect(exit).toHaveBeenCalledOnce()

  // It may come only after the end.
  enterFullScreen()()
  await vi.waitFor(() => expect(exit).toHaveBeenCalledTimes(2))
})
