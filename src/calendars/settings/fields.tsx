/*
 * Wraps the shared text fields so that the calendar settings receive finished values: names are
 * trimmed, addresses made fetchable, and passwords sealed for their address before they are handed
 * on. A stored password goes the opposite way through `passwordFor`, so only the field itself
 * deals with readable text.
 */
import { type ComponentProps, type Ref, useEffect, useState } from 'react'
import { canSeal } from '../../platform/secrets'
import { fetchableAddress } from '../../tasks'
import { ServerAddressField } from '../../ui/ServerAddressField'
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
  ref?: Ref<HTMLInputElement>
  onCommit(text: string): void
}

/** A text that counts when its field is left. */
export function CommittedField({ value, onCommit, ...field }: FieldProps) {
  const text = useCommittedText(value, typed => onCommit(typed.trim()))
  return <TextField {...verbatim} {...field} {...text} />
}

/**
 * Only `webcal:` and `webcals:` are translated, in upper or lower case; other text is left as
 * typed.
 */
const asFetched = (typed: string) => (/^webcals?:\/\//i.test(typed) ? fetchableAddress(typed) : typed)

export const AddressField = ({ onCommit, ...field }: ComponentProps<typeof ServerAddressField>) => (
  <ServerAddressField translate={asFetched} onCommit={typed => onCommit(fetchableAddress(typed))} {...field} />
)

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
  // Starts as true, so the hint does not flash up before `canSeal` has answered.
  const [isSealed, setSealed] = useState(true)
  const { password, passwordHost } = login
  useEffect(() => {
    // Unsealing takes time. If the login or the address changes meanwhile, the late answer must
    // not replace the newer one.
    let isShown = true
    passwordFor({ password, passwordHost }, address).then(text => isShown && setReadable(text))
    canSeal().then(setSealed)
    return () => {
      isShown = false
    }
  }, [password, passwordHost, address])
  const text = useCommittedText(readable, typed => {
    // Kept at once, so the field does not fall back to the old password while the new one is being
    // sealed.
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
