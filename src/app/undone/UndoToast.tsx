import { useEffect } from 'react'
import { useAppContext } from '../../core/contexts'
import { watchLayers } from '../../ui/escapeStack'
import { Toast, ToastButton } from '../../ui/Toast'
import { useTranslation } from '../../ui/useTranslation'

/**
 * The planner's short notices. `useUndoRedo` says how long each stays; one that offers to undo something does so while the
 * pointer or the focus is on it, too.
 */
export function UndoToast() {
  const { t } = useTranslation()
  const { undoToast, setUndoToast, performUndo, openFollowUp, isMobile } = useAppContext()
  useEffect(() => {
    if (!isMobile) return
    // A phone's sheet has its fields and buttons where the notice stands.
    return watchLayers(opened => {
      if (opened?.panel && !opened.coversPage) setUndoToast(toast => (toast?.stays ? toast : null))
    })
  }, [isMobile, setUndoToast])
  if (!undoToast) return null
  const { message, actionable, followUp } = undoToast
  if (undoToast.stays) {
    const confirm = <ToastButton onClick={() => setUndoToast(null)}>{t('common.ok')}</ToastButton>
    return <Toast actions={confirm}>{message}</Toast>
  }
  const hold = (held: boolean) => setUndoToast(toast => toast && { ...toast, held })
  return (
    <Toast
      data-undo-toast
      actions={
        actionable && (
          <>
            <ToastButton onClick={performUndo}>{t('shortcuts.undoAction')}</ToastButton>
            {followUp && (
              <ToastButton
                data-follow-up-action
                onClick={() => {
                  setUndoToast(null)
                  openFollowUp(followUp)
                }}
              >
                {t('followUp.action')}
              </ToastButton>
            )}
          </>
        )
      }
      onPointerEnter={() => hold(true)}
      onPointerLeave={() => hold(false)}
      onFocus={() => hold(true)}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) hold(false)
      }}
    >
      {message}
    </Toast>
  )
}
