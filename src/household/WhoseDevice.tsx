import { useFeatureContext } from '../core'
import { Toast, ToastButton } from '../ui/Toast'
import { useTranslation } from '../ui/useTranslation'
import { identityOf, presentUsers } from './roster'

/** Until a device that has joined a household is somebody's, or everybody's, it shows what is for others alone. */
export function WhoseDevice() {
  const { t } = useTranslation()
  const { users, answerWhoseDevice, putOffWhoseDevice } = useFeatureContext()
  const answers = presentUsers(users).map(user => (
    <ToastButton key={identityOf(user)} onClick={() => answerWhoseDevice(identityOf(user))}>
      {user.name}
    </ToastButton>
  ))
  return (
    <Toast
      actions={
        <>
          {answers}
          <ToastButton onClick={() => answerWhoseDevice(null)}>{t('settings.everybody')}</ToastButton>
          <ToastButton onClick={putOffWhoseDevice}>{t('common.close')}</ToastButton>
        </>
      }
    >
      {t('settings.whoUsesDevice')}
    </Toast>
  )
}
