/*
 * Holds both error texts to the same two cases: a rate-limit message reaches the user word for
 * word, and only a failure without a telling code is shown as an unreachable server.
 */
import type { TFunction } from 'i18next'
import { expect, it } from 'vitest'
import { saveErrorText, syncErrorText } from './errorTexts'

const t = ((key: string) => key) as TFunction

it.each([syncErrorText, saveErrorText])('takes no pause that the server asks for as a wrong address: %o', textOf => {
  const message = 'vault requests are paused: rate-limited by the server, retry in ~30s'
  expect(textOf(t, { code: 'RATE_LIMITED', message })).toBe(message)
  expect(textOf(t, { code: 'VAULT_ERROR', message: 'list failed: 404' })).toBe('sync.errors.vaultUnreachable')
})
