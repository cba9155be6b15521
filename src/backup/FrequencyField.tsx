/*
 * Offers the entries of backupFrequencies as a select, each labelled by the text under `backup.`
 * plus its name. It keeps no state: the choice goes up through onChange and shows once it comes
 * back as value.
 */
import { SelectField } from '../ui/SelectField'
import { useTranslation } from '../ui/useTranslation'
import { type BackupFrequency, backupFrequencies } from './schedule'

interface FrequencyFieldProps {
  label: string
  value: BackupFrequency
  onChange(frequency: BackupFrequency): void
}

/** How often, and with that how many are kept. */
export function FrequencyField({ label, value, onChange }: FrequencyFieldProps) {
  const { t } = useTranslation()
  return (
    <SelectField
      label={label}
      choices={backupFrequencies.map(frequency => ({ value: frequency, label: t(`backup.${frequency}`) }))}
      value={value}
      onChange={({ target }) => onChange(target.value as BackupFrequency)}
    />
  )
}
