import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import type { SyncConfigField } from '../webdav/providers'
import { RelayKey } from './RelayKey'
import { useSealHint } from './useSealHint'

/** Shown, an address or a name is no sentence to keyboards and spelling services. */
export const verbatim = { autoCapitalize: 'none', autoCorrect: 'off', spellCheck: false, autoComplete: 'off' }

type ServerValues = Partial<Record<SyncConfigField['key'], string>>

interface ServerFieldsProps {
  fields: readonly SyncConfigField[]
  values: ServerValues
  onChange(changes: ServerValues): void
}

/** What a server asks for: its address and a login. */
export function ServerFields({ fields, values, onChange }: ServerFieldsProps) {
  const { t } = useTranslation()
  const sealHint = useSealHint()
  return (
    <>
      {fields.map(({ key, label, type, placeholder }) => (
        <TextField
          key={key}
          label={t(label)}
          type={type}
          placeholder={placeholder}
          hint={type === 'password' && sealHint}
          value={values[key] ?? ''}
          onChange={({ target }) => onChange({ [key]: target.value })}
          {...verbatim}
        />
      ))}
      <RelayKey />
    </>
  )
}
