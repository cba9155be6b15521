/*
 * Shows the encryption switch of the cloud sync form and the passphrase fields that go with it.
 * What appears depends on comparing the drafted config with the stored one: newly chosen
 * encryption asks for a passphrase twice, stored encryption offers a single optional field, and
 * encryption about to end shows a notice. Nothing is kept here; edits go up through `onChange` for
 * the config and `onEdit` for the passphrase texts.
 */
import { useSyncContext } from '../../core'
import { hasCryptography } from '../../platform/secrets'
import { Switch } from '../../ui/Switch'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import type { CloudSyncConfig } from '../webdav/providers'
import type { CloudSyncDraft } from './emptyDraft'

interface EncryptionFieldsProps {
  /** There is something to encrypt. */
  isOn: boolean
  config: CloudSyncConfig
  draft: CloudSyncDraft
  onChange(changes: Partial<CloudSyncConfig>): void
  onEdit(change: Partial<CloudSyncDraft>): void
}

export function EncryptionFields({ isOn, config, draft, onChange, onEdit }: EncryptionFieldsProps) {
  const { t } = useTranslation()
  // Read from the stored config and not from the draft, so it stays the same while the user flips
  // the switch and changes only once something else is stored. With no stored config it is false.
  const wasEncrypted = useSyncContext().cloudSyncConfig?.encryptionEnabled === true
  const { encryptionEnabled } = config
  // Stored off and drafted on is new. Stored on, switched off and on again is not new, and the
  // confirmation field doesn't come back.
  const isNew = encryptionEnabled && !wasEncrypted
  // An empty confirmation is no mismatch yet, so the red hint waits for the first letter typed
  // there. With "abc" above and "ab" below it shows, and it goes away at "abc".
  const isMismatch = isNew && draft.confirmation !== '' && draft.confirmation !== draft.passphrase
  return (
    <div className="grid grid-cols-1 gap-4 border-t pt-2">
      <Switch
        label={t('settings.enableE2EEncryption')}
        hint={!hasCryptography() && t('sync.errors.ENCRYPTION_UNAVAILABLE')}
        disabled={!isOn || (!hasCryptography() && !encryptionEnabled)}
        checked={encryptionEnabled}
        onChange={encryptionEnabled => {
          // The two calls reach different parts of the same draft: this one the config changes,
          // the next one the passphrase texts. They rely on the parent merging each into the
          // latest draft; otherwise the second would undo the first.
          onChange({ encryptionEnabled })
          // Emptied in both directions, so a passphrase typed before switching off is not still
          // there when encryption is switched on again.
          onEdit({ passphrase: '', confirmation: '' })
        }}
      />
      {config.enabled && wasEncrypted && !encryptionEnabled && (
        <p className="rounded-md bg-well p-4 text-sm">{t('sync.form.encryptionEnds')}</p>
      )}
      {encryptionEnabled && (
        <>
          <p className="text-sm text-soft">{t('sync.form.encryptionExplainer')}</p>
          {!isNew && <p className="text-sm text-soft">{t('sync.form.encryptionAlreadyConfigured')}</p>}
          <TextField
            type="password"
            autoComplete={isNew ? 'new-password' : 'off'}
            label={t(isNew ? 'sync.form.syncPassphraseLabel' : 'sync.form.syncPassphraseLabelOptional')}
            placeholder={t(isNew ? 'sync.form.passphrasePlaceholderNew' : 'sync.form.passphrasePlaceholderReenter')}
            value={draft.passphrase}
            onChange={({ target }) => onEdit({ passphrase: target.value })}
          />
          {isNew && (
            <TextField
              type="password"
              autoComplete="new-password"
              label={t('sync.form.confirmPassphraseLabel')}
              placeholder={t('sync.form.confirmPassphrasePlaceholder')}
              aria-invalid={isMismatch}
              hint={isMismatch && <span className="text-red">{t('sync.form.passphraseMismatch')}</span>}
              value={draft.confirmation}
              onChange={({ target }) => onEdit({ confirmation: target.value })}
            />
          )}
          <div className="rounded-md bg-well p-4 text-sm">
            <p className="font-semibold">{t('sync.form.storePassphraseTitle')}</p>
            <p>{t('sync.form.storePassphraseBody')}</p>
          </div>
        </>
      )}
    </div>
  )
}
