import { SecretField } from '../ui/SecretField'

interface PasswordFieldProps {
  name: string
  label: string
  /** What the toggle calls the field, where that differs from its label. */
  toggleName?: string
  autoComplete: 'new-password' | 'current-password'
  placeholder: string
}

export function PasswordField({ toggleName, ...field }: PasswordFieldProps) {
  const name = toggleName ?? field.label
  return (
    <SecretField
      toggleLabels={{ show: `显示${name}`, hide: `隐藏${name}` }}
      required
      minLength={8}
      maxLength={128}
      {...field}
    />
  )
}
