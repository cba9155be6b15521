/*
 * Shows a token form until an account is connected, then the account's name with a button to
 * disconnect. The typed token stays in this component's state until submit hands it to connect.
 */
import { type FormEvent, useState } from 'react'
import { Button } from '../../ui/Button'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import { useTodoist } from './useTodoist'

export function AccountForm({ isLocked }: { isLocked: boolean }) {
  const { t } = useTranslation()
  const { connected, account, accountName, catalog, report, connect, disconnect } = useTodoist()
  const [token, setToken] = useState('')

  async function submit(event: FormEvent) {
    // Without this the browser would send the form itself and load the page anew.
    event.preventDefault()
    // A failed attempt leaves the token in the field for another try.
    if (await connect(token)) setToken('')
  }

  if (!connected)
    return (
      <form onSubmit={submit} className="grid grid-cols-1 gap-3">
        <TextField
          type="password"
          autoComplete="off"
          spellCheck={false}
          label={t('todoist.token')}
          hint={t('todoist.tokenHelp')}
          disabled={isLocked}
          value={token}
          onChange={({ target }) => setToken(target.value)}
        />
        <Button type="submit" look="primary" className="justify-self-start" disabled={isLocked || !token.trim()}>
          {t('todoist.connect')}
        </Button>
      </form>
    )
  // The name comes from the catalog, else from the stored name, else from the account itself; ||
  // passes over empty texts as well.
  return (
    <div>
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <p className="min-w-0 wrap-anywhere">
          {t('todoist.account', { name: catalog?.user.full_name || accountName || account })}
        </p>
        <Button onClick={disconnect}>{t('todoist.disconnect')}</Button>
      </div>
      {catalog && !report && <p className="mt-2 text-sm">{t('todoist.connectedNotImported')}</p>}
    </div>
  )
}
