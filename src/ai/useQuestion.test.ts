// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { isReloadHeld } from '../core'
import { useQuestion } from './useQuestion'

it('lets no reload take an answer away that is on its way', async () => {
  let reply = (_answer: string) => {}
  const request = () =>
    new Promise<string>(resolve => {
      reply = resolve
    })
  const { result } = renderHook(() => useQuestion(request))
  let asked: Promise<void> | undefined
  act(() => {
    asked = result.current.ask()
  })
  expect(isReloadHeld()).toBe(true)
  await act(async () => {
    reply('Plan less')
    await asked
  })
  expect(result.current.question.now().answer).toBe('Plan less')
  expect(isReloadHeld()).toBe(false)
})
