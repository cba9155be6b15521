import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { canSeal } from '../../platform/secrets'
import { SelectField } from '../../ui/SelectField'
import { TextField } from '../../ui/TextField'
import { defaultSyncFolder } from '../webdav/defaults'
import { type CloudSyncConfig, syncFileProviders } from '../webdav/providers'
import { providerOf } from './syncDraft'

const providers = Object.entries(syncFileProviders).map(([value, { name }]) => ({ value, label: name }))

/** Shown, an address or a name is no sentence to keyboards and spelling services. */
const verbatim = { autoCapitalize: 'none', autoCorrect: 'off', spellCheck: false, autoComplete: 'off' }

interface ConnectionFieldsProps {
  config: CloudSyncConfig
  onChange(changes: Partial<CloudSyncConfig>): void
}

/** What each provider asks for. Fields that another one has not keep their values. */
export function ConnectionFields({ config, onChange }: ConnectionFieldsProps) {
  const { t } = useTranslation()
  const [isSealed, setSealed] = useState(true)
  useEffect(() => {
    canSeal().then(setSealed)
  }, [])
  const { configFields, helpText } = providerOf(config)
  return (
    <>
      <SelectField
        label={t('settings.aiProvider')}
        choices={providers}
        value={config.provider}
        onChange={({ target }) => onChange({ provider: target.value as CloudSyncConfig['provider'] })}
      />
      {configFields.map(({ key, label, type, placeholder }) => (
        <TextField
          key={key}
          label={label}
          type={type}
          placeholder={placeholder}
          hint={type === 'password' && !isSealed && t('settings.aiApiKeyHint')}
          value={config[key]}
          onChange={({ target }) => onChange({ [key]: target.value })}
          {...verbatim}
        />
      ))}
      <TextField
        label={t('settings.syncFolder')}
        placeholder={defaultSyncFolder}
        hint={t('sync.form.syncFolderHint')}
        value={config.syncFolder}
        onChange={({ target }) => onChange({ syncFolder: target.value })}
        {...verbatim}
      />
      <p className="text-sm text-soft">{helpText}</p>
    </>
  )
}
