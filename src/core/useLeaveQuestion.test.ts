// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useLeaveQuestion } from './useLeaveQuestion'

test('the window asks as long as anybody has something unsaved', () => {
  // dispatchEvent returns false once a listener has called preventDefault on a cancelable event,
  // so the negation reads as "the browser would ask". Without `cancelable` it could not turn true.
  const isAsking = () => !window.dispatchEvent(new Event('beforeunload', { cancelable: true }))
  const [plans, diary] = [renderHook(() => useLeaveQuestion(true)), renderHook(() => useLeaveQuestion(true))]
  diary.unmount()
  expect(isAsking()).toBe(true)
  plans.unmount()
  expect(isAsking()).toBe(false)
})
