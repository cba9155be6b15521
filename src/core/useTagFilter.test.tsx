// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useTagFilter } from './useTagFilter'

test('Escape closes the phone’s tag sheet, and is left alone while it is closed', () => {
  const { result } = renderHook(() => useTagFilter())
  // Reports whether the key press was taken, that is, whether a listener prevented its default.
  // `void` drops dispatchEvent's boolean, so that act gets a callback without a result.
  const press = (isComposing = false) => {
    const event = new KeyboardEvent('keydown', { key: 'Escape', cancelable: true, isComposing })
    act(() => void document.dispatchEvent(event))
    return event.defaultPrevented
  }
  expect(press()).toBe(false)
  act(() => result.current.setShowMobileTagFilter(true))
  // While an input method is composing, Escape belongs to it: the sheet stays open for the next
  // press.
  expect(press(true)).toBe(false)
  expect(press()).toBe(true)
  expect(result.current.showMobileTagFilter).toBe(false)
})
