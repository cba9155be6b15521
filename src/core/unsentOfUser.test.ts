// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { changeUnsentUser } from './unsentOfUser'

it('keeps what somebody has typed and not sent for them, whoever uses the window meanwhile', () => {
  const field = 'hush-unsent:guest:copy:day:2026-03-11'
  sessionStorage.setItem('other', 'stays')
  sessionStorage.setItem(field, 'A gift for Bo')
  changeUnsentUser('ann', 'bo')
  expect(sessionStorage.getItem(field)).toBeNull()
  sessionStorage.setItem(field, 'A gift for Ann')
  changeUnsentUser('bo', null)
  expect(sessionStorage.getItem(field)).toBeNull()
  changeUnsentUser(null, 'ann')
  expect(sessionStorage.getItem(field)).toBe('A gift for Bo')
  changeUnsentUser('ann', 'bo')
  expect(sessionStorage.getItem(field)).toBe('A gift for Ann')
  expect(sessionStorage.getItem('other')).toBe('stays')
})
