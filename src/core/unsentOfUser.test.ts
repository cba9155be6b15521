// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { changeUnsentUser } from './unsentOfUser'
import { useUnsentText } from './useUnsentText'

it('keeps what somebody has typed and not sent for them, whoever uses the window meanwhile', () => {
  const field = 'hush-unsent:guest:copy:day:2026-03-11'
  // Without the `hush-unsent:` prefix, a key belongs to no user and must survive each change.
  sessionStorage.setItem('other', 'stays')
  sessionStorage.setItem(field, 'A gift for Bo')
  changeUnsentUser('ann', 'bo')
  expect(sessionStorage.getItem(field)).toBeNull()
  sessionStorage.setItem(field, 'A gift for Ann')
  // With null, nobody's own texts are in use. Bo's text must still be put away first, or it would
  // show to whoever comes next.
  changeUnsentUser('bo', null)
  expect(sessionStorage.getItem(field)).toBeNull()
  changeUnsentUser(null, 'ann')
  expect(sessionStorage.getItem(field)).toBe('A gift for Bo')
  changeUnsentUser('ann', 'bo')
  expect(sessionStorage.getItem(field)).toBe('A gift for Ann')
  expect(sessionStorage.getItem('other')).toBe('stays')
})

it('shows the next user none of it in a field that stays on the page', () => {
  const { result, unmount } = renderHook(() => useUnsentText('project:party'))
  // Both read `result.current` afresh, because each render replaces it.
  const [textNow, type] = [() => result.current[0], (text: string) => act(() => result.current[1](text))]
  type('A gift for Bo')
  act(() => changeUnsentUser('ann', 'bo'))
  expect(textNow()).toBe('')
  type('Cake')
  act(() => changeUnsentUser('bo', 'ann'))
  expect(textNow()).toBe('A gift for Bo')
  unmount()
})
