import { ServerAddressField } from '../../ui/ServerAddressField'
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
  /** There is nothing to save: the server is asked as soon as its address counts. */
  isLive?: boolean
}

/** What a server asks for: its address and a login. */
export function ServerFields({ fields, values, onChange, isLive = false }: ServerFieldsProps) {
  const { t } = useTranslation()
  const sealHint = useSealHint()
  return (
    <>
      {fields.map(({ key, label, type, placeholder }) => {
        const field = { label: t(label), placeholder, value: values[key] ?? '' }
        if (type === 'url' && isLive)
          return <ServerAddressField key={key} {...field} onCommit={address => onChange({ [key]: address })} />
        return (
          <TextField
            key={key}
            type={type}
            hint={type === 'password' && sealHint}
            {...field}
            onChange={({ target }) => onChange({ [key]: target.value })}
            {...verbatim}
          />
        )
      })}
      <RelayKey />
    </>
  )
}
