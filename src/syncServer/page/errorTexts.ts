import type { TFunction } from 'i18next'
import { translateOr } from '../../core'
import type { SyncFailure } from './serverSync'

/** The codes that don't say what has gone wrong. */
const unnamed = [null, 'VAULT_ERROR']

/** What keeps the planner and the server apart. */
export function syncErrorText(t: TFunction, { message, code }: SyncFailure): string {
  // With the network at hand, it is the server that doesn't answer.
  if (unnamed.includes(code) || (code === 'NETWORK_ERROR' && navigator.onLine)) {
    return t('sync.errors.vaultUnreachable', { detail: message || t('sync.errors.requestFailed') })
  }
  return translateOr(`sync.errors.${code}`, message)
}

/** Why a connection could not be saved: its fields stand before the user. */
export const saveErrorText = (t: TFunction, failure: SyncFailure): string =>
  failure.code === 'PASSPHRASE_REQUIRED' ? t('sync.errors.passphraseNeeded') : syncErrorText(t, failure)
