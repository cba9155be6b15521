import { type ClipboardEvent, useEffect, useState } from 'react'
import { canSeal } from '../../platform/secrets'
import { fetchableAddress } from '../../tasks'
import { TextField } from '../../ui/TextField'
import { useCommittedText } from '../../ui/useCommittedText'
import { useTranslation } from '../../ui/useTranslation'
import { type CalendarLogin, passwordFor, sealedPassword } from '../passwords'

/** Neither a sentence to keyboards nor a login to this page. */
const verbatim = { autoCapitalize: 'none', autoCorrect: 'off', spellCheck: false, autoComplete: 'off' }

interface FieldProps {
  label: string
  hint?: string
  placeholder?: string
  value: string
  autoFocus?: boolean
  onCommit(text: string): void
}

/** A text that counts when its field is left. */
export function CommittedField({ value, onCommit, ...field }: FieldProps) {
  const text = useCommittedText(value, typed => onCommit(typed.trim()))
  return <TextField {...verbatim} {...field} {...text} />
}

interface AddressFieldProps extends FieldProps {
  /** Whether there is a text. What belongs to an address has to be there when Tab leads on. */
  onType?(hasText: boolean): void
}

/** Calendars are fetched when the field is left, so no half-typed host is asked. */
export function AddressField({ value, onCommit, onType, ...field }: AddressFieldProps) {
  const { onChange, ...text } = useCommittedText(value, typed => onCommit(fetchableAddress(typed)))
  function change(typed: string) {
    onChange({ target: { value: /^webcals?:\/\//i.test(typed) ? fetchableAddress(typed) : typed } })
    onType?.(typed !== '')
  }
  function paste(event: ClipboardEvent<HTMLInputElement>) {
    const pasted = event.clipboardData.getData('text').trim()
    if (!/^webcals?:\/\//i.test(pasted)) return
    event.preventDefault()
    change(pasted)
  }
  return (
    <TextField
      {...verbatim}
      type="url"
      inputMode="url"
      {...field}
      {...text}
      onChange={({ target }) => change(target.value)}
      onPaste={paste}
    />
  )
}

interface PasswordFieldProps {
  label: string
  /** As it is stored. */
  login: CalendarLogin
  address: string
  onCommit(sealed: Pick<Required<CalendarLogin>, 'password' | 'passwordHost'>): void
}

/** Shows nothing of a password that was typed for another host. */
export function PasswordField({ label, login, address, onCommit }: PasswordFieldProps) {
  const { t } = useTranslation()
  const [readable, setReadable] = useState('')
  const [isSealed, setSealed] = useState(true)
  const { password, passwordHost } = login
  useEffect(() => {
    let isShown = true
    passwordFor({ password, passwordHost }, address).then(text => isShown && setReadable(text))
    canSeal().then(setSealed)
    return () => {
      isShown = false
    }
  }, [password, passwordHost, address])
  const text = useCommittedText(readable, typed => {
    setReadable(typed)
    sealedPassword(typed, address).then(onCommit)
  })
  return (
    <TextField
      {...verbatim}
      type="password"
      autoComplete="new-password"
      label={label}
      hint={!isSealed && t('settings.aiApiKeyHint')}
      {...text}
    />
  )
}
