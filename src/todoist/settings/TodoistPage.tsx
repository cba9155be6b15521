/*
 * Puts the settings page together from the parts beside it and decides when they are locked. All
 * parts read the same state through useTodoist, so a change in one shows in the others without
 * props. The preview and its terms wait for a catalog, and the sync buttons for a connection.
 */
import { RefreshCw } from 'lucide-react'
import { SyncFailure } from '../../sync'
import { Button } from '../../ui/Button'
import { SelectField } from '../../ui/SelectField'
import { useTranslation } from '../../ui/useTranslation'
import type { TodoistMode } from '../todoistTypes'
import { AccountForm } from './AccountForm'
import { Conflicts } from './Conflicts'
import { FilterFields } from './FilterFields'
import { Fold } from './Fold'
import { ImportPreview, ImportTerms } from './ImportPreview'
import { ImportResult } from './ImportResult'
import { MoreOptions } from './MoreOptions'
import { useFocusThroughRun } from './useFocusThroughRun'
import { useTodoist } from './useTodoist'
import { WriteBack } from './WriteBack'

const modes: TodoistMode[] = ['today', 'all', 'filtered']
/**
 * Each is the end of a translation key, and the texts appear in this order.
 */
const cautions = ['security', 'privacy', 'recurring', 'safety'] as const

/** Someone new needs a token, a mode and "Sync now"; all else is folded, or comes with the account. */
export function TodoistPage() {
  const { t } = useTranslation()
  const { settings, updateSettings, catalog, connected, multiUserEnabled, status, error, syncNow, preview } =
    useTodoist()
  const isSyncing = status === 'syncing'
  // A run locks the page for its duration, several users for as long as they are enabled.
  const isLocked = multiUserEnabled || isSyncing
  // The error about several users has its own alert and would otherwise stand there twice. Other
  // errors appear below the account form while there is no connection, and below the sync buttons
  // once there is one.
  const failure = error && error !== 'multiUser' && <SyncFailure>{t(`todoist.errors.${error}`)}</SyncFailure>
  // The ref belongs on the section, as the hook listens for focus in everything inside it. It has
  // to get the same value that disables the fields, to know when they can take the focus again.
  const form = useFocusThroughRun(isLocked)

  return (
    <section ref={form} className="grid grid-cols-1 gap-4">
      <p className="text-sm text-soft">{t('todoist.intro')}</p>
      {multiUserEnabled && (
        <p role="alert" className="rounded-md bg-well p-4">
          {t('todoist.errors.multiUser')}
        </p>
      )}
      <AccountForm isLocked={isLocked} />
      {!connected && failure}
      <fieldset disabled={isLocked} className="grid min-w-0 grid-cols-1 gap-2">
        <SelectField
          label={t('todoist.mode')}
          hint={t(`todoist.modeHelp.${settings.mode}`)}
          choices={modes.map(mode => ({ value: mode, label: t(`todoist.modes.${mode}`) }))}
          value={settings.mode}
          onChange={({ target }) => {
            // The cast holds because the choices are made from modes.
            const mode = target.value as TodoistMode
            // A new mode also sets its usual destination, so a place picked by hand before is
            // overwritten. The pairs are those that normalizeTodoistSettings falls back to for a
            // known mode.
            updateSettings({ mode, destination: mode === 'today' ? 'today' : 'due' })
          }}
        />
        {settings.mode === 'filtered' && <FilterFields />}
      </fieldset>
      {catalog && <ImportPreview catalog={catalog} />}
      <div className="grid grid-cols-1 gap-2">
        <div className="flex flex-wrap gap-2">
          <Button look={connected ? 'primary' : 'plain'} disabled={isLocked || !connected} onClick={syncNow}>
            <RefreshCw size={18} className={isSyncing ? 'animate-spin' : ''} />
            {t('todoist.sync')}
          </Button>
          <Button disabled={isLocked || !connected} onClick={preview}>
            {t('todoist.refresh')}
          </Button>
        </div>
        {connected && failure}
        {!connected && !multiUserEnabled && <p className="text-sm text-soft">{t('todoist.errors.tokenRequired')}</p>}
        {catalog && <ImportTerms catalog={catalog} />}
      </div>
      <ImportResult />
      <Conflicts />
      <div className="ruled">
        <MoreOptions isLocked={isLocked} />
        <WriteBack isLocked={isLocked} />
        <Fold title={t('todoist.securityTitle')}>
          {cautions.map(caution => (
            <p key={caution} className="text-sm text-soft">
              {t(`todoist.${caution}`)}
            </p>
          ))}
        </Fold>
      </div>
    </section>
  )
}
