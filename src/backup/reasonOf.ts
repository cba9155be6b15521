import type { ParseKeys, TFunction } from 'i18next'
import { codeOf, type SyncErrorCode } from '../sync'

const known: Partial<Record<SyncErrorCode, ParseKeys>> = {
  AUTH_FAILURE: 'backup.errors.refusedLogin',
  FORBIDDEN: 'backup.errors.forbidden',
  WRONG_ADDRESS: 'backup.errors.wrongAddress',
  QUOTA_EXCEEDED: 'backup.errors.serverFull',
  DEVICE_FULL: 'backup.errors.deviceFull',
  PASSPHRASE_REQUIRED: 'backup.errors.noPassphrase',
}

/** Why a backup was not made, listed or deleted, in words for the user. */
export function reasonOf(error: unknown, t: TFunction): string {
  const key = known[codeOf(error)]
  if (key) return t(key)
  const { message, cause } = error as Error
  // What the browser says of a lost network helps nobody.
  return cause instanceof TypeError ? t('sync.errors.NETWORK_ERROR') : message
}
