import { useTranslation } from 'react-i18next'
import { Toast } from '../ui/Toast'
import { useAppContext } from './contexts'

/** The planner's short notices. One that offers to undo something stays while the pointer or the focus is on it. */
export function UndoToast() {
  const { t } = useTranslation()
  const { undoToast, setUndoToast, performUndo } = useAppContext()
  if (!undoToast) return null
  const hold = (held: boolean) => setUndoToast(toast => toast && { ...toast, held })
  return (
    <Toast
      data-undo-toast
      action={undoToast.actionable ? { label: t('shortcuts.undoAction'), onPress: performUndo } : undefined}
      onPointerEnter={() => hold(true)}
      onPointerLeave={() => hold(false)}
      onFocus={() => hold(true)}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) hold(false)
      }}
    >
      {undoToast.message}
    </Toast>
  )
}
