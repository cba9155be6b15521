/*
 * Renders the provider choice, the fields that the chosen provider lists, and the folder. It holds
 * no state: values come from the drafted config, and each edit goes up as a partial change holding
 * the edited value.
 */
import { SelectField } from '../../ui/SelectField'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import { defaultSyncFolder, syncProviderIds } from '../webdav/defaults'
import type { CloudSyncConfig } from '../webdav/providers'
import { ServerFields, verbatim } from './ServerFields'
import { providerOf } from './syncDraft'

interface ConnectionFieldsProps {
  config: CloudSyncConfig
  onChange(changes: Partial<CloudSyncConfig>): void
}

/** What each provider asks for. Fields that another one has not keep their values. */
export function ConnectionFields({ config, onChange }: ConnectionFieldsProps) {
  const { t } = useTranslation()
  // Read anew on each render, so choosing another provider swaps the fields and the help text at
  // once. The folder's placeholder is only a hint: an empty folder is not replaced by the default
  // here, and the settings form counts it as missing.
  const { configFields, helpText } = providerOf(config)
  return (
    <>
      <SelectField
        label={t('settings.aiProvider')}
        choices={syncProviderIds.map(value => ({ value, label: t(`backup.providerNames.${value}`) }))}
        value={config.provider}
        onChange={({ target }) => onChange({ provider: target.value as CloudSyncConfig['provider'] })}
      />
      <ServerFields fields={configFields} values={config} onChange={onChange} />
      <TextField
        label={t('settings.syncFolder')}
        placeholder={defaultSyncFolder}
        hint={t('sync.form.syncFolderHint')}
        value={config.syncFolder}
        onChange={({ target }) => onChange({ syncFolder: target.value })}
        {...verbatim}
      />
      <p className="text-sm text-soft">{t(helpText)}</p>
    </>
  )
}
