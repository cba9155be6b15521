/*
 * Edits the settings of the file sync and of the sync server in one form. Both drafts live in the
 * sync context and are laid over the stored settings at each render; from the result come the
 * missing fields, the mismatch of passphrases and whether the button is enabled. Saving tries the
 * passphrase first, then stores both parts one after the other, and stops at the first error. The
 * drafts are emptied only after all steps have passed, so a failed save loses nothing that was
 * typed.
 */
import { type FormEvent, useEffect, useId, useRef, useState } from 'react'
import { useBusyWhile, useSyncContext, useWatched } from '../../core'
import { changedFields } from '../../lib/changedFields'
import { getSyncPassphrase } from '../../sync/crypto/fileKey'
import { ConnectionFields } from '../../sync/settings/ConnectionFields'
import { ConnectionTest } from '../../sync/settings/ConnectionTest'
import { EncryptionFields } from '../../sync/settings/EncryptionFields'
import { type CloudSyncDraft, emptyDraft } from '../../sync/settings/emptyDraft'
import { LastRound } from '../../sync/settings/LastRound'
import { OlderFolderNotice } from '../../sync/settings/OlderFolderNotice'
import { draftedConfig, providerOf } from '../../sync/settings/syncDraft'
import { TrustedAddresses } from '../../sync/settings/TrustedAddresses'
import type { CloudSyncConfig } from '../../sync/webdav/providers'
import { Button } from '../../ui/Button'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { SyncServerFields } from './SyncServerFields'
import { readSyncServerDraft } from './syncServerDraft'

const differs = <T extends object>(stored: T, drafted: T) => Object.keys(changedFields(stored, drafted)).length > 0

/** The form for both syncs. Nothing that is typed here counts before it is saved. */
export function CloudSyncSettingsForm({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  const sync = useSyncContext()
  const { cloudSyncConfig: stored, cloudSyncDraft, setCloudSyncDraft, vaultDraft, setVaultDraft } = sync
  const draft = useWatched(cloudSyncDraft)
  const serverChanges = useWatched(vaultDraft)
  // Compared by identity: an edit makes a new object, so a text typed and removed again still
  // counts as busy until the draft is `emptyDraft` itself.
  useBusyWhile(draft !== emptyDraft || Object.keys(serverChanges).length > 0)
  const missingId = useId()
  // Serves as the key of the list of trusted addresses: each consent raises it, and React mounts
  // the list anew.
  const [consents, setConsents] = useState(0)

  const ownForm = useRef<HTMLFormElement>(null)
  // A count, not a flag, so that a second failed round in a row scrolls to the message again. At
  // 0, on mounting, nothing scrolls.
  const [failedRounds, setFailedRounds] = useState(0)
  useEffect(() => {
    if (failedRounds) ownForm.current?.querySelector('[role=alert], [role=status]')?.scrollIntoView({ block: 'center' })
  }, [failedRounds])

  const config = draftedConfig(stored, draft)
  const server = readSyncServerDraft(sync.vaultConnection, serverChanges)
  // `isOn` follows the draft, `isStored` what was saved. The buttons show for either, so that
  // switching everything off can still be saved.
  const isOn = config.enabled || server.connection !== null
  const isStored = stored?.enabled === true || sync.vaultEnabled
  // Worked out once, on mounting: the notice is about a draft that was already there when the form
  // opened, not about what is typed now. A draft that is just being saved does not count.
  const [isLeftOver, setLeftOver] = useState(
    () =>
      !draft.isSaving &&
      (draft.passphrase !== '' ||
        differs(draftedConfig(stored, emptyDraft), config) ||
        differs(readSyncServerDraft(sync.vaultConnection, {}).draft, server.draft)),
  )
  const edit = (change: Partial<CloudSyncDraft>) => setCloudSyncDraft(known => ({ ...known, ...change }))
  const change = (changes: Partial<CloudSyncConfig>) =>
    setCloudSyncDraft(known => ({ ...known, changes: { ...known.changes, ...changes } }))

  // Encryption goes from off to on, so the passphrase must be typed twice. Once it is stored as
  // on, neither field is required here.
  const isFirstPassphrase = isOn && config.encryptionEnabled && !stored?.encryptionEnabled
  const missing = [
    ...(config.enabled
      ? providerOf(config).configFields.flatMap(({ key, label }) => (config[key] ? [] : [t(label)]))
      : []),
    ...(config.enabled && !config.syncFolder ? [t('settings.syncFolder')] : []),
    ...server.missing.map(key => t(key)),
    ...(isFirstPassphrase && !draft.passphrase.trim() ? [t('sync.form.syncPassphraseLabel')] : []),
    ...(isFirstPassphrase && !draft.confirmation ? [t('sync.form.confirmPassphraseLabel')] : []),
  ]
  const isMismatch = isFirstPassphrase && draft.confirmation !== draft.passphrase

  /** What a new connection to the server still lacks of the encryption. */
  function serverNeeds(): string | null {
    // A connection that is absent or unchanged needs nothing. A new one needs encryption, in the
    // draft or already stored, and a passphrase, typed now or known from before.
    if (!server.connection || !server.isChanged) return null
    if (!config.encryptionEnabled && !stored?.encryptionEnabled)
      return t('sync.form.vaultNeedsEncryption', { encryption: t('settings.enableE2EEncryption') })
    return draft.passphrase.trim() || getSyncPassphrase() ? null : t('sync.form.vaultNeedsPassphrase')
  }
  const missingKey = serverNeeds()

  function discard() {
    // It must be this very object and not a copy, or the form would still count as busy.
    setCloudSyncDraft(emptyDraft)
    setVaultDraft({})
    setLeftOver(false)
  }

  async function save(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    // While saving, the button is only marked by `aria-disabled` and can still submit; this stops
    // a second save.
    if (draft.isSaving) return
    setLeftOver(false)
    // Kept in a variable, because at the end its identity tells whether the draft was edited
    // during the save.
    const sent = { ...draft, isSaving: true, error: null }
    setCloudSyncDraft(sent)
    // Stays true unless saving the file part reports a round that did not work. That is no error:
    // the settings are stored all the same.
    let isWorking = true

    async function saveFile(): Promise<string | null> {
      // With nothing on, no passphrase can be tested and no file be written as plain text.
      const { encryptionEnabled } = isOn ? config : { ...config, ...stored }
      const passphrase = encryptionEnabled ? draft.passphrase : ''
      const answer = await sync.saveCloudSync({ config: { ...config, encryptionEnabled }, passphrase })
      if (!answer.ok) return answer.error
      isWorking = answer.isWorking
      return null
    }
    async function saveServer(): Promise<string | null> {
      if (server.isChanged) return sync.saveVault({ connection: server.connection, passphrase: draft.passphrase })
      // The server may have let this device in again.
      if (sync.vaultError) sync.vaultSyncNow()
      return null
    }
    async function tryPassphrase(): Promise<string | null> {
      // Without a typed passphrase the falsy answer counts as no error. A changed connection is
      // handed along, so that the passphrase is tried on the server about to be saved.
      return draft.passphrase && sync.tryPassphrase(draft.passphrase, server.isChanged ? server.connection : undefined)
    }
    // A passphrase counts once it has opened something.
    for (const step of [tryPassphrase, ...(config.enabled ? [saveFile, saveServer] : [saveServer, saveFile])]) {
      // The steps run in turn, since each relies on the one before having passed. An error leaves
      // the draft in place, but does not undo what an earlier step has stored. With the file sync
      // on, the file goes before the server; otherwise the server goes first.
      const error = await step()
      if (error) return edit({ isSaving: false, error })
    }
    // What was typed meanwhile stays.
    setCloudSyncDraft(known => (known === sent ? emptyDraft : { ...known, isSaving: false }))
    setVaultDraft(known => (known === serverChanges ? {} : known))
    // After a failed round the form stays open and scrolls to its message. Otherwise it closes,
    // but only if it is still mounted: whoever has left it meanwhile is not moved elsewhere.
    if (!isWorking) setFailedRounds(count => count + 1)
    else if (ownForm.current) onClose()
  }

  return (
    <form ref={ownForm} onSubmit={save} noValidate autoComplete="off" className="grid grid-cols-1 gap-4">
      {isLeftOver && <LeftOverNotice onDrop={discard} />}
      <fieldset className="grid min-w-0 grid-cols-1 gap-4">
        <legend className="font-semibold">{t('sync.form.webdavTitle')}</legend>
        <Switch
          label={t('sync.form.webdavToggle')}
          hint={t('sync.form.webdavToggleHint')}
          checked={config.enabled}
          onChange={enabled => change({ enabled })}
        />
        {config.enabled && (
          <>
            {stored?.enabled && <LastRound />}
            <ConnectionFields config={config} onChange={change} />
            <ConnectionTest config={config} changes={draft.changes} onConsent={() => setConsents(count => count + 1)} />
            <OlderFolderNotice config={stored} />
          </>
        )}
      </fieldset>
      <EncryptionFields isOn={isOn} config={config} draft={draft} onChange={change} onEdit={edit} />
      <SyncServerFields missingKey={missingKey} onConsent={() => setConsents(count => count + 1)} />
      <TrustedAddresses key={consents} />
      {(isOn || isStored) && (
        <div className="grid gap-2 border-t pt-4">
          {draft.error && (
            <p role="alert" className="text-red">
              {draft.error}
            </p>
          )}
          {missing.length > 0 && (
            <p id={missingId} className="text-sm text-soft">
              {t('sync.form.stillNeeded', { fields: missing.join(t('common.comma')) })}
            </p>
          )}
          <div className="flex flex-wrap justify-end gap-3">
            <Button
              onClick={() => {
                // Closing alone would not be enough: the drafts are held in the context and would
                // be there again at the next opening.
                discard()
                onClose()
              }}
            >
              {t('common.cancel')}
            </Button>
            <Button
              type="submit"
              look="primary"
              disabled={missing.length > 0 || isMismatch || missingKey !== null || !server.isAddressFine}
              aria-disabled={draft.isSaving}
              aria-describedby={missingId}
            >
              {t(draft.isSaving ? 'sync.form.enabling' : isStored ? 'common.save' : 'sync.form.saveEnable')}
            </Button>
          </div>
        </div>
      )}
    </form>
  )
}
