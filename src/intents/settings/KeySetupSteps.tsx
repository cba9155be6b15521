/*
 * Shows the state of a key setup: a form for the passphrase, a line while it runs, and the error
 * if it failed. The setup itself lives in the KeySetup passed in; only the typed text is kept
 * here. Confirming hands the trimmed text to setup.confirm, and onDone follows only when that
 * succeeds.
 */
import { LoaderCircle, LockKeyhole } from 'lucide-react'
import { useState } from 'react'
import { useBusyWhile } from '../../core'
import { Button } from '../../ui/Button'
import { TextField } from '../../ui/TextField'
import { useTranslation } from '../../ui/useTranslation'
import type { KeySetup } from './useKeySetup'

interface KeySetupStepsProps {
  setup: KeySetup
  title: string
  hint: string
  running: string
  /** The key is there. */
  onDone(): void
}

/** What a key still needs: the passphrase, a moment, or another try. */
export function KeySetupSteps({ setup, title, hint, running, onDone }: KeySetupStepsProps) {
  const { t } = useTranslation()
  const { isAsking, isRunning, error } = setup
  const [passphrase, setPassphrase] = useState('')
  // Ends as soon as the text is cleared, which both confirm and cancel do.
  useBusyWhile(passphrase !== '')

  async function confirm() {
    // After a failure the text stays in the field, so that a typing error can be mended.
    if (!(await setup.confirm(passphrase.trim()))) return
    setPassphrase('')
    onDone()
  }
  function cancel() {
    setPassphrase('')
    setup.cancel()
  }
  // Shown in one place at a time: in the form instead of the hint, or below with a button to
  // dismiss it when nothing is being asked.
  const trouble = error !== null && (
    <p role="alert" className="text-red wrap-anywhere">
      {t('settings.intentsSetupFailed', { error })}
    </p>
  )
  return (
    <>
      {isAsking && (
        <form
          className="grid grid-cols-1 gap-3 rounded-md bg-well p-4"
          onSubmit={event => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault()
            // The button is only aria-disabled while the setup runs, which stops neither a click
            // nor the Enter key, so a second confirm is held back here.
            if (!isRunning) confirm()
          }}
        >
          <p className="flex gap-2 font-semibold">
            <LockKeyhole size={18} className="mt-0.5 shrink-0" />
            {title}
          </p>
          {trouble || <p className="text-sm">{hint}</p>}
          <TextField
            type="password"
            autoComplete="off"
            autoFocus
            label={t('sync.form.syncPassphraseLabel')}
            value={passphrase}
            onChange={({ target }) => setPassphrase(target.value)}
          />
          <div className="flex flex-wrap justify-end gap-3">
            <Button onClick={cancel}>{t('common.cancel')}</Button>
            <Button type="submit" look="primary" disabled={!passphrase.trim()} aria-disabled={isRunning}>
              {t('common.confirm')}
            </Button>
          </div>
        </form>
      )}
      {isRunning && (
        <p role="status" className="flex items-center gap-2 text-sm">
          <LoaderCircle size={18} className="shrink-0 text-accent motion-safe:animate-spin" />
          {running}
        </p>
      )}
      {trouble && !isAsking && (
        <div className="flex flex-wrap items-center gap-x-3">
          {trouble}
          <Button look="text" onClick={setup.cancel}>
            {t('common.dismiss')}
          </Button>
        </div>
      )}
    </>
  )
}
