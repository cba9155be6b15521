/*
 * Draws the server section of the sync form: a switch, the address, token and account fields, and
 * a check of the connection. Edits go as partial changes into the shared `vaultDraft`, and
 * `readSyncServerDraft` lays them over the stored connection on each render to give the values,
 * the empty fields and the verdict on the address. Nothing is saved here; the check tries the
 * draft as it stands. `vaultEnabled` tells the state in force and `draft.enabled` the one chosen
 * in the form, so the two can differ until the form is saved.
 */
import { TriangleAlert } from 'lucide-react'
import { useSyncContext, useWatched } from '../../core'
import { hasCryptography } from '../../platform/secrets'
import { ServerCheck, type ServerTest, verbatim } from '../../sync'
import { SecretField } from '../../ui/SecretField'
import { Switch } from '../../ui/Switch'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import type { VaultConnection } from '../connection'
import { ServerSyncButton, SyncServerState } from './SyncServerState'
import { readSyncServerDraft } from './syncServerDraft'
import { testVaultConnection } from './testVaultConnection'

const texts = {
  test: 'settings.aiTestConnection',
  testing: 'settings.aiTesting',
  success: 'sync.form.connectionSuccess',
} as const

/**
 * Turns the result into the shape that `ServerCheck` takes. `testVaultConnection` trims the fields
 * itself, so the raw draft can be passed.
 */
async function test(connection: VaultConnection): Promise<ServerTest> {
  const { ok, message, canGrant, origin } = await testVaultConnection(connection)
  if (ok) return { success: true, message }
  // Both values come only with an address that the shell blocks. A refused token, for example, has
  // neither and ends as a plain message, while a blocked address keeps its code and origin.
  if (canGrant === undefined || origin === undefined) return { success: false, error: message }
  return { success: false, code: 'BLOCKED_PRIVATE_ADDRESS', canGrant, origin }
}

interface SyncServerFieldsProps {
  /** What the encryption above still lacks for the server. */
  missingKey: string | null
  /** The user has answered the shell. */
  onConsent(): void
}

/** The server that keeps each record as a sealed row, in the form of the synced file. */
export function SyncServerFields({ missingKey, onConsent }: SyncServerFieldsProps) {
  const { t } = useTranslation()
  const { vaultConnection, vaultEnabled, vaultDraft, setVaultDraft } = useSyncContext()
  const changes = useWatched(vaultDraft)
  const { draft, missing, url } = readSyncServerDraft(vaultConnection, changes)
  // Merges into the latest draft instead of the rendered one, so two changes before the next
  // render both survive.
  const change = (fields: Partial<VaultConnection>) => setVaultDraft(known => ({ ...known, ...fields }))
  // Without cryptography the switch can still be turned off, but not on. When the sync is in force
  // but switched off in the draft, the sync button moves from the check to the end of the section,
  // so it stays within reach until saving.
  return (
    <fieldset className="grid min-w-0 grid-cols-1 gap-4 border-t pt-4">
      <legend className="float-left font-semibold">{t('sync.form.vaultTitle')}</legend>
      <p className="flex gap-2 text-sm text-soft">
        <TriangleAlert size={18} className="shrink-0 text-gold" />
        {t('sync.form.vaultExperimentalWarning')}
      </p>
      <Switch
        label={t('sync.form.vaultToggle')}
        hint={t(hasCryptography() ? 'sync.form.vaultToggleHint' : 'sync.errors.ENCRYPTION_UNAVAILABLE')}
        disabled={!hasCryptography() && !draft.enabled}
        checked={draft.enabled}
        onChange={enabled => change({ enabled })}
      />
      {vaultEnabled && <SyncServerState />}
      {draft.enabled && (
        <>
          <TextField
            label={t('sync.form.vaultUrlLabel')}
            type="url"
            placeholder="https://plans.example"
            hint={
              draft.vaultUrl.trim() &&
              'messageKey' in url && <span className={url.ok ? '' : 'text-red'}>{t(url.messageKey)}</span>
            }
            value={draft.vaultUrl}
            onChange={({ target }) => change({ vaultUrl: target.value })}
            {...verbatim}
          />
          <SecretField
            label={t('sync.form.deviceTokenLabel')}
            toggleLabels={{ show: t('sync.form.showDeviceToken'), hide: t('sync.form.hideDeviceToken') }}
            placeholder={t('sync.form.deviceTokenPlaceholder')}
            value={draft.vaultToken}
            onChange={({ target }) => change({ vaultToken: target.value })}
            autoComplete="off"
          />
          <TextField
            label={t('sync.form.accountIdLabel')}
            placeholder={t('sync.form.accountIdPlaceholder')}
            value={draft.accountId}
            onChange={({ target }) => change({ accountId: target.value })}
            {...verbatim}
          />
          <ServerCheck
            address={draft.vaultUrl.trim()}
            warning="sync.form.vaultConsentWarningLoopback"
            test={() => test(draft)}
            changes={changes}
            isReady={missing.length === 0 && url.ok}
            texts={texts}
            onConsent={onConsent}
          >
            {vaultEnabled && <ServerSyncButton />}
          </ServerCheck>
          {missingKey && <p className="rounded-md bg-well p-4 text-sm">{missingKey}</p>}
        </>
      )}
      {vaultEnabled && !draft.enabled && <ServerSyncButton />}
    </fieldset>
  )
}
