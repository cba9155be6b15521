/*
 * Edits where events are kept on a WebDAV server, how often they are looked for and whether they
 * are encrypted. What is typed goes into a draft in the sync context, is laid over the stored
 * config at each render, and becomes the config that would be saved. Saving first settles the key,
 * then stores the config and empties the draft, then tries the folder. A missing passphrase
 * interrupts this, and KeySetupSteps resumes it at the storing.
 */
import { type FormEvent, useEffect, useState } from 'react'
import { useBusyWhile, useSyncContext, useWatched } from '../../core'
import { changedFields } from '../../lib/changedFields'
import { hasCryptography } from '../../platform/secrets'
import { ServerFields, verbatim } from '../../sync'
import { Button } from '../../ui/Button'
import { LeftOverNotice } from '../../ui/LeftOverNotice'
import { SelectField } from '../../ui/SelectField'
import { Switch } from '../../ui/Switch'
import { sayAloud } from '../../ui/sayAloud'
import { TextField } from '../../ui/TextField'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { forgetRefusal, openWebdavFolder } from '../folders/webdavFolder'
import {
  defaultIntentConfig,
  hasWebdavLogin,
  type IntentConfig,
  readIntentConfig,
  saveIntentConfig,
} from '../intentConfig'
import { clearWebdavIntentsKey, loadFittingIntentsKey, setupWebdavIntentsKey } from '../keys/intentKeys'
import { formOf, type IntentsDraft, retentionDays } from './intentsDraft'
import { KeySetupSteps } from './KeySetupSteps'
import { useKeySetup } from './useKeySetup'

const minute = 60_000
const hour = 60 * minute
const foregroundIntervals = [0.5, 1, 2, 5, 10, 30].map(minutes => minutes * minute)
const backgroundIntervals = [5 * minute, 15 * minute, 30 * minute, hour, 6 * hour, 24 * hour]

function intervalName(interval: number, language: string): string {
  // Takes the largest unit that the interval fills: 30_000 is less than a minute and gives 30
  // seconds, 300_000 gives 5 minutes, and 24 * hour stays at 24 hours.
  const [unit, length] = interval < minute ? ['second', 1000] : interval < hour ? ['minute', minute] : ['hour', hour]
  return new Intl.NumberFormat(language, { style: 'unit', unit: String(unit), unitDisplay: 'long' }).format(
    interval / Number(length),
  )
}

const savedSignMs = 2000

/** The events folder on a WebDAV server. Nothing of the form counts before it is saved. */
export function WebdavIntents() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { cloudSyncConfig, intentsDraft, setIntentsDraft } = useSyncContext()
  const draft = useWatched(intentsDraft)
  // Counts the fields of the draft without comparing them, so one that was typed back to its
  // stored value still counts as unsaved.
  useBusyWhile(Object.keys(draft).length > 0)
  const [stored, setStored] = useState<IntentConfig | null>(null)
  const [isLeftOver, setLeftOver] = useState(false)
  const [isSaved, setSaved] = useState(false)
  useEffect(() => {
    readIntentConfig().then(config => {
      const opened = config ?? defaultIntentConfig
      setStored(opened)
      // The effect runs once, so this draft is the one found at mount. Only what an earlier visit
      // left behind raises the notice, not what is typed from now on.
      setLeftOver(Object.keys(changedFields<IntentsDraft>(formOf(opened), draft)).length > 0)
    })
  }, [])
  useEffect(() => {
    // While nothing was saved, timer is false, and the cleanup turns it into undefined, which
    // clearTimeout ignores.
    const timer = isSaved && setTimeout(() => setSaved(false), savedSignMs)
    return () => clearTimeout(timer || undefined)
  }, [isSaved])

  // Fields of the draft win over stored ones. The retention is taken out because the form holds it
  // as text, while the config wants a number.
  const { retention, ...form } = { ...formOf(stored ?? defaultIntentConfig), ...draft }
  const canEncrypt = cloudSyncConfig?.encryptionEnabled === true && hasCryptography()
  // What saving would store. A typed retention of 400 becomes 365, 0.4 becomes 1, and 0 or
  // anything that is no number falls back to the default. Encryption counts only while the sync is
  // encrypted too, even if the form still has it on.
  const config = {
    ...form,
    gcRetentionDays: retentionDays(retention),
    encryptionEnabled: form.encryptionEnabled && canEncrypt,
  }
  // Both close over the config of this render, so the key is sought or made for what stands in the
  // form, before any of it is stored.
  const setup = useKeySetup({
    load: () => loadFittingIntentsKey(config),
    make: passphrase => setupWebdavIntentsKey(config, passphrase),
  })
  const isSettingUp = setup.isAsking || setup.isRunning
  // Has to come after the hooks, which React needs in the same order at each render. Until the
  // config is read, the defaults fill the form's values above.
  if (!stored) return null

  // Makes a new object each time. The comparison by identity in store depends on it: a draft
  // changed during the saving is no longer the same object and is kept.
  const change = (fields: typeof draft) => setIntentsDraft(known => ({ ...known, ...fields }))
  const choicesOf = (intervals: number[]) => intervals.map(value => ({ value, label: intervalName(value, language) }))

  function discard() {
    setIntentsDraft({})
    setLeftOver(false)
  }
  // Runs from save when the key is settled, or from KeySetupSteps once one was made. The config is
  // stored before the folder is listed, so a failed listing reports its message but undoes
  // nothing.
  async function store() {
    await saveIntentConfig(config)
    setStored(config)
    // What was typed meanwhile stays.
    setIntentsDraft(known => (known === draft ? {} : known))
    setSaved(true)
    sayAloud(t('common.saved'))
    if (!hasWebdavLogin(config)) return
    forgetRefusal()
    await openWebdavFolder(config)
      .list()
      .catch(error => setup.fail(error.message))
  }
  async function save(event: FormEvent) {
    event.preventDefault()
    // An aria-disabled button doesn't keep a form from being submitted, and Enter in a field
    // submits it too.
    if (isSettingUp) return
    setLeftOver(false)
    setup.cancel()
    // Without encryption the key is cleared. With it, a start that answers false ends the saving
    // here: the passphrase is being asked for, or an error is shown, and nothing has been stored.
    if (!config.encryptionEnabled) await clearWebdavIntentsKey()
    else if (!(await setup.start())) return
    await store()
  }
  async function disconnect() {
    await saveIntentConfig(null)
    await clearWebdavIntentsKey()
    setup.cancel()
    // The same state as when no config was found at mount. The draft has to go as well, or its
    // fields would lie over the defaults again.
    setStored(defaultIntentConfig)
    discard()
  }

  const fields = [
    {
      key: 'webdavUrl',
      label: 'settings.zelvoServerUrl',
      type: 'url',
      placeholder: 'https://cloud.example.com/remote.php/dav/files/user',
    },
    { key: 'username', label: 'common.username', type: 'text', placeholder: '' },
    { key: 'appPassword', label: 'settings.appPassword', type: 'password', placeholder: '••••••••' },
  ] as const
  // Labels of the empty login fields. The form names them only when the login is begun but
  // incomplete, so neither a blank nor a full one shows the line.
  const missing = fields.filter(({ key }) => !form[key]).map(({ label }) => t(label))

  return (
    <>
      <form onSubmit={save} noValidate autoComplete="off" className="grid grid-cols-1 gap-4">
        {isLeftOver && <LeftOverNotice onDrop={discard} />}
        <ServerFields fields={fields} values={form} onChange={change} />
        {missing.length > 0 && missing.length < fields.length && (
          <p className="text-sm text-soft">{t('sync.form.stillNeeded', { fields: missing.join(t('common.comma')) })}</p>
        )}
        <TextField
          label={t('settings.zelvoEventsPath')}
          hint={t('settings.zelvoEventsPathHint')}
          placeholder={defaultIntentConfig.eventsPath}
          value={form.eventsPath}
          onChange={({ target }) => change({ eventsPath: target.value })}
          {...verbatim}
        />
        <div className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-3">
          <SelectField
            label={t('settings.zelvoForegroundPoll')}
            hint={t('settings.zelvoForegroundPollHint')}
            choices={choicesOf(foregroundIntervals)}
            value={form.foregroundInterval}
            onChange={({ target }) => change({ foregroundInterval: Number(target.value) })}
          />
          <SelectField
            label={t('settings.zelvoBackgroundPoll')}
            hint={t('settings.zelvoBackgroundPollHint')}
            choices={choicesOf(backgroundIntervals)}
            value={form.backgroundInterval}
            onChange={({ target }) => change({ backgroundInterval: Number(target.value) })}
          />
        </div>
        <TextField
          type="number"
          min={1}
          max={365}
          label={t('settings.zelvoEventRetention')}
          hint={t('settings.zelvoRetentionHint')}
          value={retention}
          onChange={({ target }) => change({ retention: target.value })}
        />
        <Switch
          label={t('settings.zelvoEncryptEvents')}
          hint={t(
            !hasCryptography()
              ? 'sync.errors.ENCRYPTION_UNAVAILABLE'
              : canEncrypt
                ? 'settings.zelvoEncryptionEnabledHint'
                : 'settings.zelvoEncryptionRequiredHint',
          )}
          checked={config.encryptionEnabled}
          disabled={!canEncrypt || isSettingUp}
          onChange={encryptionEnabled => change({ encryptionEnabled })}
        />
        <div className="flex flex-wrap justify-end gap-3">
          {stored.webdavUrl && <Button onClick={disconnect}>{t('common.disconnect')}</Button>}
          <Button type="submit" look="primary" aria-disabled={isSettingUp}>
            {t(isSaved ? 'common.saved' : 'common.save')}
          </Button>
        </div>
      </form>
      <KeySetupSteps
        setup={setup}
        title={t('settings.intentsPassphraseSetupTitle')}
        hint={t('settings.intentsPassphraseSetupHint')}
        running={t('settings.intentsEncryptionSettingUp')}
        onDone={store}
      />
    </>
  )
}
