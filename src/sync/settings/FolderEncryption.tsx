/*
 * Controls whether this device writes the direct access file encrypted. The switch acts at once if
 * a key is settled, and otherwise opens `NewPassphrase`, which turns encryption on through
 * `enableDirectAccessEncryption`. Separately, `EncryptionRemoval` is offered once a key is at
 * hand; it asks for confirmation and then shows the outcome. Whether writes are encrypted comes
 * from the direct access state, while the open question and the presence of a key are local state.
 */
import { type FormEvent, useEffect, useState } from 'react'
import { useBusyWhile, useSyncContext } from '../../core'
import { Button } from '../../ui/Button'
import { ConfirmDialog } from '../../ui/ConfirmDialog'
import { Switch } from '../../ui/Switch'
import { TextField } from '../../ui/TextField'
import { useOpenerFocus } from '../../ui/useOpenerFocus'
import { useTranslation } from '../../ui/useTranslation'
import { restoreKey } from '../crypto/fileKey'
import { directAccessTransport as transport } from '../snapshot/directAccess/transport'
import { useDirectAccessState } from '../snapshot/directAccess/useDirectAccessState'
import {
  enableDirectAccessEncryption,
  isKeyAtHand,
  isKeySettled,
  type RemovedEncryption,
  removeDirectAccessEncryption,
} from '../snapshot/folderEncryption'
import type { Acting } from './useActing'

/** What the switch does when it is pressed. */
function encryptionToggleAction({ encrypt, keyInMemory }: { encrypt: boolean; keyInMemory: boolean }) {
  // Turning off is decided first, because it needs no key.
  if (encrypt) return 'off'
  return keyInMemory ? 'on' : 'ask'
}

/** Whether this device writes the file so that only a passphrase opens it. */
export function FolderEncryption({ isBusy, act }: Acting) {
  const { t } = useTranslation()
  const { encrypt } = useDirectAccessState()
  const [isAsking, setAsking] = useState(false)
  // The function itself is passed, so the key is looked up once on mount and not on each render.
  const [hasKey, setHasKey] = useState(isKeyAtHand)
  useEffect(() => {
    // Restoring is asynchronous and may end without a key, so the check is repeated afterwards
    // instead of assuming success. Until then the removal isn't offered.
    if (!isKeyAtHand()) restoreKey().then(() => setHasKey(isKeyAtHand()))
  }, [])

  function toggle() {
    // `isKeySettled` decides here, not the `isKeyAtHand` behind `hasKey`. The two are separate
    // checks, so the removal may be on offer while the switch still asks for a passphrase.
    const action = encryptionToggleAction({ encrypt, keyInMemory: isKeySettled() })
    // Pressing the switch while the question is open closes it again: the action is still "ask",
    // but `isAsking` is true, so the new value is false. The other actions close it in any case.
    setAsking(action === 'ask' && !isAsking)
    // "ask" must not touch the setting. The switch already looks on while the question is open,
    // although `encrypt` is still false.
    if (action !== 'ask') transport.setEncryptsWrites(action === 'on')
  }
  return (
    <div className="grid grid-cols-1 gap-3">
      <Switch
        label={t('directAccess.encrypt')}
        hint={t(encrypt ? 'directAccess.encryptOnHint' : 'directAccess.encryptHint')}
        checked={encrypt || isAsking}
        disabled={isBusy}
        onChange={toggle}
      />
      {isAsking && !encrypt && (
        <NewPassphrase
          isBusy={isBusy}
          act={act}
          onClose={() => {
            setAsking(false)
            // This runs after cancelling and after success alike. A new passphrase may have
            // brought a key, so it is looked up again for the removal button to appear.
            setHasKey(isKeyAtHand())
          }}
        />
      )}
      {hasKey && <EncryptionRemoval isBusy={isBusy} act={act} />}
    </div>
  )
}

function NewPassphrase({ isBusy, act, onClose }: Acting & { onClose(): void }) {
  const { t } = useTranslation()
  const { tryPassphrase } = useSyncContext()
  const [passphrase, setPassphrase] = useState('')
  const [confirm, setConfirm] = useState('')
  const [error, setError] = useState<string | null>(null)
  // Counts as unfinished work as soon as the first field holds anything, even only spaces, though
  // the submit button stays disabled for those.
  useBusyWhile(passphrase !== '')

  const submit = (event: FormEvent) => {
    event.preventDefault()
    return act(async () => {
      // Both entries are handed over unchecked: the button only demands a passphrase that isn't
      // blank, and the form itself doesn't compare the two. A refusal comes back as
      // `answer.error`, and the form stays open with its text.
      const answer = await enableDirectAccessEncryption({ passphrase, confirm, transport, tryPassphrase, t })
      if (answer.ok) onClose()
      else setError(answer.error)
    })
  }
  return (
    <form onSubmit={submit} className="grid grid-cols-1 gap-3 rounded-md bg-well p-4">
      <p className="text-sm">{t('directAccess.encryptPassphraseHint')}</p>
      <TextField
        type="password"
        autoComplete="new-password"
        label={t('sync.form.syncPassphraseLabel')}
        placeholder={t('sync.form.passphrasePlaceholderNew')}
        value={passphrase}
        onChange={({ target }) => setPassphrase(target.value)}
      />
      <TextField
        type="password"
        autoComplete="new-password"
        label={t('sync.form.confirmPassphraseLabel')}
        placeholder={t('sync.form.confirmPassphrasePlaceholder')}
        value={confirm}
        onChange={({ target }) => setConfirm(target.value)}
      />
      {error && (
        <p role="alert" className="text-red">
          {error}
        </p>
      )}
      <div className="flex flex-wrap justify-end gap-3">
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button type="submit" look="primary" disabled={!passphrase.trim()} aria-disabled={isBusy}>
          {t('directAccess.encryptTurnOn')}
        </Button>
      </div>
    </form>
  )
}

function EncryptionRemoval({ isBusy, act }: Acting) {
  const { t } = useTranslation()
  const [isAsking, setAsking] = useState(false)
  // While this is set, the outcome stands in place of the button until the user confirms it.
  // `hasKey` in the parent isn't read again after a removal, so this component stays mounted and
  // the message can be read.
  const [done, setDone] = useState<RemovedEncryption | null>(null)
  // Both outcomes leave a file without encryption and are shown in the normal colour. Any other
  // outcome is shown in red.
  const isPlain = done?.outcome === 'removed' || done?.outcome === 'already-plaintext'
  return (
    <>
      <div {...useOpenerFocus(done !== null)}>
        {done ? (
          <div className="flex items-center gap-3 rounded-md bg-well p-4">
            <p role="status" className={`grow text-sm wrap-anywhere ${isPlain ? '' : 'text-red'}`}>
              {t(`directAccess.removeEncryptionOutcome.${done.outcome}`, { detail: done.detail ?? '' })}
            </p>
            <Button onClick={() => setDone(null)}>{t('common.ok')}</Button>
          </div>
        ) : (
          <Button look="text" className="-ml-4" aria-disabled={isBusy} onClick={() => setAsking(true)}>
            {t('directAccess.removeEncryption')}
          </Button>
        )}
      </div>
      {isAsking && (
        <ConfirmDialog
          title={t('directAccess.removeEncryptionGo')}
          question={t('directAccess.removeEncryptionConfirm')}
          cancelLabel={t('common.cancel')}
          onConfirm={() => act(async () => setDone(await removeDirectAccessEncryption(transport)))}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}
