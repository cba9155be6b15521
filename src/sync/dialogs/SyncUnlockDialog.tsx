/*
 * Shows a form for the sync passphrase and hands what was typed to the unlock function of its
 * owner. A text in reply is shown as the refusal and the field is selected for another try, while
 * null clears the refusal. The dialog does not close itself after a success; that is up to the
 * owner, and onClose serves only for leaving without an answer.
 */
import { type FormEvent, useId, useRef, useState } from 'react'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { TextField } from '../../ui/TextField'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'

interface SyncUnlockDialogProps {
  /** Takes the passphrase if it opens what is encrypted. Answers why not. */
  unlock(passphrase: string): Promise<string | null>
  onClose(): void
}

/** Asks for the passphrase until one is right, or the user goes on without. */
export function SyncUnlockDialog({ unlock, onClose }: SyncUnlockDialogProps) {
  const { t } = useTranslation()
  const field = useRef<HTMLInputElement>(null)
  const [passphrase, setPassphrase] = useState('')
  const [isTesting, setTesting] = useState(false)
  const [refusal, setRefusal] = useState<string | null>(null)
  useHistoryBackClose({ key: useId(), onClose, coveredBy: '' })

  async function submit(event: FormEvent) {
    // Keeps the browser from submitting the form itself, which would load the page anew.
    event.preventDefault()
    // The button is merely aria-disabled during a test, and Enter in the field submits too, so a
    // second attempt has to be stopped here.
    if (isTesting) return
    setTesting(true)
    // Spaces around the passphrase are dropped, as they easily come along when it is pasted. This
    // local refusal hides the state of the same name, which still holds the previous answer.
    const refusal = await unlock(passphrase.trim())
    setTesting(false)
    setRefusal(refusal)
    // With the wrong passphrase selected, the next key typed replaces it.
    if (refusal) field.current?.select()
  }

  return (
    <Dialog title={t('sync.unlockTitle')} closeLabel={t('common.close')} onClose={onClose} closesOnBackdrop={false}>
      <form onSubmit={submit} className="grid grid-cols-1 gap-4">
        <p>{t('sync.passphrasePrompt')}</p>
        <TextField
          ref={field}
          type="password"
          autoComplete="current-password"
          label={t('sync.passphraseLabel')}
          placeholder={t('sync.passphrasePlaceholder')}
          hint={t('sync.passphraseHint')}
          aria-invalid={refusal !== null}
          value={passphrase}
          onChange={({ target }) => setPassphrase(target.value)}
        />
        {refusal && (
          <p role="alert" className="text-red">
            {refusal}
          </p>
        )}
        <div className="flex flex-wrap justify-end gap-3">
          <Button onClick={onClose}>{t('common.cancel')}</Button>
          <Button type="submit" look="primary" disabled={!passphrase.trim()} aria-disabled={isTesting}>
            {t('sync.unlock')}
          </Button>
        </div>
      </form>
    </Dialog>
  )
}
