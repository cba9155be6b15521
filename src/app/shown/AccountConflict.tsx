import { useId, useState } from 'react'
import { useAccount } from '../../accounts'
import { useSyncContext } from '../../core/contexts'
import { ChoiceButton } from '../../sync/dialogs/ChoiceButton'
import { ConfirmDialog } from '../../ui/ConfirmDialog'
import { Dialog } from '../../ui/Dialog'
import { useHasPanel } from '../../ui/escapeStack'
import { Toast, ToastButton } from '../../ui/Toast'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'

/** Says that the account waits for an answer, and asks for it when the user wants to give it. */
export function AccountConflict() {
  const { t } = useTranslation()
  const { accountQuestion, setAccountQuestion } = useSyncContext()
  const { busy } = useAccount()
  // It stays: over a dialog it would cover buttons, and an answer on the focus screen would end the timer.
  const isInWay = useHasPanel()
  if (accountQuestion === 'open') return <Question />
  // The planner begins anew right before the conflict is gone.
  if (accountQuestion === 'putOff' || isInWay || busy) return null
  return (
    <Toast
      actions={<ToastButton onClick={() => setAccountQuestion('open')}>{t('sync.accountConflict.choose')}</ToastButton>}
    >
      {t('sync.accountConflict.waits')}
    </Toast>
  )
}

const failureTexts = {
  full: 'sync.errors.DEVICE_FULL',
  newer: 'sync.accountConflict.newer',
  failed: 'sync.accountConflict.failed',
} as const

function Question() {
  const { t } = useTranslation()
  const { setAccountQuestion } = useSyncContext()
  const { busy, failedAnswer, resolveConflict } = useAccount()
  const [isAnswered, setAnswered] = useState(false)
  const [isAsking, setAsking] = useState(false)
  // Whoever has answered hears of it again if the answer fails.
  const close = () => setAccountQuestion(busy ? 'told' : 'putOff')
  useHistoryBackClose({ key: useId(), onClose: close, coveredBy: '' })

  function answer(choice: 'merge' | 'cloud') {
    setAnswered(true)
    resolveConflict(choice)
  }
  return (
    <Dialog title={t('settings.cloudSync')} closeLabel={t('common.close')} onClose={close} closesOnBackdrop={false}>
      <p>{t('sync.accountConflict.question')}</p>
      <p role="alert" className="mt-2 font-medium empty:hidden">
        {/* An answer that finds no room takes the dialog away with the planner: whoever opens it again reads why. */}
        {failedAnswer && (isAnswered || failedAnswer === 'full') && t(failureTexts[failedAnswer])}
      </p>
      <div className="mt-5 grid gap-3">
        <ChoiceButton
          label={t('app.mergeBoth')}
          hint={t('app.mergeBothHint')}
          isAdvised
          isWaiting={busy}
          onClick={() => answer('merge')}
        />
        <ChoiceButton
          label={t('app.useServerData')}
          hint={t('app.useServerDataHint')}
          isAdvised={false}
          isWaiting={busy}
          onClick={() => setAsking(true)}
        />
      </div>
      {isAsking && (
        <ConfirmDialog
          title={t('app.useServerData')}
          question={t('app.useServerDataHint')}
          note={t('sync.accountConflict.savedFirst')}
          cancelLabel={t('common.cancel')}
          onConfirm={() => answer('cloud')}
          onClose={() => setAsking(false)}
        />
      )}
    </Dialog>
  )
}
