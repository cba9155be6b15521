/*
 * Shows the cloud sync settings as a draft laid over the stored config, and hands them over in one
 * go on submit. The draft lives in the sync context, not in this component, so it outlives the
 * form being unmounted. Child fields report partial changes, which are merged into the draft; the
 * merged config then decides which fields are shown, what is still missing and whether submitting
 * is allowed. A submit marks the draft as saving, waits for the answer, and then either shows the
 * error, stays open to show a failed round, or closes.
 */
import { type FormEvent, useEffect, useId, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useBusyWhile, useSyncContext, useWatched } from '../../core'
import { Button } from '../../ui/Button'
import { Switch } from '../../ui/Switch'
import type { CloudSyncConfig } from '../webdav/providers'
import { ConnectionFields } from './ConnectionFields'
import { ConnectionTest } from './ConnectionTest'
import { EncryptionFields } from './EncryptionFields'
import { type CloudSyncDraft, emptyDraft } from './emptyDraft'
import { LastRound } from './LastRound'
import { OlderFolderNotice } from './OlderFolderNotice'
import { draftedConfig, providerOf } from './syncDraft'
import { TrustedAddresses } from './TrustedAddresses'

/** Nothing of it counts before it is saved. */
export function CloudSyncSettingsForm({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  const { cloudSyncConfig: stored, saveCloudSync, cloudSyncDraft, setCloudSyncDraft } = useSyncContext()
  const draft = useWatched(cloudSyncDraft)
  // The comparison is by identity, so only the shared `emptyDraft` object counts as untouched.
  // Typing a letter and deleting it again still leaves a different object, and the form stays
  // busy.
  useBusyWhile(draft !== emptyDraft)
  const missingId = useId()
  // Serves as the key of `TrustedAddresses`: a new number remounts that list, so it starts afresh
  // after the user has answered a request for consent.
  const [consents, setConsents] = useState(0)

  const ownForm = useRef<HTMLFormElement>(null)
  // A count, not a flag: a second failed round changes the value again and so scrolls again. The
  // initial 0 keeps the effect from scrolling when the form opens.
  const [failedRounds, setFailedRounds] = useState(0)
  useEffect(() => {
    if (failedRounds) ownForm.current?.querySelector('[role=status]')?.scrollIntoView({ block: 'center' })
  }, [failedRounds])

  const config = draftedConfig(stored, draft)
  // Keeps the buttons in place after the switch is turned off, since turning a stored sync off has
  // to be saved as well.
  const isStored = stored?.enabled === true
  // Both helpers build on the latest draft, not the one of this render, so two calls in one event
  // add up. `edit` replaces top-level values such as the passphrase; `change` merges into the
  // nested config changes and leaves the other entries there alone.
  const edit = (change: Partial<CloudSyncDraft>) => setCloudSyncDraft(known => ({ ...known, ...change }))
  const change = (changes: Partial<CloudSyncConfig>) =>
    setCloudSyncDraft(known => ({ ...known, changes: { ...known.changes, ...changes } }))

  // Only encryption that is not stored yet demands a passphrase and its confirmation. Where it is
  // already stored, both may stay empty.
  const isFirstPassphrase = config.encryptionEnabled && !stored?.encryptionEnabled
  const missing = [
    ...providerOf(config).configFields.flatMap(({ key, label }) => (config[key] ? [] : [label])),
    ...(config.syncFolder ? [] : [t('settings.syncFolder')]),
    ...(isFirstPassphrase && !draft.passphrase.trim() ? [t('sync.form.syncPassphraseLabel')] : []),
    ...(isFirstPassphrase && !draft.confirmation ? [t('sync.form.confirmPassphraseLabel')] : []),
  ]
  // Two empty fields are equal and so no mismatch, but both are listed as missing. With "abc" and
  // "ab" nothing is missing, and this alone disables the button.
  const isMismatch = isFirstPassphrase && draft.confirmation !== draft.passphrase

  async function save(event: FormEvent<HTMLFormElement>) {
    event.preventDefault()
    // While saving, the button is only `aria-disabled` and can still be pressed, so a second
    // submit has to be stopped here.
    if (draft.isSaving) return
    // Kept as an object to compare with later: if the draft is still this very one when the answer
    // comes, nothing was edited in between.
    const sent = { ...draft, isSaving: true, error: null }
    setCloudSyncDraft(sent)
    // Without a server, no passphrase can be tested and no file be written as plain text.
    const { encryptionEnabled } = config.enabled ? config : { ...config, ...stored }
    // With encryption off, text left in the draft must not be passed on as a passphrase.
    const passphrase = encryptionEnabled ? draft.passphrase : ''
    const answer = await saveCloudSync({ config: { ...config, encryptionEnabled }, passphrase })
    // Merges into the current draft, so the typed values survive a refusal and can be corrected.
    // The next submit clears the error.
    if (!answer.ok) return edit({ isSaving: false, error: answer.error })
    // What was typed meanwhile stays.
    setCloudSyncDraft(known => (known === sent ? emptyDraft : { ...known, isSaving: false }))
    // The settings are saved here, but the round did not work: the form stays open and the status
    // is scrolled into view. Otherwise it closes, unless it was unmounted during the wait, when
    // the ref is null.
    if (!answer.isWorking) setFailedRounds(count => count + 1)
    else if (ownForm.current) onClose()
  }

  return (
    <form ref={ownForm} onSubmit={save} noValidate autoComplete="off" className="grid grid-cols-1 gap-4">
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
            <LastRound />
            <ConnectionFields config={config} onChange={change} />
            <ConnectionTest config={config} changes={draft.changes} onConsent={() => setConsents(count => count + 1)} />
            <OlderFolderNotice config={stored} />
          </>
        )}
      </fieldset>
      {config.enabled && <EncryptionFields config={config} draft={draft} onChange={change} onEdit={edit} />}
      <TrustedAddresses key={consents} />
      {(config.enabled || isStored) && (
        <div className="grid gap-2 border-t pt-4">
          {draft.error && (
            <p role="alert" className="text-red">
              {draft.error}
            </p>
          )}
          {config.enabled && missing.length > 0 && (
            <p id={missingId} className="text-sm text-soft">
              {t('sync.form.stillNeeded', { fields: missing.join(', ') })}
            </p>
          )}
          <div className="flex flex-wrap justify-end gap-3">
            <Button
              onClick={() => {
                // It has to be this same object; an equal copy would still count as unsaved work.
                setCloudSyncDraft(emptyDraft)
                onClose()
              }}
            >
              {t('common.cancel')}
            </Button>
            <Button
              type="submit"
              look="primary"
              disabled={config.enabled && (missing.length > 0 || isMismatch)}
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
