/*
 * Checks that a stored nickname equal to the built-in one gives way to the session's, while one
 * that the user chose stays.
 */
import { expect, it } from 'vitest'
import { defaultHushProfile, wholeProfile } from './profile'

it('takes the nickname of the registration until its user has chosen another', () => {
  const defaults = defaultHushProfile({ user: { user_metadata: { nickname: '小安' } } })
  const asGuest = { ...defaultHushProfile(), handle: 'ann', onboarded: true }
  expect(wholeProfile(asGuest, defaults)).toEqual({ ...asGuest, nickname: '小安' })
  expect(wholeProfile({ ...asGuest, nickname: 'Ann' }, defaults).nickname).toBe('Ann')
})
